/*
 * Gives a kind's names and descriptions, from its description helper where there is one. Otherwise
 * the names come from the localized texts, and the remaining descriptions are empty.
 */
#include "content/texts/LocMgr.h"
#include "ui/info/DescriptionHelper.h"
#include "world/entity/EntityConfig.h"

// A kind's name and description. The description's texts take priority over the plain name.
namespace game {

std::string EntityConfig::GetDisplayName(const EntityController* entity) const {
    return descriptionHelperConfig ? descriptionHelperConfig->GetDisplayName(entity) : LocMgr::Get(displayNameID);
}

// Without a description helper the level makes no difference. A literal 0 selects this overload,
// while nullptr selects the one for an entity.
std::string EntityConfig::GetDisplayName(int forceLevel) const {
    return descriptionHelperConfig ? descriptionHelperConfig->GetDisplayName(forceLevel) : LocMgr::Get(displayNameID);
}

// The description helper isn't asked for the plural; the id was settled when the definition was
// read.
std::string EntityConfig::GetDisplayNamePlural() const {
    return LocMgr::Get(displayNamePluralID);
}

// An empty text means that there is no description helper, so callers need no null check.
std::string EntityConfig::GetAltDisplayName() const {
    return descriptionHelperConfig ? descriptionHelperConfig->GetAltDisplayName() : std::string();
}

std::string EntityConfig::GetDescription(const EntityController* entity) const {
    return descriptionHelperConfig ? descriptionHelperConfig->GetDescription(entity) : std::string();
}

std::string EntityConfig::GetStrengthDescription() const {
    return descriptionHelperConfig ? descriptionHelperConfig->GetStrengthDescription() : std::string();
}

std::string EntityConfig::GetWeaknessDescription() const {
    return descriptionHelperConfig ? descriptionHelperConfig->GetWeaknessDescription() : std::string();
}

}  // namespace game
