#pragma once

#include "battle/training/TrainingQueue.h"
#include "battle/training/TroopBucket.h"
#include "battle/training/TroopFactoryHelperConfig.h"

namespace game {

// A building that trains units: barracks, factory, airstrip, the generals' castle and some event buildings.
class TroopFactoryHelper final : public TrainingQueue {
  public:
    using TrainingQueue::TrainingQueue;
    const TroopFactoryHelperConfig& Config() const;

    void Reset() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- the kinds that it offers
    const std::vector<TagEnum>& GetKinds() const override { return Config().troopTypes; }
    const std::vector<TagEnum>& GetTroopTypes() const { return GetKinds(); }
    bool IsTroopUnlocked(TagEnum type) const;
    bool IsTroopAvailableHere(TagEnum type) const;  // this building's level allows it
    bool IsTroopAvailable(TagEnum type) const;
    bool IsAvailable(TagEnum kind) const override { return IsTroopAvailable(kind); }
    Cost<TagEnum> PriceOf(TagEnum kind) const override;
    int32_t HousingOf(TagEnum kind) const override { return TroopData{kind}.Population(); }
    double BuildTimeOf(TagEnum kind) const override { return GetBuildTime(kind, true); }
    std::string PictureOf(TagEnum kind) const override;
    TagEnum CapStat() const override { return Config().capStat; }

    // --- the queue; the caller charges and saves
    void EnqueueTroopProduction(TagEnum troopType);
    void DequeueTroopProduction(TagEnum troopType) { Dequeue(troopType); }
    void RequeueGeneral(TagEnum troopType, int32_t healthPercent);  // trains faster by that percentage
    int32_t GetEnqueuedTroopPopulation() const { return GetEnqueuedHousing(); }
    int32_t GetQueueCapacity() const;  // only information: the army's room limits the queue
    std::vector<TroopBucket> GetTroopBuckets() const;
    bool IsGeneralQueued() const;
    void RefreshProgressBar() { UpdateProgressBar(); }

    // --- training time and blessings (TroopFactoryTimes.cpp)
    double GetBuildTime(TagEnum troopType, bool modify) const;  // modify: with the training blessings
    void ScaleTrainingTime();                                   // when blessings may have begun or ended

    // --- finished units (TroopFactoryProduction.cpp)
    bool CanHoldTroop(TagEnum type) const;
    void AddTroopTrainLifetimeStats(TagEnum type) const;
    void DoBuyThrough(std::string_view classification) override;
    void RefundEventTroops();
    void DoDebug();  // only with developer tools
    static EntityController* FindTroopFactoryEntity(TagEnum troopFactoryType);

    // --- the action bar and the upgrade window (TroopFactoryActions.cpp)
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    void DoDoubleTapAction() override;

  private:
    int64_t GetHoused() const override;
    int64_t GetCapacity() const override;
    TagEnum GetFactoryTag() const override;
    std::string_view GetAnalyticsCategory() const override { return "troops"; }
    bool NeedsRoom(TagEnum kind) const override;
    bool CanDeliver(TagEnum kind) const override;
    void Deliver(TagEnum kind) override { SpawnTroopUsingSpread(kind); }
    void OnBought(TagEnum kind) override;
    void OnQueueChanged() override;
    void UpdateProgressBar() override;
    void UpdateClock() override;

    bool IsAirstrip() const;
    int32_t GetRequiredLevel(TagEnum type) const;
    void SpawnTroopUsingSpread(TagEnum type);
    void SpawnTroopAtBarracks(TagEnum type, EntityController& barracks, const EntityController* spawnPoint);
    void OpenWindow();

    double TimeWithReduction(TagEnum troopType, int64_t percent) const;
    int64_t GetCommonReduction(TagEnum troopType) const;
    struct Blessing {
        int32_t percent = 0;
        double end = 0;          // of the first that ends
        bool isUnknown = false;  // earlier versions saved only that there was one
    };
    int32_t GetBlessingBy(const EntityController& boost) const;
    Blessing GetStandingBlessing() const;  // of all boosts in the city together

    Blessing m_blessing;                // the one included in the queue's clock
    int32_t m_generalRequeueBonus = 0;  // percent
    bool m_requeue = false;             // a general was requeued since the last reset
};

}  // namespace game
