#pragma once

#include "Service.h"

// The record of one battle ("ahd"), which the defender's game reads too. It takes only known fields, and checks their
// types and sizes, whatever the attacker's game sends.
namespace gameserver::AttackRecord {

JsonValue Begin(const JsonValue& given);
void ForgetCourse(JsonValue& record);  // before its events are added anew
void AddEvent(JsonValue& record, const JsonValue& event);
bool IsPossible(const JsonValue& result);                     // by the rules of a battle
void TakeResult(JsonValue& record, const JsonValue& result);  // its totals replace those of the events
void Limit(JsonValue& record, int64_t defendersAge);          // to what a battle can bring

}  // namespace gameserver::AttackRecord
