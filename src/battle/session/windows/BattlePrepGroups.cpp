/*
 * Describes the groups of forces on the battle preparation screen and opens the windows where more
 * of them are made. Each row of GROUPS pairs a reader, which builds a fresh Contents from the
 * player's current state, with an action that leads to production. The readers share Count for the
 * numbers and flags and GetLockText for the explanation, then adjust the result where a group has
 * its own rules. OpenAnyProduction is separate from the table and opens the first production
 * building that is free.
 */
#include "battle/session/windows/BattlePrepGroups.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "social/alliance/AllianceTroops.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/trade/TradeHelper.h"

namespace game::BattlePrep {
namespace {

constexpr int32_t NUM_ARMY_SLOTS = 20, NUM_MERCENARY_SLOTS = 10, NUM_DONATED_SLOTS = 10, NUM_TACTICS_SLOTS = 15,
                  NUM_BLESSING_SLOTS = 5, NUM_GENERAL_SLOTS = 3, NUM_AIR_TROOP_SLOTS = 10, NUM_MISSILE_SILO_SLOTS = 1;

// Takes the first building of the kind even if it is upgrading, and gives null if there is none.
EntityController* FindBuilding(TagEnum kind) {
    return TagQuery::First(kind).Get();
}

// Looks past upgrading buildings: with two barracks of which the first is upgrading, it gives the
// second, where FindBuilding gives the first.
EntityController* FindIdle(TagEnum kind) {
    for (const auto& building : TagQuery::AllAlive(kind))
        if (!building->IsUpgrading()) return building.Get();
    return nullptr;
}

// Prefers barracks; a ground factory serves only when no barracks is idle.
EntityController* FindIdleGroundFactory() {
    EntityController* barracks = FindIdle(TagEnum::barracks);
    return barracks ? barracks : FindIdle(TagEnum::ground_factory);
}

// A building at level 0 stands on the map but counts as missing here, which is why its callers
// pass the repair text to GetLockText.
bool IsRepaired(TagEnum kind) {
    const EntityController* building = FindBuilding(kind);
    return building && building->GetLevel() > 0;
}

bool IsReady(const EntityController* building) {
    return building && !building->IsUpgrading();
}

// Derives the flags that the readers share. A capacity of 0 counts as full, since 0 >= 0, so
// mayAdd is then false whatever canProduce says. Readers with other rules overwrite the flags
// after this call.
Contents Count(int32_t count, int32_t capacity, bool isAvailable, bool canProduce, int32_t slots) {
    Contents contents;
    contents.count = count;
    contents.capacity = capacity;
    contents.isAvailable = isAvailable;
    contents.isFull = count >= capacity;
    contents.mayAdd = isAvailable && !contents.isFull && canProduce;
    contents.slots = slots;
    return contents;
}

// Names the age that brings the building, or else the building if it is missing.
std::string GetLockText(TagEnum building, bool isMissing, const char* unitsId,
                        const char* buildId = "battle_prep_build_unlock") {
    const std::string units = MiscMessageMgr::GetWithLoc(unitsId);
    const int32_t age = Util::GetAgeRequirement(building, 0, false);
    // The age comes first: a player below the required age gets the age text even if the building
    // already exists. An empty result means that there is nothing to unlock.
    if (Main::pm()->GetAge() < age)
        return MiscMessageMgr::GetWithLoc("battle_prep_age_unlock", Age::GetAgeName(age), units);
    return isMissing ? MiscMessageMgr::GetWithLoc(buildId, Util::GetDisplayName(building), units) : std::string();
}

// Skips empty entries and the stronghold's air mercenaries, which ReadTroopTactics lists instead.
// The caller's test decides which of the remaining kinds belong to its group.
template <class Fits>
std::vector<Item> ListUnits(const std::vector<TroopModel>& entries, const Fits& fits) {
    std::vector<Item> items;
    for (const TroopModel& entry : entries) {
        if (entry.numTroops > 0 && !Util::IsStrongholdAirMerc(entry.troopType) && fits(entry.troopType))
            items.push_back({Item::Kind::Unit, entry.troopType, entry.level, entry.numTroops, entry.nation});
    }
    return items;
}

// Lists ground troops only, as flying ones have their own group in ReadAirTroops. The group may
// grow while some barracks or ground factory is idle, the same search that AddGroundTroops uses to
// pick its building.
Contents ReadArmy() {
    const int32_t capacity = TroopMgr::GetTroopCapacity(TagEnum::TROOPS);
    Contents contents = Count(TroopMgr::GetTotalTroopPopulation(TagEnum::TROOPS), capacity, capacity > 0,
                              FindIdleGroundFactory() != nullptr, NUM_ARMY_SLOTS);
    contents.items = ListUnits(TroopMgr::GetTroops(), [](TagEnum kind) {
        return TroopConfig::GetType(kind) == TagEnum::troop && !Util::IsAirUnit(kind);
    });
    return contents;
}

Contents ReadMercenaries() {
    const EntityController* camp = FindBuilding(TagEnum::mercenary_camp);
    // Count and capacity are shown in whole blocks, rounded down: with blocks of 5, a population
    // of 12 and a cap of 20 read as 2 of 4. The lower limit of 1 prevents a division by zero. The
    // items below keep their own unit numbers.
    const int32_t block = std::max(1, GlobalVars::MercArmyBlockSize);
    Contents contents = Count(TroopMgr::GetTotalMercenaryPopulation() / block, Main::pm()->GetMercenaryCap() / block,
                              camp != nullptr, IsReady(camp), NUM_MERCENARY_SLOTS);
    contents.lockText = GetLockText(TagEnum::mercenary_camp, !camp, "battle_prep_type_mercenaries");
    contents.items = ListUnits(TroopMgr::GetMercenaries(), [](TagEnum) { return true; });
    return contents;
}

// Each donated unit is an entry of its own, whose number is the room that it takes.
Contents ReadDonatedTroops() {
    const PlayerModel& player = *Main::pm();
    std::vector<Item> items;
    int32_t room = 0;
    for (const TroopModel& unit : player.GetDonatedTroops2()) {
        room += unit.numTroops;
        // Merges units that match in type, level and nation. Two equal entries that take 5 room
        // each become one item with a count of 2, while room grows by 10.
        const auto same = std::ranges::find_if(items, [&unit](const Item& item) {
            return item.type == unit.troopType && item.level == unit.level && item.nation == unit.nation;
        });
        if (same != items.end())
            ++same->count;
        else
            items.push_back({Item::Kind::Unit, unit.troopType, unit.level, 1, unit.nation});
    }
    const bool hasGate = IsRepaired(TagEnum::alliance_gate);
    const auto capacity = static_cast<int32_t>(player.GetDonationCap());
    // Asking for troops needs no idle building, so canProduce is simply true. A gate at level 0
    // makes the group unavailable.
    Contents contents = Count(room, capacity, hasGate && capacity > 0, true, NUM_DONATED_SLOTS);
    contents.lockText =
        GetLockText(TagEnum::alliance_gate, !hasGate, "battle_prep_type_donated_troops", "battle_prep_repair_unlock");
    contents.items = std::move(items);
    return contents;
}

void AskForTroops() {
    AllianceTroops::Ask(*Main::pm());
}

// Reads the tactics in store against the normal and bonus capacity together. A player who already
// holds tactics gets no lock text, even without an academy.
Contents ReadTactics() {
    PlayerModel& player = *Main::pm();
    const EntityController* academy = FindBuilding(TagEnum::war_academy);
    const int32_t capacity = player.GetTotalStat(TagEnum::SPELLS) + player.GetTotalStat(TagEnum::BONUS_SPELLS);
    Contents contents =
        Count(player.GetTotalSpellCount(), capacity, academy && capacity > 0, IsReady(academy), NUM_TACTICS_SLOTS);
    contents.lockText =
        GetLockText(TagEnum::spell_factory, !academy && !player.HasSpells(), "battle_prep_type_war_tactics");
    for (const auto& [tactic, count] : player.GetSpellInventory()) {
        // These two kinds have their own groups, in ReadTroopTactics and ReadMissiles, and would
        // otherwise appear twice.
        if (count > 0 && !Util::IsStrongholdSpell(tactic) && tactic != TagEnum::offensive_missile)
            contents.items.push_back({Item::Kind::Tactic, tactic, player.GetSpellLevel(tactic), count});
    }
    return contents;
}

// Blessings already active keep the group available even when the temple is gone, and they also
// suppress its lock text.
Contents ReadBlessings() {
    const EntityController* temple = FindBuilding(TagEnum::temple);
    const auto blessings = TagQuery::AllAlive(TagEnum::attack_blessing);
    Contents contents = Count(static_cast<int32_t>(blessings.size()), Util::GetTotalAttackBlessings(),
                              temple || !blessings.empty(), false, NUM_BLESSING_SLOTS);
    // Replaces two of Count's results: fullness depends on how many blessings can still be
    // activated, not on count against capacity. That is why Count got false for canProduce, and
    // mayAdd is worked out again from the new isFull.
    contents.isFull = Util::GetTotalAttackBlessingsAvailable() == 0;
    contents.mayAdd = !contents.isFull && IsReady(temple);
    if (blessings.empty()) contents.lockText = GetLockText(TagEnum::temple, !temple, "battle_prep_type_blessings");
    for (const auto& blessing : blessings) contents.items.push_back({Item::Kind::Blessing, blessing->entityId});
    return contents;
}

// Lists the generals active in the castle, each as an item with a count of 1. Without a castle the
// list is empty.
Contents ReadGenerals() {
    PlayerModel& player = *Main::pm();
    EntityController* castle = FindBuilding(TagEnum::castle);
    const std::vector<TagEnum> generals = castle ? castle->GetActiveGenerals() : std::vector<TagEnum>();
    const int32_t capacity = player.GetTotalMaxStat(TagEnum::GENERALS);
    Contents contents =
        Count(static_cast<int32_t>(generals.size()), capacity, capacity > 0, IsReady(castle), NUM_GENERAL_SLOTS);
    // With no capacity, Count reports the group as full and sets mayAdd to false. This lets an
    // idle castle offer its window anyway.
    if (capacity < 1) contents.mayAdd = IsReady(castle);
    contents.lockText = GetLockText(TagEnum::fort, !castle, "battle_prep_type_generals");
    for (const TagEnum general : generals)
        contents.items.push_back({Item::Kind::Unit, general, player.GetTroopLevel(general), 1, player.GetNation()});
    return contents;
}

Contents ReadAirTroops() {
    const EntityController* airstrip = FindBuilding(TagEnum::air_barracks);
    const int32_t capacity = Main::pm()->GetTotalMaxStat(TagEnum::AIR_TROOPS);
    Contents contents = Count(TroopMgr::GetTotalTroopPopulation(TagEnum::AIR_TROOPS), capacity, capacity > 0,
                              IsReady(airstrip), NUM_AIR_TROOP_SLOTS);
    // Asked for only when the building is missing, so a player who owns one doesn't get the age
    // text either.
    if (!airstrip) contents.lockText = GetLockText(TagEnum::air_barracks, true, "battle_prep_type_air_troops");
    contents.items = ListUnits(TroopMgr::GetTroops(), &Util::IsAirUnit);
    return contents;
}

// The capacity belongs to the embassy, so without one it is 0. Even with room, the group is
// available only while a world war is active.
Contents ReadCoalitions() {
    const EntityController* embassy = FindBuilding(TagEnum::embassy);
    const int32_t capacity = embassy ? embassy->GetMaxStats().Get(TagEnum::COALITIONS) : 0;
    const PlayerModel& player = *Main::pm();
    const std::vector<TagEnum> coalitions = player.sm.GetActiveCoalitions();
    // The slot count is kept at 1 or more, so a group without capacity still has a slot to show.
    Contents contents = Count(static_cast<int32_t>(coalitions.size()), capacity,
                              capacity > 0 && WinMgr::IsWorldWarActive(), IsReady(embassy), std::max(1, capacity));
    contents.lockText = GetLockText(TagEnum::embassy, !IsRepaired(TagEnum::embassy), "battle_prep_type_coalitions",
                                    "battle_prep_repair_unlock");
    for (const TagEnum coalition : coalitions)
        contents.items.push_back({Item::Kind::Coalition, coalition, player.GetCoalitionLevel(coalition)});
    return contents;
}

// Shows what the stronghold has active, which mixes two sorts of entries. Without a stronghold it
// returns the zero counts and the lock text, but no items.
Contents ReadTroopTactics() {
    const PlayerModel& player = *Main::pm();
    EntityController* stronghold = FindBuilding(TagEnum::stronghold);
    // Needed as an argument of the call below; its value isn't read here.
    bool hasBonus = false;
    const int32_t capacity = stronghold ? stronghold->GetTroopSpellCapacity(true, hasBonus) : 0;
    Contents contents = Count(stronghold ? stronghold->GetActiveTroopSpellCount() : 0, capacity, capacity > 0,
                              IsReady(stronghold), std::max(1, capacity));
    contents.lockText = GetLockText(TagEnum::stronghold, !stronghold, "battle_prep_type_troop_tactics");
    if (!stronghold) return contents;
    for (const auto& [kind, count] : stronghold->GetActiveTroopSpells()) {
        // An air mercenary is shown as a unit with its troop level, and the rest as tactics with
        // their spell level.
        contents.items.push_back(Util::IsStrongholdAirMerc(kind)
                                     ? Item{Item::Kind::Unit, kind, player.GetTroopLevel(kind), count}
                                     : Item{Item::Kind::TroopTactic, kind, player.GetSpellLevel(kind), count});
    }
    return contents;
}

// Needs both an age and a silo level, so it builds its own lock text instead of calling
// GetLockText. The age again comes first: a player who is short of both sees only the age.
Contents ReadMissiles() {
    constexpr TagEnum MISSILE = TagEnum::offensive_missile;
    const PlayerModel& player = *Main::pm();
    const EntityController* silo = FindBuilding(TagEnum::tower_silo);
    const int32_t age = Util::GetAgeRequirementOffensiveMissile(), level = Util::GetLevelRequirementOffensiveMissile();
    const int32_t count = player.GetSpellCount(MISSILE);
    Contents contents = Count(count, player.GetTotalMaxStat(MISSILE), silo && silo->GetLevel() >= level, IsReady(silo),
                              NUM_MISSILE_SILO_SLOTS);
    const std::string missile = Tag::GetTagDescription(MISSILE);
    if (player.GetAge() < age)
        contents.lockText = MiscMessageMgr::GetWithLoc("battle_prep_age_unlock_use", Age::GetAgeName(age), missile);
    else if (!contents.isAvailable)
        contents.lockText = MiscMessageMgr::GetWithLoc("battle_prep_level_unlock_use", level,
                                                       Util::GetDisplayName(TagEnum::tower_silo), missile);
    // Leaves the group without items, but keeps the mayAdd that Count worked out, so an idle silo
    // of sufficient level with no missile can still be rearmed.
    if (count < 1 || !silo) return contents;
    contents.items.push_back({Item::Kind::Tactic, MISSILE, player.GetSpellLevel(MISSILE), count});
    contents.mayAdd = false;  // its one slot is taken
    return contents;
}

// --- where more comes from. The windows open over the preparation.

using OpenProduction = void (*)(EntityController& building, bool cycle);

// Turns a window function that takes a building into one without arguments, as the rows of GROUPS
// need. It does nothing without a building. It uses FindBuilding, so an upgrading building is
// opened too.
template <TagEnum KIND, OpenProduction open>
void OpenBuilding() {
    if (EntityController* building = FindBuilding(KIND)) open(*building, true);
}

void OpenTemple(EntityController& temple, bool) {
    WinMgr::ShowTradeWin(temple, {.war = true, .campaign = true}, true);
}

// Goes through the embassy's trade component; an embassy without one opens nothing.
void OpenEmbassy(EntityController& embassy, bool) {
    if (auto* trade = embassy.Get<TradeHelper>()) trade->OpenCoalitionsWin(true);
}

// Asks before filling the silo and shows the price as it is when the popup opens. Cancelling does
// nothing.
void AskToRearm(EntityController& silo, bool) {
    const std::string price =
        NumericFormatter::ToDelimitedString(silo.GetFillCost()) + UIMarkup::GetResourceTextIcon(silo.GetFillResource());
    // Runs later, when the player confirms, so it holds a reference and tests it instead of
    // relying on the building still being there.
    const auto fill = [building = engine::Ref(&silo)] {
        if (building) building->Fill();
    };
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("battle_prep_type_missile_silo"),
                              MiscMessageMgr::GetWithLoc("battle_prep_rearm_prompt_body", silo.GetDisplayName(), price),
                              fill, {});
}

// Repeats the search of ReadArmy, because the factory may have started an upgrade since the
// contents were read.
void AddGroundTroops() {
    if (EntityController* factory = FindIdleGroundFactory()) WinMgr::ShowTrainTroops(*factory, true);
}

// Opens the airstrip with the highest level, or the first of several equal ones. With no airstrip,
// max_element returns the end, which must not be dereferenced.
void AddAirTroops() {
    const auto airstrips = TagQuery::AllAlive(TagEnum::air_barracks);
    const auto best =
        std::ranges::max_element(airstrips, {}, [](const auto& airstrip) { return airstrip->GetLevel(); });
    if (best != airstrips.end()) WinMgr::ShowTrainTroops(**best, true);
}

using enum ShownIn;
// clang-format off
constexpr Group GROUPS[] = {
    {"army",        "battle_prep_troops",       AllBattles,        ReadArmy,          AddGroundTroops},
    {"mercenaries", "battle_prep_mercenaries",  AllBattles,        ReadMercenaries,   OpenBuilding<TagEnum::mercenary_camp, WinMgr::ShowMercWin>},
    {"donated",     "battle_prep_donated",      AllBattles,        ReadDonatedTroops, AskForTroops},
    {"tactics",     "battle_prep_tactics",      AllBattles,        ReadTactics,       OpenBuilding<TagEnum::war_academy, WinMgr::ShowTrainSpells>},
    {"blessings",   "battle_prep_blessings",    RegularBattles,    ReadBlessings,     OpenBuilding<TagEnum::temple, OpenTemple>},
    {"generals",    "battle_prep_generals",     AllBattles,        ReadGenerals,      OpenBuilding<TagEnum::castle, WinMgr::ShowTrainGeneral>},
    {"airTroops",   "battle_prep_air_troops",   AllBattles,        ReadAirTroops,     AddAirTroops},
    {"coalitions",  "battle_prep_coalitions",   WarsAndChallenges, ReadCoalitions,    OpenBuilding<TagEnum::embassy, OpenEmbassy>},
    {"stronghold",  "battle_prep_stronghold",   AllBattles,        ReadTroopTactics,  OpenBuilding<TagEnum::stronghold, WinMgr::ShowTrainTroopSpells>},
    {"missileSilo", "battle_prep_missile_silo", AllBattles,        ReadMissiles,      OpenBuilding<TagEnum::tower_silo, AskToRearm>},
};
// clang-format on

}  // namespace

