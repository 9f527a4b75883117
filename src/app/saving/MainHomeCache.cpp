/*
 * Keeps the home city as a list of serialized records and builds the entities again from it.
 * CacheHomeObjects writes the list while the player is at a peaceful home, leaving out entities
 * that are made anew or belong to something else. RestoreHomeObjects reads it back and turns to
 * the server if nothing usable comes out. The records carry the owner's id, so a cache that
 * belongs to another player is rejected as a whole.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerGameObjects.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/roads/RoadMgr.h"

// The cached copy of the home city, from which it is rebuilt after a battle or a visit.
namespace game {
namespace {

constexpr int32_t RECORD_DEPTH = 25;

// A group's child is left out, and so are roads as long as RoadMgr has a helper; without one they
// are stored like other entities.
bool IsPersistent(const EntityController& entity) {
    return entity.Object().IsActiveSelf() && !Main::IsDeleted(entity) && !entity.GetGroupChild().isChild &&
           !(entity.HasTag(TagEnum::road) && RoadMgr::HasHelper()) && !Main::IsMadeAnew(*entity.c);
}

void ReportInvalidCache(const char* source, const std::string& detail) {
    Analytics::ErrorEvent("invalid_home_object_cache", source, detail);
}

Main::Entities EntitiesFromCache() {
    Main::Entities entities;
    for (const std::string& text : Main::Context().homeObjectCache) {
        const JsonValue record = Util::JsonDeserialize(text);
        const std::string kind = record["entityId"].ToText();
        if (record["ownerPlayerId"].ToInt() != Main::pm()->id()) {
            DBG::Log("Found foreign object in the home object cache!", DBG::ERROR);
            ReportInvalidCache("found_foreign_object", kind);
            // One foreign record spoils the whole cache. If the third is foreign, the two entities
            // already created are dismissed, and the empty result sends RestoreHomeObjects to the
            // server.
            for (const Main::EntityRef& entity : entities) EntityFactory::DismissObject(*entity);
            return {};
        }
        // A record that yields no entity is skipped, so the result can be shorter than the cache.
        if (EntityController* entity =
                EntityFactory::CreateEntityByConfig(Tag::GetTagFromString(kind), *Main::pm(), &record))
            entities.emplace_back(entity);
    }
    return entities;
}

}  // namespace

bool Main::IsMadeAnew(const EntityConfig& kind) {
    static constexpr TagEnum PASSING[] = {
        TagEnum::play_area,
        TagEnum::fixed_background,
        TagEnum::citizen,
        TagEnum::peasant,
        TagEnum::troop,
        TagEnum::defender,
        TagEnum::toll_collector,
        TagEnum::emissary_guard,
        TagEnum::crownPassBoatContainer,
    };
    // One matching tag is enough to keep the entity out of the cache.
    return std::ranges::any_of(PASSING, [&kind](TagEnum tag) { return kind.HasTag(tag); });
}

Main::Entities Main::GetPersistentObjectsFromList(std::span<const EntityRef> entities) {
    Entities persistent;
    for (const EntityRef& entity : entities)
        if (entity && IsPersistent(*entity)) persistent.push_back(entity);
    return persistent;
}

void Main::CacheHomeObjects() {
    // Anywhere else the last copy of the home stays as it is, ready for the return.
    if (!IsAtPeacefulHome()) return;
    std::vector<std::string> cache;
    for (const EntityRef& entity : GetPersistentObjectsFromList(GetObjectsInSimulation())) {
        JsonValue record = entity->GetEntityRecord();
        if (record.IsNull()) continue;
        // EntitiesFromCache compares this with the current player's id, so a record without it
        // would be taken for a foreign one.
        record.Set("ownerPlayerId", static_cast<int32_t>(entity->GetOwnerPlayerId()));
        cache.push_back(Util::JsonSerialize(record, RECORD_DEPTH));
    }
    // The new list is built aside and replaces the old one whole, so objects that are gone since
    // don't linger.
    Context().homeObjectCache = std::move(cache);
}

// OnComplete may run before this method returns, if the cache is good, or later with the server's
// reply. It doesn't receive an empty list: if the server has nothing either, a restart is offered
// and OnComplete isn't called.
void Main::RestoreHomeObjects(EntitiesAction OnComplete) {
    Entities entities = EntitiesFromCache();
    if (!entities.empty()) return OnComplete(std::move(entities));
    DBG::Log("The home object cache was invalid! Loading from server instead.", DBG::WARN);
    ReportInvalidCache("cache_empty", {});
    // The lambda holds its own copy of OnComplete, since the reply can arrive after this method
    // has returned.
    ServerHVMREST::LoadAllPlayerObjects(pm()->id(), [OnComplete](const JsonValue& reply) {
        Entities saved = Util::GetEntitiesFromJSONData(reply, *pm());
        if (saved.empty()) return OfferRestartWithoutGameData();
        OnComplete(std::move(saved));
    });
}

}  // namespace game
