#include "world/entity/HelperTypes.h"

#include <optional>

namespace game {
namespace {

std::optional<HelperTypes::Table> helperTypesBeforeStandIns;

}  // namespace

void HelperTypes::SetStandIn(HelperKind kind, HelperType type) {
    if (!helperTypesBeforeStandIns) helperTypesBeforeStandIns = State();
    State().helpers[static_cast<size_t>(kind)] = type;
}

void HelperTypes::Reset() {
    if (helperTypesBeforeStandIns) State() = *helperTypesBeforeStandIns;
    helperTypesBeforeStandIns.reset();
}

HelperTypes::Table& HelperTypes::State() {
    static Table table{};
    return table;
}

}  // namespace game
