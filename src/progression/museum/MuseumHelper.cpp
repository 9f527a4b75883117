/*
 * Runs the museum building's own behaviour: its introductions, its icon, its reactions to
 * level-ups and the rows about its exhibits. FindDueRail decides which introduction is due, and
 * the icon, CanHarvest and ReadyMuseumFTUE all start from that one answer, so they agree with each
 * other. At the peaceful home a tick refreshes the icon and the off-screen notice from the
 * player's model, ec.pm->sm. Level-ups, and the clearing of a war wing that is switched off, go to
 * the server through ServerHVMREST.
 */
#include "progression/museum/MuseumHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/MuseumUtils.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "server/requests/ServerMuseum.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {
namespace {

// ReadyMuseumFTUE compares the due rail with this name to choose how the rail is started.
constexpr std::string_view FIRST_MUSEUM_RAIL = "Museum";
constexpr int32_t FIRST_MUSEUM_AGE = 7;

// The second level's exhibit is for jewelry, and belongs to the peace wing.
bool IsPeaceful(const ArtifactPtr& artifact) {
    return artifact->Wing() == MuseumWing::PEACE;
}

}  // namespace

void MuseumHelper::Reset() {
    m_guitarPick = nullptr;
    m_hideGuitarPick = m_hideDisabledPick = false;
}

// --- introductions

std::string_view MuseumHelper::FindDueRail() const {
    // An empty name means that nothing is due. MeetsUpgradeFtueRequirements tests just that, so it
    // is false for a building without a player.
    if (RailsMgr::skipAll || !ec.pm) return {};
    const PlayerModel& pm = *ec.pm;
    if (ec.GetLevel() == 0 && pm.GetAge() >= FIRST_MUSEUM_AGE &&
        pm.GetTotalStat(TagEnum::STAT_FTUE_MUSEUM_GUNPOWDER) <= 0)
        return FIRST_MUSEUM_RAIL;
    // The other introductions need level 2 exactly: a museum that reaches level 3 without them no
    // longer gets them.
    if (ec.GetLevel() != 2 || pm.GetTotalStat(TagEnum::STAT_FTUE_MUSEUM_UPGRADE) > 0) return {};
    // Jewelry that already stands in the peace wing rules out both remaining rails.
    if (!pm.sm.GetActiveArtifacts(MuseumWing::PEACE, ArtifactCategory::JEWELRY, ArtifactRegion::ALL).empty()) return {};
    if (std::ranges::any_of(pm.sm.GetBreakableArtifacts(ArtifactCategory::JEWELRY, ArtifactRegion::ALL), IsPeaceful))
        return "Museum_JewelryExhibit";
    // With no breakable peace jewelry the upgrade rail is due instead, unless the inventory is
    // full.
    return pm.sm.IsArtifactInventoryFull() ? std::string_view() : "Museum_Upgrade";
}

void MuseumHelper::ReadyMuseumFTUE() {
    // The selection comes before the check, so the museum gets selected even when no rail starts.
    GameInputArbitrator::DoSelect(ec, false);
    const std::string_view rail = FindDueRail();
    if (!RailsMgr::RailId().empty() || rail.empty()) return;
    // The first rail passes the same stat that FindDueRail tests, so it stops being due once that
    // stat is above 0.
    if (rail == FIRST_MUSEUM_RAIL)
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_MUSEUM_GUNPOWDER, rail);
    else
        RailsMgr::Go(rail);
}

void MuseumHelper::ShowUpgrades() {
    WinMgr::ShowUnseenUpgrades();
}

// --- life

