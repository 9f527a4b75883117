/*
 * Adds up what standing boosts give to one building. For a harvest the total is split into shares
 * for wonders, the event pass and other boosts, and a source that is too far away is left out
 * unless its kind ignores distance. GetAmount instead gives a single sum for one effect.
 */
#include "world/boosts/BoostsInRange.h"

#include "battle/combat/UtilTargets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

bool Reaches(const EntityController& source, const EntityController& target) {
    // The range is that of the source, so the two entities can't be swapped.
    return Util::AttackerRangeCheck(target, source, source.GetRange());
}

// The effect that makes a resource grow faster.
TagEnum HarvestEffectOf(TagEnum resource) {
    // NULL_TAG marks a resource that has no such effect, and OfHarvest returns an untouched sum
    // for it.
    return resource == TagEnum::FOOD   ? TagEnum::boost_harvest_time
           : resource == TagEnum::OIL  ? TagEnum::boost_oil_harvest_time
           : resource == TagEnum::GOLD ? TagEnum::boost_harvest_gold
                                       : TagEnum::NULL_TAG;
}

// The additional food from boosts such as blessings. Boosts made for farms apply only to farms.
int32_t ExtraFood(const EntityController& source, const EntityController& generator, TagEnum resource) {
    // A source without the farm tag fits every generator, but extra food is still given only when
    // the resource is food.
    const bool fits = generator.HasTag(TagEnum::food_mine) || !source.HasTag(TagEnum::boost_farm_harvest_time);
    return resource == TagEnum::FOOD && fits ? source.GetBoostAmount(TagEnum::boost_harvest_food) : 0;
}

// The lotus temple and the event pass reach the whole city.
void AddToHarvest(BoostsInRange& sum, const EntityController& source, const EntityController& generator,
                  TagEnum resource) {
    const int32_t amount = source.GetBoostAmount(HarvestEffectOf(resource));
    // This case and the next stand before the range check, which is how they get past it.
    if (source.entityId == TagEnum::wonder_lotus_temple) {
        sum.wonder += source.GetLotusTempleBoostAmount(resource);
    } else if (source.entityId == TagEnum::event_boost_funky) {
        sum.funky += amount + ExtraFood(source, generator, resource);
    } else if (!Reaches(source, generator)) {
        return;
    } else if (resource == TagEnum::GOLD) {
        if (generator.HasTag(TagEnum::caravan) || !generator.HasTag(TagEnum::boost_caravan_harvest_time))
            sum.boost += amount;
    } else if (source.HasTag(TagEnum::wonder)) {
        sum.wonder += amount;
    } else {
        // A harvest bonus of 10 and 5 extra food add 15.
        sum.boost += amount + ExtraFood(source, generator, resource);
    }
}

}  // namespace

BoostsInRange BoostsInRange::OfHarvest(const EntityController& generator, TagEnum resource) {
    BoostsInRange sum;
    if (HarvestEffectOf(resource) == TagEnum::NULL_TAG) return sum;
    // These bonuses count for gold alone and without regard to distance.
    if (resource == TagEnum::GOLD)
        for (const auto& wonder : TagQuery::All(TagEnum::wonder_harvest)) sum.wonder += wonder->GetWonderHarvestBonus();
    for (const auto& source : TagQuery::All(TagEnum::boost)) AddToHarvest(sum, *source, generator, resource);
    // A source can carry both tags; the check keeps it from being counted twice.
    for (const auto& source : TagQuery::All(TagEnum::player_boost))
        if (!source->HasTag(TagEnum::boost)) AddToHarvest(sum, *source, generator, resource);
    return sum;
}

int32_t BoostsInRange::GetAmount(const EntityController& entity, TagEnum key) {
    int32_t sum = 0;
    // Sources tagged only player_boost are not visited here, unlike in OfHarvest.
    for (const auto& source : TagQuery::All(TagEnum::boost))
        if (Reaches(*source, entity)) sum += source->GetBoostAmount(key);
    return sum;
}

}  // namespace game
