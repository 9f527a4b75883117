/*
 * Offers a list of rewards as slots in one window and reports the index of the picked slot to a
 * callback. The two openers at the end show the window and fill it, either plainly or for the
 * league bonus. The league fill runs the plain fill first and then replaces the title and switches
 * the league widgets. A click on a slot goes through Choose, which may refuse it; otherwise the
 * window closes and the callback runs.
 */
#include "liveops/inbox/windows/ChooseRewardWinController.h"

#include "app/Main.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "social/leagues/LeagueConfig.h"
#include "social/leagues/LeagueMgr.h"
#include "social/leagues/LeagueObj.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {

void ChooseRewardWinController::Init() {
    WindowController::Init();
    // Leaving this way picks nothing. The stored callback is not run and stays until the next
    // UpdateUI replaces it.
    Util::SetOnClick(battleButton, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("league_battle");
                         Close();
                         WinMgr::PrepareOpponentSearch();
                     }));
}

void ChooseRewardWinController::UpdateLeagueUI(Choice OnComplete, const std::vector<VictoryReward>& rewards) {
    const bool isMember = LeagueMgr::IsInLeague();
    // This must come first, because UpdateUI sets the title, the league sprite and the panel for
    // the plain case and would undo the lines below. Who is in no league gets an empty list, so no
    // slot can be clicked.
    UpdateUI(std::move(OnComplete), isMember ? rewards : std::vector<VictoryReward>());
    SetTitle(MiscMessageMgr::GetWithLoc("league_boat_title"));
    Util::SetActive(leagueSprite, isMember);
    Util::SetActive(bodyLabel, isMember);
    notInLeaguePanel->SetActive(!isMember);
    Extensions::SetUISpriteNameUsingXmlId(leagueSprite, Main::pm()->GetLeagueSprite());
    if (isMember) return;
    // Without a first league entry the text names a minimum rating of 0.
    const LeagueConfig* first = LeagueConfig::Get(0);
    Extensions::SetUISpriteNameUsingXmlId(notInLeagueSprite,
                                          LeagueObj::GetLeagueSprite(0, 0, LeagueMgr::GetCurrentSeason()));
    joinLeagueLabel->SetText(MiscMessageMgr::GetWithLoc(
        "league_boat_join", NumericFormatter::ToDelimitedString(first ? first->GetMinRating() : 0)));
}

void ChooseRewardWinController::UpdateUI(Choice OnComplete, const std::vector<VictoryReward>& rewards) {
    SetTitle(MiscMessageMgr::GetWithLoc("battle_results_victory_star_bonus"));
    bodyLabel->SetText(MiscMessageMgr::GetWithLoc("victory_stars_choose"));
    Util::SetActive(bodyLabel, true);
    Util::SetActive(leagueSprite, false);
    notInLeaguePanel->SetActive(false);
    m_onChosen = std::move(OnComplete);
    // The window is filled again for each showing, so the slots of the last one have to go before
    // new ones are added.
    Util::DestroyChildren(*rewardGrid, true);
    for (size_t i = 0; i < rewards.size(); ++i) AddSlot(rewards[i], i);
}

void ChooseRewardWinController::AddSlot(const VictoryReward& reward, size_t index) {
    std::string name;
    // Splits the key: the level is returned and the bare name is written to the second argument,
    // so this has to precede each use of the name.
    const int32_t level = Util::ParseInventoryKey(reward.key, name);
    const TagEnum kind = Tag::GetTagFromString(name, true);
    const bool isResource = Util::IsResource(kind);
    // A copy of the template, switched on explicitly so that it shows even where the template
    // itself is hidden.
    engine::SceneObject& slot = *engine::AddChild(*rewardGrid, *rewardSlot);
    slot.SetName(name);
    slot.SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(
        slot.FindChild("icon")->GetComponent<engine::Image>(),
        isResource ? UIMarkup::GetResourceXmlId(kind) : WinMgr::GetInventoryIcon(name, level));
    slot.FindChild("nameLabel")
        ->GetComponent<engine::Label>()
        ->SetText(isResource ? UIMarkup::GetResourceTextName(kind) : WinMgr::GetDisplayNameTextOnly(name, level));
    slot.FindChild("amountLabel")
        ->GetComponent<engine::Label>()
        ->SetText(NumericFormatter::ToDelimitedString(reward.amount));
    // Name and index are captured by value, since the reward reference need not outlive this call.
    Util::SetOnClick(slot.FindChild("chooseButton"),
                     engine::Callback<>(this, [this, name, index] { Choose(name, index); }));
}

// Takes the name without its level. A refusal returns before Close, so the window stays open with
// its callback and another slot can be picked.
void ChooseRewardWinController::Choose(const std::string& key, size_t index) {
    if (key == ToText(TagEnum::OIL) && !Util::ShouldShowOil())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("refinery_required"));
    if (Util::IsMuseumCurrency(key) && !Util::HasActiveMuseum())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("requires_museum"));
    Close();
    // The member is emptied before the call. A second click then finds nothing to run, and a
    // callback that fills this window again does not lose its new callback.
    if (const Choice onChosen = std::exchange(m_onChosen, nullptr)) onChosen(index);
}

// If the window can't be shown, the callback is dropped without being called.
void WinMgr::ShowVictoryStarBonusWin(ChooseRewardWinController::Choice OnComplete,
                                     const std::vector<VictoryReward>& rewards) {
    CloseUIs();
    if (Show(WindowId::ChooseRewardWin)) ChooseRewardWin()->UpdateUI(std::move(OnComplete), rewards);
}

void WinMgr::ShowLeagueBonusWin(ChooseRewardWinController::Choice OnComplete,
                                const std::vector<VictoryReward>& rewards) {
    CloseUIs();
    if (Show(WindowId::ChooseRewardWin)) ChooseRewardWin()->UpdateLeagueUI(std::move(OnComplete), rewards);
}

REGISTER_WINDOW(ChooseRewardWinController);

}  // namespace game
