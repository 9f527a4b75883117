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
void CheckDockOnBlob();           // the league dock stands at its place
void TryPlaceEventFunkyBoost();
void FillInExpansions(PlayerModel& owner, bool insert, bool showOuterLayer);
void AddForest(engine::Vector3 place, PlayerModel& owner, bool insert);
void RemoveOverlappingForests();
bool MayStandInForests(const EntityConfig& kind);  // any other kind removes the forests that it touches
void TryPlaceMuseum();
void PlaceCrownDock();
void EnsurePurchases();  // deals that the player has bought are handed out

}  // namespace game::Main
