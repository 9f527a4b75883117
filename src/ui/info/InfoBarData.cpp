/*
 * Builds the ready-made row for an xp reward, with the delimited amount as its title behind a
 * colour code and no sign before a change.
 */
#include "ui/info/InfoBarData.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

InfoBarData InfoBarData::MakeXpReward(int xp) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_xp");
    row.title = std::string(UIMarkup::upgradeColor) + NumericFormatter::ToDelimitedString(xp);
    row.hideChange = true;
    row.spriteId = "icon_action_xp";
    return row;
}

}  // namespace game
