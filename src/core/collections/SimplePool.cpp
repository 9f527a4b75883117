/*
 * Holds the pool's error messages outside the template, which keeps the logging include out of its
 * header.
 */
#include "core/collections/SimplePool.h"

#include "core/log/DBG.h"

namespace game::detail {

void ReportNullReturn() {
    DBG::WriteToConsole(DBG::ERROR, "Attempting to release a null object.");
}
void ReportForeignReturn() {
    DBG::WriteToConsole(DBG::ERROR, "Attempting to release an object not in the used list.");
}

}  // namespace game::detail
