/*
 * Keeps the server's side of a player's state in one object, which the Load functions take from
 * JSON replies and the getters hand out. Currencies are ServerAuthStat values, so a change made by
 * the client shows at once and the server's next value for it is dropped. Masteries, expeditions,
 * coalitions and the museum have records of their own that exist as long as the model, while the
 * event record can come and go. The model refers to its PlayerModel without owning it.
 */
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/DateTime.h"
#include "core/EventRequirement.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "liveops/store/VipData.h"
#include "player/server/ServerAuthStat.h"
#include "progression/museum/ArtifactEnums.h"
#include "world/citizens/CitizenLedgerInfo.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

// Nearly everything includes this header, so the records of single features are only declared.
class CoalitionData;
class DailyLoginBonusData;
class EntityController;
class EventData;
class EventStageData;
class ExpeditionData;
class MasteryData;
class MuseumData;
class PlayerModel;
struct Artifact;
struct EventConfig;
struct EventEarnedReward;
struct EventGoalConfig;
struct ExpeditionInfo;
struct PromoConfig;
struct SaleItem;
// Declared with its underlying type, so that functions below can take it by value without the
// definition. The definition has to name the same type.
enum class EventRewardSource : int32_t;

// The part of a player's state that the game server owns. It comes with the server's replies and is never saved here;
// what the player does shows at once, until the server's next value.
class ServerModel {
  public:
    explicit ServerModel(PlayerModel& owner);
    // Defined in ServerModel.cpp: the unique_ptr members point to types that are incomplete here
    // and couldn't be deleted inline.
    ~ServerModel();

    // --- replies (ServerModelLoad.cpp). What a reply doesn't hold, or holds in another form, stays as it was.
    void LoadServerModelData(const JsonValue& data, bool shouldProcessTree);
    void LoadUniversityData(const JsonValue& data, bool shouldProcessTree);
    void LoadExpeditionData(const JsonValue& data);
    const ExpeditionInfo* GetExpeditionInfo(int index) const;
    void LoadCoalitionData(const JsonValue& data);
    void LoadCurrency(const JsonValue& data);
    void LoadVIPData(const JsonValue& data);
    void LoadCitizenLedger(const JsonValue& data);
    void LoadAllDailyLoginBonusData(const JsonValue& data, bool update);  // else the owned ones are cleared first
    void LoadDailyLoginBonusData(const JsonValue& record, bool update);
    void LoadPurchaseCounts(const JsonValue& counts);  // by package hash
    void LoadMuseumData(const JsonValue& data);
    void LoadDailyMuseumData(const JsonValue& data);
    void VideoTipPlayerSync(const JsonValue& data);
    void SyncAvailableFTUEEmissaryRewards(const JsonValue& data);

    // --- amounts that the server holds (ServerModelCurrency.cpp)
    const ServerAuthStat* GetCurrencyInfo(TagEnum tag) const { return FindStat(m_currency, tag); }
    // Gives the whole stat, so a caller can also ask IsDirty, but not change it. It points into a
    // vector and mustn't be kept across calls that may add stats.
    const ServerAuthStat* GetPendingCurrencyInfo(TagEnum tag) const { return FindStat(m_pendingCurrency, tag); }
    int32_t GetCurrency(TagEnum tag) const;
    // Pending amounts have a list of their own. The same tag can be in both lists, with different
    // amounts.
    int32_t GetCurrencyPending(TagEnum tag) const;
    void SimAdd(TagEnum tag, int32_t value);
    void SimSub(TagEnum tag, int32_t value);
    void SimSubPending(TagEnum tag, int32_t value);
    int32_t SimAddWarLoot(TagEnum tag, int32_t value);  // from the pending amount; answers how much found room
    // Answers in two ways: the tag is the result, and isPending is handed back through the
    // reference.
    static TagEnum GetCurrencyTagEnumFromIndex(int32_t index, bool& isPending);

