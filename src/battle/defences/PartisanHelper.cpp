/*
 * Sends defenders out of a building when it dies. OnDeath checks the owner's bonuses and fills a
 * queue with the defenders that had not come out yet, with the configured entries, or with random
 * draws from these. SimTick then takes one unit at a time off the front, and SpawnDefender puts it
 * at the next of the fixed places around the centre. A general who comes out adds a retinue to the
 * end of the same queue. The info rows use the same methods for kind, level and number to describe
 * the defenders beforehand.
 */
#include "battle/defences/PartisanHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/defences/GeneralDefence.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/IsoBody.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/museum/UtilArtifacts.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

namespace {

// Where the defenders appear in turn, as shares of the ruin's half width.
constexpr engine::Vector2 PARTISAN_OFFSETS[] = {{0.5f, 0},    {-0.5f, 0},    {0, 0.5f},      {0, -0.5f},
                                                {0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f}, {-0.5f, 0.5f}};
// Taken off the half width before the share is applied: a half width of 2.125 leaves 2, so a share
// of 0.5 puts the defender 1 away from the centre.
constexpr float PARTISAN_INSET = 0.125f;

// Kinds that appear at the highest level that any of the city's spawners sends.
struct SpawnedLevel {
    TagEnum kind;
    int (*atHome)(), (*inBattle)();
};
constexpr SpawnedLevel SPAWNED_LEVELS[] = {
    {TagEnum::defender_soldier, Util::GetHighestGarrisonDefenderLevel, BattleMgr::GetHighestGarrisonDefenderLevel},
    {TagEnum::defender_cavalry, Util::GetHighestForestDefenderLevel, BattleMgr::GetForestDefendersLevel},
    {TagEnum::defender_heavytank, Util::GetHighestHeavyTankDefenderLevel, BattleMgr::GetHighestHeavyTankDefenderLevel},
    {TagEnum::defender_unique_soldier, Util::GetHighestUniqueUnitDefenderLevel, BattleMgr::GetUniqueUnitDefenderLevel},
    {TagEnum::defender_unique_archer, Util::GetHighestUniqueUnitDefenderLevel, BattleMgr::GetUniqueUnitDefenderLevel},
    {TagEnum::defender_unique_cavalry, Util::GetHighestUniqueUnitDefenderLevel, BattleMgr::GetUniqueUnitDefenderLevel},
    {TagEnum::defender_merc_industrial_heavytank, Util::GetHighestMercIndustrialHeavyTankDefenderLevel,
     BattleMgr::GetHighestMercIndustrialHeavyTankDefenderLevel},
};

}  // namespace

// An amount or level of 0 means that the entry doesn't fix it; GetNumDefenders and
// GetDefenderLevel then work it out from other sources.
PartisanConfig::PartisanConfig(const BXmlNode& node)
    : type(Util::BXmlTagEnumNoEdit(node, "type")),
      nation(Util::BXmlTagEnumNoEdit(node, "nation")),
      amount(Util::BXmlInt(node, "amount", 0)),
      level(Util::BXmlInt(node, "level", 0)),
      source(Util::BXmlTagEnumNoEdit(node, "source")) {
    for (const BXmlNode& entry : node.FindChildren("defenderAmounts"))
        uniqueDefenderAmounts.Set(Util::BXmlTagEnumNoEdit(entry, "type"), Util::BXmlInt(entry, "amount", 0));
}

PartisanHelperConfig::PartisanHelperConfig(const BXmlNode& node)
    : defenderSource(Util::BXmlTagEnumNoEdit(node, "defenderSource")),
      artifactModSource(Util::BXmlTagEnumNoEdit(node, "artifactModSource")),
      useUnspawnedDefenders(Util::BXmlBool(node, "useUnspawnedDefenders", false)),
      spawnPartisans(Util::BXmlBool(node, "spawnPartisans", false)),
      startingDamagePercent(Util::BXmlFloat(node, "startingDamagePercent", 0)),
      useGeneralDefenderTitle(Util::BXmlBool(node, "useGeneralDefenderTitle", false)),
      numRandomDefenders(Util::BXmlInt(node, "numRandomDefenders", 0)) {
    for (const BXmlNode& entry : node.FindChildren("defender")) partisans.emplace_back(entry);
}

