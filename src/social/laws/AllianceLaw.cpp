/*
 * Translates laws and branches to their names and back. Both tables are built from the lists that
 * also produce the enumerations, so a new entry in a list appears in both without further work.
 * ToText goes by position, FromText searches by name.
 */
#include "social/laws/AllianceLaw.h"

#include "core/io/RVGUtil.h"

namespace game {
namespace {

#define ALLIANCE_LAW_NAME(name) {#name, AllianceLaw::name},
constexpr std::pair<std::string_view, AllianceLaw> LAW_NAMES[] = {
    {"NONE", AllianceLaw::NONE}, ALLIANCE_LAWS(ALLIANCE_LAW_NAME){"MAX_VALUE", AllianceLaw::MAX_VALUE}};
#undef ALLIANCE_LAW_NAME

#define ALLIANCE_BRANCH_NAME(name) {#name, AllianceBranch::name},
constexpr std::pair<std::string_view, AllianceBranch> BRANCH_NAMES[] = {
    {"NONE", AllianceBranch::NONE}, ALLIANCE_BRANCHES(ALLIANCE_BRANCH_NAME){"MAX_VALUE", AllianceBranch::MAX_VALUE}};
#undef ALLIANCE_BRANCH_NAME

// The tables are in the order of the values, from -1 on.
template <class E, size_t N>
std::string_view NameAt(const std::pair<std::string_view, E> (&names)[N], E value) {
    // NONE is -1 and lands at place 0. Anything lower turns into a huge unsigned number, so the
    // single comparison catches both ends and yields an empty name.
    const auto place = static_cast<size_t>(static_cast<int16_t>(value) + 1);
    return place < N ? names[place].first : std::string_view();
}

}  // namespace

// The argument's value is ignored; its type picks the overload.
std::span<const std::pair<std::string_view, AllianceLaw>> NamesOf(AllianceLaw) {
    return LAW_NAMES;
}
std::string_view ToText(AllianceLaw law) {
    return NameAt(LAW_NAMES, law);
}
bool FromText(std::string_view name, AllianceLaw& law) {
    return RVGUtil::FindEnumName(LAW_NAMES, name, law);
}

std::span<const std::pair<std::string_view, AllianceBranch>> NamesOf(AllianceBranch) {
    return BRANCH_NAMES;
}
std::string_view ToText(AllianceBranch branch) {
    return NameAt(BRANCH_NAMES, branch);
}
bool FromText(std::string_view name, AllianceBranch& branch) {
    return RVGUtil::FindEnumName(BRANCH_NAMES, name, branch);
}

}  // namespace game
