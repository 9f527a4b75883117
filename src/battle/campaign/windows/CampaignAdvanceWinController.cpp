/*
 * Runs the popup that pays for a won campaign and moves the player on. OnEnable connects the
 * buttons and UpdateUI fills in the texts. MayAdvanceCampaign decides whether there is a choice to
 * offer and, after the click, whether the campaign changes. The click keeps a strict order: the
 * reward is paid while the finished campaign is still current, then the campaign moves or its win
 * is forgotten, and the result is loaded and saved.
 */
#include "battle/campaign/windows/CampaignAdvanceWinController.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/campaign/windows/CombatSelectWinController.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<CampaignAdvanceWinController> s_campaignAdvanceWin("CampaignAdvanceWinController");

// Without an open campaign to go to, the reward is all that is offered.
bool MayAdvanceCampaign() {
    // The first test is needed, because an undefined campaign has an age requirement of 0, which
    // would let the second one pass.
    return CampaignMgr::HasNextCampaign() && Main::pm()->GetAge() >= CampaignMgr::GetNextCampaignAgeRequirement();
}

bool AreAllCampaignsWon() {
    for (int32_t level = 1; level <= CampaignMgr::GetNumCampaigns(); ++level)
        if (!CampaignMgr::IsCampaignFinished(CampaignMgr::GetCampaign(level))) return false;
    return true;
}

// The text stays empty when the last campaign is won but an earlier one isn't finished. If the
// next campaign only needs a later age, that age is named.
std::string GetAdvanceText() {
    if (!CampaignMgr::HasNextCampaign())
        return AreAllCampaignsWon() ? MiscMessageMgr::GetWithLoc("campaign_all_conquered") : std::string();
    if (MayAdvanceCampaign())
        return MiscMessageMgr::GetWithLoc("campaign_advance",
                                          CampaignMgr::GetCampaignName(CampaignMgr::GetNextCampaign()));
    return MiscMessageMgr::GetWithLoc("campaign_advance_unlock",
                                      Age::GetAgeName(CampaignMgr::GetNextCampaignAgeRequirement()));
}

}  // namespace

void CampaignAdvanceWinController::OnEnable() {
    advanceButton->SetOnClick(engine::Bind<&CampaignAdvanceWinController::AdvanceToNextCampaign>(this));
    dontButton->SetOnClick(engine::Callback<>(this, [this] {
        DBG::AddEventHistory("campaign_advance_dontih_click");
        CloseAll();
    }));
    // The texts depend on the player's age, so they can't be filled in without a player.
    if (Main::pm()) UpdateUI();
}

void CampaignAdvanceWinController::UpdateUI() {
    rewardLabel->SetText(MiscMessageMgr::GetWithLoc("campaign_rewards") + ": " +
                         BattleUI::RewardLine(CampaignMgr::GetCampaignRewards()));
    bodyLabel->SetText(GetAdvanceText());
    // With a choice the buttons answer a question, so the main one says yes. Otherwise it stands
    // alone and says OK.
    const bool hasChoice = MayAdvanceCampaign();
    dontButton->Object().SetActive(hasChoice);
    advanceButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc(hasChoice ? "popup_yes" : "popup_ok"));
}

void CampaignAdvanceWinController::AdvanceToNextCampaign() {
    if (!CampaignMgr::ShouldAdvanceCampaign()) return;
    DBG::AddEventHistory("campaign_advance_click");
    CloseAll();
    CampaignMgr::GiveCampaignRewards();
    // A player who can't advance stays in this campaign. Its win must then be forgotten, since the
    // reward has just been paid.
    MayAdvanceCampaign() ? CampaignMgr::AdvanceToNextCampaign() : CampaignMgr::ForgetWonCampaign();
    CampaignMgr::LoadCampaign();
    Main::SavePlayerState();
    // Load::Never refreshes the selection window only if it already exists.
    if (auto* window = WinMgr::combatSelectWin(Load::Never)) window->UpdateUI(true);
}

void CampaignAdvanceWinController::CloseAll() {
    Object().SetActive(false);
}

}  // namespace game