    // --- citizens that running jobs hold (ServerModelLedger.cpp)
    using TargetType = CitizenLedgerInfo::TargetType;
    // An entry is found by type and id together, as the same id may occur under two types. The
    // result points into a vector, so use it before the ledger changes.
    const CitizenLedgerInfo* GetCitizenLedgerInfo(TargetType type, int32_t id) const;
    int32_t GetCitizenUsed(TargetType type, int32_t id) const;
    void StartCitizenTask(TargetType type, int32_t id, int32_t citizens);
    // Takes the type and id with which the task was started; the number of citizens isn't asked
    // for again.
    void StopCitizenTask(TargetType type, int32_t id);

    // --- tactics in the stronghold, by inventory key (ServerModelTactics.cpp)
    struct TroopTacticLevelCount {
        std::string inventoryKey;
        TagEnum spellType{};
        int32_t activeCount = 0, deployedCount = 0, totalCount = 0;  // in the tray, in this battle, held
    };
    int32_t ProcessTroopTacticLevelCount(const std::string& inventoryKey, TagEnum type, int32_t total);
    int32_t GetTroopSpellsTotalCount(TagEnum type) const;
    void UpdateTroopTacticLevels();
    void LoadStrongholdTroopSpells(const JsonValue& data);
    void ResetTroopTacticsDeployCount();
    int32_t ProcessTroopTacticsRequest(TagEnum type, bool addToTray);  // returns the tactic's level
    int32_t ProcessTroopTacticsDeployRequest(TagEnum type, bool& previouslyDeployed, int32_t uniqueDeployLimit);
    // The live list and not a copy: code that loops over it mustn't call anything that adds or
    // removes entries meanwhile.
    const std::vector<TroopTacticLevelCount>& GetTroopTacticLevels() const { return m_troopTacticLevels; }

    // --- coalitions in force
    int32_t GetMaxActiveCoalitions() const;
    // A reference from the coalition record. A caller who needs the state of this moment has to
    // copy it.
    const TagCounts& GetActiveCoalitionsAndLevels() const;
    std::vector<TagEnum> GetActiveCoalitions() const;
    std::vector<TagEnum> GetOffensiveCoalitions() const;
    std::vector<TagEnum> GetDefensiveCoalitions() const;
    std::vector<int32_t> GetCoalitionLevels() const;
    void SyncEmbassy(const EntityController& embassy) const;  // it shows their flags

    // --- sales (ServerModelSales.cpp)
    std::shared_ptr<const PromoConfig> lastPurchasedSale;
    // Has no value until one is set, which is different from holding an empty hash.
    std::optional<std::string> lastPurchasedHash;
    void PurchasedSale(const std::string& hash);
    int32_t GetSaleRemainingAmount(const std::string& hash) const;
    // Bought objects that the player hasn't received yet.
    void AddPendingPurchasedObject(const std::string& inventoryKey, int32_t count);
    // Asks by kind, while objects are added and removed by their full inventory key, so several
    // keys can count towards one answer.
    int32_t GetPendingPurchasedCount(TagEnum kind) const;  // of any level
    std::vector<int32_t> GetPendingPurchasedLevels(TagEnum kind) const;
    void RemovePurchasedObject(const std::string& inventoryKey, int32_t count);

