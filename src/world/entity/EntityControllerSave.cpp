/*
 * Turns an entity into a JSON record and reads such a record back. Saving wraps the position and
 * the controller's data, which gathers one entry per saving helper plus the stats and ids; loading
 * walks the components in their stored order and hands each to the isobody or to LoadObject.
 * Entries that no helper takes are kept in m_unreadEntries and written out again by the next save,
 * so they survive a round trip. Saving also changes the entity: it updates the health stat and may
 * settle the first owner.
 */
#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "world/buildings/BuildingHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperOrder.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

// The record of a saved entity:
//   {"entityId": kind, "components": [{"componentType": "I2", "data": position},
//                                     {"componentType": "EntityController", "data": {one entry per helper,
//                                     "statsHelper",
//                                      "uniqueId", "initialOwnerId"}}]}
namespace game {

namespace {

// These keys share one map with the helpers' keys. A new one must also be excluded where
// LoadObject collects unread entries, or it would be carried along as if it belonged to a helper.
constexpr const char* STATS_KEY = "statsHelper";
constexpr const char* UNIQUE_ID_KEY = "uniqueId";
constexpr const char* FIRST_OWNER_KEY = "initialOwnerId";

// How positions are written: short since the objects' data version 570.
const char* GetCorrectIsoBodyString(const PlayerModel* owner) {
    // Version 569 still gives the long name and 570 the short one; an entity without an owner gets
    // the short one too.
    return !owner || owner->GetObjectBlobVersion() > 569 ? "I2" : "IsoBody";
}

const char* SavedHelperKey(HelperKind kind) {
    for (const auto& [saved, key] : HelperOrder::SAVE)
        if (saved == kind) return key;
    return "";
}

// Before ids were numbers they read "unique_id_17", with "counter" somewhere between.
std::optional<int> ReadLegacyUniqueId(std::string text) {
    DBG::Log("This map needs to be resaved, has legacy unique id references");
    // Taking out "counter" first closes the gap it may leave inside the prefix:
    // "unique_id_counter17" becomes "unique_id_17", then "17".
    text = WithoutPart(WithoutPart(text, "counter"), "unique_id_");
    const auto id = ParseNumber<int>(text);
    // The empty result makes LoadObject keep the id the entity already has.
    if (!id) DBG::Log("Error parsing legacy unique id: \"{0}\" is no number", text);
    return id;
}

}  // namespace

JsonValue EntityController::GetSaveObject() {
    JsonValue data = JsonValue::MakeMap();
    for (const auto& [kind, key] : HelperOrder::SAVE) {
        EntityHelper* helper = Find(kind);
        // A live helper's data wins. The entry kept from loading is used only if the helper is
        // absent or its kind doesn't save.
        if (helper && HelperTypes::Get(kind).saves)
            data.Set(key, helper->GetSaveObject());
        else if (const JsonValue* unread = m_unreadEntries ? m_unreadEntries->Find(key) : nullptr)
            data.Set(key, *unread);
    }
    // Adds the kept entries whose keys the loop above didn't write. The Has check keeps old data
    // from replacing what a helper has just saved.
    if (m_unreadEntries) {
        for (const auto& [key, value] : m_unreadEntries->Entries())
            if (!data.Has(key)) data.Set(key, value);
    }
    // Without an entry a building is whole at the next start, even if its maximum rises before.
    const auto* building = Main::IsAtPeacefulHome() && !m_buildingRegenerating ? Get<BuildingHelper>() : nullptr;
    // The pointer is null away from the peaceful home and during regeneration, so in those cases
    // the current health is recorded, cut to a whole number: 99.7 is stored as 99.
    if (building && (InSimulation || building->IsAtFullHealth()))
        m_stats->Forget(TagEnum::HEALTH);
    else
        m_stats->Set(TagEnum::HEALTH, engine::RoundTowardZero(GetHealth()));
    // Has to follow the health step, which edits these stats.
    data.Set(STATS_KEY, m_stats->GetSaveObject());
    data.Set(UNIQUE_ID_KEY, m_uniqueId);
    // Zero means that no first owner is recorded yet. The first save with a known owner fixes it,
    // and later saves leave it alone.
    if (initialOwnerId == 0) initialOwnerId = static_cast<int>(GetOwnerPlayerId());
    data.Set(FIRST_OWNER_KEY, initialOwnerId);
    return data;
}

JsonValue EntityController::GetEntityRecord() {
    // Without an isobody the null holds the position's place, so the controller's entry comes
    // second either way.
    JsonValue components = JsonValue::MakeList({nullptr});
    if (isobody) {
        JsonValue place = isobody->GetSaveObject();
        // An entity whose body yields no position gets an empty value as its record, and its
        // helpers aren't asked to save.
        if (place.IsNull()) return {};
        components = JsonValue::MakeList(
            {JsonValue::MakeMap({{"componentType", GetCorrectIsoBodyString(pm)}, {"data", std::move(place)}})});
    }
    components.Append(JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", GetSaveObject()}}));
    return JsonValue::MakeMap({{"entityId", Tag::GetStringFromTag(entityId)}, {"components", std::move(components)}});
}

JsonValue EntityController::GetSaveObjectList(std::span<const Ref> entities) {
    JsonValue list = JsonValue::MakeList();
    // Null references are skipped, so the list can be shorter than the span.
    for (const Ref& entity : entities)
        if (entity) list.Append(entity->GetEntityRecord());
    return list;
}

// Fails only when the isobody rejects its position. As records list the position first, the
// controller's data is then not loaded. Unknown component types are passed over.
bool EntityController::LoadPersistenceData(const JsonValue& record) {
    for (const JsonValue& component : record["components"].Items()) {
        const std::string type = component["componentType"].ToText();
        if (type == "EntityController") {
            LoadObject(component["data"]);
        } else if (isobody && (type == "I2" || type == "IsoBody")) {
            // A name that doesn't fit the owner's data version is only logged; the position is
            // still loaded.
            if (type != GetCorrectIsoBodyString(pm)) DBG::WriteToConsole(DBG::ERROR, "Mismatched IsoBody Version");
            if (!isobody->LoadObject(component["data"])) return false;
        }
    }
    return true;
}

void EntityController::LoadObject(const JsonValue& data) {
    if (!data.IsMap()) return;
    const JsonValue& id = data[UNIQUE_ID_KEY];
    // Text means the legacy form. An id that is neither text nor an integer leaves the current one
    // in place.
    if (id.IsText())
        m_uniqueId = ReadLegacyUniqueId(*id.AsText()).value_or(m_uniqueId);
    else if (id.IsInteger())
        m_uniqueId = id.ToInt(m_uniqueId);
    // Comes after the id is read, so the player model meets the entity with its saved id.
    if (pm) pm->RegisterObject(*this);

    LoadStatsHelper(data[STATS_KEY]);
    m_maxStats->LoadObject_MaxStats(data[STATS_KEY]);

    // Every helper entry counts as unread at first, and the loop below strikes out those that a
    // helper loads. With entries A and B and a helper for A only, B remains and goes into the next
    // save.
    if (!m_unreadEntries) m_unreadEntries = std::make_unique<JsonValue>(JsonValue::MakeMap());
    for (const auto& [key, value] : data.Entries())
        if (key != STATS_KEY && key != UNIQUE_ID_KEY && key != FIRST_OWNER_KEY) m_unreadEntries->Set(key, value);
    // Follows the LOAD order rather than the order of the entries in the save, so a helper may
    // depend on those listed before it.
    for (HelperKind kind : HelperOrder::LOAD) {
        EntityHelper* helper = Find(kind);
        const char* key = SavedHelperKey(kind);
        const JsonValue* save = data.Find(key);
        if (!helper || !save || !HelperTypes::Get(kind).saves) continue;
        helper->LoadObject(*save);
        m_unreadEntries->Remove(key);
    }
    // A null pointer stands for "nothing left over", which GetSaveObject tests.
    if (m_unreadEntries->Count() == 0) m_unreadEntries.reset();
}

void EntityController::LoadStatsHelper(const JsonValue& stats) {
    // An absent or empty entry leaves the stats as they are.
    if (stats.IsMap() && stats.Count() > 0) m_stats->LoadObject(stats);
}

void EntityController::LoadUpgradeHelper(const JsonValue& save) {
    if (save.IsMap() && save.Count() > 0) SetUpgradeHelperData(save);
}

JsonValue EntityController::GetUpgradeHelperData() {
    EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
    return upgrade ? upgrade->GetSaveObject() : JsonValue();
}

void EntityController::SetUpgradeHelperData(const JsonValue& save) {
    if (EntityHelper* upgrade = Find(HelperKind::UpgradeHelper)) upgrade->LoadObject(save);
}

}  // namespace game
