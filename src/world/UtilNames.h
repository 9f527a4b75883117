#pragma once

#include <string>

#include "config/TagEnum.h"

// How windows name, describe and picture whatever a player can have.
namespace game {

struct InfoBarData;

namespace Util {

std::string GetDisplayName(TagEnum item);
std::string GetDescription(TagEnum item);
std::string GetItemDisplayName(TagEnum key, bool showLevel, int level);
std::string GetItemDescription(TagEnum key);
std::string GetItemIcon(TagEnum key, const std::string& keyString);  // the picture's id
std::string GetSaleItemDisplayName(TagEnum key);
std::string GetInventoryItemDisplayName(const std::string& key);
std::string GetInventoryItemDescription(const std::string& key, int consumableLevel);
std::string GetMysteryBoxDescription(TagEnum tag);
std::string GetHelpInfo(TagEnum key);  // of a currency or trade good

// Text ids and sprite names.
const char* GetDamageBonusTargetTextId(TagEnum damageBonusTarget);
const char* GetInfoWinHarvestIcon(TagEnum item);
TagEnum GetTroopSpellName(TagEnum spell);  // its first level

std::string GetFormattedPlayerName(const std::string& name, bool shouldCapitalize);
std::string InfoBarDataToString(const InfoBarData& info);

}  // namespace Util
}  // namespace game