    // --- treasure passes that the player owns (ServerModelPasses.cpp)
    bool HasDailyLoginBonus() const { return m_dailyLoginBonuses.Count() > 0; }
    // Asks without the error log of GetDailyLoginBonus, so it suits callers for whom an absent
    // pass is normal.
    bool HasDailyLoginBonus(const std::string& id) const { return m_dailyLoginBonuses.ContainsKey(id); }
    int32_t GetNumDailyLoginBonuses() const { return m_dailyLoginBonuses.Count(); }
    using TreasurePassesOwned = SmallerDictionary<std::string, std::shared_ptr<DailyLoginBonusData>>;
    // The map itself is handed out, not a copy. Its values are shared pointers: whoever copies one
    // keeps that pass alive even after it is removed from the map.
    const TreasurePassesOwned& GetDailyLoginBonuses() const { return m_dailyLoginBonuses; }  // by id
    std::vector<std::string> GetDailyLoginBonusIds() const;
    // A plain pointer to a pass that the map holds. Removing the pass can destroy it, so look it
    // up again instead of keeping it.
    DailyLoginBonusData* GetDailyLoginBonus(const std::string& id);  // logs an error and returns null if there is none
    const DailyLoginBonusData* GetHighestPriorityDailyLoginBonus() const;
    std::vector<const DailyLoginBonusData*> GetPrioritizedListOfDailyLoginBonus() const;
    // Empties the owned passes only; the queue of finished ones stays, so the player can still be
    // told of them.
    void ClearDailyLoginBonuses() { m_dailyLoginBonuses.Clear(); }
    void ClearDailyLoginBonus(const std::string& id) { m_dailyLoginBonuses.Remove(id); }
    // Appends without looking for duplicates, so an id added twice is queued twice. The pass stays
    // among the owned ones until ClearDailyLoginBonus or ClearDailyLoginBonuses removes it.
    void AddFinishedDailyLoginBonus(std::string id) { m_finishedDailyLoginBonuses.push_back(std::move(id)); }
    std::optional<std::string> GetNextFinishedDailyLoginBonus();  // in the order in which they finished
    void UpdateDailyLoginClaimTimeFromServer(const JsonValue& record);
    void UpdateAllDailyLoginClaimTimesFromServer(const JsonValue& data);
    DateTime GetDailyLoginBonusNextClaimTime() const;  // before 1970 without a pass

    // --- the live event (liveops/events/ServerModelEvents.cpp). Neutral answers without any progress in one.
    void CreateEventData(std::shared_ptr<const EventConfig> event);
    void LoadEventData(const JsonValue& record);
    void ClearEventData();
    // Null while there is no event record, so test it before use. A const model still hands out a
    // record that can be changed, and the pointer is dead once the record is replaced or cleared.
    EventData* GetEventData() const { return m_eventData.get(); }
    EventStageData* GetEventStageData(int32_t index) const;
    void UpdateEventProgress(TagEnum stat, int32_t amount);
    void RewardEventGoal(const EventGoalConfig& goal, int32_t timesCompleted, bool isXPModifier);
    std::set<EventRequirement> GetEventRequirementTokens() const;
    int32_t GetEventXP() const;
    int32_t GetEventRP() const;
    bool CanBeOnEventLeaderboards() const;
    std::string GetEventLeaderboardGroupId() const;
    // A rank that isn't known yet is asked for, and the action runs once it has come.
    using RankAction = std::function<void()>;
    // The action may run after this call has returned, so what it captures has to live that long.
    int32_t GetEventGlobalRank(const RankAction& onReceived = {}) const;
    int32_t GetEventGroupRank(const RankAction& onReceived = {}) const;
    void SetEventGlobalRank(int32_t rank);
    void SetEventGroupRank(int32_t rank);
    std::vector<SaleItem> GetEventEarnedGlobalLeaderboardRewards() const;
    std::vector<SaleItem> GetEventEarnedGroupLeaderboardRewards() const;
    int32_t GetNumUnclaimedEventRewardsAll() const;
    int32_t GetNumUnclaimedEventRewards(EventRewardSource source) const;
    int32_t GetNumClaimedEventRewards(EventRewardSource source) const;
    int32_t GetNumUnclaimedEventPassRewards() const;
    // A reward is addressed by source and id together, here and in the two calls below; an id
    // alone isn't enough.
    bool IsEventRewardEarned(EventRewardSource source, int32_t id) const;
    bool IsEventRewardClaimed(EventRewardSource source, int32_t id) const;
    // Shared ownership lets a caller keep the reward while the event record goes away, for
    // instance while a window still shows it.
    std::shared_ptr<EventEarnedReward> GetEventEarnedReward(EventRewardSource source, int32_t id) const;

