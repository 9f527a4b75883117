#include "world/HelperTypes.h"

namespace game {

// Every helper that is built has one line here, with its configuration; a configuration that gives no helper has one
// with AddConfig. Keep them sorted.
void HelperTypes::AddAll() {}

HelperTypes::Table& HelperTypes::State() {
    static Table table{};
    static bool filled = false;
    if (!filled) {
        filled = true;
        AddAll();
    }
    return table;
}

}  // namespace game