void MuseumHelper::OnAddedToSimulation() {
    if (!Main::IsAtPeacefulHome()) return;
    ServerModel& server = ec.pm->sm;
    if (ec.GetLevel() == 1 && OwnerTotal(TagEnum::STAT_FTUE_MUSEUM) < 1 && RailsMgr::RailId().empty()) {
        if (server.GetArtifactCount() == 0) {
            ec.ReadyFTUE("", GuitarPick::Icon::FTUE);
        } else {
            // The player already owns an artifact, so the prompt is skipped. Raising the stat to 1
            // and saving makes the check above fail from now on.
            ec.pm->SimAdd(TagEnum::STAT_FTUE_MUSEUM, 1);
            Main::SavePlayerModel();
        }
    }
    if (!GlobalVars::EnableMuseumWarWing &&
        !server.GetActiveArtifacts(MuseumWing::WAR, ArtifactCategory::ALL, ArtifactRegion::ALL).empty()) {
        // The local model changes only after the server agrees. If the request fails, the wing
        // stays filled and the check above tries again the next time the building is added. The
        // player is looked up anew in the reply, because it may be gone by then.
        ServerHVMREST::UnequipWing(MuseumWing::WAR, [](bool success) {
            if (success && Main::pm()) Main::pm()->sm.RemoveAllWorldWarArtifactsFromActive();
        });
    }
}

void MuseumHelper::GiveFirstMaterials() const {
    const GameConfig& config = Main::gameConfig();
    // The upgrading config may have no entry for this quality; GetFirstMaterials then gets a null
    // pointer in its place.
    const auto* upgrade = config.artifactUpgradingConfig.Find(ArtifactQuality::REMARKABLE);
    for (const auto& [material, amount] :
         GetFirstMaterials(ec.GetLevel(), *config.artifactCraftingConfig, *config.artifactLevelingConfig,
                           upgrade ? upgrade->get() : nullptr))
        ec.pm->sm.SimAdd(material, amount);
}

void MuseumHelper::OnLevelUp(bool) {
    const int32_t level = ec.GetLevel();
    if (!Main::IsAtPeacefulHome()) return;
    const auto* upgrade = ec.Get<UpgradeHelper>();
    // The server is told when the upgrade was due, not when it was noticed: at time 1000, with 40
    // seconds overdue, it gets 960. Without an UpgradeHelper it gets the current time.
    ServerHVMREST::UpgradeMuseum(level, Main::getUnwarpedTime() - (upgrade ? upgrade->SecondsSinceDue() : 0));
    if (level > 2) return;
    GameInputArbitrator::DoUnselect(false);
    GiveFirstMaterials();
    if (level == 2 && MeetsUpgradeFtueRequirements()) ShowIcon(GuitarPick::Icon::FTUE);
}

void MuseumHelper::SimTick() {
    if (!Main::IsAtPeacefulHome()) return;
    // This goes first, so that the two refreshes below see whatever it changed within the same
    // tick.
    ec.pm->sm.MuseumFixedUpdate();
    UpdateIcon();
    UpdateOffScreenNotification();
}

void MuseumHelper::UpdateOffScreenNotification() {
    // The cap must be above 0, or a museum that holds nothing would count as full with 0 of 0.
    const bool isFull = ec.GetFragmentCap() > 0 && ec.GetFragmentAvailable() >= ec.GetFragmentCap();
    if (!ec.IsUpgrading() && ec.GetLevel() > 0 && (isFull || !ec.pm->sm.GetUpgradedArtifacts().empty()))
        OffScreenNotifMgr::Register(&ec);
    else
        OffScreenNotifMgr::Deregister(&ec);
}

void MuseumHelper::ShowIcon(GuitarPick::Icon icon) {
    // A pick that now belongs to another entity, or shows another icon, is let go so that a
    // fitting one is attached below.
    if (m_guitarPick && (!m_guitarPick->IsOf(ec) || m_guitarPick->icon != icon)) m_guitarPick = nullptr;
    if (!m_guitarPick && ec.GetOverlayComponent()) {
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, icon);
        if (m_guitarPick) m_guitarPick->Object().SetLocalPosition(GlobalVars::MuseumGuitarPickPosition);
    }
    // Nothing is touched while the pick's active state is already the wanted one, which matters
    // because UpdateIcon comes here on every tick that has something to show.
    if (!m_guitarPick || m_guitarPick->Object().IsActiveSelf() == !m_hideGuitarPick) return;
    m_guitarPick->Object().SetActive(!m_hideGuitarPick);
    if (!m_hideGuitarPick) m_guitarPick->ShowEnabledBackground();
}