    // --- university
    MasteryData& Masteries() const { return *m_masteryData; }
    JsonValue GetMasteryData() const;  // as battles keep it
    std::vector<int32_t> GetCurrentSkillsBeingResearched() const;
    // By reference, unlike the skills above, which come as a copy. SetExpeditionState works on the
    // same record, so a kept reference shows later changes.
    const std::vector<ExpeditionInfo>& GetCurrentExpeditions() const;
    void SetExpeditionState(int index, std::string state);
    void PrepMasteryDataForReplay(const JsonValue& data);
    void LoadNonPersistentMasteryBonuses(bool isWorldWar);

    // --- museum (ServerModelMuseum.cpp): all of it goes on to MuseumData, which explains it
    using ArtifactPtr = std::shared_ptr<Artifact>;
    using Artifacts = std::vector<ArtifactPtr>;
    using SuccessAction = std::function<void(bool success)>;
    const JsonValue& GetMuseumData() const;
    void PrepMuseumDataForReplay(const JsonValue& data);
    void LoadNonPersistentMuseumBonuses(bool isWorldWar);
    void ReloadMuseumNonPersistentBonuses(bool isWorldWar);
    Artifacts GetActiveArtifacts(MuseumWing wing, ArtifactCategory category, ArtifactRegion region) const;
    Artifacts GetArtifactInventory(ArtifactCategory category, ArtifactRegion region, MuseumWing wing) const;
    Artifacts GetAssignableArtifacts(ArtifactCategory exhibit, ArtifactRegion region, MuseumWing wing) const;
    Artifacts GetBreakableArtifacts(ArtifactCategory category, ArtifactRegion region) const;
    Artifacts GetUpgradingArtifacts() const;
    Artifacts GetOwnedArtifacts() const;
    ArtifactPtr FindArtifact(int32_t id) const;
    // Refers to the pointer that is kept, not to a copy. Copy it to hold on to this artifact
    // should another take its place.
    const ArtifactPtr& GetDailyArtifact() const;
    const SmallerDictionary<ArtifactCategory, std::vector<int32_t>>& GetBonusArtifacts() const;
    bool IsArtifactActive(const Artifact& artifact) const;
    bool IsArtifactInventoryFull() const;
    int32_t GetArtifactInventoryCap() const;
    int32_t GetArtifactCount() const;
    int32_t NumArtifactsInInventory() const;
    void AddArtifactToInventory(const ArtifactPtr& artifact);
    void AddDailyArtifactToInventory();
    void RemoveArtifactFromInventory(const Artifact& artifact);
    void AddArtifactToActive(const ArtifactPtr& artifact);
    void RemoveArtifactFromActive(const Artifact& artifact);
    void RemoveArtifactsInBonusExhibit(ArtifactCategory exhibit);
    void RemoveAllWorldWarArtifactsFromActive();
    // Nothing is returned; the outcome arrives as the bool of onComplete. Code that relies on the
    // change belongs in that action and not after the call. The same goes for the other calls that
    // take a SuccessAction.
    void AssignArtifact(const ArtifactPtr& artifact, const ArtifactPtr& original, ArtifactCategory exhibit,
                        SuccessAction onComplete, bool showGlobal);
    void UnassignArtifact(const ArtifactPtr& artifact, ArtifactCategory exhibit, SuccessAction onComplete);
    void StartUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete);
    void CancelUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete);
    // Takes no action, unlike starting and cancelling an upgrade, so there is no outcome to wait
    // for.
    void FinishArtifactUpgrade(Artifact& artifact);
    void LevelUpArtifactModifier(const ArtifactPtr& artifact, int32_t blueprints, int32_t modifier,
                                 SuccessAction onComplete);
    void RerollArtifactModifier(const ArtifactPtr& artifact, int32_t modifier, SuccessAction onComplete);
    // The list is taken by value, so the caller may change or drop its own afterwards; the
    // artifacts themselves stay shared.
    void BreakdownArtifact(Artifacts artifacts, SuccessAction onComplete);
    void IncreaseArtifactCap(SuccessAction onComplete);
    void MuseumFixedUpdate();
    double GetLastMuseumHarvestedTime() const;
    void ResetLastMuseumHarvestTime();
    double GetLastPurchasedMuseumDailyArtifactTime() const;
    double GetLastPurchasedMuseumDailyCurrencyTime() const;
    void OnPurchaseMuseumDailyArtifactSuccess();
    void OnPurchaseMuseumDailyCurrencySuccess();
    DateTime GetDayOnLogin() const;
    int32_t GetDayOfWeekOnLogin() const;
    // Holds ids and not artifacts; FindArtifact leads from an id to its artifact.
    const std::vector<int32_t>& GetUpgradedArtifacts() const;
    void ResetUpgradedArtifacts();
    void RemoveSeenUpgradedArtifacts(const Artifacts& artifacts);
    void RemoveSeenUpgradedArtifact(int32_t id);
    void AddNewlyUpgradeArtifact(int32_t id);

    // --- rewarded tips on videos: only so many in a while, which begins with the first one
    bool CanShowVideoTip() const;
    bool InRangeOfFirstVideoTip() const;
    // Adds without any limit of its own; the count may go past what is allowed in a while.
    void AddTipSeen(int32_t count) { m_videoTipSeenCount += count; }
    // Clears the count only. The time of the first tip stays, so a new period also needs
    // SetFirstTipTimeStamp.
    void ResetTipSeen() { m_videoTipSeenCount = 0; }
    void SetFirstTipTimeStamp(double time);

    // --- what the first emissary brings
    const JsonValue& GetAvailableFTUEEmissaryRewardData() const { return m_availableFTUEEmissaryRewardData; }
    std::vector<std::string> GetAvailableFTUEEmissaryRewardIDs() const;

    VipData vipData;

  private:
    using Stats = std::vector<ServerAuthStat>;
    // Takes the list as an argument, so one search serves both held and pending amounts. The two
    // overloads keep const getters from handing out a stat that can be changed.
    static const ServerAuthStat* FindStat(const Stats& stats, TagEnum tag);
    static ServerAuthStat* FindStat(Stats& stats, TagEnum tag);

    // A reference, so the player has to outlive the model, and the model can't be assigned to
    // another one.
    PlayerModel& pm;
    // The pointers are const but the records aren't. The constructor fills all four and none can
    // be replaced later, which is why the forwarding calls use them without a null test. It also
    // means that a model can't be copied or moved.
    const std::unique_ptr<MasteryData> m_masteryData;
    const std::unique_ptr<ExpeditionData> m_expeditionData;
    const std::unique_ptr<CoalitionData> m_coalitionData;
    const std::unique_ptr<MuseumData> m_museumData;
    std::unique_ptr<EventData> m_eventData;  // none while no event is known
    // Each stat carries its own dirty flag. With 100 held, SimSub(30) shows 70 at once; the next
    // Set(100) merely clears the flag and leaves 70, and the Set after that is taken over.
    Stats m_currency, m_pendingCurrency;
    std::vector<CitizenLedgerInfo> m_ledger;
    std::vector<TroopTacticLevelCount> m_troopTacticLevels;
    TreasurePassesOwned m_dailyLoginBonuses;
    std::deque<std::string> m_finishedDailyLoginBonuses;  // the player is still to be told of them
    // Both map a string to a number, but the strings differ: package hashes in the first,
    // inventory keys in the second. Don't look up one with the key of the other.
    SmallerDictionary<std::string, int32_t> m_purchaseCounts, m_pendingPurchaseObjects;
    JsonValue m_availableFTUEEmissaryRewardData;
    int32_t m_videoTipSeenCount = 0;
    // A whole number, though SetFirstTipTimeStamp takes a double, so fractions of the time aren't
    // kept.
    int64_t m_firstVideoTipTimeStamp = 0;
};

}  // namespace game
