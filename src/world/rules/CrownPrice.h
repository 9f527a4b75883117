#pragma once

#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

namespace game {

class PlayerModel;

// The price of having something at once: its resources, as far as the player has them, and crowns for the rest and for
// the time. The resource may be crowns as well.
struct CrownPrice {
    TagEnum resource{};
    int amount = 0, missing = 0;
    int resourceCrowns = 0, timeCrowns = 0;

    static CrownPrice For(const PlayerModel& player, TagEnum resource, int amount, double seconds, bool freeUnderFive);

    int Crowns() const { return resourceCrowns + timeCrowns; }
    int ShownAmount() const { return missing >= 1 ? amount - missing : amount; }  // beside the crowns
    std::string GetButtonText() const;
    std::string GetQuestion() const;
    // Whether the player who was asked for this price may pay it without another question: it is the same now, and
    // nothing that it counted on has been spent.
    bool StillHolds(const CrownPrice& now) const;

    // What is bought, as analytics name it.
    struct Subject {
        std::string_view category;
        std::string name;
        int level = 0;
        std::string_view action = "instant_upgrade", classification = {};
    };
    // Takes the crowns, and gives what is missing of the resource: the caller then takes its whole amount. Returns
    // false, and shows the way to the store, when the player has too few.
    bool PayCrowns(PlayerModel& player, const Subject& subject) const;

    // The two parts of PayCrowns, for callers that send an event of their own in between.
    bool CheckCrowns(const PlayerModel& player) const;
    void TakeCrowns(PlayerModel& player, const Subject& subject) const;
};

}  // namespace game