// The span points into a constant array that lasts as long as the program, so callers may keep it.
std::span<const Group> Groups() {
    return GROUPS;
}

// Tries the kinds in the order of the list and opens just the first match. If the barracks are
// upgrading, for example, it goes on to the oil barracks. It returns false when nothing could be
// opened, so the caller can react.
bool OpenAnyProduction() {
    struct Production {
        TagEnum kind;
        OpenProduction open;
        bool isUsable = true;
    };
    // Built anew on each call, since the isUsable checks of the academy and the embassy depend on
    // the current state. Entries without a check default to true and need only an idle building.
    const Production productions[] = {
        {TagEnum::barracks, WinMgr::ShowTrainTroops},
        {TagEnum::oil_barracks, WinMgr::ShowTrainTroops},
        {TagEnum::air_barracks, WinMgr::ShowTrainTroops},
        {TagEnum::fort, WinMgr::ShowTrainGeneral},
        {TagEnum::mercenary_camp, WinMgr::ShowMercWin},
        {TagEnum::war_academy, WinMgr::ShowTrainSpells, Util::HasActiveWarAcademy()},
        {TagEnum::stronghold, WinMgr::ShowTrainTroopSpells},
        {TagEnum::embassy, OpenEmbassy, Util::HasActiveEmbassy()},
    };
    for (const Production& production : productions) {
        EntityController* building = production.isUsable ? FindIdle(production.kind) : nullptr;
        if (!building) continue;
        production.open(*building, true);
        return true;
    }
    return false;
}

}  // namespace game::BattlePrep
