/*
 * Grows new debris on the city map, at most one piece per check, drawn from the weighted list in
 * the config. SimTick compares the time since the last growth and the number of pieces on the map
 * with the limits for the entity's age, then draws a kind and places it. The time of the last
 * growth is saved, but the flag that permits the check isn't, so Reset has to raise it again.
 */
#include "world/land/DebrisSpawnerHelper.h"

#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "core/text/TextNumbers.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {

DebrisSpawnerHelperConfig::DebrisSpawnerHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& entry : node.FindChildren("debris"))
        debris.push_back(
            {Util::BXmlTagEnumNoEdit(entry, "tag"), Util::BXmlInt(entry, "weight", 0), Util::BXmlInt(entry, "max", 0)});
    // Fractions of a second are cut off: a time of 90.7 becomes 90.
    for (const BXmlNode& rate : node.FindChild("respawnRates").FindChildren("rate"))
        respawnRates.Set(Util::BXmlInt(rate, "age", 0), std::trunc(Util::BXmlDouble(rate, "time", 0)));
    for (const BXmlNode& limit : node.FindChild("maxDebrisOnMap").FindChildren("debris"))
        maxDebrisOnMap.Set(Util::BXmlInt(limit, "age", 0), Util::BXmlInt(limit, "max", 0));
}

const DebrisSpawnerHelperConfig& DebrisSpawnerHelper::Config() const {
    return *ec.c->debrisSpawnerHelperConfig;
}

double DebrisSpawnerHelper::RespawnRate() const {
    return Config().respawnRates[ec.GetAge()];
}

int DebrisSpawnerHelper::MaxDebris() const {
    return Config().maxDebrisOnMap[ec.GetAge()];
}

TagEnum DebrisSpawnerHelper::GetRandomDebris() const {
    return Spawning::Draw(Config().debris);
}

void DebrisSpawnerHelper::Reset() {
    m_lastSpawnTime = 0;
    m_searchForLoc = true;
}

void DebrisSpawnerHelper::SimTick() {
    if (!m_searchForLoc || !ec.pm || !Main::IsAtPeacefulHome()) return;
    const double now = Main::getTime();
    // The wait must be exceeded, not just reached: with a rate of 600, a gap of 600 seconds isn't
    // enough. Whatever carries the debris tag counts towards the limit, not just what this helper
    // placed.
    if (now - m_lastSpawnTime > RespawnRate() && TagQuery::All(TagEnum::debris).Count() < MaxDebris()) {
        const TagEnum kind = GetRandomDebris();
        if (kind != TagEnum::NULL_TAG) {
            if (!Spawning::CreateAtRandomPlace(kind, *ec.pm)) return;  // another place, at the next step
            m_lastSpawnTime = now;
            Main::UpdateEntity(ec);
        }
    }
    // Reached also when nothing was due or the draw gave no kind. Only a failed placement leaves
    // the flag up, and the next step then draws a kind anew.
    m_searchForLoc = false;
}

JsonValue DebrisSpawnerHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_lastSpawnTime", NumberToText(m_lastSpawnTime)}});
}

void DebrisSpawnerHelper::LoadObject(const JsonValue& save) {
    m_lastSpawnTime = save["m_lastSpawnTime"].ToDouble();
}

REGISTER_HELPER(DebrisSpawnerHelper, DebrisSpawnerHelperConfig);

}  // namespace game
