#pragma once

#include "Service.h"

// What an attack can change in the defender's saves. These take just that from the attacker's copy and keep all else.
namespace gameserver {

void TakeAttackedModel(JsonValue& stored, const JsonValue& given, int64_t now);
bool TakeAttackedObject(JsonValue& stored, const JsonValue& given, int64_t now);  // false: it is another object
bool IsUsedUpByDefence(const JsonValue& stored);                                  // an attack may delete it

}  // namespace gameserver
