#pragma once

#include <functional>
#include <string>

namespace game {

// One row of an info or upgrade window.
struct InfoBarData {
    std::string title;     // as a rule the value
    std::string reqtitle;  // a requirement, in the place of the title
    std::string subtitle;  // what the value is
    bool negativeChange = false;
    bool hideChange = false;    // no sign before the change
    std::string changedAmount;  // for example the gain at the next level
    float max = 0;              // of the bar; below 0 there is none
    float current = 0;
    float next = 0;
    std::string spriteId;
    float spriteScale = 1.8f;
    bool dualStat = false;  // title2 and changedAmount2 show too
    bool changedAmountOnly = false;
    std::string title2;
    std::string changedAmount2;
    std::function<void()> buttonOnClick;
    std::string buttonLabel;
    bool preserveColors = false;

    static InfoBarData MakeXpReward(int xp);
};

}  // namespace game
