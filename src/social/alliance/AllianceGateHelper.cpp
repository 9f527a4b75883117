/*
 * Gives the alliance gate its behaviour in the city: how it looks before repair, what a tap does,
 * which action icons it offers and which rows its info window shows. The Fill functions append to
 * lists handed in by the caller, and the rows combine the amounts of the building's level with
 * bonuses of its owner. Donation rows come first, ruby storage last and only while the alliance
 * currency is enabled. At the end a deep link is declared that brings the player to the gate.
 */
#include "social/alliance/AllianceGateHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/alliance/AllianceTroops.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/chat/ChatMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {
namespace {

constexpr const char* DONATE_SPRITE = "icon_action_donate_capacity";
constexpr int32_t FIRST_RUBY_AGE = 4;

InfoBarData MakeRow(const char* subtitle, std::string title, int current, int max, const char* sprite = DONATE_SPRITE) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = std::move(title);
    row.current = static_cast<float>(current);
    row.max = static_cast<float>(max);
    row.spriteId = sprite;
    return row;
}

std::string AsBonus(const std::string& amount) {
    return Extensions::Colorized(amount, UIMarkup::bonusColor);
}

// A bonus has no upper limit to compare with, so its amount is also the maximum and the bar is
// full. Bonuses of 0 get no row.
void AddBonusRow(std::vector<InfoBarData>& list, const char* subtitle, int amount) {
    if (amount > 0)
        list.push_back(MakeRow(subtitle, AsBonus('+' + NumericFormatter::ToDelimitedString(amount)), amount, amount));
}

}  // namespace

// Unlike other buildings, the gate is also shown at level 0, before the player has repaired it.
void AllianceGateHelper::UpdateDisplay(bool forceSimulation) {
    auto* upgrade = ec.Get<UpgradeHelper>();
    if (upgrade) upgrade->UpdateDisplay(forceSimulation);
    // The upgrade helper goes first, so that the look for level 0 is the one that stays. Displays
    // without such a state are left as they are.
    if (ec.GetLevel() == 0 && ec.display && ec.display->HasState("level_0") && !forceSimulation)
        ec.display->changeState("level_0", {.forceRebuild = true});
}

void AllianceGateHelper::Select() {
    // Only the player's own gate reacts, at home in peace, and not while a building is being
    // bought.
    if (GlobalVars::isPurchasingBuilding || !Main::IsAtPeacefulHome() || !ec.pm || ec.pm != Main::pm()) return;
    // The introduction to the gate runs once, after the first tutorial is finished; the map editor
    // skips it.
    if (!GlobalVars::inMapEditorMode && OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0 &&
        OwnerTotal(TagEnum::STAT_FTUE_ALLIANCE_GATE) < 1) {
        WinMgr::CloseUIs();
        RailsMgr::Go("alliance_gate_no_friends");
        // Counted and saved at once, so the introduction isn't repeated after a restart.
        ec.pm->SimAdd(TagEnum::STAT_FTUE_ALLIANCE_GATE, 1);
        Main::SavePlayerModel();
    }
    WinMgr::ShowAllianceUpsellWin();
}

void AllianceGateHelper::DoDoubleTapAction() {
    WinMgr::ShowAllianceManagerWin();
}

bool AllianceGateHelper::CanDonate() const {
    return ec.pm && AllianceTroops::CanAsk(*ec.pm);
}

void AllianceGateHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    list.push_back(ActionIconData::Make("action_alliance", "alliance_action_icon"));
    list.back().action = [] { WinMgr::ShowAllianceManagerWin(); };
    // Asking for troops needs an alliance and a live chat connection; otherwise only the alliance
    // icon is offered.
    if (ec.pm && ec.pm->IsInAlliance() && ChatMgr::IsChatConnected())
        list.push_back(AllianceTroops::MakeDonateIcon(ec));
}

void AllianceGateHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (!ec.pm) return;
    const int extra = ec.pm->GetExtraDonationCap();
    // With 20 from the level and 5 extra, room is 25; if the highest level gives 40, the bar shows
    // 25 of 45. The extra is added on both sides, so the bar compares like with like.
    if (const int room = extra + ec.GetCurrentLevelAmount(TagEnum::DONATE); room > 0) {
        const std::string text = std::to_string(room);
        list.push_back(MakeRow("action_sub_donate_capacity", extra > 0 ? AsBonus(text) : text, room,
                               ec.GetMaxLevelAmount(TagEnum::DONATE) + extra));
    }
    AddBonusRow(list, "alliance_bonus", OwnerTotal(TagEnum::alliance_perk_donate_cap));
    AddBonusRow(list, "law_bonus", OwnerTotal(TagEnum::allied_forces_donation));
    if (Main::pm()->GetNation() == TagEnum::FRANCE)
        AddBonusRow(list, "nation_bonus_title", ec.pm->GetFrenchExtraDonation());
    const int storage = ec.GetCurrentLevelAmount(TagEnum::RUBIES);
    // Ruby storage appears only from FIRST_RUBY_AGE on, and only if this level can hold any.
    if (!GlobalVars::EnableAllianceCurrency || ec.pm->GetAge() < FIRST_RUBY_AGE || storage < 1) return;
    const int held = ec.pm->GetTotalStat(TagEnum::RUBIES);
    const std::string text =
        NumericFormatter::ToDelimitedString(held) + " / " + NumericFormatter::ToDelimitedString(storage);
    // The text compares rubies held with storage and turns yellow once it is full, say 1200 held
    // with room for 1000. The bar instead compares this level's storage with that of the highest
    // level.
    list.push_back(MakeRow("action_sub_ruby_storage_capacity",
                           held >= storage ? Extensions::Colorized(text, UIMarkup::yellowColor) : text, storage,
                           ec.GetMaxLevelAmount(TagEnum::RUBIES), "icon_action_RUBIES"));
}

void AllianceGateHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (!ec.pm) return;
    const int extra = ec.pm->GetExtraDonationCap();
    if (const int more = ec.GetNextLevelAmount(TagEnum::DONATE); more > 0) {
        // The extra is part of the current value and of the maximum, but changedAmount takes the
        // level's figure alone, as upgrading doesn't alter the bonus.
        const int now = ec.GetCurrentLevelAmount(TagEnum::DONATE) + extra;
        list.push_back(MakeRow("action_sub_donate_capacity", std::to_string(now), now,
                               ec.GetMaxLevelAmount(TagEnum::DONATE) + extra));
        list.back().changedAmount = std::to_string(more);
    }
    const int more = ec.GetNextLevelAmount(TagEnum::RUBIES);
    // Unlike in FillInfoBarDataList, the owner's age isn't asked here, so the gain is shown even
    // before rubies come into use.
    if (!GlobalVars::EnableAllianceCurrency || more < 1) return;
    const int now = ec.GetCurrentLevelAmount(TagEnum::RUBIES);
    list.push_back(MakeRow("action_sub_ruby_storage_capacity", NumericFormatter::ToDelimitedString(now), now,
                           ec.GetMaxLevelAmount(TagEnum::RUBIES), "icon_action_RUBIES"));
    list.back().changedAmount = NumericFormatter::ToDelimitedString(more);
}

// --- a link that leads a player without an alliance to the gate

namespace {

void OpenGate(const DeepLinkParameters&) {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (Main::pm()->IsInAlliance())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_you_are_in_alliance"));
    // The camera moves before the check below, so a player whose gate still needs repair sees
    // which building the message means.
    Util::CenterCameraOnIsoPosition(gate->isobody->position(), {});
    if (!gate->IsConstructed())
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("global_requires_constructed_building", gate->GetDisplayName()));
    WinMgr::CloseUIs();
    WinMgr::ShowAllianceUpsellWin();
}

// The last entry tells whether the city has a gate at all. OpenGate uses the gate without testing
// for it, so it must run only while this holds.
const DeepLinkActions GATE_LINK = {
    {"alliancegate", OpenGate, [](const DeepLinkParameters&) { return bool(TagQuery::First(TagEnum::alliance_gate)); }},
};

}  // namespace

REGISTER_HELPER(AllianceGateHelper, AllianceGateHelperConfig);

}  // namespace game
