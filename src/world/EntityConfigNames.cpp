#include "config/Tag.h"
#include "engine/Pending.h"
#include "world/EntityConfig.h"

// What a kind is called.
namespace game {

std::string EntityConfig::GetDisplayName(const EntityController*) const {
    PENDING("the name in the player's language, from descriptionHelperConfig or LocMgr");
    return Tag::GetStringFromTag(tag);
}

std::string EntityConfig::GetDisplayName(int) const {
    return GetDisplayName(nullptr);
}

std::string EntityConfig::GetDisplayNamePlural() const {
    return GetDisplayName(nullptr);
}

std::string EntityConfig::GetDescription(const EntityController*) const {
    PENDING("the description of descriptionHelperConfig");
    return {};
}

}  // namespace game
