#pragma once

#include <string>
#include <vector>

#include "battle/army/TroopModel.h"
#include "core/collections/SmallerDictionary.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// One kind of defender that a ruin sends out.
struct PartisanConfig {
    explicit PartisanConfig(const BXmlNode& node);

    TagEnum type;    // COALITION and defender_unique_unit stand for the owner's own
    TagEnum nation;  // NULL_TAG: the owner's
    int amount;
    int level;                                              // below 1: it follows from the kind
    TagEnum source;                                         // source_artifact_mod, or none
    SmallerDictionary<TagEnum, int> uniqueDefenderAmounts;  // by kind, for an entry without an amount
};

class PartisanHelperConfig {
  public:
    explicit PartisanHelperConfig(const BXmlNode& node);
    const PartisanConfig& GetRandomDefender() const;  // draws from the battle stream; there must be one

    std::vector<PartisanConfig> partisans;
    TagEnum defenderSource;       // the stat that ordinary entries need above 0
    TagEnum artifactModSource;    // the stat that counts the entries of artifacts
    bool useUnspawnedDefenders;   // the defenders that the building still holds come out
    bool spawnPartisans;          // the entries of `partisans` come out as well
    float startingDamagePercent;  // the share of their health that is missing at the start
    bool useGeneralDefenderTitle;
    int numRandomDefenders;  // if at least 1, this many entries are drawn at random instead of using all
};

// The last stand: when the building is destroyed, defenders come out of its ruin, one per step.
class PartisanHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const PartisanHelperConfig& Config() const;

    void Reset() override;
    void OnDeath() override;
    void SimTick() override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    float GetLastStandDamagePercent() const { return Config().startingDamagePercent; }
    bool CheckRequirementTags(TagEnum source) const;
    // For a COALITION entry, each of these three may draw from the battle stream.
    TagEnum GetDefenderType(const PartisanConfig& entry) const;
    int GetDefenderLevel(const PartisanConfig& entry) const;
    int GetNumDefenders(const PartisanConfig& entry, TagEnum kind, int level, bool checkWarAndPeace) const;

  private:
    TagEnum GetNation(const PartisanConfig& entry) const;
    TagEnum GetRandomHighestLevelDefensiveCoalition() const;
    void AddDefenderToSpawn(const PartisanConfig& entry);
    void SpawnDefender(TagEnum kind, int level, TagEnum nation);
    void PopulateGeneralDefenders(TagEnum general);
    engine::Vector3 TakeNextPlace();
    std::string Describe(const PartisanConfig& entry) const;

    std::vector<TroopModel> m_defendersToSpawn;
    size_t m_predefinedOffsetIndex = 0;
};

}  // namespace game