// The list must not be empty, or the upper bound would be -1 and no index valid. OnDeath checks
// this before it calls.
const PartisanConfig& PartisanHelperConfig::GetRandomDefender() const {
    return partisans[static_cast<size_t>(
        Util::RandomRangeInclusiveForBattle(0, static_cast<int>(partisans.size()) - 1))];
}

const PartisanHelperConfig& PartisanHelper::Config() const {
    return *ec.c->partisanHelperConfig;
}

void PartisanHelper::Reset() {
    m_defendersToSpawn.clear();
    m_predefinedOffsetIndex = 0;
}

// --- who comes out

bool PartisanHelper::CheckRequirementTags(TagEnum source) const {
    const PartisanHelperConfig& config = Config();
    if (source != TagEnum::source_artifact_mod)
        return config.defenderSource == TagEnum::NULL_TAG || OwnerTotal(config.defenderSource) > 0;
    return config.artifactModSource == TagEnum::NULL_TAG ? config.numRandomDefenders > 0
                                                         : OwnerTotal(config.artifactModSource) > 0;
}

void PartisanHelper::OnDeath() {
    const PartisanHelperConfig& config = Config();
    // One fulfilled condition is enough to go on; AddDefenderToSpawn tests the source of each
    // entry again.
    if (!CheckRequirementTags(TagEnum::NULL_TAG) && !CheckRequirementTags(TagEnum::source_artifact_mod)) return;
    if (config.useUnspawnedDefenders) {
        std::ranges::copy(ec.GetUnspawnedDefenders(), std::back_inserter(m_defendersToSpawn));
        if (!config.spawnPartisans) return;
    }
    // Either the whole list is queued or numRandomDefenders draws from it, in which an entry can
    // turn up more than once.
    if (config.numRandomDefenders < 1)
        for (const PartisanConfig& entry : config.partisans) AddDefenderToSpawn(entry);
    for (int i = 0; i < config.numRandomDefenders && !config.partisans.empty(); ++i) {
        // A copy, so that the amount of 1 doesn't change the shared config. For a coalition this 1
        // is still multiplied by its troop amount.
        PartisanConfig entry = config.GetRandomDefender();
        entry.amount = 1;
        AddDefenderToSpawn(entry);
    }
}

void PartisanHelper::AddDefenderToSpawn(const PartisanConfig& entry) {
    const TagEnum kind = GetDefenderType(entry);
    if (kind == TagEnum::NULL_TAG) return;
    const int level = GetDefenderLevel(entry);
    const int count = CheckRequirementTags(entry.source) ? GetNumDefenders(entry, kind, level, false) : 0;
    // An entry whose count is 0 is queued as well; SimTick discards it without a spawn, at the
    // cost of one tick.
    m_defendersToSpawn.emplace_back(kind, level, GetNation(entry), count);
}

TagEnum PartisanHelper::GetNation(const PartisanConfig& entry) const {
    return entry.nation == TagEnum::NULL_TAG ? ec.pm->GetNation() : entry.nation;
}

TagEnum PartisanHelper::GetDefenderType(const PartisanConfig& entry) const {
    if (entry.type == TagEnum::COALITION) return GetRandomHighestLevelDefensiveCoalition();
    return entry.type == TagEnum::defender_unique_unit ? NationConfig::GetUniqueDefender(ec.pm->GetNation())
                                                       : entry.type;
}

TagEnum PartisanHelper::GetRandomHighestLevelDefensiveCoalition() const {
    const EntityConfig* armory = EntityConfig::Get(TagEnum::armory);
    const auto embassy = TagQuery::First(TagEnum::embassy);
    if (!armory || !armory->armoryHelperConfig || !embassy || embassy->GetLevel() == 0) return TagEnum::NULL_TAG;
    std::vector<TagEnum> candidates;
    int best = -1;
    for (TagEnum coalition : armory->armoryHelperConfig->coalitionTypes) {
        const int level = ec.pm->GetCoalitionLevel(coalition);
        // The best level is raised only by coalitions that pass these tests, so a higher one that
        // can't defend or needs a better embassy doesn't shut out the others.
        if (level < best || !Util::IsDefensiveCoalition(coalition) ||
            embassy->GetLevel() < Util::GetEmbassyRequirement(coalition, *ec.pm, true))
            continue;
        // The exchange stores the new best level and returns the old one: a higher level empties
        // the list, an equal one joins it. Levels 2, 4, 3, 4 leave the two coalitions at 4.
        if (std::exchange(best, level) < level) candidates.clear();
        candidates.push_back(coalition);
    }
    if (candidates.empty()) return TagEnum::NULL_TAG;
    return candidates[static_cast<size_t>(Util::RandomRangeForBattle(0, static_cast<int>(candidates.size())))];
}

