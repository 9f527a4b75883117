/*
 * Compares the hand-written lists of helper kinds in HelperAnswers.h with the overrides that the
 * helper classes really have. FindKinds goes through the registry and keeps the kinds whose class
 * overrides an operation; an Answer joins that result with the lists for the same operation. The
 * first test takes the overriding kinds that none of the lists holds and compares them with the
 * exceptions in NOT_ASKED_BY_LIST. The second looks for kinds entered twice. Overrides are read
 * from types at compile time, so no helper is constructed.
 */
#include "world/entity/HelperAnswers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "world/entity/BuiltHelpers.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

// Joins the enumerator, which the lists hold, with the class name, which the exceptions and
// failure messages use. The name is a string literal, so string views of it stay valid after the
// vector is gone.
struct NamedKind {
    HelperKind kind;
    const char* name;
};

// The helpers for which `overrides` is true.
template <class Overrides>
std::vector<NamedKind> FindKinds(Overrides overrides) {
    // The callable gets no argument from which the class could be deduced, so operator() is called
    // with the class spelled out. The result keeps the order of the registry.
    std::vector<NamedKind> kinds;
// The registry is included inside the function body, where each entry becomes one if statement;
// config is ignored. One word serves as class, enumerator and text, so a class in the registry
// needs a HelperKind of the same spelling.
#define ENTITY_HELPER(Helper, config) \
    if (overrides.template operator()<Helper>()) kinds.push_back({HelperKind::Helper, #Helper});
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER
    return kinds;
}

// The lists are views of the constants in HelperAnswers.h, not copies. In ANSWER, the address has
// to depend on the lambda's template parameter: an ambiguous or inaccessible member then makes the
// requires expression false, where plain code wouldn't compile. A class that inherits the
// operation from another helper counts as overriding too, since the member pointer type names that
// helper and not EntityHelper.
struct Answer {
    const char* operation;
    std::vector<NamedKind> overriding;
    std::vector<std::span<const HelperKind>> lists;
};

// An operation that isn't overridden keeps the base class in the type of its address. One that a helper overloads or
// hides has no such type; it is overridden, too.
#define ANSWER(operation, ...)                                                                             \
    Answer {                                                                                               \
        #operation, FindKinds([]<class Helper>() {                                                         \
            return !requires {                                                                             \
                requires std::is_same_v<decltype(&Helper::operation), decltype(&EntityHelper::operation)>; \
            };                                                                                             \
        }),                                                                                                \
        {                                                                                                  \
            __VA_ARGS__                                                                                    \
        }                                                                                                  \
    }

// Answers that code asks by class, or that a helper inherits but never gives.
const std::map<std::string_view, std::set<std::string_view>> NOT_ASKED_BY_LIST = {
    {"CanBeSelected", {"CrownDockHelper"}},
    {"CanHarvest", {"FTUEHelper", "MuseumHelper", "TollHelper", "VaultHelper"}},
    {"DoHarvest", {"FTUEHelper", "TollHelper"}},
    {"FillActionIconDataList",
     {"DescriptionHelper", "ExpandSelectionHelper", "RoadHelper", "TollHelper", "UpgradeHelper"}},
    {"FillInfoBarDataList", {"HarvestHelper", "TreatyHelper"}},
    {"FillNextLevelDataList", {"BuildingHelper", "HarvestHelper"}},
    {"ForcedUpdateDisplay", {"GroupHelper"}},
    {"GetAvailableBattleResources", {"CaravanHelper", "HarvestHelper", "RoadLootHelper"}},
    {"GetHarvestResourceType", {"ServerHarvestHelper"}},
    {"GetInitialBattleResourcesAvailable", {"RoadLootHelper"}},
    {"GetJobTimeLeft", {"RoadHelper", "UpgradeHelper"}},
    {"GetJobTimeTotal", {"DebrisHelper", "GatherableHelper"}},
    {"GetJobType", {"CitizenHelper"}},
    {"GetLevel", {"TroopHelper", "UpgradeHelper"}},
    {"GetRefund", {"ArmoryHelper", "DebrisHelper", "LibraryHelper", "RoadHelper", "UniversityHelper"}},
    {"GetTotalDamageDealt",
     {"DefenderFactoryHelper", "DonatedDefendersHelper", "EventGeneralBuildingHelper", "GeneralDefenderHelper",
      "GeneralHelper", "TroopHelper"}},
    {"OnDeath", {"CaravanLootHelper"}},
    {"OnMoveComplete", {"DebrisHelper", "ExpansionHelper", "GoodyCampHelper", "HuntableHelper"}},
    {"OnMoveStart",
     {"DebrisHelper", "ExpansionHelper", "GoldMineHelper", "GoodyCampHelper", "GoodyHutHelper", "HuntableHelper"}},
    {"OnStartUpgrade", {"GarrisonedDefenderHelper"}},
    {"Select", {"LeagueDockHelper"}},
    {"ShouldHarvestOnTap", {"FTUEHelper", "MuseumHelper", "ServerHarvestHelper", "UpgradeHelper"}},
    {"StealResource", {"RoadLootHelper"}},
    {"UpdateDisplay", {"GroupHelper"}},
};