void MuseumHelper::UpdateIcon() {
    const std::string_view rail = FindDueRail();
    const bool isWaiting = !ec.pm->sm.GetUpgradedArtifacts().empty();
    const bool isDue = !rail.empty();
    // Upgraded artifacts keep the icon up even while the due rail is running; a due rail alone
    // shows it only until that rail starts. When both apply, the FTUE icon wins.
    if (isWaiting || (isDue && RailsMgr::RailId() != rail))
        return ShowIcon(isDue ? GuitarPick::Icon::FTUE : GuitarPick::Icon::Museum_Artifact_Upgrade);
    m_hideDisabledPick = false;
    // The owner is checked first, so a pick that has moved to another entity isn't switched off
    // there.
    if (m_guitarPick && m_guitarPick->IsOf(ec)) m_guitarPick->Object().SetActive(false);
}

bool MuseumHelper::CanHarvest() const {
    return Main::IsAtPeacefulHome() && (!ec.pm->sm.GetUpgradedArtifacts().empty() || MeetsUpgradeFtueRequirements());
}

// --- its window and its rows

void MuseumHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!ec.IsConstructed() || !Main::IsAtPeacefulHome()) return;
    // The action can run after the museum is gone, so it holds a Ref and tests it.
    list.emplace_back(ActionIconData::Make("action_museum", "action_museum")).action = [museum = engine::Ref(&ec)] {
        if (museum) WinMgr::ShowMuseumWin(*museum, MuseumWing::PEACE);
    };
}

void MuseumHelper::DoDoubleTapAction() {
    if (Main::IsAtPeacefulHome() && !ec.IsUpgrading() && ec.GetLevel() > 0)
        WinMgr::ShowMuseumWin(ec, MuseumWing::PEACE);
}

void MuseumHelper::AddExhibitRow(std::vector<InfoBarData>& list, bool withNextLevel) const {
    const MuseumExhibitionsConfig& config = *Main::gameConfig().museumExhibitionsConfig;
    const int32_t level = ec.GetLevel();
    std::string text;
    const auto addLine = [&text](const std::string& line) { text += line + '\n'; };
    for (const MuseumWing wing : {MuseumWing::PEACE, MuseumWing::WAR}) {
        addLine(MiscMessageMgr::GetWithLoc("museum_exhibit_unlock_subtitle", config.GetDisplayNameForWing(wing)));
        for (const auto& [category, exhibition] : config.GetAllExhibitsForWing(wing)) {
            if (MuseumUtils::IsBonusExhibitCategory(category)) continue;
            const int32_t all = config.GetNumExhibits(category, wing);
            const int32_t open = config.GetNumExhibitsAvailable(category, wing, level);
            // With 2 of 6 exhibits open now and 3 at the next level, added is 1 and the text gets
            // 2, 6, the name and 1. A category with none open and none added gets no line.
            const int32_t added = withNextLevel ? config.GetNumExhibitsAvailable(category, wing, level + 1) - open : 0;
            const std::string name = Main::gameConfig().artifactDisplayConfig->GetCategoryDisplayName(category);
            if (added > 0)
                addLine(MiscMessageMgr::GetWithLoc("museum_exhibit_unlock_info_next", open, all, name, added));
            else if (open > 0)
                addLine(MiscMessageMgr::GetWithLoc("museum_exhibit_unlock_info", open, all, name));
        }
        text += '\n';
    }
    // Drops the blank line after the last wing. The text can't be empty here, since both wings add
    // a heading.
    text.pop_back();
    InfoBarData& row = list.emplace_back();
    row.subtitle = MiscMessageMgr::GetWithLoc("museum_exhibit_unlock");
    row.title = std::move(text);
}

void MuseumHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    AddExhibitRow(list, false);
}

void MuseumHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    AddExhibitRow(list, true);
}

// This helper replaces UpgradeHelper for the entity's display, so forward the call.
void MuseumHelper::UpdateDisplay(bool forceSimulation) {
    if (auto* upgrade = ec.Get<UpgradeHelper>()) upgrade->UpdateDisplay(forceSimulation);
}

REGISTER_HELPER(MuseumHelper, MuseumHelperConfig);

}  // namespace game
