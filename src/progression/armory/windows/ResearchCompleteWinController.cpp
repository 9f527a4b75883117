/*
 * Announces the age that the town hall can enter and lists the buildings it allows more of.
 * SetAgeUp fills the window and keeps the town hall in m_townHall; the OK button hands it to
 * CompleteAgeUp, which closes the window and completes the research. Until OK is tapped, nothing
 * about the town hall is changed here.
 */
#include "progression/armory/windows/ResearchCompleteWinController.h"

#include <utility>

#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/ScrollView.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

void ResearchCompleteWinController::Init() {
    WindowController::Init();
    // The slot is the template for the grid's entries and has to leave the grid, whose children
    // SetAgeUp destroys.
    m_slot->SetParent(&Object(), false);
    m_slot->SetActive(false);
    Util::SetOnClick(&m_ok->Object(), engine::Callback<>(this, [this] { CompleteAgeUp(); }));
}

void ResearchCompleteWinController::SetAgeUp(EntityController& townHall) {
    m_townHall = &townHall;
    // A town hall in age 4 is shown what age 5 brings.
    const int age = townHall.GetAge() + 1;
    SetTitle(MiscMessageMgr::GetWithLoc("research_complete_nation", Age::GetAgeName(age)));
    Util::DestroyChildren(*m_grid, true);
    const auto increases = WinMgr::GetShownQuantityIncreases(townHall, age);
    for (const auto& [kind, amount] : increases) {
        InfoWinTroopController& slot = InfoWinTroopController::Add(*m_grid, *m_slot, ToText(kind));
        slot.amountLabel->SetText("+" + NumericFormatter::ToDelimitedString(amount));
        slot.InitBuilding(kind, 1);
    }
    // Without any increase the heading over the empty grid is hidden too.
    m_upgrades->Object().SetActive(!increases.empty());
    m_grid->GetComponentInParent<engine::ScrollView>()->ResetPosition();
}

// Once, however often it is tapped.
void ResearchCompleteWinController::CompleteAgeUp() {
    DBG::AddEventHistory("research_complete_ok");
    // Emptying m_townHall at once makes a second tap find null and return below. The local copy is
    // what the rest works on.
    const auto townHall = std::exchange(m_townHall, nullptr);
    WinMgr::HideResearchComplete();
    if (!townHall) return;
    if (GlobalVars::AgeUpDealEnabled && PromoConfig::CanBeginAgeUpDeal()) PromoConfig::BeginAgeUpDeal({});
    townHall->CompleteResearch(false);
}

REGISTER_WINDOW(ResearchCompleteWinController);

}  // namespace game