// An override that no list names would never be called: the icon or the row would be missing without a word.
TEST(HelperAnswersTest, EveryAnswerOfAHelperIsAskedFor) {
    using namespace HelperAnswers;
    // Standing in one of a row's lists is enough: for OnDeath, either DEATH_BEFORE_DISPLAY or
    // DEATH will do. The check runs one way, so a list may hold kinds that don't override the
    // operation; that lets COST serve GetRefund, GetOriginalCostAmount and GetPercentDiscount. A
    // new operation is covered once it has a row here, and an exception is read only if its key is
    // spelled like a row's operation.
    const Answer answers[] = {
        ANSWER(GetHealth, HEALTH),
        ANSWER(GetMaxHealth, HEALTH),
        ANSWER(IsDead, IS_DEAD),
        ANSWER(SetMaxHealth, SET_MAX_HEALTH),
        ANSWER(UpdateHealth, UPDATE_HEALTH),
        ANSWER(OnDeath, DEATH_BEFORE_DISPLAY, DEATH),
        ANSWER(CanBeAttacked, CAN_BE_ATTACKED),
        ANSWER(GetRange, RANGE),
        ANSWER(GetMinRange, MIN_RANGE),
        ANSWER(GetDamageRange, DAMAGE_RANGE),
        ANSWER(IsConnectedToTownHall, CONNECTED_TO_TOWN_HALL),
        ANSWER(GetTotalDamageDealt, DAMAGE_DEALT),
        ANSWER(IsLockdown, LOCKDOWN),
        ANSWER(SetLockdown, LOCKDOWN),
        ANSWER(SetSuppressed, SUPPRESS),
        ANSWER(CanBeTaunted, CAN_BE_TAUNTED),
        ANSWER(Taunt, TAUNT),
        ANSWER(GetSlow, SLOW),
        ANSWER(ShouldSlow, SLOW),
        ANSWER(UpdateDisplay, MAIN_DISPLAY, DISPLAY, WALLS_AND_ROADS),
        ANSWER(ForcedUpdateDisplay, FORCED_DISPLAY, MAIN_DISPLAY, DISPLAY),
        ANSWER(UpdateAllAdjacentTiles, WALLS_AND_ROADS),
        ANSWER(UpdateSecondaryDisplay, SECONDARY_DISPLAY),
        ANSWER(SetHideGuitarPick, HIDE_GUITAR_PICK),
        ANSWER(SetHideDisabledPick, HIDE_DISABLED_PICK),
        ANSWER(Select, SELECT),
        ANSWER(Unselect, UNSELECT),
        ANSWER(CanBeSelected, CAN_BE_SELECTED),
        ANSWER(DoDoubleTapAction, DOUBLE_TAP),
        ANSWER(OnMoveStart, MOVE_START),
        ANSWER(OnMoving, MOVING),
        ANSWER(OnMoveComplete, MOVE_COMPLETE),
        ANSWER(StartPurchaseMode, START_PURCHASE),
        ANSWER(CancelPurchase, CANCEL_PURCHASE),
        ANSWER(FillActionIconDataList, ACTION_ICONS),
        ANSWER(FillInfoBarDataList, INFO_ROWS_FIRST, INFO_ROWS, STORAGE_ROWS),
        ANSWER(FillNextLevelDataList, NEXT_LEVEL_ROWS_FIRST, NEXT_LEVEL_ROWS, STORAGE_ROWS),
        ANSWER(GetLevel, LEVEL),
        ANSWER(SetLevel, SET_LEVEL),
        ANSWER(OnLevelUp, LEVEL_UP_FIRST, LEVEL_UP_SELECTED, LEVEL_UP_LAST),
        ANSWER(OnStartUpgrade, START_UPGRADE),
        ANSWER(IsConstructed, IS_CONSTRUCTED),
        ANSWER(IsUpgrading, UPGRADING),
        ANSWER(ForceReenterCurrentState, REENTER_STATE),
        ANSWER(GetRefund, COST),
        ANSWER(GetOriginalCostAmount, COST),
        ANSWER(GetPercentDiscount, COST),
        ANSWER(GetJobType, JOB),
        ANSWER(IsJobComplete, JOB),
        ANSWER(GetJobSite, JOB),
        ANSWER(NumCitizensConsumed, JOB),
        ANSWER(GetNumCitizenUsed, JOB),
        ANSWER(GetOriginalCitizenAmount, ORIGINAL_CITIZENS),
        ANSWER(GetWorkSite, WORK_SITE),
        ANSWER(GetJobTimeTotal, JOB_TIME_TOTAL),
        ANSWER(GetJobTimeLeft, JOB_TIME_LEFT),
        ANSWER(GetQueueTimeLeft, QUEUES),
        ANSWER(HasTimeScale, TIME_SCALE),
        ANSWER(UpdateJobTime, UPDATE_JOB_TIME),
        ANSWER(CanBuyThrough, CAN_BUY_UPGRADE, BUY_JOB),
        ANSWER(DoJobBuyThrough, BUY_UPGRADE, BUY_JOB),
        ANSWER(DoFreeBuyThrough, FREE_UPGRADE, FREE_JOB),
        ANSWER(ShouldHarvestOnTap, HARVEST_ON_TAP_FIRST, HARVEST_ON_TAP),
        ANSWER(CanHarvest, CAN_HARVEST, CAN_HARVEST_UPGRADABLE, CAN_HARVEST_WHILE_UPGRADING),
        ANSWER(DoHarvest, DO_HARVEST),
        ANSWER(GetHarvestResourceType, HARVEST_TYPE),
        ANSWER(GetHarvestAmount, HARVEST_AMOUNT),
        ANSWER(GetHarvestCapUnBoosted, HARVEST_AMOUNT),
        ANSWER(GetHarvestTime, HARVEST_AMOUNT),
        ANSWER(GetHarvestTimeUnBoosted, HARVEST_AMOUNT),
        ANSWER(GetAvailableBattleResources, LOOT),
        ANSWER(GetInitialBattleResourcesAvailable, INITIAL_LOOT),
        ANSWER(StealResource, STEAL),
    };
    for (const Answer& answer : answers) {
        std::set<std::string_view> unlisted;
        for (const auto& [kind, name] : answer.overriding)
            if (std::ranges::none_of(answer.lists, [kind](auto list) { return std::ranges::count(list, kind) > 0; }))
                unlisted.insert(name);
        const auto known = NOT_ASKED_BY_LIST.find(answer.operation);
        // Equality makes the exceptions strict both ways. If CrownDockHelper is put into
        // CAN_BE_SELECTED, the unlisted set becomes empty while the exception still names it, and
        // the test fails until that entry is removed. An operation without an entry is compared
        // with an empty set, so each of its overrides must be listed.
        EXPECT_EQ(unlisted, known == NOT_ASKED_BY_LIST.end() ? std::set<std::string_view>() : known->second)
            << answer.operation << ": add the helper to its list in HelperAnswers.h";
    }
}

// Each answer comes from helpers that exist, each once; the tables are long and easily mistyped.
TEST(HelperAnswersTest, NoHelperStandsTwiceInAList) {
    using namespace HelperAnswers;
    // Spans let arrays of different lengths stand together. A list is checked for repeats only if
    // it is named here.
    const std::span<const HelperKind> lists[] = {
        SELECT, UNSELECT, MOVE_START, MOVE_COMPLETE, ACTION_ICONS, INFO_ROWS, DO_HARVEST, DEATH, DOUBLE_TAP,
    };
    for (const auto& list : lists) {
        // A set drops repeats: five kinds with one entered twice leave four, and the sizes differ.
        const std::set<HelperKind> kinds(list.begin(), list.end());
        EXPECT_EQ(kinds.size(), list.size());
    }
}

}  // namespace
}  // namespace game
