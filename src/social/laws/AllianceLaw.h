/*
 * Defines the laws and branches as numbered enumerations, each generated from one list so that
 * values, counts and name tables can't drift apart. NONE and MAX_VALUE enclose the real values,
 * which start at 0 and can serve directly as array indexes. IsLaw and IsBranch test for a real
 * value before such use, and EachOf walks through them in order.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>

namespace game {
// clang-format off
// The laws in the order of their numbers. Configuration, server records and requests use the names.
#define ALLIANCE_LAWS(X)                                                                                      \
    X(EDUCATION_FOOD_BUDGET) X(EDUCATION_GOLD_BUDGET) X(EDUCATION_OIL_BUDGET) X(EDUCATION_TIMETABLE)          \
    X(TREASURY_FOOD_PRODUCTION) X(TREASURY_GOLD_PRODUCTION) X(TREASURY_OIL_PRODUCTION)                        \
    X(TREASURY_FOOD_STORAGE) X(TREASURY_GOLD_STORAGE) X(TREASURY_OIL_STORAGE)                                 \
    X(AR_LEGAL_CONTRIBUTIONS) X(AR_LEGAL_COSTS) X(AR_GATE_IMPROVEMENTS) X(AR_ALLY_RELATIONS)                  \
    X(AR_ALLIED_FORCES) X(TI1_TOWN_FINANCE_ECONOMIC) X(TI1_TOWN_FINANCE_DEFENSE) X(TI1_TOWN_FINANCE_ARMY)     \
    X(TI1_CITY_CENTER_FINANCE) X(TI1_TOWN_FORTIFICATIONS) X(TI1_PARLIAMENTARY_DEFENSES) X(SPEEDUPS_BUILDING)  \
    X(SPEEDUPS_LIBRARY) X(SPEEDUPS_UNIVERSITY) X(WE_WAR_PROFITS) X(WE_RUBY_EXCAVATIONS) X(WE_COALITION_COSTING) \
    X(WE_COMMAND_FOUNDATIONS) X(WE_COALITION_TRAINING) X(WE_WORLD_WAR_VETERAN_TROOPS) X(MI_FUNDING_BARRACKS)  \
    X(MI_FUNDING_TACTICS) X(MI_FUNDING_GENERALS) X(MI_FUNDING_COALITIONS) X(MI_FUNDING_AIRSTRIP)              \
    X(MI_FUNDING_FACTORY) X(MI_PARLIAMENTARY_GUARDS)

// A branch's place in this list is its number, so inserting one in the middle shifts those behind
// it: ALLY_RELATIONS is 0, EDUCATION is 1.
#define ALLIANCE_BRANCHES(X)                                                                    \
    X(ALLY_RELATIONS) X(EDUCATION) X(TREASURY) X(TOWN_INFRASTRUCTURE_1) X(SPEEDUPS) X(WAR_EFFORTS) \
    X(MILITARY_INFRASTRUCTURE)
// clang-format on
#define ALLIANCE_ENUMERATOR(name) name,
// Since NONE is -1, the first law gets 0 and MAX_VALUE, coming last, equals the number of laws.
enum class AllianceLaw : int16_t { NONE = -1, ALLIANCE_LAWS(ALLIANCE_ENUMERATOR) MAX_VALUE };
enum class AllianceBranch : int16_t { NONE = -1, ALLIANCE_BRANCHES(ALLIANCE_ENUMERATOR) MAX_VALUE };
#undef ALLIANCE_ENUMERATOR

inline constexpr size_t ALLIANCE_LAW_COUNT = static_cast<size_t>(AllianceLaw::MAX_VALUE);
inline constexpr size_t ALLIANCE_BRANCH_COUNT = static_cast<size_t>(AllianceBranch::MAX_VALUE);

std::span<const std::pair<std::string_view, AllianceLaw>> NamesOf(AllianceLaw);
std::string_view ToText(AllianceLaw law);
bool FromText(std::string_view name, AllianceLaw& law);

std::span<const std::pair<std::string_view, AllianceBranch>> NamesOf(AllianceBranch);
std::string_view ToText(AllianceBranch branch);
bool FromText(std::string_view name, AllianceBranch& branch);

// Both markers are refused, and so is a number outside them that was cast to the type.
constexpr bool IsLaw(AllianceLaw law) {
    return law > AllianceLaw::NONE && law < AllianceLaw::MAX_VALUE;
}
constexpr bool IsBranch(AllianceBranch branch) {
    return branch > AllianceBranch::NONE && branch < AllianceBranch::MAX_VALUE;
}

// For "each law" and "each branch": for (AllianceLaw law : EachOf<AllianceLaw>())
template <class E>
struct EachOf {
    // Counts in the enumerations' underlying type, which lets a plain number be braced into the
    // enumeration without a narrowing error.
    struct Cursor {
        int16_t at;
        E operator*() const { return E{at}; }
        Cursor& operator++() {
            ++at;
            return *this;
        }
        // Range-based for compares with !=, which the language derives from this operator.
        bool operator==(const Cursor&) const = default;
    };
    Cursor begin() const { return {0}; }
    // One past the last real value, so neither NONE nor MAX_VALUE is visited.
    Cursor end() const { return {static_cast<int16_t>(E::MAX_VALUE)}; }
};

}  // namespace game
