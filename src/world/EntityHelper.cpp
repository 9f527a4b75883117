#include "world/EntityHelper.h"

#include "core/JsonValue.h"

namespace game {

JsonValue EntityHelper::GetSaveObject() {
    return {};
}

void EntityHelper::LoadObject(const JsonValue&) {}

}  // namespace game
