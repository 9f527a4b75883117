/*
 * Keeps an entity's level and hands out what each level brings. LevelUp calls _LevelUp, which sets
 * the new level, gives the temporary amounts, adds the lasting ones and rebuilds the production
 * stat, in that order. Temporary amounts are noted in the m_givenTo lists as they are given, so
 * exactly the same can be taken back later. m_updatedLevelStats is the next level whose temporary
 * amounts are still due.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/TagEnum.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WindowIds.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/ActivationHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/roads/RoadMgr.h"
#include "world/trade/TradeHelperConfig.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"

// An entity's level, and what each level changes for the entity and its player. Some changes are for good, given once
// when the level is reached. The others hold while the city is shown: they are given again each time it is loaded.
namespace game {

int UpgradeHelper::GetLevel() const {
    // Below zero stands for no stored level, and roads and walls then count as level 1. A stored 0
    // stays 0.
    const int level = m_stats.GetPersistent(TagEnum::level);
    return level < 0 && (ec.HasTag(TagEnum::road) || ec.HasTag(TagEnum::wall)) ? 1 : level;
}

// Leaves the production stat cleared, so a caller that raises the level has to follow with
// RaiseProductionLevel, as _LevelUp does.
void UpgradeHelper::SetLevel(int level) {
    m_stats.Set(TagEnum::level, level);
    ClearProductionLevel();
}

void UpgradeHelper::_LevelUp(bool useAlternateResource, bool ignoreSelection) {
    if (ec.HasTag(TagEnum::road)) {
        if (!HasNextUpgradeLevel()) return;
        // Only the road that carries the job asks for the rebate, so other roads that rise with it
        // do not bring it again.
        if (RoadMgr::GetUpgradingRoad() == &ec && ec.IsRebateAvailable())
            ec.GiveRebate_Upgrade_SingleAndExpandedSelection({.isUpgrade = true});
    } else {
        // Find the lowest pieces of the run first: their levels change below.
        const auto* selection = ec.Get<ExpandSelectionHelper>();
        const auto lowest = selection ? selection->GetLowestEntitiesInSelection() : ExpandSelectionHelper::Entities();
        // An entity without a run counts as its own lowest piece.
        const bool isLowest =
            lowest.empty() || std::ranges::count(lowest, &ec, &engine::Ref<EntityController>::Get) > 0;
        if (!HasNextUpgradeLevel() && (isLowest || ignoreSelection)) return;  // otherwise lower pieces of the run rise
        if (ec.IsRebateAvailable()) {
            if (!ec.Has<WallHelper>() || GetLevel() >= 1)  // a new wall has had its rebate when it was placed
                ec.GiveRebate_Upgrade_SingleAndExpandedSelection(
                    {.isUpgrade = true, .useAlternateResource = useAlternateResource});
        } else if (!ignoreSelection) {
            ec.Upgrade_ExpandedSelection(useAlternateResource);
        }
        // In a run with levels 3, 3 and 4, the two lower pieces go on to 4 and the third stops
        // here. With ignoreSelection the piece rises regardless of the others.
        if (!isLowest && !ignoreSelection) return;
    }
    // The level has to change first, because the calls below read it through GetLevel.
    // RaiseProductionLevel also needs to follow, since SetLevel has just cleared that stat.
    SetLevel(GetLevel() + 1);
    RailsMgr::OnFinishUpgrade(ec.entityId, GetLevel());
    UpdateNonPersistentStats(true);
    ProcessPersistentLevelDelta(GetLevel());
    RaiseProductionLevel();
}

void UpgradeHelper::LevelUp(const LevelUpOptions& options) {
    // Kept in a field because _LevelUp is not passed this option.
    m_doRebate = options.doRebate;
    _LevelUp(options.useAlternateResource, options.ignoreSelection);
    WinMgr::RefreshSelectedLabel();
    if (ec.HasTag(TagEnum::storage_building)) Analytics::UserEvent("event_ageup");
    if (HudWinController* hud = m_isTownHall ? WinMgr::hudWin(Load::Never) : nullptr)
        hud->CheckEnableAdvisor(GetLevel());
    if (ec.HasTag(TagEnum::defender_tower_elite))
        ec.FreeFill();
    else if (ec.HasTag(TagEnum::tower_silo))
        RaiseSiloTactic();
}

// Its tactic begins at the first level at which the silo can be activated, and rises with it.
void UpgradeHelper::RaiseSiloTactic() {
    const ActivationHelperConfig* activation = ec.c->activationHelperConfig.Get();
    // Below the minimum level there is no tactic to raise yet.
    if (!activation || GetLevel() < activation->minLevel) return;
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    ec.FreeFill();
    if (PlayerModel* player = Main::pm())
        player->SetSpellLevel(activation->spell, GetLevel() - activation->minLevel + 1);
}

// The second half of a town hall upgrade that FinishUpgrade left in STATE_AGE_READY2. Called in
// any other state, it only drops the request for confirmation.
void UpgradeHelper::AgeUp() {
    m_needsAgeUpConfirmation = false;
    // The next state is accepted too, because the change to it may not have been carried out yet.
    if (m_stateMachine.currentState != STATE_AGE_READY2 && m_stateMachine.nextState != STATE_AGE_READY2) return;
    ec.LevelUp({.useAlternateResource = m_useAlternateResource});
    GoIdle();
    EndJob();
    Main::UpdateEntity(ec);
    SaveNow();
    SpecialDealMgr::SetWaitingForSync();  // the new age has other deals, and may bring crowns that were paid for
}

// Catches up on each level not yet given, up to the current one. Experience is summed on the way
// and shown at the last level only: with 10, 20 and 30 for three levels, the bubble says 60.
void UpgradeHelper::UpdateNonPersistentStats(bool showMessage) {
    int xp = 0;
    for (int level = m_updatedLevelStats; level <= GetLevel(); ++level) {
        xp = ProcessNonPersistentPlayerLevelDelta(level, xp, showMessage && level == GetLevel());
        ProcessNonPersistentItemLevelDelta(level);
        m_updatedLevelStats = level + 1;
    }
}

// Gives the player's half only, yet moves the same counter as UpdateNonPersistentStats and
// UpdateNonPersistentItemStats. Levels passed here are therefore not given to the item by those
// two afterwards. Each level's experience is shown separately, as the sum starts at 0 every time.
void UpgradeHelper::UpdateNonPersistentPlayerStats(bool showMessage) {
    while (m_updatedLevelStats <= GetLevel())
        ProcessNonPersistentPlayerLevelDelta(m_updatedLevelStats++, 0, showMessage);
}

void UpgradeHelper::UpdateNonPersistentItemStats() {
    while (m_updatedLevelStats <= GetLevel()) ProcessNonPersistentItemLevelDelta(m_updatedLevelStats++);
}

// Answers the experience that was given so far.
int UpgradeHelper::ProcessNonPersistentPlayerLevelDelta(int level, int previousXp, bool showMessage) {
    const UpgradeConfig* config = LevelConfig(level);
    if (!config || !ec.pm) return previousXp;
    // Giving and noting belong together: an amount missing from the list could not be taken back
    // by TakeBackFromPlayer.
    const auto give = [&](const DeltaConfig& delta, int shownXp) {
        ec.pm->AddNonPersistent(delta.tag, delta.GetAmount());
        m_givenToPlayer.emplace_back(delta.tag, delta.GetAmount());
        if (delta.tag == TagEnum::XP && showMessage)
            ec.AddBubbleText(NumericFormatter::ToDelimitedString(shownXp) + std::string(UIMarkup::xpIcon));
    };
    int xp = previousXp;
    for (const DeltaConfig& delta : config->nonPersistentPlayerDeltas) {
        // Added before the call, so the bubble already includes this amount.
        if (delta.tag == TagEnum::XP) xp += delta.GetAmount();
        give(delta, xp);
        HudWinController* hud = delta.tag == TagEnum::STAT_SHOULD_SHOW_OIL && Main::IsAtPeacefulHome()
                                    ? WinMgr::hudWin(Load::Never)
                                    : nullptr;
        if (hud) hud->ActivateOilHUD();
    }
    // These go into the same player stats and the same list as the ones above, but do not count
    // towards the returned experience.
    for (const DeltaConfig& delta : config->nonPersistentMaxPlayerDeltas) give(delta, delta.GetAmount());
    return xp;
}

void UpgradeHelper::ProcessNonPersistentItemLevelDelta(int level) {
    const UpgradeConfig* config = LevelConfig(level);
    if (!config) return;
    // The stats and the list must match, because TakeBackFromItem removes each list from the stats
    // it was noted for.
    const auto give = [](const Deltas& deltas, StatsHelper2& stats, Amounts& given) {
        for (const DeltaConfig& delta : deltas) {
            stats.AddNonPersistent(delta.tag, delta.GetAmount());
            given.emplace_back(delta.tag, delta.GetAmount());
        }
    };
    give(config->nonPersistentMaxtItemDeltas, ec.GetMaxStats(), m_givenToItemMax);
    give(config->nonPersistentItemDeltas, m_stats, m_givenToItem);
}

// Adds for good and keeps no record, so it may run once per level reached and must stay out of the
// loops that give amounts again.
void UpgradeHelper::ProcessPersistentLevelDelta(int level) {
    const UpgradeConfig* config = LevelConfig(level);
    if (!config || !ec.pm) return;
    for (const DeltaConfig& delta : config->persistentPlayerDeltas) ec.pm->SimAdd(delta.tag, delta.GetAmount());
}

void UpgradeHelper::TakeBackFromPlayer(bool keepExperience) {
    for (const auto& [stat, amount] : m_givenToPlayer)
        if (ec.pm && !(keepExperience && stat == TagEnum::XP)) ec.pm->SubtractNonPersistent(stat, amount);
    // Emptied even if experience was kept, so that experience can no longer be taken back through
    // this list.
    m_givenToPlayer.clear();
}

void UpgradeHelper::TakeBackFromItem() {
    for (const auto& [stat, amount] : m_givenToItemMax) ec.GetMaxStats().RemoveNonPersistent(stat, amount);
    for (const auto& [stat, amount] : m_givenToItem) m_stats.RemoveNonPersistent(stat, amount);
    m_givenToItemMax.clear();
    m_givenToItem.clear();
}

// The player's experience stays. m_updatedLevelStats is not moved back, so the update methods do
// not by themselves give these levels again.
void UpgradeHelper::RemoveNonPersistentStats() {
    TakeBackFromPlayer(true);
    TakeBackFromItem();
}

// Gives the item levels 1 up to the given one, so level 3 brings three sets of amounts. It ignores
// m_updatedLevelStats and adds to what is there, so earlier amounts have to be taken back first. A
// level out of range changes nothing.
void UpgradeHelper::SetNonPersistentItemStats(int level) {
    if (level < 1 || level > GetMaxLevel()) return;
    for (int i = 1; i <= level; ++i) ProcessNonPersistentItemLevelDelta(i);
}

}  // namespace game
