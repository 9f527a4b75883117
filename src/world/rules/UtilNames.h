#pragma once

#include <string>

#include "config/tags/TagEnum.h"

// How windows name, describe and picture whatever a player can have.
namespace game {

struct InfoBarData;

namespace Util {

std::string GetDisplayName(TagEnum item, int forceLevel = -1);
std::string GetDescription(TagEnum item);
std::string GetItemDisplayName(TagEnum key, bool showLevel, int level);
std::string GetItemDescription(TagEnum key);
std::string GetSaleItemDisplayName(TagEnum key);
std::string GetInventoryItemDisplayName(const std::string& key);
std::string GetInventoryItemDescription(const std::string& key, int consumableLevel);
std::string GetMysteryBoxDescription(TagEnum tag);
std::string GetHelpInfo(TagEnum key);  // of a currency or trade good

// Text ids and sprite names.
const char* GetDamageBonusTargetTextId(TagEnum damageBonusTarget);
const char* GetInfoWinHarvestIcon(TagEnum item);
TagEnum GetTroopSpellName(TagEnum spell);       // the tag of its first level
TagEnum GetAudioTag(TagEnum spell);             // the tag of the sounds that it uses
TagEnum GetUpgradedUnit(std::string_view key);  // archer_level and archer_unlocked are about archers

// "you" for the home player. Escaped, for labels that read markup.
std::string GetFormattedPlayerName(const std::string& name, bool shouldCapitalize);
std::string InfoBarDataToString(const InfoBarData& info);

}  // namespace Util
}  // namespace game
