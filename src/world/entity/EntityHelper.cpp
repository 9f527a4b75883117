/*
 * Supplies the defaults for helpers that override nothing: they save an empty value, ignore loaded
 * data and read owner totals through their entity.
 */
#include "world/entity/EntityHelper.h"

#include "core/io/JsonValue.h"
#include "world/entity/EntityController.h"

namespace game {

JsonValue EntityHelper::GetSaveObject() {
    return {};
}

void EntityHelper::LoadObject(const JsonValue&) {}

int EntityHelper::OwnerTotal(TagEnum stat) const {
    return ec.OwnerTotal(stat);
}

}  // namespace game
