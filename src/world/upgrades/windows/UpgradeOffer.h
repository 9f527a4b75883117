#pragma once

#include <string>

#include "world/rules/CrownPrice.h"

namespace game {

class UpgradeWinController;

// What a timed job costs: a resource and citizens, or crowns in place of what is missing and of the time.
struct UpgradeOffer : CrownPrice {
    int undiscounted = 0, percentOff = 0;
    int vipPercentOff = 0;  // the part of percentOff that the player always gets: it isn't announced
    int citizens = 0, undiscountedCitizens = 0, available = 0;
    double time = 0;  // seconds

    // Fills in what the player lacks, and the crowns.
    void Count(const PlayerModel& player, bool freeUnderFive);
    bool HasCitizens() const { return available >= citizens; }

    // On the window's buttons. There is nothing to finish at once in the first age.
    void Show(UpgradeWinController& window, const PlayerModel& player, bool displayOnly) const;

    static std::string PriceText(int amount, TagEnum resource, bool isEnough, bool isDiscounted = false);
    static std::string WithClock(const std::string& time);
};

}  // namespace game
