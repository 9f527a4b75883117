#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ui/speedups/ShowMeItem.h"

namespace game {

class EntityController;

// A campaign of the configuration that makes kinds of buildings cheaper. A promotion may name one, and then shows only
// while it is there.
struct ConfigEventConfig {
    std::string id;
    std::vector<ShowMeItem> showMeItems;  // the kinds, with their levels
    std::vector<ShowMeItem> validItems;   // what is cheaper for the player now; found by SetValidTargets

    static std::vector<std::shared_ptr<ConfigEventConfig>> GetManyByXml(const BXmlNode& node);

    static bool IsConfigEventActive(std::string_view id);  // true for an empty id
    static bool HasShowMe(std::string_view id);            // it has something to offer
    static void RemoveConfig(std::string_view id);
    static void SetAllTargets();
    static const std::vector<ShowMeItem>& GetShowMeTargets();  // of all events, found now; the dearest first

    // The next upgrade, or one to that level, costs less than it used to.
    static bool HasDiscount(const EntityController& building, bool useAlternateResource);
    static bool HasDiscount(TagEnum kind, int32_t level, bool useAlternateResource);

  private:
    void SetValidTargets();
};

}  // namespace game
