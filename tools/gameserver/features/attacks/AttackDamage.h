#pragma once

#include "Service.h"

namespace gameserver {

// What one raid may still take from a city and change there, and what it has taken so far. It is measured when the
// battle begins, and goes down with each save of the attacker's, however many there are. It stays until the city's
// owner is back or the next raid begins.
class AttackLimits {
  public:
    static void Begin(Call& call, int64_t defender);
    static void End(Database& database, int64_t defender);
    AttackLimits(Database& database, int64_t defender);

    // Merge the attacker's copy into the defender's saves: only the fields that an attack can change are taken.
    void TakeModel(JsonValue& stored, const JsonValue& given, int64_t now);
    bool TakeObject(JsonValue& stored, const JsonValue& given, int64_t now);  // false: it is another object
    bool IsUsedUp(const JsonValue& stored) const;  // this defence has used it up, so it may be deleted
    void Save() const;

    int64_t Attacker() const { return m_left["attacker"].ToLong(-1); }
    int64_t Since() const { return m_left["since"].ToLong(); }  // when the battle began, in seconds
    // The city has lost much: a tenth of what its stores could lose, or a use of a blessing or power plant.
    bool HasLoot() const { return m_left["hasLoot"].ToBool(); }
    void SetHasLoot() { m_left.Set("hasLoot", true); }
    bool HasDoneHarm() const { return HasLoot() || m_left["hasDoneHarm"].ToBool(); }  // anything at all
    // The battle's record has been settled. It may be gone before the city's owner comes back.
    bool IsSettled() const { return m_left["isSettled"].ToBool(); }
    void SetSettled();
    // Raises the amounts in an attack's record to what was taken from the stores. Returns whether that changed any.
    bool AddLootTo(JsonValue& record) const;

  private:
    void CountLoot(int64_t amount);
    void TakeLoot(JsonValue& stored, const JsonValue& given);
    void TakeHarvest(JsonValue& helpers, const JsonValue& given, const std::string& kind, int64_t now);
    void TakeHelpers(JsonValue& stored, const JsonValue& given, const std::string& kind, int64_t now);
    int64_t UsesOf(const JsonValue& helpers, const char* helper, int64_t wanted);

    Database& m_database;
    int64_t m_defender;
    // What is left to take: "loot" by resource, and "counts". What was taken: "taken" by stat from the stores, "lost"
    // in all, "hasLoot" and "hasDoneHarm". The other values are from before the attack: "mostLoot", "uses" and
    // "harvests" by object, and "tollsSince".
    JsonValue m_left;
};

}  // namespace gameserver
