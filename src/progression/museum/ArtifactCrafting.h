#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "progression/museum/ArtifactEnums.h"

namespace game {

struct Artifact;
struct ArtifactCraftableCategory;
struct ItemEffect;

// The server makes artifacts: for fragments, for crowns, for a video or for an item. It decides the price; the checks
// here only inform the player first. When the completion runs, the new artifacts are in the inventory. Its list is
// empty if crafting failed; nothing has been paid then.
namespace ArtifactCrafting {

using OnCrafted = std::function<void(const std::vector<std::shared_ptr<Artifact>>& artifacts)>;

const ArtifactCraftableCategory* GetEntry(ArtifactCategory category);  // ALL or ALL_MULTI; null: can't be crafted
bool CostCheck(const ArtifactCraftableCategory& entry);                // the player can pay in its currency
bool CapCheck(ArtifactCategory category);                              // there is room
bool CanCraft(const ArtifactCraftableCategory& entry);
bool UsesGems(const ArtifactCraftableCategory& entry);

bool IsInFlight();

void TryToCraftArtifact(const ArtifactCraftableCategory& entry, OnCrafted onCrafted);
void CraftVideoArtifact(OnCrafted onCrafted);
void CraftForItem(const ItemEffect& effect, OnCrafted onCrafted);
void TakeLegend(const std::string& item, OnCrafted onCrafted);

}  // namespace ArtifactCrafting
}  // namespace game
