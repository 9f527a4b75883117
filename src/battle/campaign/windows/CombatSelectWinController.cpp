/*
 * Runs the window from which battles are started. Init wires the buttons; Show opens the window,
 * refreshes it and picks the map to show, and OfferAdvance may then overrule that pick. Turning a
 * page, by button, by dot or from the world map, ends in TurnTo, which changes the current
 * campaign in CampaignMgr and redraws from there. The window keeps no copy of the current
 * campaign, so UpdateUI has to follow each change.
 */
#include "battle/campaign/windows/CombatSelectWinController.h"

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainLoops.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/campaign/windows/CampaignAdvanceWinController.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

bool HasWorldMap() {
    return Main::pm()->GetAge() >= BattleMatchmaker::FIRST_AGE;
}

}  // namespace

// A guided sequence may refuse the close button, so it is wired here and not by the base class.
void CombatSelectWinController::Init() {
    // The guided sequence is asked at the moment of the tap, not when the button is wired, so one
    // that starts later still blocks these buttons. A refused tap never reaches the action.
    const auto onTap = [this](engine::SceneObject* button, std::function<void()> action) {
        Util::SetOnClick(button, engine::Callback<>(this, [action = std::move(action)] {
                             if (RailsMgr::ShouldAllowBattleWinAction()) action();
                         }));
    };
    WinMgr::BlockInput(Object());
    onTap(closeButton, [this] { Close(); });
    onTap(attackSelfButton, [this] { AttackSelf(); });
    onTap(gotoWorldMapButton, [this] { ShowWorldMap(true); });
    onTap(campaignNextButton, [this] { TurnTo(CampaignMgr::GetCurrentCampaignIndex() + 1); });
    onTap(&victoryChest->Object(), [this] { victoryChest->VictoryStarBonusButton(); });
    onTap(&worldMapWin->findNewMatchNode->selectButton->Object(), &WinMgr::PrepareOpponentSearch);
    // Levels count from 1. The dots have to be added in this order, because UpdateUI takes a dot's
    // level from its place among the children. The handler captures level by value and so keeps
    // its own number.
    for (int32_t level = 1; level <= CampaignMgr::GetNumCampaigns(); ++level) {
        engine::SceneObject* dot = engine::AddChild(*pagingdotsContainer, *pagingDot);
        dot->SetName(pagingDot->Name() + "_" + std::to_string(level));
        dot->SetActive(true);
        onTap(dot, [this, level] { TurnTo(level); });
    }
    worldMapWin->Init([this](TagEnum campaign) { CampaignSelected(campaign); });
    attackSelfCostLabel->SetText(BattleUI::AmountWithIcon(BattleMatchmaker::PRACTICE_COST, TagEnum::GEMS));
    SetInitialized();
}

void CombatSelectWinController::Show() {
    // The button stays on the screen until the way to another city has begun.
    if (!Main::IsAtPeacefulHome() || GlobalVars::inFindingNextMatch || GlobalVars::inStartPlayerAttack) return;
    WinMgr::CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    Main::pm()->ClearUnseenBattleNotifs();
    Main::SavePlayerModel();
    WinMgr::SetActiveAnimated(&Object(), true);
    UpdateUI(false);
    ShowWorldMap(HasWorldMap());
    // Comes after ShowWorldMap because it may hide the world map again to put the finished
    // campaign in view.
    OfferAdvance();
}

// A finished campaign offers its reward at each opening until it is taken, and the next campaign if that is open.
void CombatSelectWinController::OfferAdvance() {
    const bool isOffered =
        CampaignMgr::ShouldAdvanceCampaign() && CampaignMgr::IsCampaignFinished() && !RailsMgr::IsEnabled();
    if (isOffered && !campaignAdvanceWin)
        campaignAdvanceWin =
            engine::Templates::Instantiate<CampaignAdvanceWinController>("CampaignAdvanceWin", &Object());
    if (isOffered) ShowWorldMap(false);
    if (campaignAdvanceWin) campaignAdvanceWin->Object().SetActive(isOffered);
}

void CombatSelectWinController::Hide() {
    Main::SetMainCameraRender(true);
    // The base method is named in full: a plain Close() would reach the override below, which
    // calls Hide again, without end.
    WindowController::Close();
}

void CombatSelectWinController::Close() {
    if (!RailsMgr::ShouldAllowBattleWinAction()) return;
    worldMapWin->CloseDetailWins();
    Hide();
}

void CombatSelectWinController::UpdateUI(bool showAttackWin) {
    // Init comes first, as the dots must belong to the campaign that is current now before they
    // are updated.
    campaignMap->Init();
    campaignMap->UpdateUI(showAttackWin);
    worldMapWin->UpdateUI();
    victoryChest->UpdateVictoryStarDisplay();
    gotoWorldMapButton->SetActive(HasWorldMap());
    campaignNextButton->SetActive(CampaignMgr::CanAccess(CampaignMgr::GetNextCampaign()));
    int32_t level = 0;
    for (const engine::SceneObject* dot : pagingdotsContainer->Children()) {
        // The count goes up before the comparison, so the first child is level 1. With the first
        // campaign open, the second current and the third closed, the dots read radio, radio_on,
        // round_lock.
        const bool isCurrent = ++level == CampaignMgr::GetCurrentCampaignIndex();
        const bool isOpen = CampaignMgr::CanAccess(CampaignMgr::GetCampaign(level));
        dot->GetComponent<engine::Image>()->SetSpriteName(isCurrent ? "radio_on" : isOpen ? "radio" : "round_lock");
    }
}

void CombatSelectWinController::ShowWorldMap(bool isShown) {
    Util::SetActive(worldMapWin, isShown);
    singlePlayerWin->SetActive(!isShown);
}

void CombatSelectWinController::CampaignSelected(TagEnum campaign) {
    // The node's select button is wired in WorldMapWinController without onTap, so the guided
    // sequence has to be asked here.
    if (!RailsMgr::ShouldAllowBattleWinAction()) return;
    Analytics::BattleFunnelPveEvent("choose_campaign", ToText(campaign));
    ShowWorldMap(false);
    TurnTo(CampaignMgr::GetCampaignLevel(campaign));
}

void CombatSelectWinController::TurnTo(int32_t level) {
    const TagEnum campaign = CampaignMgr::GetCampaign(level);
    // A closed campaign gets a message saying what it needs, and the current campaign stays as it
    // was.
    if (!CampaignMgr::CanAccess(campaign))
        return GlobalMessage::Add(WorldMapNodeController::GetRequirementText(campaign));
    CampaignMgr::SetCampaign(level);
    UpdateUI(true);
}

// The price is paid on leaving home, once the city is loaded.
void CombatSelectWinController::AttackSelf() {
    DBG::AddEventHistory("attack_self_click");
    if (GlobalVars::inStartPlayerAttack) return;
    PlayerModel& player = *Main::pm();
    // Only checks the balance; holding exactly the price is enough. Hide waits until the checks
    // have passed, so a refusal leaves the window open.
    if (player.GetTotalStat(TagEnum::GEMS) < BattleMatchmaker::PRACTICE_COST) {
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_resource_not_enough", UIMarkup::errorColor,
                                                             UIMarkup::endMarkup, UIMarkup::gemsIcon,
                                                             UIMarkup::errorColor, UIMarkup::endMarkup));
    }
    if (BattleMatchmaker::RefuseWithoutTroops()) return;
    Hide();
    Main::StartPlayerAttack(player.GetPlayerID(), {}, Main::Context().psm, false, 0);
}

REGISTER_WINDOW(CombatSelectWinController);

}  // namespace game
