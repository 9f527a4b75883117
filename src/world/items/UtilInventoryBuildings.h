#pragma once

#include <span>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class ConfirmationOverlay;
class EntityController;
class PlayerModel;

// The houses that come with offers, each sold once. They never count against the limit of houses.
struct HouseOffer {
    TagEnum offer, house, purchasedStat;
    int lastAge;  // in which it is offered
};
inline constexpr HouseOffer HOUSE_OFFERS[] = {
    {TagEnum::purchased_crowns_starter, TagEnum::starter_house, TagEnum::STAT_STARTER_PACK_PURCHASED, 8},
    {TagEnum::purchased_atomic_house, TagEnum::starter_house2, TagEnum::STAT_ATOMIC_HOUSE_PURCHASED, 10},
    {TagEnum::purchased_digital_house, TagEnum::starter_house_digital, TagEnum::STAT_DIGITAL_HOUSE_PURCHASED, 13},
};

// Buildings that the player owns without having placed them, and how many of a kind there may be.
namespace Util {

bool IsBuildingInInventory(TagEnum key);  // any starter house counts as a house
TagEnum GetHouseInInventory();            // the kind of the first starter house; NULL_TAG: none
bool HasUpgradeInInventory(TagEnum key);  // an item that raises it
int NumBuildingInInventory(TagEnum key);  // with those that are still on their way
int GetNumAvailableToBuild(TagEnum key);  // may be negative
int GetStarterHouseAmount();
// The levels at which the inventory holds it, or else at which it is on its way. `levels`, unless empty, filters them.
std::vector<int> GetInventoryBuildingLevels(TagEnum key, std::span<const int> levels = {});
bool HasRepairedAllianceGate();
int GetNumEventBuildingByType(TagEnum type);
// Limits and prices depend on the number of copies. Stand-ins are added to it, those counted apart are subtracted.
int GetNumStandIns(TagEnum kind);      // houses of offers, the first gold mines, what a deal has still to bring
int GetNumCountedApart(TagEnum kind);  // gates among walls, copies of an event
int GetCopyNumber(const EntityController& entity);    // its place on the ramp of prices; 1 is the first
bool PlayerHasConstructedBuilding(TagEnum building);  // any one with the tag
bool ShouldShowStarterPack(TagEnum starterPack);      // an offer for players up to some age, once

// Shows a building of the inventory near the camera, to be placed like a bought one. Null when it can't be made.
// `expirationDuration` is the minutes left of an item that expires for everybody.
ConfirmationOverlay* StartClaimBuilding(TagEnum itemName, int level, EntityController*& ec, bool claimFromInventory,
                                        double expirationDuration = 0);
// Builds it where it stands and takes the item with that key. False: it can't stand there, or the item is gone.
bool CompleteClaimBuilding(EntityController& building, const std::string& key);
void EndClaimBuilding(ConfirmationOverlay* overlay, EntityController* building, bool dismiss);

}  // namespace Util
}  // namespace game
