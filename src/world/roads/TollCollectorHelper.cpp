/*
 * Lets the player collect the toll of the whole road network by tapping one entity on the map. The
 * collector holds no gold itself: amounts come from TollMgr, and DoHarvest has TollMgr move them
 * into storage. SimTick keeps the pick above its head in step with what can be harvested, and
 * takes the collector away as soon as the player is not at the peaceful home.
 */
#include "world/roads/TollCollectorHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/roads/TollMgr.h"
#include "world/rules/UtilCosts.h"

namespace game {

// Static, so that TollHelper can also send away a collector after a harvest through a road.
void TollCollectorHelper::Dismiss(EntityController& collector) {
    Main::DeleteGameObject(collector);  // in case it was saved with the whole city
    Main::RemoveFromSimulation(&collector);
}

void TollCollectorHelper::OnAddedToSimulation() {
    m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Gold);
    if (ec.display) ec.display->changeState("level_1");
}

void TollCollectorHelper::OnRemovedFromSimulation() {
    m_guitarPick = nullptr;
}

void TollCollectorHelper::SimTick() {
    if (!Main::IsAtPeacefulHome() || Main::IsInReplay()) {
        if (ec.display) ec.display->Hide();
        return Main::RemoveFromSimulation(&ec);
    }
    // The disabled pick stays hidden only until there is room for gold again.
    if (m_hideDisabledPick && ec.pm->CanHoldMoreResource(TagEnum::GOLD)) m_hideDisabledPick = false;
    if (!m_guitarPick || !m_guitarPick->IsOf(ec)) return;
    m_guitarPick->Object().SetActive(!m_hideDisabledPick && !m_hideGuitarPick);
    if (CanHarvest())
        m_guitarPick->ShowEnabledBackground();
    else
        m_guitarPick->ShowDisabledBackground();
}

bool TollCollectorHelper::CanHarvest() const {
    return TollMgr::CanHarvest();
}

void TollCollectorHelper::DoHarvest(HarvestOptions) {
    const TollMgr::Harvest harvest = TollMgr::TakeIntoStorage(true);
    BubbleText::Fire(Util::AmountWithIcon(harvest.amount, TagEnum::GOLD), ec);
    Util::fireGoldParticles(ec, harvest.amount);
    Main::SavePlayerState();
    // Complete means that everything accrued fitted, so an empty toll counts as well. With 300
    // accrued and room for 100, the collector stays for the other 200.
    if (harvest.isComplete) Dismiss(ec);
}

TagEnum TollCollectorHelper::GetHarvestResourceType() const {
    return TagEnum::GOLD;
}

void TollCollectorHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    ActionIconData icon = ActionIconData::Make("action_collect_tolls", "collectcoin");
    icon.action = [self = engine::Ref(&ec)] {
        if (auto* collector = self ? self->Get<TollCollectorHelper>() : nullptr) collector->DoHarvest({.single = true});
    };
    list.push_back(std::move(icon));
}

REGISTER_HELPER(TollCollectorHelper, TollCollectorHelperConfig);

}  // namespace game
