#pragma once

#include "app/Main.h"

namespace engine {
struct Vector3;
}

namespace game {
class PlayerModel;
class EntityConfig;
}  // namespace game

namespace game::Main {

// Objects that a city gets automatically (MainFeatureObjects.cpp).
void AddNewFeatureObjectsCheck();
void EnsureIndustrialBlessing();  // from the third age on, while its event runs
void CheckDockOnBlob();           // adds the league dock, or moves it to its place
void TryPlaceEventFunkyBoost();
void FillInExpansions(PlayerModel& owner, bool insert, bool showOuterLayer);
void AddForest(engine::Vector3 place, PlayerModel& owner, bool insert);
void RemoveOverlappingForests();
bool MayStandInForests(const EntityConfig& kind);  // any other kind removes the forests that it touches
void TryPlaceMuseum();
void PlaceCrownDock();
void EnsurePurchases();  // delivers deals that the player has bought

}  // namespace game::Main
