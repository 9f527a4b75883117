#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/info/InfoBarData.h"

namespace game {

class EntityController;

// The rows that the info and upgrade windows show for army buildings. Subtitles are text ids.
namespace ArmyRows {

inline constexpr const char *TACTICS_ICON = "icon_action_spell_capacity", *EXPERTISE_ICON = "chevron_icon";

InfoBarData Text(const char* subtitle, std::string title, const char* icon);
InfoBarData Capacity(const char* subtitle, int used, int capacity, const char* icon);
void AddVipTrainingTime(std::vector<InfoBarData>& list, TagEnum vipBonus);  // nothing without the bonus

// One row for each troop kind that has expertise, or that gains some with the building's next level.
void AddExpertise(std::vector<InfoBarData>& list, const EntityController& building);
void AddNextExpertise(std::vector<InfoBarData>& list, const EntityController& building);

}  // namespace ArmyRows
}  // namespace game
