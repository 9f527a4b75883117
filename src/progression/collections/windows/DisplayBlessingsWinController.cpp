/*
 * Fills the panel that lists what is in force and handles the taps on its cards. UpdateUI empties
 * the grid and has Fill copy one card for each entity: the embassy's flags, or the active boosts
 * for another building. From then on a card refreshes its own countdown. A tap leads to the info
 * window or, for a coalition, through a bubble and a confirmation to disbanding, which changes the
 * embassy first and then has the trade window updated.
 */
#include "progression/collections/windows/DisplayBlessingsWinController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionData.h"
#include "progression/collections/EmbassyHelper.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "social/war/WorldWarMgr.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

const engine::TemplateComponent<DisplayBlessingsSlotController> s_blessingSlot("DisplayBlessingsSlotController");
const engine::TemplateComponent<DisplayBlessingsWinController> s_blessingsWin("DisplayBlessingsWinController");

}  // namespace

void DisplayBlessingsSlotController::Init(EntityController& blessing) {
    m_ec = &blessing;
    // NULL_TAG marks a plain blessing; the tap and the info window choose their path by it.
    m_coalition = blessing.HasTag(TagEnum::coalition) ? blessing.entityId : TagEnum::NULL_TAG;
    Object().SetName("active_" + ToText(blessing.entityId));
    Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(m_frontSprite, ToText(blessing.entityId));
    HideInfoBubble();
    Util::SetOnClick(&Object(), engine::Bind<&DisplayBlessingsSlotController::OnClick>(this));
    Util::SetOnClick(infoButton, engine::Callback<>([this] { ShowInfo(); }));
    Util::SetOnClick(removeButton, engine::Callback<>([this] { AskToRemoveCoalition(); }));
    UpdateCount();
}

// Coalitions can't be disbanded on battle day, so a tap only shows the info.
void DisplayBlessingsSlotController::OnClick() {
    if (m_coalition == TagEnum::NULL_TAG || WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY) return ShowInfo();
    infoRemoveBubble->SetActive(!infoRemoveBubble->IsActiveSelf());
}

void DisplayBlessingsSlotController::ShowInfo() const {
    // A coalition is looked up by its kind and the player's level in it, so this doesn't depend on
    // the flag's entity. A blessing needs its entity, and without one nothing opens.
    if (m_coalition != TagEnum::NULL_TAG)
        WinMgr::ShowInfoWinSimple(m_coalition, Main::pm()->GetCoalitionLevel(m_coalition));
    else if (m_ec)
        WinMgr::ShowInfoWin(*m_ec);
}

void DisplayBlessingsSlotController::AskToRemoveCoalition() const {
    if (CoalitionData::deviceOwnerRequestInFlight)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    // The callback takes a copy of the tag and not the card, as the grid may be rebuilt, and this
    // card destroyed, while the popup is open.
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("coalition_disband_title"),
                              MiscMessageMgr::GetWithLoc("coalition_disband_body", Util::GetDisplayName(m_coalition)),
                              [coalition = m_coalition] { TryToRemoveCoalition(coalition); }, {});
}

void DisplayBlessingsSlotController::TryToRemoveCoalition(TagEnum coalition) {
    // All is checked again here, since the popup may have stayed open for a while: the embassy may
    // be gone, the coalition already removed, or battle day begun.
    const auto building = TagQuery::First(TagEnum::embassy);
    auto* embassy = building ? building->Get<EmbassyHelper>() : nullptr;
    if (!embassy || !embassy->HasCoalition(coalition) || WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY) return;
    embassy->RemoveCoalition(coalition);
    Main::UpdateEntity(*building);
    WorldWarMgr::WorldWarRemoveCoalition(coalition);
    // Comes last, so that the window is filled from the flags that remain.
    WinMgr::UpdateTradeWin();
}

void DisplayBlessingsSlotController::UpdateCount() {
    // A missing entity or a negative time counts as 0, which leaves the label blank.
    const auto seconds = engine::SaturatingCast<int32_t>(m_ec ? std::max(0.0, m_ec->GetBoostTimeRemaining()) : 0);
    // The exchange stores the new value and returns the old one, so the text is only built when
    // the number changes. As the count starts at -1 and seconds is at least 0, the first call
    // writes the label.
    if (std::exchange(m_count, seconds) != seconds)
        m_timerLabel->SetText(seconds < 1 ? "" : UIMarkup::GetTimeString(seconds));
}

void DisplayBlessingsWinController::Add(EntityController& blessing) {
    Util::AddCopy(*slot, *grid).Init(blessing);
}

void DisplayBlessingsWinController::UpdateUI(const EntityController& tradeBuilding, bool isTempleBattlePrep) {
    // Without this, each refresh would add the same cards once more.
    grid->DestroyChildren(true);
    Fill(tradeBuilding, isTempleBattlePrep);
    noneLabel->SetActive(grid->ChildCount() == 0);
}

void DisplayBlessingsWinController::Fill(const EntityController& tradeBuilding, bool isTempleBattlePrep) {
    if (const auto* embassy = tradeBuilding.Get<EmbassyHelper>()) {
        for (const auto& flag : embassy->GetFlags())
            if (flag) Add(*flag);
        // An embassy shows its flags alone; the boosts below are for the other buildings.
        return;
    }
    for (const auto& boost : Util::GetBoosters()) {
        if (boost->HasTag(TagEnum::event_boost_funky) || boost->HasTag(TagEnum::wonder)) continue;
        // Before a temple battle both tags are needed. With a building that isn't a temple, that
        // mode adds nothing and the label for an empty list appears.
        if (!isTempleBattlePrep || (tradeBuilding.HasTag(TagEnum::temple) && boost->HasTag(TagEnum::attack_blessing)))
            Add(*boost);
    }
}

}  // namespace game