int PartisanHelper::GetDefenderLevel(const PartisanConfig& entry) const {
    if (entry.level >= 1) return entry.level;
    if (ec.entityId == TagEnum::parliament) return ec.GetStats().Get(TagEnum::defender_soldier_level);
    const TagEnum kind = GetDefenderType(entry);
    // GetDefenderType has drawn again here and may have picked another coalition than the one
    // queued. The level fits both, because the draw is among coalitions of equal level.
    if (entry.type == TagEnum::COALITION) return ec.pm->GetCoalitionLevel(kind);
    const auto* spawned = std::ranges::find(SPAWNED_LEVELS, kind, &SpawnedLevel::kind);
    if (spawned == std::end(SPAWNED_LEVELS)) return ec.pm->GetTroopLevel(kind);
    return Main::IsAtPeacefulHome() ? spawned->atHome() : spawned->inBattle();
}

int PartisanHelper::GetNumDefenders(const PartisanConfig& entry, TagEnum kind, int level, bool checkWarAndPeace) const {
    // For an artifact entry the modifier gives the number and the amount is ignored. The spawn
    // queue uses the owner's total, the info rows the highest active level.
    if (entry.source == TagEnum::source_artifact_mod) {
        const TagEnum modifier = Config().artifactModSource;
        return checkWarAndPeace ? Util::GetActiveModifierMaxLevel(modifier) : OwnerTotal(modifier);
    }
    // With no amount of either sort, the building decides: a food mine and the parliament take the
    // number from an owner's bonus, others send nobody.
    if (entry.amount < 1 && entry.uniqueDefenderAmounts.Count() == 0) {
        if (ec.HasTag(TagEnum::food_mine)) return OwnerTotal(TagEnum::PARTISAN_DEFENDERS);
        return ec.entityId == TagEnum::parliament ? OwnerTotal(TagEnum::parliamentary_guards_partisan) : 0;
    }
    if (entry.amount < 1) {
        const int* amount = entry.uniqueDefenderAmounts.Find(GetDefenderType(entry));
        return amount ? *amount : 0;
    }
    // Describe passes NULL_TAG and so gets the plain amount. With the kind given, a coalition
    // entry of amount 2 and a troop amount of 5 at this level makes 10 units.
    if (kind == TagEnum::NULL_TAG || entry.type != TagEnum::COALITION) return entry.amount;
    const CoalitionHelperConfig* coalition = CoalitionHelperConfig::Get(kind);
    return coalition ? entry.amount * coalition->GetCoalitionTroopAmount(level) : 0;
}

// --- coming out

void PartisanHelper::SimTick() {
    if (m_defendersToSpawn.empty() || !ec.IsConstructed()) return;
    // A copy, because the entry may be erased on the next line, and SpawnDefender may append a
    // retinue and so move the vector's contents.
    const TroopModel next = m_defendersToSpawn.front();
    // An entry of 3 spawns on three ticks and is erased on the third, when its count reaches 0.
    // One that starts at 0 drops to -1 and is erased with no spawn.
    if (--m_defendersToSpawn.front().numTroops <= 0) m_defendersToSpawn.erase(m_defendersToSpawn.begin());
    if (next.numTroops > 0) SpawnDefender(next.troopType, next.level, next.nation);
}

