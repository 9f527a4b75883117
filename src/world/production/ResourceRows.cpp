/*
 * Builds the rows for capacity, bonuses and next levels in one common format. Each function
 * returns a new row and doesn't set its spriteId; callers do that, usually with the name from
 * SpriteOf.
 */
#include "world/production/ResourceRows.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

std::string ResourceRows::SpriteOf(TagEnum resource) {
    return "icon_action_" + std::string(ToText(resource));
}

InfoBarData ResourceRows::Capacity(const char* subtitle, int content, int capacity) {
    const std::string has = NumericFormatter::ToDelimitedString(content),
                      most = NumericFormatter::ToDelimitedString(capacity);
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = has + " / " + most;
    // The formatted texts are compared, so "500 / 500" turns yellow. The numbers for the bar are
    // set separately and stay raw.
    if (has == most) row.title = Extensions::Colorized(row.title, UIMarkup::yellowColor);
    row.max = static_cast<float>(capacity);
    row.current = static_cast<float>(content);
    return row;
}

InfoBarData ResourceRows::Bonus(const char* subtitle, int percent) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = Extensions::Colorized("+" + NumericFormatter::ToPercentString(percent), UIMarkup::bonusColor);
    row.max = 1;
    return row;
}

InfoBarData ResourceRows::NextLevel(const char* subtitle, int current, int most, int increase,
                                    const std::string& unit) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = NumericFormatter::ToDelimitedString(current);
    // Without an increase, changedAmount isn't set. The unit is appended to the increase only, not
    // to the current value in the title.
    if (increase > 0) row.changedAmount = NumericFormatter::ToDelimitedString(increase) + unit;
    row.max = static_cast<float>(most);
    row.current = static_cast<float>(current);
    return row;
}

}  // namespace game
