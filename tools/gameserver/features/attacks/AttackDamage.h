#pragma once

#include "Service.h"

// Merges the attacker's copy into the defender's saves: only the fields that an attack can change are taken.
namespace gameserver {

void TakeAttackedModel(JsonValue& stored, const JsonValue& given, int64_t now);
bool TakeAttackedObject(JsonValue& stored, const JsonValue& given, int64_t now);  // false: it is another object
bool IsUsedUpByDefence(const JsonValue& stored);                                  // an attack may delete it

}  // namespace gameserver
