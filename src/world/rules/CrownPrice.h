#pragma once

#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

namespace game {

class PlayerModel;

// The price of having something at once: its resources, as far as the player has them, and crowns for the rest and for
// the time.
struct CrownPrice {
    TagEnum resource{};
    int amount = 0, missing = 0;
    int resourceCrowns = 0, timeCrowns = 0;

    static CrownPrice For(const PlayerModel& player, TagEnum resource, int amount, double seconds, bool freeUnderFive);

    int Crowns() const { return resourceCrowns + timeCrowns; }
    int ShownAmount() const { return missing >= 1 ? amount - missing : amount; }  // beside the crowns
    std::string GetButtonText() const;
    std::string GetQuestion() const;

    // Takes the crowns, and gives what is missing of the resource: who calls takes its whole amount. False, with the
    // way to the store, when the player has too few.
    bool PayCrowns(PlayerModel& player, std::string_view category, const std::string& objectName, int level,
                   std::string_view action = "instant_upgrade") const;
};

}  // namespace game
