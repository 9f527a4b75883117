#pragma once

#include <string>

#include "config/tags/TagEnum.h"

namespace game {

class PlayerModel;
class UpgradeWinController;

// What a timed job costs: a resource and citizens, or crowns in the place of what is missing and of the time.
struct UpgradeOffer {
    TagEnum resource{};  // GEMS: the price stays in crowns either way
    int amount = 0, undiscounted = 0, percentOff = 0;
    int citizens = 0, undiscountedCitizens = 0, available = 0;
    double time = 0;  // seconds
    int missing = 0;  // of the resource; below 1: none
    int resourceCrowns = 0, timeCrowns = 0;

    void Count(const PlayerModel& player);  // fills in what the player lacks, and the crowns
    bool HasCitizens() const { return available >= citizens; }
    int Crowns() const { return resourceCrowns + timeCrowns; }
    int ShownAmount() const { return missing >= 1 ? amount - missing : amount; }  // beside the crowns

    // On the window's buttons. There is nothing to finish at once in the first age.
    void Show(UpgradeWinController& window, const PlayerModel& player, bool displayOnly) const;
    std::string GetConfirmText() const;  // the question before it is bought for crowns

    static std::string PriceText(int amount, TagEnum resource, bool isEnough, bool isDiscounted = false);
    static std::string WithClock(const std::string& time);
};

}  // namespace game
