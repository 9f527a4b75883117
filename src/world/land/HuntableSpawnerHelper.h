#pragma once

#include <vector>

#include "world/buildings/AgeTable.h"
#include "world/entity/EntityHelper.h"
#include "world/land/Spawning.h"

namespace game {

struct BXmlNode;
struct EventAnimals;

class HuntableSpawnerHelperConfig {
  public:
    struct Animal {
        TagEnum kind{};
        int weight = 0, max = 0, bonusWeight = 0;  // bonusWeight replaces weight while a blessing brings more animals
    };

    explicit HuntableSpawnerHelperConfig(const BXmlNode& node);

    std::vector<Animal> animals;
    AgeTable<double> respawnRates;  // seconds
    AgeTable<int> maxAnimalsOnMap, maxStagsOnMap;
    double stagRespawnRateMin = 0, stagRespawnRateMax = 0;  // hours
};

// Keeps the woods stocked with animals. Stags come hours apart, turkeys and wolves while a blessing calls them. Time
// counts while the player is away.
class HuntableSpawnerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    int MaxAnimals() const;
    int MaxStags() const;
    double RespawnRate() const;  // seconds
    TagEnum GetRandomHuntable() const;
    // The animal that appears when a tree is cleared; NULL_TAG without a spawner.
    static TagEnum GetHuntableFromDebris(int age);
    void SpawnAnimal(TagEnum animal);
    void SetStagTime();

    void Reset() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    // A kind of animal that comes one by one.
    struct Timer {
        double last = 0, delay = 0;  // seconds
    };

    const HuntableSpawnerHelperConfig& Config() const;
    EntityController* Spawn(TagEnum animal);
    void SpawnRandomAnimals();
    void SpawnStag();
    void SpawnEventAnimal(const EventAnimals& animals, Timer& timer);

    double m_lastSpawnTime = 0;
    Timer m_stag, m_turkey, m_wolf;
};

}  // namespace game
