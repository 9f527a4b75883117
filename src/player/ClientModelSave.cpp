/*
 * Turns the player into JSON, for the full save and for the smaller snapshot of a replay. Both go
 * through the entries of PlayerBlob, which pair a key with a writer: GetSaveData walks all of
 * them, while GetReplaySaveData picks a fixed list and then sets three values itself.
 * TestSerializeAndReturn is a separate helper that empties malformed text in a map of attributes.
 */
#include "app/Main.h"
#include "core/DBG.h"
#include "core/Errors.h"
#include "core/Utf8.h"
#include "core/UtilJson.h"
#include "player/PlayerBlob.h"
#include "player/PlayerModel.h"

// Writing the player.
namespace game {

JsonValue ClientModel::GetSaveData(bool savePlayerId, bool isWorldWar) {
    // Saving before loading is complete would write a player with gaps, so it throws instead of
    // returning a blob.
    if (!m_loadComplete) {
        DBG::Log("Trying to save an uninitialized player", DBG::SEVERE, DBG::Player);
        ThrowInvalidOperation("Trying to save an uninitialized player");
    }
    // These times live in members and are copied into the attributes first, so that the entries
    // written below already include them.
    attribs.SetNumber(ATTRIB_LAST_MESSAGE_SEEN_TIME, m_lastMessageSeenTime);
    attribs.SetNumber(ATTRIB_LAST_MAIL_SEEN_TIME, m_lastMailSeenTime);
    attribs.SetNumber(ATTRIB_LAST_TROOP_REQUEST_TIME, m_lastTroopRequestTime);
    attribs.SetNumber(ATTRIB_EVENT_FIRST_SEEN_TIME, m_eventFirstSeenTime);
    PENDING("alliances: in a world war, the level of the opposing alliance");

    JsonValue blob = JsonValue::MakeMap();
    for (const PlayerBlob::Entry& entry : PlayerBlob::Entries()) {
        if (!entry.write) continue;
        JsonValue saved = entry.write(*this, {savePlayerId, isWorldWar});
        // A null result leaves the key out of the blob altogether.
        if (!saved.IsNull()) blob.Set(entry.key, std::move(saved));
    }
    // Carried over unchanged, so that saving doesn't drop them.
    for (const auto& [key, saved] : m_unreadEntries.Entries()) blob.Set(key, saved);
    return blob;
}

JsonValue ClientModel::GetReplaySaveData() const {
    static constexpr const char* KEYS[] = {
        "name64",
        "stats",
        "lifetimeQuestStats",
        "attribs",
        "battleConsumptionHistory",
        "m_league",
        "m_attackBlessings",
        "m_currentBaseLayout",
        "m_currentWorldWarLayout",
        "m_marbleBags",
        "m_playerLevel",
        "m_boostInventory",
        "m_spellLevels",
    };
    JsonValue snapshot = JsonValue::MakeMap();
    for (const char* key : KEYS) {
        // The result is used without a check, so each key listed above must have an entry in
        // PlayerBlob.
        const PlayerBlob::Entry* entry = PlayerBlob::Find(key);
        // An entry without a writer gives an explicit null here, where GetSaveData would leave the
        // key out.
        snapshot.Set(key, entry->write ? entry->write(*this, {}) : JsonValue());
    }
    // These three keys are in the list above too, so they must be set after the loop for these
    // values to be the ones that stay.
    snapshot.Set("stats", m_stats.GetFullSaveObject());  // with what the city and the nation add
    snapshot.Set("attribs", attribs.GetSaveData());
    snapshot.Set("m_attackBlessings", Util::Convert2FastSerializableList(m_attackBlessings));
    PENDING("alliances: the attacker's coalitions in a world war");
    return snapshot;
}

JsonValue ClientModel::TestSerializeAndReturn(JsonValue attributes) {
    // Points into the by-value parameter, so the edits below reach the returned value but not the
    // caller's own.
    JsonValue::Map* map = attributes.AsMap();
    if (!map) return attributes;
    for (auto& [key, value] : *map) {
        const std::string* text = value.AsText();
        // Only text directly in this map is checked; text inside nested values passes as it is.
        if (!text || IsUtf8(*text)) continue;
        DBG::Log(
            "[TestSerializeAndReturn] failed to convert value {0} to Utf32; invalid surrogate pair.\n"
            "The text isn't well formed.",
            DBG::ERROR, DBG::Player, RepairUtf8(*text));
        // The key stays with an empty text. The log gets a repaired copy, as the broken text isn't
        // valid UTF-8.
        value = "";
    }
    return attributes;
}

}  // namespace game
