/*
 * Turns a player into JSON in two forms. GetSaveData builds the full blob by walking the entries
 * that PlayerBlob lists, each with its own writer. GetReplaySaveData builds a smaller snapshot
 * from a fixed set of keys and borrows the same writers for most of them. TestSerializeAndReturn
 * is a separate helper that blanks attribute texts which aren't valid UTF-8.
 */
#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/Utf8.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerBlob.h"
#include "player/session/PlayerBlobValues.h"
#include "social/alliance/AllianceModel.h"
#include "social/war/WorldWarMgr.h"
#include "world/rules/UtilItemKinds.h"

// Writing the player.
namespace game {

JsonValue ClientModel::GetSaveData(bool savePlayerId, bool isWorldWar) {
    // A blob made before loading has finished would hold incomplete values and could replace a
    // full record, so this throws instead of returning one.
    if (!m_loadComplete) {
        DBG::Log("Trying to save an uninitialized player", DBG::SEVERE, DBG::Player);
        ThrowInvalidOperation("Trying to save an uninitialized player");
    }
    // These times are kept in members, so they have to be copied into attribs before the loop
    // below runs the writers.
    attribs.SetNumber(ATTRIB_LAST_MESSAGE_SEEN_TIME, m_lastMessageSeenTime);
    attribs.SetNumber(ATTRIB_LAST_MAIL_SEEN_TIME, m_lastMailSeenTime);
    attribs.SetNumber(ATTRIB_LAST_TROOP_REQUEST_TIME, m_lastTroopRequestTime);
    attribs.SetNumber(ATTRIB_EVENT_FIRST_SEEN_TIME, m_eventFirstSeenTime);
    // A friendly battle doesn't touch the display level, even when isWorldWar is set.
    if (const auto* enemy = isWorldWar && !Main::IsInFriendlyBattle() ? WorldWarMgr::GetBadAlliance() : nullptr)
        SetAllianceDisplayLevel(enemy->info.level);

    JsonValue blob = JsonValue::MakeMap();
    for (const PlayerBlob::Entry& entry : PlayerBlob::Entries()) {
        if (!entry.write) continue;
        JsonValue saved = entry.write(*this, {savePlayerId, isWorldWar});
        // A null result leaves the key out of the blob, unless the entry is marked as always
        // written.
        if (!saved.IsNull() || entry.isAlwaysWritten) blob.Set(entry.key, std::move(saved));
    }
    // Carried over as they are, after the entries that have a writer, so that saving doesn't lose
    // them.
    for (const auto& [key, saved] : m_unreadEntries.Entries()) blob.Set(key, saved);
    return blob;
}

// Null unless a world war's battle counts.
static JsonValue SaveOffensiveCoalitions() {
    const PlayerModel* attacker = BattleMgr::IsWorldWar() ? BattleMgr::GetAttackerModel() : nullptr;
    if (!attacker || Main::IsInFriendlyBattle() || Main::IsInFriendlyChallengeReplay()) return {};
    const WorldWarDotData* participant = WorldWarMgr::GetDot(attacker->id());
    if (!participant) return {};
    return PlayerBlobValues::SomeToSaved(participant->GetActiveCoalitionLevels(), Util::IsOffensiveCoalition);
}

JsonValue ClientModel::GetReplaySaveData() const {
    JsonValue snapshot = JsonValue::MakeMap();
    // Gives each key the same form as in a full save, written with default options. Neither the
    // entry nor its writer is checked, so a key listed below must have both in PlayerBlob.
    const auto asInTheBlob = [&](std::initializer_list<const char*> keys) {
        for (const char* key : keys) snapshot.Set(key, PlayerBlob::Find(key)->write(*this, {}));
    };
    asInTheBlob({"name64"});
    snapshot.Set("stats", m_stats.GetFullSaveObject());  // with what the city and the nation add
    asInTheBlob({"lifetimeQuestStats"});
    snapshot.Set("attribs", attribs.GetSaveData());
    asInTheBlob({"battleConsumptionHistory", "m_league"});
    snapshot.Set("m_attackBlessings", Util::Convert2FastSerializableList(m_attackBlessings));
    asInTheBlob({"m_currentBaseLayout", "m_currentWorldWarLayout", "m_marbleBags", "m_playerLevel", "m_boostInventory",
                 "m_spellLevels"});
    // Outside a world war battle that counts, the key is missing altogether rather than null.
    if (JsonValue coalitions = SaveOffensiveCoalitions(); !coalitions.IsNull())
        snapshot.Set("m_offensiveCoalitionData", std::move(coalitions));
    return snapshot;
}

// Works on its own copy of the attributes and hands that back; anything but a map is returned
// unchanged.
JsonValue ClientModel::TestSerializeAndReturn(JsonValue attributes) {
    JsonValue::Map* map = attributes.AsMap();
    if (!map) return attributes;
    for (auto& [key, value] : *map) {
        const std::string* text = value.AsText();
        // Only texts directly in the map are checked; nested lists and maps are passed over.
        if (!text || IsUtf8(*text)) continue;
        DBG::Log(
            "[TestSerializeAndReturn] failed to convert value {0} to Utf32; invalid surrogate pair.\n"
            "The text isn't well formed.",
            DBG::ERROR, DBG::Player, RepairUtf8(*text));
        // The value is emptied, not repaired; the repaired text goes to the log alone.
        value = "";
    }
    return attributes;
}

}  // namespace game
