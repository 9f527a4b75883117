/*
 * Turns a marker tag into a list of troop models and fills the info window from it. The local
 * helpers choose the army, texts and picture for the tag, and ShowArmyMarker puts them together:
 * it resets the window, sets the header, then adds troop bars and stat rows. The donation page
 * runs through ShowArmyMarker too and adds its buttons afterwards. Stepping to another tactic
 * calls SetDonateArmyMarker again, which redraws the page and replaces the buttons' callbacks.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/training/windows/UnitCardController.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "social/war/windows/WorldWarDonateTroopsWinController.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

// The page of an army that enters a battle as one item: a troop tactic, the mercenaries, the donated troops or the
// clay army.
namespace game {
namespace {

using MarkerArmy = std::vector<TroopModel>;

// Depends on type, level and nation alone, so GetDonatedArmy also uses it as the key that tells
// which units are alike.
std::string PictureOfModel(const TroopModel& troop) {
    return Util::GetUnitSpriteName(troop.troopType, troop.level, ToText(troop.nation));
}

MarkerArmy GetSummonedArmy(TagEnum tactic) {
    MarkerArmy army;
    for (const SpellEffectConfig* effect : SpellConfig::GetEffects(tactic, Main::pm()->GetSpellLevel(tactic))) {
        // The four lists run in parallel: entry i of each describes the same group. The shortest
        // one sets the count, so that no list is read past its end; with 3 keys, 3 amounts, 3
        // nations and 2 levels, two groups come out.
        const size_t count = std::min({effect->summonedTroopKeys.size(), effect->summonedTroopAmounts.size(),
                                       effect->summonedTroopLevels.size(), effect->summonedTroopNations.size()});
        for (size_t i = 0; i < count; ++i)
            army.emplace_back(effect->summonedTroopKeys[i], effect->summonedTroopLevels[i],
                              effect->summonedTroopNations[i], effect->summonedTroopAmounts[i]);
    }
    return army;
}

// Donated units that look alike are counted together.
MarkerArmy GetDonatedArmy() {
    MarkerArmy army;
    // Each troop is copied, because its numTroops is overwritten below.
    for (TroopModel troop : Main::pm()->GetDonatedTroops2()) {
        const auto alike = std::ranges::find(army, PictureOfModel(troop), PictureOfModel);
        // Every entry counts as one unit, whatever its own numTroops says: three alike give 1, 2,
        // 3. The later unit replaces the stored one, so the count has to be read from the old
        // entry first.
        troop.numTroops = alike == army.end() ? 1 : alike->numTroops + 1;
        (alike == army.end() ? army.emplace_back() : *alike) = troop;
    }
    return army;
}

MarkerArmy GetMarkerArmy(TagEnum marker) {
    if (marker == TagEnum::donated_troops) return GetDonatedArmy();
    // The clay army's tactic lists no troops: the wonder decides how many come.
    if (marker != TagEnum::wonder_summon_terracottaarmy && Util::IsTroopSpell(marker)) return GetSummonedArmy(marker);
    const PlayerModel& player = *Main::pm();
    MarkerArmy army;
    // The level comes from TroopConfig, since neither the mercenary list nor the player's stats
    // supply one here.
    const auto add = [&army](TagEnum kind, TagEnum nation, int32_t count) {
        army.emplace_back(kind, TroopConfig::GetUpgradeLevel(kind), nation, count);
    };
    if (marker == TagEnum::mercenary_army) {
        for (const auto& [kind, count] : TroopMgr::GetActiveMercenaries()) add(kind, TagEnum::DEFAULT, count);
    } else if (marker == TagEnum::wonder_summon_terracottaarmy) {
        add(TagEnum::soldier, player.GetNation(), player.GetTotalStat(TagEnum::terra_cotta_soldier));
        add(TagEnum::archer, player.GetNation(), player.GetTotalStat(TagEnum::terra_cotta_archer));
    }
    // Still empty for a marker that fits none of the cases; the page then has no troop bars.
    return army;
}

// The id of its description. That of its title ends in "_title".
std::string MarkerTextId(TagEnum marker) {
    if (marker == TagEnum::donated_troops) return "info_donated_troops";
    if (marker == TagEnum::mercenary_army) return "info_mercenary_army";
    // Any marker not named above gets the text for a summoned army.
    return marker == TagEnum::wonder_summon_terracottaarmy ? "info_terra_cotta_army" : "info_summon_army";
}

std::string MarkerTitle(TagEnum marker, bool showsLevel) {
    // For example, the mercenaries' title has the id "info_mercenary_army_title". Troop tactics
    // have a display name of their own instead.
    if (!Util::IsTroopSpell(marker)) return MiscMessageMgr::GetWithLoc(MarkerTextId(marker) + "_title");
    const std::string name = SpellMgr::GetDisplayName(marker);
    if (!showsLevel) return name;
    return name + " " + MiscMessageMgr::GetWithLoc("info_troop_spell_level", Util::GetTroopSpellLevel(marker));
}

std::string MarkerPicture(TagEnum marker) {
    if (marker == TagEnum::donated_troops) return Main::pm()->GetAllianceCrestSprite();
    return Util::IsTroopSpell(marker) ? UnitCardController::GetPicture(marker) : ToText(marker);
}

// Levels 1, 2, 3, 4 stand for the ages 4, 6, 7, 8.
void DefineArmyLevelInfoBar(int32_t level, InfoWinController::Rows& rows) {
    // Level 1 needs its own case, as level + 4 would give 5; anything lower is treated as 1. Level
    // 3 gives 7.
    const std::string& age = Age::GetAgeName(level <= 1 ? 4 : level + 4);
    InfoWinController::AddInfoBar(rows, MiscMessageMgr::GetWithLoc("info_troop_age"),
                                  MiscMessageMgr::GetWithLoc("info_summon_army_age", age), "icon_action_defender_type");
}

void DefineDonationCapacityInfoBar(InfoWinController::Rows& rows) {
    const auto capacity = static_cast<int32_t>(Main::pm()->GetDonationCap());
    // The cast drops any fraction, so a cap of 0.5 counts as 0 and gets no row.
    if (capacity < 1) return;
    InfoBarData& row = InfoWinController::AddInfoBar(rows, MiscMessageMgr::GetWithLoc("action_sub_donate_capacity"),
                                                     std::to_string(capacity), "icon_action_donate_capacity");
    // Equal values make DrawBar set the slider to 1, a full bar.
    row.current = row.max = capacity;
}

}  // namespace

void InfoWinController::SetArmyMarker(TagEnum markerType) {
    // The other fields keep their defaults, so wasDonateWin is false and a return to this target
    // opens the plain marker page.
    ShowArmyMarker({.overrideTag = markerType});
}

// self has two uses: it says what to show, and it goes to each troop bar as the page to come back
// to.
void InfoWinController::ShowArmyMarker(const InfoReturnTarget& self) {
    const TagEnum marker = m_entityType = self.overrideTag;
    const bool hasLevel = self.wasDonateWin || Util::IsStrongholdSpell(marker);
    // Has to come before the parts are filled: it hides the icon and its backing, which ShowIcon
    // turns on again.
    ResetInfoWindow();
    SetTitle(MarkerTitle(marker, hasLevel));
    ShowIcon(MarkerPicture(marker));
    descriptionLabel->SetText(MiscMessageMgr::GetWithLoc(MarkerTextId(marker)));
    troopTitle->SetText(
        MiscMessageMgr::GetWithLoc(marker == TagEnum::mercenary_army ? "info_mercenaries" : "info_troops"));
    ResetTroopBar();

    Rows rows;
    if (hasLevel) DefineArmyLevelInfoBar(Util::GetTroopSpellLevel(marker), rows);
    if (marker == TagEnum::donated_troops) DefineDonationCapacityInfoBar(rows);
    for (const TroopModel& troop : GetMarkerArmy(marker)) {
        // A troop whose level has no config is left out of both the troop bars and the stat rows.
        if (!TroopConfig::GetLevelConfig(troop.troopType, troop.level)) continue;
        const std::string count = std::to_string(troop.numTroops);
        BuildTroopBar(PictureOfModel(troop), count).InitTroop(troop.troopType, troop.level, troop.nation, self);
        // Donated troops appear only as troop bars; their stat rows are limited to the level and
        // the capacity.
        if (marker == TagEnum::donated_troops) continue;
        const char* icon =
            marker == TagEnum::wonder_summon_terracottaarmy ? "icon_action_troop_type_a" : "icon_action_troop_type_b";
        // A max of 1 with current left at 0 makes DrawBar show the slider, if the template has
        // one, without its foreground.
        AddInfoBar(rows, TroopConfig::GetDisplayName(troop.troopType, troop.nation, troop.level), count, icon).max = 1;
    }
    ShowStats(rows);
}

// --- the same page with buttons that step through the tactics and donate one

void InfoWinController::SetDonateArmyMarker(TagEnum markerType, std::vector<TagEnum> allTactics,
                                            std::function<void(TagEnum)> donateAction) {
    // wasDonateWin, the tactics and the action travel in the target, so that returning from a
    // troop's page can rebuild this one with its buttons.
    ShowArmyMarker(
        {.overrideTag = markerType, .wasDonateWin = true, .donateTactics = allTactics, .donateAction = donateAction});
    // Only after ShowArmyMarker, whose reset hides this bar.
    donateBar->SetActive(true);
    // A press redraws the page and so replaces the callback that is running. The tactics and the
    // action are parameters by value, so the new page works on its own copies and not on those
    // held by the old callback.
    for (const auto& [button, isIncrement] : {std::pair{backButton.Get(), false}, {nextButton.Get(), true}})
        Util::SetOnClick(button, engine::Callback<>(this, [=, this] {
                             SetDonateArmyMarker(GetNextMarkerType(markerType, allTactics, isIncrement), allTactics,
                                                 donateAction);
                         }));
    Util::SetOnClick(donateCancelButton, engine::Callback<>([] { WinMgr::HideInfoWin(); }));
    // Each redraw sets this again with its own markerType, so the tactic donated is the one on
    // show.
    Util::SetOnClick(donateButton, engine::Callback<>([=] {
                         donateAction(markerType);
                         WinMgr::HideInfoWin();
                     }));
}

TagEnum InfoWinController::GetNextMarkerType(TagEnum markerType, const std::vector<TagEnum>& tactics,
                                             bool isIncrement) {
    const auto found = std::ranges::find(tactics, markerType);
    const WorldWarDonateTroopsWinController* donations = WinMgr::worldWarDonateTroopsWin(Load::Never);
    // The donations window decides what can be donated. Without it, or for a tactic that isn't in
    // the list, the page stays where it is.
    if (found == tactics.end() || !donations) return markerType;
    const auto start = static_cast<size_t>(found - tactics.begin());
    for (size_t i = 1; i < tactics.size(); ++i) {
        // Walks around the list once and skips the start. With 4 tactics and start 1, forward
        // visits 2, 3, 0 and backward visits 0, 3, 2. Stepping back is done by adding size - i,
        // since subtracting from an unsigned index could wrap below zero.
        const TagEnum tactic = tactics[(start + (isIncrement ? i : tactics.size() - i)) % tactics.size()];
        if (donations->CanDonateTroopSpell(tactic, false)) return tactic;
    }
    // No other tactic can be donated, so the button shows the same one again.
    return markerType;
}

}  // namespace game
