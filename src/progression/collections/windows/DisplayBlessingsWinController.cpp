#include "progression/collections/windows/DisplayBlessingsWinController.h"

#include <algorithm>
#include <utility>

#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/Pending.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WinMgrShowing.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<DisplayBlessingsSlotController> s_blessingSlot("DisplayBlessingsSlotController");
const engine::TemplateComponent<DisplayBlessingsWinController> s_blessingsWin("DisplayBlessingsWinController");

}  // namespace

void DisplayBlessingsSlotController::Init(EntityController& blessing) {
    m_ec = &blessing;
    Object().SetName("active_" + ToText(blessing.entityId));
    Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(m_frontSprite, ToText(blessing.entityId));
    Util::SetOnClick(&Object(), engine::Callback<>([entity = m_ec] {
        if (entity) WinMgr::ShowInfoWin(*entity);
    }));
    UpdateCount();
}

void DisplayBlessingsSlotController::UpdateCount() {
    const auto seconds = engine::SaturatingCast<int32_t>(m_ec ? std::max(0.0, m_ec->GetBoostTimeRemaining()) : 0);
    if (std::exchange(m_count, seconds) != seconds)
        m_timerLabel->SetText(seconds < 1 ? "" : UIMarkup::GetTimeString(seconds));
}

void DisplayBlessingsWinController::UpdateUI(const EntityController& tradeBuilding, bool isTempleBattlePrep) {
    grid->DestroyChildren(true);
    PENDING("coalitions: the embassy lists its flags here, each with a bubble to disband it");
    if (tradeBuilding.HasTag(TagEnum::embassy)) return;
    for (const auto& boost : Util::GetBoosters()) {
        if (boost->HasTag(TagEnum::event_boost_funky) || boost->HasTag(TagEnum::wonder)) continue;
        if (!isTempleBattlePrep || (tradeBuilding.HasTag(TagEnum::temple) && boost->HasTag(TagEnum::attack_blessing)))
            Util::AddCopy(*slot, *grid).Init(*boost);
    }
}

}  // namespace game
