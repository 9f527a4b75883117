/*
 * Builds the map of the current campaign and lets the player pick a dot, attack it and claim the
 * campaign's reward. Init creates the dots before the roads, because each road looks up its two
 * ends among the dot controllers. A click on a dot stores it in selectedDotController and opens
 * the attack panel, and a click on the map closes the panel. Attack works on that selection, asks
 * first if loot would be lost, and passes the dot to StartAttack, which makes it the active one
 * before the battle starts.
 */
#include "battle/campaign/windows/CampaignWinController.h"

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/campaign/windows/CombatSelectWinController.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilResources.h"

namespace game {
namespace {

const engine::TemplateComponent<CampaignWinController> s_campaignWin("CampaignWinController");

// The loot that remains at the dot after earlier battles.
std::vector<DeltaConfig> GetLootOfDot(const CampaignDotConfig& dot) {
    std::vector<DeltaConfig> loot = dot.rewards;
    const std::string mapId = CampaignMgr::GetMapID(CampaignMgr::GetCurrentCampaign(), dot.id);
    // Until a record is saved for the map, the configured amounts stand.
    if (CampaignMgr::HasSavedCampaignResources(mapId))
        for (DeltaConfig& item : loot) item.amount = CampaignMgr::GetResourceForCampaign(mapId, item.tag);
    return loot;
}

// Gives a text of the loot that the storages can't hold, which is empty if everything fits.
std::string GetLootWithoutRoom(const CampaignDotConfig& dot) {
    const PlayerModel& player = *Main::pm();
    std::vector<DeltaConfig> lost = GetLootOfDot(dot);
    std::erase_if(lost, [&](DeltaConfig& item) {
        // Loot without a storage has no limit to check, so it is never listed as lost.
        if (Util::GetStorageTag(item.tag) == TagEnum::NULL_TAG) return true;
        // Takes the free room off the amount. With 500 to win and 800 of 1000 stored, the room is
        // 200 and 300 would be lost; with 400 stored the result is -100 and the item is dropped.
        // The lower bound of 0 covers a stock above its maximum, which would otherwise raise the
        // loss.
        item.amount -= std::max(0, player.GetTotalMaxStat(item.tag) - player.GetTotalStat(item.tag));
        return item.amount < 1;
    });
    return BattleUI::RewardLine(lost);
}

}  // namespace

void CampaignWinController::Init() {
    Util::SetOnClick(attackButton, engine::Bind<&CampaignWinController::Attack>(this));
    Util::SetOnClick(claimButton, engine::Bind<&CampaignWinController::Claim>(this));
    Util::SetOnClick(&mapSprite->Object(), engine::Callback<>(this, [this] { UpdateUI(false); }));
    Extensions::SetUISpriteNameUsingXmlId(mapSprite, "campaign_" + ToText(CampaignMgr::GetCurrentCampaign()));
    // The old dots and roads go first, so that a repeated Init doesn't draw them twice. The list
    // of controllers is cleared along with them.
    Util::DestroyChildren(*dotsWin, true);
    Util::DestroyChildren(*edgesWin, true);
    m_campaignDotControllers.clear();
    for (const CampaignDotConfig& dot : CampaignMgr::dots()) AddDot(dot);
    for (const CampaignEdgeConfig& edge : CampaignMgr::edges()) {
        CampaignDotController *from = FindDot(edge.origin), *to = FindDot(edge.destination);
        // A road whose origin or destination isn't among the dots is left out.
        if (!from || !to) continue;
        engine::SceneObject* road = engine::AddChild(*edgesWin, *edgeSlot);
        road->GetComponent<CampaignEdgeController>()->Init(*from, *to);
        road->SetActive(true);
    }
    // The first dot is the fallback when nothing is left to conquer within reach. A campaign
    // without dots has no selection, which UpdateUI checks for.
    selectedDotController = m_campaignDotControllers.empty() ? nullptr : m_campaignDotControllers.front();
    // The map opens on the next place to conquer.
    const auto next = std::ranges::find_if(m_campaignDotControllers, [](const auto& dot) {
        return !CampaignMgr::IsConquered(dot->GetDot().id) && CampaignMgr::CanBeReached(dot->GetDot());
    });
    if (next != m_campaignDotControllers.end()) selectedDotController = *next;
}

void CampaignWinController::AddDot(const CampaignDotConfig& dot) {
    auto* controller = engine::AddChild(*dotsWin, *dotSlot)->GetComponent<CampaignDotController>();
    controller->Object().SetActive(true);
    controller->Init(dot);
    m_campaignDotControllers.emplace_back(controller);
    // The click only changes the selection and redraws. The attack itself needs the button in the
    // panel.
    Util::SetOnClick(&controller->Object(), engine::Callback<>(controller, [this, controller] {
        DBG::AddEventHistory("campaign_win_dot_click:" + controller->Name());
        selectedDotController = controller;
        UpdateUI(true);
        Analytics::BattleFunnelPveEvent("tap_node", controller->GetDot().mapFile);
    }));
}

// Compares the ids from the configs, not positions in the list, and gives null for an unknown id.
CampaignDotController* CampaignWinController::FindDot(int32_t dotId) const {
    for (const auto& dot : m_campaignDotControllers)
        if (dot->GetDot().id == dotId) return dot.Get();
    return nullptr;
}

// Redraws everything from the current progress. The flag asks for the attack panel, which still
// stays hidden when no dot is selected.
void CampaignWinController::UpdateUI(bool showAttackWin) {
    for (const auto& dot : m_campaignDotControllers) dot->UpdateUI();
    for (const engine::SceneObject* road : edgesWin->Children())
        road->GetComponent<CampaignEdgeController>()->UpdateUI();
    const TagEnum campaign = CampaignMgr::GetCurrentCampaign();
    titleLabel->SetText(CampaignMgr::GetCampaignName(campaign));
    rewardLabel->SetText(BattleUI::RewardLine(CampaignMgr::GetCampaignRewards()));
    // The row with the rewards stays until they have been claimed, while the button appears only
    // when they can be.
    rewardRow->SetActive(!CampaignMgr::HasClaimedReward(campaign));
    claimButton->SetActive(CampaignMgr::CanClaimReward(campaign));
    claimLabel->SetText(MiscMessageMgr::GetWithLoc("world_map_claim") + " " +
                        std::to_string(CampaignMgr::GetCampaignCrownRewards(campaign)) + "[crown]");
    Util::SetActive(attackWin, showAttackWin && selectedDotController);
    if (showAttackWin && selectedDotController) ShowAttackPanel(selectedDotController->GetDot());
}

void CampaignWinController::ShowAttackPanel(const CampaignDotConfig& dot) {
    constexpr float BESIDE_DOT = 70, MARGIN = 8;
    dotNameLabel->SetText(LocMgr::Get(dot.displayNameID));
    descriptionLabel->SetText(dot.descriptionID == LocID{} ? MiscMessageMgr::GetWithLoc("campaign_missing_desc")
                                                           : LocMgr::Get(dot.descriptionID));
    // A dot with all stars shows a text that it is conquered, even if it has no reward. Any other
    // dot shows its remaining loot, and only if it has a reward.
    rewardsContainer->SetActive(dot.HasMaxStars() || dot.hasReward);
    rewardsLabel->SetText(dot.HasMaxStars() ? MiscMessageMgr::GetWithLoc("campaign_conquered")
                                            : BattleUI::RewardLine(GetLootOfDot(dot)));
    attackButton->SetActive(dot.canAttack && CampaignMgr::CanBeReached(dot));

    // The panel stands on the side of the dot that has more room, and inside the map.
    attackWin->GetComponent<engine::Arrangement>()->Reposition();
    // A dot right of the centre gets its panel on the left. At x = 200 with a panel 300 wide, the
    // panel's x is 200 - (70 + 150) = -20.
    const float side = dot.position.x > 0 ? -1 : 1;
    // This is how far the panel may move up or down from the centre. On a map 600 high, a panel of
    // 400 gives 200 / 2 - 8 = 92. A panel too tall for the map gives 0 and is centred; a negative
    // reach would break std::clamp, whose lower bound must not exceed the upper one.
    const float reach = std::max(0.0f, (mapSprite->Height() - attackWin->Height()) / 2 - MARGIN);
    attackWin->Object().SetLocalPosition(
        {dot.position.x + side * (BESIDE_DOT + attackWin->Width() / 2), std::clamp(dot.position.y, -reach, reach)});
}

void CampaignWinController::Attack() {
    if (!IsActiveAndEnabled() || BattleMatchmaker::RefuseWithoutTroops()) return;
    // The dot is copied, because the popup's callback may run after the selection has changed or
    // the map was rebuilt.
    const CampaignDotConfig dot = selectedDotController->GetDot();
    // While RailsMgr is enabled, the check for room is skipped and the attack starts without a
    // question.
    const std::string lost = RailsMgr::IsEnabled() ? "" : GetLootWithoutRoom(dot);
    if (lost.empty()) return StartAttack(dot);
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("campaign_no_room_title"),
                           MiscMessageMgr::GetWithLoc("campaign_no_room", lost), [dot] { StartAttack(dot); });
}

// The world map offers the same, but only opens in a later age.
void CampaignWinController::Claim() {
    const TagEnum campaign = CampaignMgr::GetCurrentCampaign();
    // A reward that can't be claimed gives false, so a repeated click shows no second message.
    if (!CampaignMgr::GiveCampaignRewards(campaign)) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
        "crown_received", NumericFormatter::ToDelimitedString(CampaignMgr::GetCampaignCrownRewards(campaign))));
    // Redraws the reward row and the claim button after the payment, and closes the attack panel.
    UpdateUI(false);
}

void CampaignWinController::StartAttack(const CampaignDotConfig& dot) {
    Analytics::BattleFunnelPveEvent("attack", dot.mapFile);
    DBG::AddEventHistory("campaign_win_attack_click");
    WinMgr::combatSelectWin()->Hide();
    // The active dot has to be set before the battle begins, since GetCurrentMapID and the loot
    // records depend on it.
    CampaignMgr::StartAttack(dot);
    Main::StartPredefinedSingleplayMapAttack_PredefinedTroops(dot.mapFile, false, dot.ftue);
}

}  // namespace game
