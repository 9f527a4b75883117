/*
 * Works out which consumables the archive unlocks at which level, checks its capacity, and runs
 * the window and the icon of the building. SimTick picks the icon from the same two conditions
 * that DoHarvest tests at a tap, with the lesson ahead of the video, so both must keep the same
 * priority. Finishing either offer makes its condition false, and the next tick at the peaceful
 * home then swaps or hides the icon.
 */
#include "world/items/ArchiveHelper.h"

#include <limits>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/items/Consumable.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/windows/WinMgrArchive.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {
namespace {

constexpr std::string_view MANUALS_RAIL = "archive_upgrade_manuals";

// The lesson's last step marks it as done. If the lesson can't start, mark it here; otherwise each tap would try again.
void StartManualsLesson(PlayerModel& player) {
    RailsMgr::Go(MANUALS_RAIL);
    // MeetsUpgradeFtueRequirements has already ruled out a running rail, so being enabled now
    // means that the lesson has started.
    if (RailsMgr::IsEnabled()) return;
    player.SimAdd(TagEnum::STAT_FTUE_ARCHIVE_UPGRADE_MANUALS, 1);
    Main::SavePlayerModel();
}

// Without an archive in the world, the limit comes from level 0 of its configured upgrades. A
// result of 0 means no limit to ArchiveOverCapacityCheck.
int32_t GetConsumableLimit() {
    if (const auto archive = TagQuery::FirstOfKind(TagEnum::archive))
        return archive->GetStats().Get(TagEnum::consumable_limit);
    const EntityConfig* kind = EntityConfig::Get(TagEnum::archive);
    const UpgradeHelperConfig* upgrades = kind ? kind->upgradeHelperConfig.Get() : nullptr;
    return upgrades ? upgrades->GetTotalAmountNonPersistentItemAtLevel(TagEnum::consumable_limit, 0) : 0;
}

}  // namespace

bool ArchiveHelper::CanUseConsumable(TagEnum type, int32_t level) const {
    return ec.GetStats().Get(type) >= level;
}

// Adds up the deltas until they reach the wanted level, so the upgrades must come in ascending
// order. If level 1 gives 1 and level 4 gives 2 more, the sum is 1 and then 3, and a consumable of
// level 2 needs archive level 4.
int32_t ArchiveHelper::GetLevelRequiredForConsumable(TagEnum type, int32_t level) {
    int32_t unlocked = 0;
    for (const UpgradeConfig& upgrade : UpgradeConfigsOf(TagEnum::archive)) {
        for (const DeltaConfig& delta : upgrade.nonPersistentItemDeltas)
            if (delta.tag == type) unlocked += delta.amount;
        if (unlocked >= level) return upgrade.level;
    }
    return std::numeric_limits<int32_t>::max();
}

std::vector<std::pair<TagEnum, int>> ArchiveHelper::GetNewConsumables() const {
    std::vector<std::pair<TagEnum, int>> unlocks;
    const UpgradeHelperConfig* upgrades = ec.c->upgradeHelperConfig.Get();
    if (!upgrades) return unlocks;
    for (const auto& item : Main::gameConfig().consumables) {
        const int now = upgrades->GetTotalAmountNonPersistentItemAtLevel(item->id, ec.GetLevel());
        const int next = upgrades->GetTotalAmountNonPersistentItemAtLevel(item->id, ec.GetLevel() + 1);
        // Lists just the levels that the next upgrade adds: with now = 2 and next = 4 these are 3
        // and 4, and with equal totals none.
        for (int level = now + 1; level <= next; ++level) unlocks.emplace_back(item->id, level);
    }
    return unlocks;
}

// Reaching the limit exactly is allowed: with 95 held and a limit of 100, 5 more pass and 6 don't.
// The sum is taken in 64 bits, so a large amount can't overflow it.
bool Util::ArchiveOverCapacityCheck(const Consumable& item, int32_t amount) {
    const int32_t* held = Main::player()->GetArchiveInventory().Find(item);
    const int32_t limit = GetConsumableLimit();
    return held && limit > 0 && int64_t{*held} + amount > limit;
}

// --- its window

bool ArchiveHelper::IsOpen() const {
    return !ec.IsUpgrading() && ec.GetLevel() >= 1;
}

void ArchiveHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!IsOpen()) return;
    ActionIconData icon = ActionIconData::Make("museum_view", "archive_action");
    icon.id = "action_archive_view";
    icon.action = [] { WinMgr::ShowArchiveWin(); };
    list.push_back(std::move(icon));
}

void ArchiveHelper::DoDoubleTapAction() {
    if (IsOpen()) WinMgr::ShowArchiveWin();
}

// --- the icon over it

bool ArchiveHelper::MeetsUpgradeFtueRequirements() const {
    return !ec.IsFTUEReady() && ec.GetLevel() >= 1 && !RailsMgr::IsEnabled() &&
           OwnerTotal(TagEnum::STAT_FTUE_ARCHIVE_UPGRADE_MANUALS) <= 0;
}

bool ArchiveHelper::MeetsVideoAdsRequirements() const {
    return GlobalVars::EnableVideoRewardsSpeedUp && !hasSeenVideoPick && ec.pm &&
           ec.pm->GetSpeedupVideosRemaining() > 0 && ec.IsConstructed() && !ec.IsFTUEReady();
}

void ArchiveHelper::DoHarvest(HarvestOptions) {
    if (MeetsUpgradeFtueRequirements()) return StartManualsLesson(*ec.pm);
    // CanHarvest doesn't ask about a running rail in the video case, so a tap during a lesson can
    // get here and must do nothing.
    if (RailsMgr::IsEnabled() || !MeetsVideoAdsRequirements()) return;
    hasSeenVideoPick = true;
    WinMgr::ShowArchiveWin();
}

void ArchiveHelper::SimTick() {
    if (!Main::IsAtPeacefulHome()) return;
    // A pick that now belongs to another entity must not be shown or hidden from here.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    if (MeetsUpgradeFtueRequirements())
        ShowPick(GuitarPick::Icon::FTUE);
    else if (MeetsVideoAdsRequirements() && !RailsMgr::IsEnabled())
        ShowPick(GuitarPick::Icon::Video);
    else if (m_guitarPick)
        Util::DisableGameObject(&m_guitarPick->Object());
}

// Runs at each tick while an offer stands, so it attaches a pick only if there is none or the icon
// has changed. Just then it also drops the selection; if the player selects the archive later, the
// pick isn't enabled again until that ends.
void ArchiveHelper::ShowPick(GuitarPick::Icon icon) {
    if (!m_guitarPick || m_guitarPick->icon != icon) {
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, icon);
        if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    }
    if (!m_guitarPick || ec.IsSelected()) return;
    Util::EnableGameObject(&m_guitarPick->Object());
    m_guitarPick->ShowEnabledBackground();
}

REGISTER_HELPER(ArchiveHelper, ArchiveHelperConfig);

}  // namespace game
