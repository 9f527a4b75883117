/*
 * Keeps one table with the type information of each helper kind, which classes fill by name while
 * the program's static objects are initialized and which HelperPlan reads later. SetStandIn can
 * replace entries; the first replacement keeps a copy of the whole table, and Reset brings that
 * copy back.
 */
#include "world/entity/HelperTypes.h"

#include <array>
#include <optional>
#include <stdexcept>
#include <string>

#include "world/entity/HelperKinds.h"

namespace game {
namespace {

using HelperTable = std::array<HelperType, HELPER_KIND_COUNT>;

// The index of a name is the value of its HelperKind, so the two fixed names must come first and
// Helpers.inc must give the rest in the order of the enum.
constexpr std::string_view HELPER_NAMES[] = {
    "SelectedInfoHelper",
    "GateControlHelper",
#define ENTITY_HELPER(Class, config) #Class,
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER
};
// Catches a different count, but not a different order.
static_assert(std::size(HELPER_NAMES) == HELPER_KIND_COUNT);

std::optional<HelperTable> helperTypesBeforeStandIns;

// The table is a local static because registrations run from other source files in no fixed order;
// it is created on first use, whichever comes first.
HelperTable& RegisteredHelpers() {
    static HelperTable table{};
    return table;
}

}  // namespace

// A kind that no class has registered yields an empty entry, with a null create and no turns.
const HelperType& HelperTypes::Get(HelperKind kind) {
    return RegisteredHelpers()[static_cast<size_t>(kind)];
}

// Searches by name and returns the index found, which Add stores in HELPER_KIND_OF.
HelperKind HelperTypes::Register(std::string_view name, HelperType type) {
    for (size_t kind = 0; kind < HELPER_KIND_COUNT; ++kind) {
        if (HELPER_NAMES[kind] != name) continue;
        RegisteredHelpers()[kind] = type;
        return static_cast<HelperKind>(kind);
    }
    // REGISTER_HELPER calls this during static initialization, where nothing can catch the
    // exception, so the program terminates at startup.
    throw std::logic_error(std::string(name) + " is registered, but Helpers.inc doesn't list it");
}

void HelperTypes::SetStandIn(HelperKind kind, HelperType type) {
    // Copied only before the first replacement; a second copy would already contain the first
    // replacement.
    if (!helperTypesBeforeStandIns) helperTypesBeforeStandIns = RegisteredHelpers();
    RegisteredHelpers()[static_cast<size_t>(kind)] = type;
}

void HelperTypes::Reset() {
    if (helperTypesBeforeStandIns) RegisteredHelpers() = *helperTypesBeforeStandIns;
    // Without this, a later SetStandIn would take no new copy.
    helperTypesBeforeStandIns.reset();
}

}  // namespace game
