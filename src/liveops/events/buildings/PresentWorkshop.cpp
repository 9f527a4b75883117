/*
 * Runs the cycle of a present workshop: a claim time starts a wait, and SimTick() ends it by
 * showing the icon, which in turn makes the building harvestable. The icon doubles as the state "a
 * present is ready", so ShowEmpty() has to hide it before another one can be announced. Selecting
 * the building during the wait shows a bar, which RenderTick() keeps moving. Buying runs beside
 * this: action icon, question, then BuyPresent() of the derived class.
 */
#include "liveops/events/buildings/PresentWorkshop.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/buildings/EventFillableBuildingHelper.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PowerCooldown.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperActions.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

// --- the wait for the next free present

double PresentWorkshop::GetElapsed() const {
    // A claim time of 0 makes the whole game time count as elapsed, so a workshop that was never
    // used has its first present ready at once.
    return Main::getTime() - m_lastClaimedTime;
}

bool PresentWorkshop::OnCooldown() const {
    return GetElapsed() < GetWait();
}

void PresentWorkshop::Reset() {
    m_lastClaimedTime = 0;
    m_pick.Forget();
}

void PresentWorkshop::OnAddedToSimulation() {
    // A bought present doesn't wait, so the building isn't shown empty for it even while the free
    // one is still on cooldown.
    if (Main::IsAtPeacefulHome() && OnCooldown() && !HasBoughtPresent()) ShowEmpty();
}

void PresentWorkshop::SimTick() {
    // A shown icon ends the tick here, so the steps below run once for each present and not on
    // every tick.
    if (!Main::IsAtPeacefulHome() || m_pick.IsShown() || !HasPresent()) return;
    if (OnCooldown() && !HasBoughtPresent()) return;
    if (auto* look = ec.Get<EventFillableBuildingHelper>()) look->FinishRegenerating();
    m_pick.Show(GetIcon());
    ShowGiftBar(ec, false);
}

void PresentWorkshop::StartWait() {
    m_lastClaimedTime = Main::getTime();
}

void PresentWorkshop::ShowEmpty() {
    // Only the looks change here. Unless the wait was started as well, or if a bought present is
    // left, the next SimTick() shows the icon again.
    m_pick.Hide();
    if (auto* look = ec.Get<EventFillableBuildingHelper>()) look->SetRegenerating();
    if (ec.IsSelected()) ShowGiftBar(ec, true);
}

void PresentWorkshop::RenderTick() {
    if (ec.IsSelected() && OnCooldown() && Main::IsAtPeacefulHome())
        PowerCooldown::UpdateBar(ec, GetElapsed(), GetWait());
}

void PresentWorkshop::Select() {
    // With a bought present the icon can be up during the cooldown; the bar then stays away.
    if (Main::IsAtPeacefulHome() && OnCooldown() && !m_pick.IsShown()) ShowGiftBar(ec, true);
}

void PresentWorkshop::Unselect() {
    ShowGiftBar(ec, false);
}

// --- buying one

void PresentWorkshop::FillActionIconDataList(std::vector<ActionIconData>& list) {
    const Price* price = GetPrice();
    if (!price) return;
    const Words words = GetWords();
    ActionIconData& icon = list.emplace_back(ActionIconData::Make(words.action, words.icon));
    icon.id = "action_present";
    icon.costType = price->first;
    icon.cost = static_cast<float>(price->second);
    // The reference to the entity is tested before the helper is touched, because the building may
    // be gone by the time the player taps.
    icon.action = [self = engine::Ref(&ec), this] {
        if (self) AskToBuy();
    };
}

void PresentWorkshop::AskToBuy() {
    const Price* price = GetPrice();
    if (!price) return;
    DBG::AddEventHistory("shipment_action_click");
    const Words words = GetWords();
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc(words.title),
                           MiscMessageMgr::GetWithLoc(words.body, NumericFormatter::ToDelimitedString(price->second),
                                                      UIMarkup::GetResourceTextIcon(price->first)),
                           [self = engine::Ref(&ec), this] {
                               // The price is looked up again because the offer can end while the
                               // popup is open. Only its presence is tested here, not whether it
                               // is still the amount that was shown.
                               if (self && self->InSimulation && GetPrice()) BuyPresent();
                           });
}

bool PresentWorkshop::CanPay(const Price& price) const {
    // Owning exactly the price is enough: 50 of 50 passes, 49 of 50 gives the message and false.
    if (OwnerTotal(price.first) >= price.second) return true;
    if (price.first == TagEnum::GEMS)
        WinMgr::NotEnoughCrowns();
    else
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("popup_goods_insufficient"));
    return false;
}

void PresentWorkshop::ReportPurchase(const Price& price, std::string_view category, std::string object) const {
    Analytics::SpendEvent({.action = "buy",
                           .category = category,
                           .classification = ToText(ec.entityId),
                           .currency = price.first,
                           .cost = price.second,
                           .objectName = std::move(object),
                           .quantity = 0,
                           .wallet_size = ec.pm->GetTotalStat(price.first),
                           .cap = ec.pm->GetTotalMaxStat(price.first)});
}

}  // namespace game
