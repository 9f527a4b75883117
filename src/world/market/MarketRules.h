#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

class EntityConfig;
class MarketItemConfig;
enum class TagEnum : uint16_t;

// The market's limits, prices and checks for the home player. None of them changes or shows anything.
namespace MarketRules {

// The copies of a kind in the city, and how many are allowed now. Both include houses from offers.
struct Stock {
    int number = 0, max = 0;
    bool IsFull() const { return number >= max; }
};
Stock CountStock(TagEnum kind);
int GetNumberOnWorld(TagEnum kind);
int GetNumAvailableToBuild(TagEnum kind, std::string_view category);
TagEnum WonderStatOfAge(int age);
bool HasWonderBeenBuiltForAge(int age);
bool IsUnlocked(const MarketItemConfig& item);  // by its technology and its required building

struct Price {
    TagEnum resource{};
    int amount = 0;
};
// The price of the next copy, with the player's bonuses. Items that aren't buildings keep their list price.
Price GetPrice(const MarketItemConfig& item, const EntityConfig* kind, Price listPrice, const Stock& stock);
float GetBuildTime(const EntityConfig& kind);  // seconds, for the next copy

struct Shortage {
    int resources = 0;  // missing when above 0
    bool lacksCitizens = false;
};
Shortage GetShortage(Price price, int citizens);

// These return why the purchase is refused, for the player; empty when it is allowed.
std::string CheckLimit(TagEnum kind, const std::string& displayName, int modifier);
std::string CheckWonder(TagEnum kind);
std::string CheckTreaty(TagEnum treaty);
std::string CheckRoomForPackage(const EntityConfig* package);  // a building in it needs a place

std::string CapstoneRequirement();
double TreatyCooldownLeft(TagEnum treaty);  // seconds

}  // namespace MarketRules
}  // namespace game
