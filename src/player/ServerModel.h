#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/JsonValue.h"
#include "core/SmallerDictionary.h"
#include "engine/Pending.h"
#include "player/ServerAuthStat.h"
#include "world/CitizenLedgerInfo.h"
#include "world/CoalitionData.h"

namespace game {

class PlayerModel;

// The part of a player's state that the game server owns. It comes with the server's replies and is never saved here;
// what the player does shows at once, until the server's next value.
class ServerModel {
  public:
    explicit ServerModel(PlayerModel& owner) : pm(owner) {}

    // --- replies (ServerModelLoad.cpp). What a reply doesn't hold, or holds in another form, stays as it was.
    void LoadServerModelData(const JsonValue& data, bool shouldProcessTree);
    void LoadCoalitionData(const JsonValue& data);
    void LoadCurrency(const JsonValue& data);
    void LoadCitizenLedger(const JsonValue& data);
    void VideoTipPlayerSync(const JsonValue& data);
    void SyncAvailableFTUEEmissaryRewards(const JsonValue& data);

    // --- amounts that the server holds (ServerModelCurrency.cpp)
    const ServerAuthStat* GetCurrencyInfo(TagEnum tag) const { return FindStat(m_currency, tag); }
    const ServerAuthStat* GetPendingCurrencyInfo(TagEnum tag) const { return FindStat(m_pendingCurrency, tag); }
    int32_t GetCurrency(TagEnum tag) const;
    int32_t GetCurrencyPending(TagEnum tag) const;
    void SimAdd(TagEnum tag, int32_t value);
    void SimSub(TagEnum tag, int32_t value);
    void SimSubPending(TagEnum tag, int32_t value);
    int32_t SimAddWarLoot(TagEnum tag, int32_t value);  // from the pending amount; answers how much found room
    static TagEnum GetCurrencyTagEnumFromIndex(int32_t index, bool& isPending);

    // --- citizens that running jobs hold (ServerModelLedger.cpp)
    using TargetType = CitizenLedgerInfo::TargetType;
    const CitizenLedgerInfo* GetCitizenLedgerInfo(TargetType type, int32_t id) const;
    int32_t GetCitizenUsed(TargetType type, int32_t id) const;
    void StartCitizenTask(TargetType type, int32_t id, int32_t citizens);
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
    int32_t ProcessTroopTacticsRequest(TagEnum type, bool addToTray);  // the tactic's level
    int32_t ProcessTroopTacticsDeployRequest(TagEnum type, bool& previouslyDeployed, int32_t uniqueDeployLimit);
    const std::vector<TroopTacticLevelCount>& GetTroopTacticLevels() const { return m_troopTacticLevels; }

    // --- coalitions in force
    int32_t GetMaxActiveCoalitions() const { return m_coalitionData.GetMaxActiveCoalitions(); }
    const TagCounts& GetActiveCoalitionsAndLevels() const { return m_coalitionData.GetActiveCoalitionsAndLevels(); }
    std::vector<TagEnum> GetActiveCoalitions() const;
    std::vector<TagEnum> GetOffensiveCoalitions() const;
    std::vector<TagEnum> GetDefensiveCoalitions() const;
    std::vector<int32_t> GetCoalitionLevels() const;

    // --- bought objects that the player hasn't received yet
    void AddPendingPurchasedObject(const std::string& inventoryKey, int32_t count);
    int32_t GetPendingPurchasedCount(TagEnum kind) const;  // of any level
    void RemovePurchasedObject(const std::string& inventoryKey, int32_t count);

    PENDING("museum, university and live events: what they add to stats, and their progress");
    void LoadMasteryNonPersistentBonuses(bool) {}
    void LoadMuseumNonPersistentBonuses(bool) {}
    void ReloadMuseumNonPersistentBonuses(bool) {}
    void UpdateEventProgress(TagEnum, int32_t) {}
    void ClearEventData() {}

    int32_t m_videoTipSeenCount = 0;
    int64_t m_firstVideoTipTimeStamp = 0;
    JsonValue m_availableFTUEEmissaryRewardData;

  private:
    using Stats = std::vector<ServerAuthStat>;
    static const ServerAuthStat* FindStat(const Stats& stats, TagEnum tag);
    static ServerAuthStat* FindStat(Stats& stats, TagEnum tag);

    PlayerModel& pm;
    Stats m_currency, m_pendingCurrency;
    std::vector<CitizenLedgerInfo> m_ledger;
    std::vector<TroopTacticLevelCount> m_troopTacticLevels;
    CoalitionData m_coalitionData;
    SmallerDictionary<std::string, int32_t> m_pendingPurchaseObjects;
};

}  // namespace game
