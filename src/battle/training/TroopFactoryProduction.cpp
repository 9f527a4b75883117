/*
 * Takes a unit that has left the queue, finds it a building and reports it to quests and events.
 * SpawnTroopUsingSpread chooses the building, and SpawnTroopAtBarracks adds the unit there, plays
 * its sound and counts it. The rest deals with the queue as a whole, finishing it for crowns or
 * refunding it, and with developer tools.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/training/TroopFactoryHelper.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/UtilPlatform.h"
#include "core/random/UtilRandom.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilResourceMessages.h"

// How a finished unit joins the army.
namespace game {
namespace {

// The constructed building of the kind that houses the fewest units; `first` wins a tie.
EntityController& LeastCrowded(TagEnum kind, EntityController& first) {
    // An event building passed as the first is given up for an ordinary one and is returned only
    // if there is none. After that it takes strictly fewer units to win: among constructed
    // buildings with 12, 8, 8 and 10 units, the earlier 8 is chosen.
    EntityController* best = &first;
    for (const EntityController::Ref& other : TagQuery::All(kind)) {
        if (other->IsEventBuilding()) continue;
        if (best->IsEventBuilding() || (other->IsConstructed() && other->GetTroopCount() < best->GetTroopCount()))
            best = other.Get();
    }
    return *best;
}

}  // namespace

void TroopFactoryHelper::SpawnTroopUsingSpread(TagEnum type) {
    if (TroopConfig::IsAir(type)) QuestMgr::AddLifetimeStat(TagEnum::planes_trained, 1);
    // The unit stays here while this building has space, and in a fort even without it. Only a
    // full building, say 20 of 20, looks for another of its kind.
    if (ec.GetTroopCount() < ec.GetTroopCapacity() || ec.HasTag(TagEnum::fort))
        return SpawnTroopAtBarracks(type, ec, nullptr);
    const bool isEvent = ec.IsEventBuilding();
    // Ground units from an event building are housed in barracks, while air units search by the
    // building's own kind. The event building is still passed on as the spawn point.
    const TagEnum homeKind = isEvent && !Util::IsAirUnit(type) ? TagEnum::barracks : ec.entityId;
    SpawnTroopAtBarracks(type, LeastCrowded(homeKind, ec), isEvent ? &ec : nullptr);
}

void TroopFactoryHelper::SpawnTroopAtBarracks(TagEnum type, EntityController& barracks,
                                              const EntityController* spawnPoint) {
    const bool isGeneral = Util::IsGeneral(type);
    // A general tries a clip of its own first; when Play returns false, the common troop clip is
    // played instead.
    if (!isGeneral || !AudioMgr::Play(type, AudioClipAction::Train))
        AudioMgr::Play(TagEnum::troop, AudioClipAction::Train);
    Util::AddTroopToSimulation(barracks, type, {.spawnPoint = spawnPoint});
    AddTroopTrainLifetimeStats(type);
    // The garrison is emptied and filled again only after the unit has been added, so the new
    // general is already in the army when defenders are chosen.
    if (isGeneral && !ec.IsUpgrading()) {
        ec.RemoveAllGarrisonedDefenders();
        ec.FillGarrisonWithDefenders();
    }
    if (isGeneral) QuestMgr::AddLifetimeStat(TagEnum::train_general, 1);
    // The unit may have gone to a building other than the one that trained it, and that one needs
    // its own update.
    if (&barracks != &ec) Main::UpdateEntity(barracks);
}

void TroopFactoryHelper::OnQueueChanged() {
    WinMgr::OnArmyChanged();
}

void TroopFactoryHelper::AddTroopTrainLifetimeStats(TagEnum type) const {
    PlayerModel& player = *Main::pm();
    // Nothing below counts until this stat reaches 1. The planes_trained and train_general stats
    // are added by the callers, outside this check.
    if (player.GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    const int32_t housing = HousingOf(type);
    if (const TagEnum stat = Tag::FindByParts({"train_", ToText(type)}); stat != TagEnum::NULL_TAG)
        QuestMgr::AddLifetimeStat(stat, 1);
    if (!Util::IsGeneral(type)) player.UpdateEventProgress(Tag::FindByParts({"event_train_", ToText(type)}), 1);
    // The stats of a single kind count units, while the totals count housing: a barracks unit with
    // a housing of 5 adds 1 to its own stat and 5 to train_troops.
    if (Util::IsBarracksUnit(type) || TroopConfig::IsFactoryUnit(type)) {
        QuestMgr::AddLifetimeStat(TagEnum::train_troops, housing);
        player.UpdateEventProgress(TagEnum::event_train_troops, housing);
    }
    if (TroopConfig::HasNation(type, ec.GetNation(), TroopConfig::GetUpgradeLevel(type)))
        player.UpdateEventProgress(TagEnum::event_train_unique_troops, housing);
}

void TroopFactoryHelper::DoBuyThrough(std::string_view classification) {
    // In time warp mode developers skip ahead by the time of the whole queue instead of paying
    // crowns.
    if (GlobalVars::timeWarpMode && Util::HasDeveloperTools() && !RailsMgr::IsEnabled())
        Main::TimeWarp(GetRemainingTimeInQueues());
    else
        TrainingQueue::DoBuyThrough(classification);
}

void TroopFactoryHelper::RefundEventTroops() {
    while (!m_entries.empty()) {
        const TagEnum kind = m_entries.front().kind;
        // The price is read while the unit is still queued, because RefundOf averages over what
        // the queued ones have cost. Each pass refunds and removes one unit, and the save follows
        // once at the end.
        const Cost<TagEnum> price = RefundOf(kind);
        Util::AddOrWarn(*ec.pm, price.ResourceType, price.Amount);
        Dequeue(kind);
    }
    SaveWithPlayer();
}

void TroopFactoryHelper::DoDebug() {
    constexpr int SQUADS = 5;
    constexpr TagEnum SQUAD[] = {TagEnum::soldier, TagEnum::archer, TagEnum::rangedcav, TagEnum::supplywagon,
                                 TagEnum::batteringram};
    if (!Util::HasDeveloperTools()) return;
    // Five squads of five kinds add 25 units, without a price or a check for room here.
    for (int i = 0; i < SQUADS; ++i)
        for (const TagEnum kind : SQUAD) Util::AddTroopToSimulation(ec, kind);
}

EntityController* TroopFactoryHelper::FindTroopFactoryEntity(TagEnum troopFactoryType) {
    const EntityController::Entities factories = TagQuery::AllAlive(troopFactoryType);
    if (factories.empty()) return nullptr;
    // RandomRange leaves out its upper end, so three factories give an index from 0 to 2. The
    // check for an empty list must come first, as there would be no valid index.
    return factories[static_cast<size_t>(Util::RandomRange(0, static_cast<int32_t>(factories.size())))].Get();
}

}  // namespace game
