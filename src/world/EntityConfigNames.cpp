/*
 * Answers what a kind is called by looking up its text ids in LocMgr at each call. Both forms of
 * GetDisplayName ignore their argument and give the same name, while the alternative name, the
 * description, the strength and the weakness are empty strings.
 */
#include "content/LocMgr.h"
#include "engine/Pending.h"
#include "world/EntityConfig.h"

// What a kind is called.
namespace game {

PENDING("descriptionHelperConfig: names by level, other names, descriptions, strengths and weaknesses");

std::string EntityConfig::GetDisplayName(const EntityController*) const {
    return LocMgr::Get(displayNameID);
}

std::string EntityConfig::GetDisplayName(int) const {
    return LocMgr::Get(displayNameID);
}

std::string EntityConfig::GetDisplayNamePlural() const {
    return LocMgr::Get(displayNamePluralID);
}

std::string EntityConfig::GetAltDisplayName() const {
    return {};
}

std::string EntityConfig::GetDescription(const EntityController*) const {
    return {};
}

std::string EntityConfig::GetStrengthDescription() const {
    return {};
}

std::string EntityConfig::GetWeaknessDescription() const {
    return {};
}

}  // namespace game
