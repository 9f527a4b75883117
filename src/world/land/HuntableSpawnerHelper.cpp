/*
 * Keeps the home city stocked with animals to hunt. SimTick serves four independent clocks: random
 * animals, stags, turkeys and wolves. Each one compares the number on the map with a maximum,
 * holds its clock while that is reached, and spawns when the wait is over. Random animals use a
 * computed rate, while the other three draw a random delay that is kept with the time of the last
 * spawn. Clocks and delays are saved, so the waits go on across sessions.
 */
#include "world/land/HuntableSpawnerHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "core/random/UtilRandom.h"
#include "core/text/TextNumbers.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"

namespace game {

// Animals that a blessing calls: its effects say how many, and how long until the next one.
struct EventAnimals {
    TagEnum kind, usualBlessing;
    TagEnum effects[2];  // the maximum number, and the delay's range
    // Turns the drawn delay into the seconds of the clock.
    double secondsPerUnit;
};

namespace {

constexpr double SECONDS_PER_HOUR = 3600;
constexpr int AGE_OF_BEARS = 3, AGE_FOR_BOOSTS = 3;

// Turkey delays are given in minutes: a drawn 5 means 300 seconds.
constexpr EventAnimals TURKEYS = {TagEnum::event_turkey,
                                  TagEnum::event_boost_turkey,
                                  {TagEnum::event_boost_turkey_max, TagEnum::event_boost_turkey_spawn_rate},
                                  60};
// Wolf delays are already in seconds.
constexpr EventAnimals WOLVES = {TagEnum::event_wolf,
                                 TagEnum::event_boost_wolf,
                                 {TagEnum::event_boost_wolf_max, TagEnum::event_boost_wolf_spawn_rate},
                                 1};

int CountAnimals(TagEnum tag) {
    // Includes animals still waiting to enter the simulation, so one created a moment ago already
    // takes up room.
    return Main::GetNumInSimulationAndQueue(tag);
}

// Gives null if the kind, its boost config or the effect is absent, so callers must check.
const BoostEffectConfig* EffectOf(const EntityConfig* kind, TagEnum effect) {
    const BoostHelperConfig* boost = kind ? kind->boostHelperConfig.Get() : nullptr;
    return boost ? boost->GetEffect(effect, 1) : nullptr;
}

// The largest value among the player's blessings, else that of the usual one.
int LargestEffect(const Util::Boosters& boosters, const EventAnimals& animals, TagEnum effect,
                  int32_t BoostEffectConfig::*value) {
    // The member pointer lets one function read the amount, min or max of an effect. Values below
    // 1 count as not found: if the player's blessings offer just 0, the usual blessing decides,
    // and without that the result is 0.
    int best = -1;
    for (const auto& booster : boosters)
        if (const auto* found = booster ? EffectOf(booster->c, effect) : nullptr) best = std::max(best, found->*value);
    if (best >= 1) return best;
    const auto* usual = EffectOf(EntityConfig::Get(animals.usualBlessing), effect);
    return usual ? usual->*value : 0;
}

}  // namespace

HuntableSpawnerHelperConfig::HuntableSpawnerHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& entry : node.FindChildren("huntable"))
        animals.push_back({Util::BXmlTagEnumNoEdit(entry, "tag"), Util::BXmlInt(entry, "weight", 0),
                           Util::BXmlInt(entry, "max", 0), Util::BXmlInt(entry, "bonusWeight", 0)});
    // Both lists of limits have the same form, so one reader fills either table.
    const auto readLimits = [&node](const char* list, const char* child, AgeTable<int>& table) {
        for (const BXmlNode& limit : node.FindChild(list).FindChildren(child))
            table.Set(Util::BXmlInt(limit, "age", 0), Util::BXmlInt(limit, "max", 0));
    };
    for (const BXmlNode& rate : node.FindChild("respawnRates").FindChildren("rate"))
        respawnRates.Set(Util::BXmlInt(rate, "age", 0), std::trunc(Util::BXmlDouble(rate, "time", 0)));
    readLimits("maxAnimalsOnMap", "animals", maxAnimalsOnMap);
    readLimits("maxStagsOnMap", "stags", maxStagsOnMap);
    const BXmlNode stagRate = node.FindChild("stagRespawnRate");
    // Stag delays are in whole hours: a min of 1.5 is read as 1.
    stagRespawnRateMin = std::trunc(Util::BXmlDouble(stagRate, "min", 0));
    stagRespawnRateMax = std::trunc(Util::BXmlDouble(stagRate, "max", 0));
}

const HuntableSpawnerHelperConfig& HuntableSpawnerHelper::Config() const {
    return *ec.c->huntableSpawnerHelperConfig;
}

void HuntableSpawnerHelper::Reset() {
    // With the clocks at 0, spawns are due at once unless LoadObject puts the saved times back.
    m_lastSpawnTime = 0;
    m_stag = m_turkey = m_wolf = {};
}

// --- how many, how often

