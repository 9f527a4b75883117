/*
 * Creates the table on first use, because controllers register from static initializers whose
 * order across source files isn't fixed.
 */
#include "ui/manager/WindowTypes.h"

namespace game {

WindowTypes::Table& WindowTypes::State() {
    static Table table;
    return table;
}

}  // namespace game
