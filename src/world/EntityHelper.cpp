/*
 * Gives helpers their defaults: an empty save object, a load that ignores its input.
 */
#include "world/EntityHelper.h"

#include "core/JsonValue.h"
#include "world/EntityController.h"

namespace game {

JsonValue EntityHelper::GetSaveObject() {
    return {};
}

void EntityHelper::LoadObject(const JsonValue&) {}

int EntityHelper::OwnerTotal(TagEnum stat) const {
    return ec.OwnerTotal(stat);
}

}  // namespace game