// With the blessing, every age uses the third age's numbers.
int HuntableSpawnerHelper::MaxAnimals() const {
    // A usual maximum of 10 with a blessing of 50 gives 15; a technology bonus of 2 then makes 17,
    // since it is added after the percentage. The product is taken in 64 bits so that it can't
    // overflow.
    const int boost = OwnerTotal(TagEnum::boost_more_animals);
    const int usual = Config().maxAnimalsOnMap[boost < 1 ? ec.GetAge() : AGE_FOR_BOOSTS];
    const int most = boost < 1 ? usual : static_cast<int>(int64_t{usual} * (100 + boost) / 100);
    return most + OwnerTotal(TagEnum::TECH_BONUS_ANIMALS);
}

int HuntableSpawnerHelper::MaxStags() const {
    return Config().maxStagsOnMap[ec.GetAge()] + OwnerTotal(TagEnum::BONUS_STAGS);
}

double HuntableSpawnerHelper::RespawnRate() const {
    // With a blessing of 40 and the technology at 0, the wait is 60 percent of the third age's:
    // 600 seconds become 360. If the reduction reaches 100 percent, the unreduced wait is used, so
    // that the rate does not fall to 0 or below.
    const int percent = 100 - OwnerTotal(TagEnum::TECH_BLESSING_ANIMAL_SPAWN_RATE);
    const auto boost = static_cast<int>(int64_t{percent} * OwnerTotal(TagEnum::boost_more_animals) / 100);
    if (boost < 1) return Config().respawnRates[ec.GetAge()];
    const double usual = Config().respawnRates[AGE_FOR_BOOSTS], rate = (100 - boost) * usual / 100;
    return rate > 0 ? rate : usual;
}

// Builds the weights for one draw. With TECH_BEAR_BOAR_CHANCE, bears and boars get their weight
// once more: 5 becomes 10. Before the third age a bear starts from 0, so it can come just through
// that technology, with 5. The limit of each kind goes along to the draw.
TagEnum HuntableSpawnerHelper::GetRandomHuntable() const {
    const bool isBoosted = OwnerTotal(TagEnum::boost_more_animals) > 0;
    const bool likesDanger = OwnerTotal(TagEnum::TECH_BEAR_BOAR_CHANCE) >= 1;
    std::vector<Spawning::Choice> choices;
    for (const auto& [kind, usualWeight, max, bonusWeight] : Config().animals) {
        const int weight = isBoosted ? bonusWeight : usualWeight;
        const bool isTooEarly = kind == TagEnum::bear && ec.GetAge() < AGE_OF_BEARS;
        const bool isDangerous = kind == TagEnum::bear || kind == TagEnum::boar;
        choices.push_back({kind, (isTooEarly ? 0 : weight) + (likesDanger && isDangerous ? weight : 0), max});
    }
    return Spawning::Draw(choices);
}

// Draws an animal from the plain weights, without blessing, technology or a limit for each kind.
// It borrows the config of the spawner in the world but goes by the age passed in; without a
// spawner there is no animal.
TagEnum HuntableSpawnerHelper::GetHuntableFromDebris(int age) {
    const auto entity = TagQuery::First(TagEnum::huntableSpawner);
    const auto* spawner = entity ? entity->Get<HuntableSpawnerHelper>() : nullptr;
    if (!spawner) return TagEnum::NULL_TAG;
    std::vector<Spawning::Choice> choices;
    for (const auto& animal : spawner->Config().animals)
        if (animal.kind != TagEnum::bear || age >= AGE_OF_BEARS)
            choices.push_back({animal.kind, animal.weight, INT32_MAX});
    return Spawning::Draw(choices);
}

// --- animals come

EntityController* HuntableSpawnerHelper::Spawn(TagEnum animal) {
    // Touches no clock, since each kind keeps its own; the callers set theirs after a success.
    return animal == TagEnum::NULL_TAG || !ec.pm
               ? nullptr
               : Spawning::CreateAt(animal, *ec.pm, Util::GetRandomPointInExpansionArea());
}

void HuntableSpawnerHelper::SpawnAnimal(TagEnum animal) {
    // After a failure the old time stays, so the animal is still due at the next step.
    if (!Spawn(animal)) return;
    m_lastSpawnTime = Main::getTime();
    Main::UpdateEntity(ec);
}

// Called after a stag has spawned and also by HuntableHelper when one is killed, so the kill
// starts a fresh wait.
void HuntableSpawnerHelper::SetStagTime() {
    const double hours = Util::RandomFloatBetween(static_cast<float>(Config().stagRespawnRateMin),
                                                  static_cast<float>(Config().stagRespawnRateMax));
    m_stag = {Main::getTime(), hours * SECONDS_PER_HOUR};
    Main::UpdateEntity(ec);
}

void HuntableSpawnerHelper::SimTick() {
    if (!ec.pm || !Main::IsAtPeacefulHome()) return;
    SpawnRandomAnimals();
    SpawnStag();
    SpawnEventAnimal(TURKEYS, m_turkey);
    SpawnEventAnimal(WOLVES, m_wolf);
}

