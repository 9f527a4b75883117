/*
 * Lets a find appear at a random place in the home city when enough time has passed since the last
 * one and the map has room. SimTick makes the decision, with weights, limits and wait taken from
 * the config of the entity's age. Reset arms the check through m_searchForLoc, and just the time
 * of the last spawn is saved.
 */
#include "world/land/GoodySpawnerHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/EventsSettings.h"
#include "core/io/JsonValue.h"
#include "core/text/TextNumbers.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {

GoodySpawnerHelperConfig::GoodySpawnerHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& entry : node.FindChildren("config")) {
        OfAge config{
            static_cast<double>(Util::BXmlInt(entry, "respawnTime", 0)), Util::BXmlInt(entry, "totalMax", 0), {}};
        for (const BXmlNode& goody : entry.FindChildren("goody"))
            config.goodies.push_back({Util::BXmlTagEnum(goody, "key", TagEnum::NULL_TAG),
                                      Util::BXmlInt(goody, "weight", 0), Util::BXmlInt(goody, "max", 0)});
        goodiesByAge.Set(Util::BXmlInt(entry, "age", 0), std::move(config));
    }
}

const GoodySpawnerHelperConfig::OfAge& GoodySpawnerHelper::GetConfig() const {
    return ec.c->goodySpawnerHelperConfig->goodiesByAge[ec.GetAge()];
}

double GoodySpawnerHelper::RespawnRate() const {
    // The bonus shortens the wait: 25 turns 1000 seconds into 750. The clamp keeps the factor
    // between 0 and 100 percent, so a bonus above 100 gives no negative wait and a negative one no
    // longer wait.
    return GetConfig().respawnTime * std::clamp(100 - OwnerTotal(TagEnum::TECH_OIL_SEEP_SPAWN_BONUS), 0, 100) / 100;
}

void GoodySpawnerHelper::Reset() {
    m_lastSpawnTime = 0;
    m_searchForLoc = true;
}

void GoodySpawnerHelper::SimTick() {
    // These early returns leave m_searchForLoc set, so the check waits until its conditions hold.
    if (!m_searchForLoc || !ec.pm || !Main::IsAtPeacefulHome()) return;
    if (!Util::ShouldShowOil(true) && !GlobalVars::SupplyDropActive) return;
    const double now = Main::getTime();
    // If the wait is not over or the map is full, control drops to the last line and the search
    // ends until the next Reset. A failed draw or place returns earlier and keeps it alive.
    if (now - m_lastSpawnTime > RespawnRate() &&
        Main::GetNumInSimulationAndQueue(TagEnum::spawn_goody) < MaxTotalDebris()) {
        const TagEnum kind = GetGoody();
        // Another kind or another place may do at the next step.
        if (kind == TagEnum::NULL_TAG || !Spawning::CreateAtRandomPlace(kind, *ec.pm)) return;
        m_lastSpawnTime = now;
        Main::UpdateEntity(ec);
    }
    m_searchForLoc = false;
}

JsonValue GoodySpawnerHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_lastSpawnTime", NumberToText(m_lastSpawnTime)}});
}

void GoodySpawnerHelper::LoadObject(const JsonValue& save) {
    // Leaves m_searchForLoc alone, so a loaded spawner still makes its check.
    m_lastSpawnTime = save["m_lastSpawnTime"].ToDouble();
}

REGISTER_HELPER(GoodySpawnerHelper, GoodySpawnerHelperConfig);

}  // namespace game
