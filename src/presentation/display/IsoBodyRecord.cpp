#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/lifecycle/MainLogin.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "core/io/Base64BitSerializer.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

// How an entity's places are saved. A record that fails changes nothing: the entity is skipped, its stored copy stays.
namespace game {

namespace {

constexpr int VERSION_LEGACY = 0, VERSION_COMPACT = 570;
constexpr const char* COORDINATES[] = {"positionX", "positionY", "positionZ"};

bool Refuse(std::string_view problem) {
    DBG::Log(problem, DBG::ERROR, DBG::World);
    return false;
}

bool IsNotPlaced(engine::Vector3 position) {
    return (position - IsoBody::NOT_PLACED_POSITION).LengthSquared() < 1e-10f;
}

JsonValue PlaceToMap(engine::Vector3 place) {
    const float values[] = {place.x, place.y, place.z};
    JsonValue map = JsonValue::MakeMap();
    for (int i = 0; i < 3; ++i) map.Set(COORDINATES[i], TextFormat::Format("{0}", values[i]));
    return map;
}

// False without all three coordinates.
bool PlaceFromMap(const JsonValue& map, engine::Vector3& place) {
    float values[3];
    for (int i = 0; i < 3; ++i) {
        const auto value = map[COORDINATES[i]].To<float>();
        if (!value) return false;
        values[i] = *value;
    }
    place = {values[0], values[1], values[2]};
    if (!IsNotPlaced(place)) place.z = 0;  // all stand on the ground, as in the compact record
    return true;
}

int RecordVersion(const EntityController* entity) {
    return entity && entity->pm ? entity->pm->GetObjectBlobVersion() : VERSION_COMPACT;
}

// Another version of the game has saved this city. This one must not write what it doesn't understand.
bool RefuseVersion(const EntityController& entity) {
    const bool isHome = entity.pm && entity.pm == Main::pm() && Main::IsLoggedIn();
    if (isHome && RecordVersion(&entity) != VERSION_LEGACY && !GlobalVars::isInRequiresAppUpdate) {
        Main::DisablePersistence();
        Main::ShowAppUpdateScreen();
    }
    return Refuse("Unsupported version of IsoBody");
}

}  // namespace

JsonValue IsoBody::GetSaveObject() {
    if (!m_markedOkForPersistence) {
        DBG::Log("pos_persistence", DBG::SEVERE);
        m_lastSafePersistedPosition = position();
    }
    if (RecordVersion(ec) == VERSION_LEGACY) return LegacyGetSaveObject();
    std::string text = GetSaveObjectAsString();
    return text.empty() ? JsonValue() : JsonValue(std::move(text));
}

// For each layout a bit that says whether it has a place, then x and y in halves of a cell.
void IsoBody::SerializeVersion1(BitSerializer& s, Places& home, Places& war) const {
    for (Places* places : {&home, &war}) {
        for (engine::Vector3& place : *places) {
            if (s.SyncBit(!IsNotPlaced(place))) {
                const float x = s.SyncFixed(6, 1, place.x);
                const float y = s.SyncFixed(6, 1, place.y);
                place = {x, y, 0};
            } else {
                place = NOT_PLACED_POSITION;
            }
        }
    }
}

std::string IsoBody::GetSaveObjectAsString() {
    if (RecordVersion(ec) != VERSION_COMPACT) {
        RefuseVersion(*ec);
        return {};
    }
    std::string text;
    Places home = m_layouts, war = m_worldWarLayouts;
    // What has one place for all layouts may have moved while one of them was in use.
    if (const engine::Vector3 place = position(); ec && !IsValidMultiLayout() && !IsNotPlaced(place))
        for (Places* places : {&home, &war}) std::ranges::fill(*places, place);
    Base64BitSerializer s(&text);
    SerializeVersion1(s, home, war);
    s.Dispose();
    if (s.HasFailed()) {
        Refuse(s.GetError());
        return {};
    }
    if (!Main::IsAtPeacefulHome()) return text;  // nothing may move in a battle: its replay saves nothing
    m_layouts = std::move(home);                 // the same rounded values that loading will give
    m_worldWarLayouts = std::move(war);
    return text;
}

JsonValue IsoBody::LegacyGetSaveObject() const {
    JsonValue record = PlaceToMap(m_lastSafePersistedPosition);
    for (size_t i = 0; i < m_layouts.size(); ++i) record.Set("layout" + std::to_string(i), PlaceToMap(m_layouts[i]));
    for (size_t i = 0; i < m_worldWarLayouts.size(); ++i)
        record.Set("world_war_layout" + std::to_string(i), PlaceToMap(m_worldWarLayouts[i]));
    return record;
}

bool IsoBody::LoadObject(const JsonValue& record) {
    const std::string* text = record.AsText();
    if (!(text ? LoadObjectFromString(*text) : LegacyLoadObject(record))) return false;
    PlaceAsLoaded();
    return true;
}

bool IsoBody::SetIsobodyFromString(std::string_view record) {
    if (!LoadObjectFromString(record)) return false;
    PlaceAsLoaded();
    return true;
}

void IsoBody::PlaceAsLoaded() {
    // Earlier versions gave a chest or gift a place in one layout only.
    const auto placed = std::ranges::find_if_not(m_layouts, IsNotPlaced);
    if (placed != m_layouts.end() && !IsValidMultiLayout())
        std::ranges::replace_if(m_layouts, IsNotPlaced, engine::Vector3(*placed));
    position(position());
    MarkPositionSafeForPersistence();
}

bool IsoBody::LoadObjectFromString(std::string_view record) {
    if (RecordVersion(ec) != VERSION_COMPACT) return RefuseVersion(*ec);
    Places home = m_layouts, war = m_worldWarLayouts;
    Base64BitSerializer s(record);
    SerializeVersion1(s, home, war);
    if (s.HasFailed()) return Refuse(s.GetError());
    m_layouts = std::move(home);
    m_worldWarLayouts = std::move(war);
    return true;
}

bool IsoBody::LegacyLoadObject(const JsonValue& record) {
    if (!record.IsMap()) return Refuse("The record of an iso body is neither a text nor a map");
    Places home = m_layouts, war = m_worldWarLayouts;
    const auto read = [&](const std::string& prefix, Places& places, bool hasDefault) {
        for (size_t i = 0; i < places.size(); ++i) {
            const JsonValue* own = record.Find(prefix + std::to_string(i));
            if (!own && !(i == 0 && hasDefault) && IsValidMultiLayout())
                places[i] = NOT_PLACED_POSITION;
            else if (!PlaceFromMap(own ? *own : record, places[i]))
                return false;
        }
        return true;
    };
    if (!read("layout", home, true) || !read("world_war_layout", war, false))
        return Refuse("The record of an iso body lacks a coordinate");
    m_layouts = std::move(home);
    m_worldWarLayouts = std::move(war);
    return true;
}

}  // namespace game