// Spawns all animals that are due, up to the free room.
void HuntableSpawnerHelper::SpawnRandomAnimals() {
    const double now = Main::getTime(), rate = RespawnRate();
    const int room = MaxAnimals() - CountAnimals(TagEnum::huntable);
    // While the map is full the clock is held at the present. After a kill the player waits a full
    // interval, and no animals pile up in the meantime.
    if (room <= 0) {
        m_lastSpawnTime = now;
        return;
    }
    const double elapsed = now - m_lastSpawnTime;
    if (!(elapsed > rate)) return;
    // With a rate of 100 and 250 seconds gone, floor(2.5) + 1 = 3 animals are due; with room for
    // 2, 2 come. A rate of 0 would divide by zero, so it fills the room instead.
    const double due = rate > 0 ? std::floor(elapsed / rate) + 1 : room;
    // The smaller number is chosen as a double before the cast, because a clock at 0 can make the
    // due count too large for an int. Each round draws its own kind.
    for (int left = static_cast<int>(std::min<double>(due, room)); left > 0; --left) SpawnAnimal(GetRandomHuntable());
}

void HuntableSpawnerHelper::SpawnStag() {
    const double now = Main::getTime();
    // As with the random animals, a full map holds the clock.
    if (CountAnimals(TagEnum::stag) >= MaxStags()) {
        m_stag.last = now;
    } else if (now - m_stag.last > m_stag.delay && Spawn(TagEnum::stag)) {
        SetStagTime();
    }
}

void HuntableSpawnerHelper::SpawnEventAnimal(const EventAnimals& animals, Timer& timer) {
    // A cheap way out for the usual case, before the search for matching blessings.
    if (TagQuery::All(TagEnum::player_boost).IsEmpty()) return;
    Util::Boosters boosters;
    constexpr TagEnum PLAYER_BOOSTS[] = {TagEnum::player_boost};
    Util::GetBoostersWithAnyEffectType(boosters, animals.effects, PLAYER_BOOSTS);
    // Without a blessing the clock is left alone, not held, so the time without one counts towards
    // the wait.
    if (boosters.empty()) return;
    const TagEnum most = animals.effects[0], delay = animals.effects[1];
    const double now = Main::getTime();
    if (CountAnimals(animals.kind) >= LargestEffect(boosters, animals, most, &BoostEffectConfig::amount)) {
        timer.last = now;
        return;
    }
    // Spawn is tried last, once the wait is over. If it fails, clock and delay stay, and the next
    // step tries again.
    if (now - timer.last <= timer.delay || !Spawn(animals.kind)) return;
    const auto range = [&](int32_t BoostEffectConfig::*end) {
        return static_cast<float>(LargestEffect(boosters, animals, delay, end));
    };
    // The next delay is drawn after the spawn, from the blessings active now. A turkey delay of 7
    // is stored as 420 seconds.
    const float wait = Util::RandomFloatBetween(range(&BoostEffectConfig::min), range(&BoostEffectConfig::max));
    timer = {now, wait * animals.secondsPerUnit};
    Main::UpdateEntity(ec);
}

// --- saving; the delays in the units in which they were drawn

JsonValue HuntableSpawnerHelper::GetSaveObject() {
    // Delays are divided by the same factor that LoadObject multiplies by: a stag delay of 7200
    // seconds is saved as 2. Changing a factor on one side alone would stretch or shrink the waits
    // in existing saves.
    return JsonValue::MakeMap({
        {"m_lastSpawnTime", NumberToText(m_lastSpawnTime)},
        {"m_lastStagSpawnTime", NumberToText(m_stag.last)},
        {"m_stagRespawnTime", NumberToText(m_stag.delay / SECONDS_PER_HOUR)},
        {"m_lastEventTurkeySpawnTime", NumberToText(m_turkey.last)},
        {"m_eventTurkeyRespawnTime", NumberToText(m_turkey.delay / TURKEYS.secondsPerUnit)},
        {"m_lastEventWolfSpawnTime", NumberToText(m_wolf.last)},
        {"m_eventWolfRespawnTime", NumberToText(m_wolf.delay / WOLVES.secondsPerUnit)},
    });
}

// Replaces all four clocks, so it must run after Reset, which would set them back to 0.
void HuntableSpawnerHelper::LoadObject(const JsonValue& save) {
    m_lastSpawnTime = save["m_lastSpawnTime"].ToDouble();
    m_stag = {save["m_lastStagSpawnTime"].ToDouble(), save["m_stagRespawnTime"].ToDouble() * SECONDS_PER_HOUR};
    m_turkey = {save["m_lastEventTurkeySpawnTime"].ToDouble(),
                save["m_eventTurkeyRespawnTime"].ToDouble() * TURKEYS.secondsPerUnit};
    m_wolf = {save["m_lastEventWolfSpawnTime"].ToDouble(),
              save["m_eventWolfRespawnTime"].ToDouble() * WOLVES.secondsPerUnit};
}

REGISTER_HELPER(HuntableSpawnerHelper, HuntableSpawnerHelperConfig);

}  // namespace game
