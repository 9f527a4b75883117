#pragma once

#include <span>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;
struct BXmlNode;
struct InfoBarData;

// Rules shared by several kinds of defence. See docs/defences.md.
namespace Defence {

// --- reach
// Registers the entity with the area-effect registry. It is unregistered when it leaves the simulation.
void Watch(EntityController& source, TagEnum targetType, float minRange, float maxRange);
int RangeBeyondWalls(const EntityController& building, int aggroRange);  // counted from its middle
bool IsOutOfAction(const EntityController& building);                    // dead or upgrading

// --- damage
float ChangeHealth(EntityController& unit, float delta);  // returns the health that the unit really lost

// --- bonuses
struct TagBonus {
    TagEnum tag, stat;
};
int SumOfBonuses(const EntityController& building, std::span<const TagBonus> bonuses);  // the owner's, by its tags
int SumOfPowerPlants(const EntityController& building, TagEnum baseEffect, TagEnum boostedEffect);  // those in range

// --- defenders
// Returns a unit in attack mode that isn't in the simulation yet; null, logged, for a kind without a definition.
EntityController* CreateUnit(PlayerModel* owner, TagEnum kind, int level, engine::Vector3 place,
                             TagEnum nation = TagEnum::NULL_TAG);
void SendIntoBattle(EntityController& defender);  // queues, counts and logs it
// Draws a point on the building's rim from the battle stream.
engine::Vector3 DrawPlaceOnRim(const EntityController& building, float inset = 0);
bool CanAlarmDefenders(const EntityController& building, const EntityController& unit);
bool IsOnOrNearGround(const EntityController& unit);  // it walks, drives or hovers
float SumOfDamageDealt(std::span<const engine::Ref<EntityController>> units);
bool IsBattleLogged();

// --- the bar over a building that counts down to its defenders; nothing happens without an overlay
void ShowDefenderBar(EntityController& building, bool shown);
void FillDefenderBar(EntityController& building, const std::string& icon, std::string_view sizeClass, int elapsedMs,
                     int delayMs);

// --- info rows
InfoBarData Row(std::string_view subtitleId, std::string title, std::string_view sprite, double current = 1,
                double max = 1);
std::string Grouped(double number);  // its whole part, with thousands separators
std::string Percent(int number);
std::string Colored(std::string_view color, const std::string& text);

}  // namespace Defence

// When a building lets its defenders out. The base of the configurations of all buildings that do.
struct DefenderTriggerConfig {
    explicit DefenderTriggerConfig(const BXmlNode& node);

    int aggroRange;      // cells beyond the building's own half width
    float initialDelay;  // whole seconds
    TagEnum targetType;  // the kind of enemy that triggers it
};

// A lockdown or suppression of a building that sends defenders. It counts whole milliseconds.
class StepTimer {
  public:
    void Start(double seconds);
    void Stop() { m_isRunning = false; }
    bool IsRunning() const { return m_isRunning; }
    bool Step();  // adds one fixed step; true when that ended it

  private:
    bool m_isRunning = false;
    int m_duration = 0, m_elapsed = 0;
};

}  // namespace game
