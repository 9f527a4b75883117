#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace game {

struct DeltaConfig;
class EntityController;
class PlayerModel;
struct RecipeConfig;
enum class TagEnum : uint16_t;

// Rules that recipes, shipments and their windows share.
namespace Util {

bool IsOpenForTrade(const EntityController& building);  // built, and not being upgraded
// Whether a window offers the recipe. What it costs doesn't count.
bool CanPurchase(const EntityController& ec, const RecipeConfig& recipe);
int32_t GetPricingLevel(const RecipeConfig& recipe, const PlayerModel& pm);  // a coalition's level, else 1
// The recipes that take a good, each with the kind of building that makes it.
std::vector<std::pair<TagEnum, const RecipeConfig*>> GetRecipesContaining(TagEnum collectibleName);

// Takes one input from the building's owner and records it.
void PayForRecipe(EntityController& building, TagEnum currency, int32_t amount, std::string product, int32_t level);
bool CountStorageTrade(const EntityController& building);  // for quests; false: it is no storage

// --- room in the mercenary camp, which players count in blocks
int32_t GetMercenaryPopulation(TagEnum type, int32_t count);
int32_t GetMercenaryPopulation(const RecipeConfig& recipe);
int32_t ToMercenaryBlocks(int32_t population);
int32_t GetNumPopBlocksForMerc(const DeltaConfig& mercGroupConfig);

}  // namespace Util
}  // namespace game
