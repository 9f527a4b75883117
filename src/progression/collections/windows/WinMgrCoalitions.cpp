/*
 * Opens the coalitions window through the embassy's trade helper, or tells the player that the
 * building is required.
 */
#include "progression/collections/windows/WinMgrCoalitions.h"

#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilNames.h"
#include "world/trade/TradeHelper.h"

namespace game {

void WinMgr::OpenCoalitionsWin() {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    // An embassy at level 0 is treated like a missing one, so both end in the message below.
    auto* trade = embassy && embassy->GetLevel() >= 1 ? embassy->Get<TradeHelper>() : nullptr;
    if (trade) return trade->OpenCoalitionsWin(false);
    GlobalMessage::Add(
        MiscMessageMgr::GetWithLoc("global_requires_constructed_building", Util::GetDisplayName(TagEnum::embassy)));
}

}  // namespace game