engine::Vector3 PartisanHelper::TakeNextPlace() {
    // The ninth defender gets the first offset again. A place is used up even if the unit then
    // can't be created.
    const engine::Vector2 offset = PARTISAN_OFFSETS[m_predefinedOffsetIndex++ % std::size(PARTISAN_OFFSETS)];
    const engine::Bounds ruin = ec.isobody->GetBounds();
    return ruin.center + engine::Vector3((ruin.extents.x - PARTISAN_INSET) * offset.x,
                                         (ruin.extents.y - PARTISAN_INSET) * offset.y, 0);
}

void PartisanHelper::SpawnDefender(TagEnum kind, int level, TagEnum nation) {
    if (const CoalitionHelperConfig* coalition = Util::IsCoalition(kind) ? CoalitionHelperConfig::Get(kind) : nullptr)
        kind = coalition->GetCoalitionTroopType(level);
    EntityController* unit = Defence::CreateUnit(ec.pm, kind, level, TakeNextPlace(), nation);
    if (!unit) return;
    if (!unit->HasTag(TagEnum::defender)) unit->SwitchToDefense();
    unit->m_creatingFactory = &ec;
    unit->SetStartingDamagePercent(GetLastStandDamagePercent());
    if (unit->IsGeneral()) {
        // The retinue goes behind the defenders already waiting. Its entries keep their counts,
        // which SimTick works off like the others.
        PopulateGeneralDefenders(kind);
        BattleMgr::RecordGeneralDefenseActivation(*unit);
    }
    Defence::SendIntoBattle(*unit);
}

void PartisanHelper::PopulateGeneralDefenders(TagEnum general) {
    std::ranges::copy(GeneralDefence::GetRetinue(ec, general), std::back_inserter(m_defendersToSpawn));
}

// --- info rows

// Empty for an entry that sends nobody.
std::string PartisanHelper::Describe(const PartisanConfig& entry) const {
    const bool isAllowed = CheckRequirementTags(TagEnum::NULL_TAG) || CheckRequirementTags(Config().artifactModSource);
    const int count = isAllowed ? GetNumDefenders(entry, TagEnum::NULL_TAG, 1, true) : 0;
    // The random draw is made in OnDeath, so for such a building the names are listed whatever
    // their count, and below without a number.
    if (count < 1 && Config().numRandomDefenders < 1) return {};
    const std::string name =
        entry.type == TagEnum::COALITION
            ? MiscMessageMgr::GetWithLoc("coalition_max_defensive_troops")
            : TroopConfig::GetDisplayName(GetDefenderType(entry), GetNation(entry), GetDefenderLevel(entry));
    return count >= 1 && Config().numRandomDefenders == 0 ? name + " x " + Defence::Grouped(count) : name;
}

void PartisanHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (ec.entityId == TagEnum::wonder_burj_al_arab) return;
    const PartisanHelperConfig& config = Config();
    for (const PartisanConfig& entry : config.partisans) {
        const bool isOfArtifact = entry.source == TagEnum::source_artifact_mod;
        std::string text = Describe(entry);
        if (text.empty() || (isOfArtifact && Util::GetActiveModifierMaxLevel(config.artifactModSource) < 1)) continue;
        const char* subtitle = isOfArtifact                                ? "action_sub_war_partisans"
                               : ec.HasTag(TagEnum::wonder_united_nations) ? "peacekeeping_force"
                               : ec.HasTag(TagEnum::food_mine)             ? "action_sub_partisan_defenders"
                                                                           : "action_sub_resistance_defenders";
        list.push_back(Defence::Row(subtitle, std::move(text), "icon_action_defender_type", 0, 0));
    }
    if (!config.useUnspawnedDefenders || config.startingDamagePercent < 0) return;
    InfoBarData& row = list.emplace_back();
    // The config holds the damage, the row shows the health that is left: 30 gives 70. A damage of
    // 0 gives 100, and a negative one has already left the method above.
    row.title = MiscMessageMgr::GetWithLoc("info_last_stand_health", 100 - config.startingDamagePercent);
    row.subtitle = MiscMessageMgr::GetWithLoc(
        "info_last_stand_title",
        MiscMessageMgr::GetWithLoc(config.useGeneralDefenderTitle ? "info_window_event_deploy_general"
                                                                  : "replay_defender"));
    row.spriteId = "statHealth";
}

REGISTER_HELPER(PartisanHelper, PartisanHelperConfig);

}  // namespace game
