/*
 * Supplies the nation windows with flag names and bonus rows and carries out the choice for both.
 * GetBonusRows pairs the description of a delta with its text from GetBonusText. Choose applies
 * the nation, hides both windows, invalidates the retraining data and saves.
 */
#include "player/nations/windows/NationWindows.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextLetters.h"
#include "engine/ui/Grid.h"
#include "player/PlayerModel.h"
#include "player/nations/windows/WinMgrNations.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

std::string NationWindows::GetFlag(TagEnum nation) {
    return "nation_" + ToLowerLetters(Tag::GetStringFromTag(nation));
}

std::string NationWindows::GetBonusText(const DeltaConfig& delta) {
    constexpr int SECONDS_PER_MINUTE = 60;
    // An activation has no amount to show, so sign, number and suffix are skipped.
    if (delta.isActivation) return MiscMessageMgr::GetWithLoc("nation_power_active");
    std::string text = delta.isPositive ? "+" : delta.isNegative ? "-" : "";
    // GetTimeString gets seconds: 120 with isTime stays 120, 120 with isTimeInMinutes becomes
    // 7200. The double factor keeps the product from overflowing an int.
    if (delta.isTime || delta.isTimeInMinutes)
        text += UIMarkup::GetTimeString(double{1} * delta.amount * (delta.isTime ? 1 : SECONDS_PER_MINUTE));
    else
        text += std::to_string(delta.amount);
    if (delta.isPercent) text += NumericFormatter::PercentSign();
    return delta.isPerAge ? MiscMessageMgr::GetWithLoc("per_age_suffix", text) : text;
}

KeyValuePairListController::Pairs NationWindows::GetBonusRows(const std::vector<DeltaConfig>& deltas, bool all) {
    KeyValuePairListController::Pairs rows;
    for (const DeltaConfig& delta : deltas)
        if (all || delta.shouldShow) rows.emplace_back(Tag::GetTagDescription(delta.tag), GetBonusText(delta));
    return rows;
}

void NationWindows::Choose(TagEnum nation, const std::function<void(TagEnum)>& onChosen) {
    PlayerModel& player = *Main::pm();
    DBG::AddEventHistory("nation_select_choose: " + Tag::GetStringFromTag(nation));
    // With an action the player's nation isn't set here; that is left to the action.
    onChosen ? onChosen(nation) : player.SetNation(nation);
    Main::SavePlayerState();
    WinMgr::HideNationInfoWin();
    WinMgr::HideNationSelect();
    // Some of those troops exist in the former nation only.
    player.InvalidateRetrainArmy();
    player.InvalidateRetrainGenerals();
    player.InvalidateRetrainMercenaries();
    player.InvalidateRetrainSpells();
    Main::SavePlayerModel();
}

}  // namespace game
