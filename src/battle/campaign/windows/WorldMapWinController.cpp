/*
 * Fills the world map with one node per configured campaign and refreshes the node for the search
 * for an opponent. WorldMapWinController makes the campaign nodes in Init and updates them in
 * UpdateUI; a node keeps its campaign's tag and reads stars, access and rewards from CampaignMgr
 * each time. Choosing a campaign is passed out through the onSelected callback, while claiming and
 * the details panel are handled within the node.
 */
#include "battle/campaign/windows/WorldMapWinController.h"

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldMapNodeController> s_worldMapNode("WorldMapNodeController");
const engine::TemplateComponent<FindNewMatchNodeController> s_findNewMatchNode("FindNewMatchNodeController");
const engine::TemplateComponent<WorldMapWinController> s_worldMapWin("WorldMapWinController");

// Claimed campaigns go to the end; otherwise they keep the order in which they were added.
int CompareCampaignNodes(const engine::SceneObject& a, const engine::SceneObject& b) {
    // Pairs compare by the claimed flag first and by position second, so an unclaimed node at
    // position 5, (false, 5), comes before a claimed one at position 0, (true, 0).
    const auto rank = [](const engine::SceneObject& node) {
        return std::pair(node.GetComponent<WorldMapNodeController>()->HasClaimed(), node.SiblingIndex());
    };
    return rank(a) < rank(b) ? -1 : rank(b) < rank(a);
}

}  // namespace

std::string WorldMapNodeController::GetRequirementText(TagEnum campaign) {
    // No entry gives an empty text. An age, where one is set, takes precedence over a required
    // campaign.
    const CampaignLevelConfig* entry = CampaignMgr::GetCampaignDotRequirement(campaign);
    if (!entry) return {};
    if (entry->age > 0) return MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(entry->age));
    return MiscMessageMgr::GetWithLoc("global_requires_dot", CampaignMgr::GetCampaignName(entry->requiredCampaign));
}

void WorldMapNodeController::Init(TagEnum campaign) {
    m_campaignName = campaign;
    Object().SetName(ToText(campaign));
    Util::SetOnClick(claimButton, engine::Bind<&WorldMapNodeController::Claim>(this));
    Util::SetOnClick(infoButton, engine::Bind<&WorldMapNodeController::ToggleDetails>(this));
    // The panel itself toggles too, so a tap on the open details closes them. The select button is
    // left to WorldMapWinController::Init, which has the callback for it.
    Util::SetOnClick(&dwc->Object(), engine::Bind<&WorldMapNodeController::ToggleDetails>(this));
}

bool WorldMapNodeController::CanAccess() const {
    return CampaignMgr::CanAccess(m_campaignName);
}

bool WorldMapNodeController::CanClaim() const {
    return CampaignMgr::CanClaimReward(m_campaignName);
}

bool WorldMapNodeController::HasClaimed() const {
    return CampaignMgr::HasClaimedReward(m_campaignName);
}

void WorldMapNodeController::UpdateUI() {
    constexpr engine::Color CLAIMED_MAP{0.62f, 0.8f, 0.55f};
    const int32_t tally = CampaignMgr::GetStarTallyForCampaign(m_campaignName);
    const int32_t goal = CampaignMgr::GetStarGoalForCampaign(m_campaignName);
    const std::string crowns =
        NumericFormatter::ToDelimitedString(CampaignMgr::GetCampaignCrownRewards(m_campaignName));
    const bool isOpen = CanAccess(), isClaimed = HasClaimed();
    titleLabel->SetText(CampaignMgr::GetCampaignName(m_campaignName));
    Extensions::SetUISpriteNameUsingXmlId(mapSprite, "campaign_" + ToText(m_campaignName));
    mapSprite->SetColor(isClaimed ? CLAIMED_MAP : engine::Color{});
    frontWindow->SetAlpha(isOpen ? 1 : 0.5f);
    ageLabel->SetText(isOpen ? std::string() : GetRequirementText(m_campaignName));
    starCountLabel->SetText(std::to_string(tally) + "/" + std::to_string(goal));
    crownLabel->SetText(crowns);
    // Stars and crowns are for open campaigns with the reward still to come; once it is claimed,
    // levelLabel takes their place.
    starCountWin->SetActive(isOpen && !isClaimed);
    crownCountWin->SetActive(isOpen && !isClaimed);
    levelLabel->SetActive(isClaimed);
    selectButton->SetActive(isOpen);
    // With a goal of 30, a tally of 0 reads begin, 12 continue and 30 play again. The test for no
    // stars comes first, so a goal of 0 with no stars still reads begin.
    buttonLabel->SetText(MiscMessageMgr::GetWithLoc(tally < 1       ? "world_map_begin"
                                                    : tally == goal ? "world_map_play_again"
                                                                    : "world_map_continue"));
    claimWindow->SetActive(CanClaim());
    claimButtonLabel->SetText(MiscMessageMgr::GetWithLoc("world_map_claim") + " " + crowns + "[crown]");
}

void WorldMapNodeController::Claim() {
    // When CampaignMgr gives nothing, no message is added here and the node stays as it is.
    // Otherwise only this node is redrawn; the grid is asked to rearrange in
    // WorldMapWinController::UpdateUI.
    if (!CampaignMgr::GiveCampaignRewards(m_campaignName)) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
        "crown_received", NumericFormatter::ToDelimitedString(CampaignMgr::GetCampaignCrownRewards(m_campaignName))));
    UpdateUI();
}

void WorldMapNodeController::ToggleDetails() {
    Util::SetActive(dwc, !dwc->Object().IsActiveSelf());
    dwc->SetCampaign(m_campaignName);
}

void WorldMapNodeController::OnDisable() {
    // Closes the details with the node, so they aren't still open when it is shown again.
    Util::SetActive(dwc, false);
}

void FindNewMatchNodeController::UpdateUI() {
    // Age changes the texts alone: below FIRST_AGE the title turns red and the cost is blank. The
    // button follows matchmakingUnavailable.
    const bool isOldEnough = Main::pm()->GetAge() >= BattleMatchmaker::FIRST_AGE;
    medalLabel->SetText("[trophylarge]" + NumericFormatter::ToDelimitedString(Main::psm()->rating));
    titleLabel->SetText((isOldEnough ? "" : "[FF0000]") + MiscMessageMgr::GetWithLoc("combat_age_required_title"));
    coinCountLabel->SetText(isOldEnough ? BattleUI::MatchCostText() : std::string());
    Util::EnableButton(selectButton, !GlobalVars::matchmakingUnavailable);
}

void WorldMapWinController::Init(const std::function<void(TagEnum)>& onSelected) {
    campaignGrid->sorting = engine::Arrangement::Sorting::Custom;
    campaignGrid->onCustomSort = &CompareCampaignNodes;
    // The order in the config becomes the order of the children, which CompareCampaignNodes falls
    // back on.
    for (const auto& campaign : Main::gameConfig().campaigns) {
        auto* node = engine::AddChild(campaignGrid->Object(), *campaignSlot)->GetComponent<WorldMapNodeController>();
        node->Init(campaign->id);
        node->Object().SetActive(true);
        // The handler outlives this call, so it copies the id and onSelected, which is only a
        // reference here.
        Util::SetOnClick(node->selectButton,
                         engine::Callback<>(node, [onSelected, id = campaign->id] { onSelected(id); }));
    }
}

void WorldMapWinController::UpdateUI() {
    for (const engine::SceneObject* node : campaignGrid->Object().Children())
        node->GetComponent<WorldMapNodeController>()->UpdateUI();
    findNewMatchNode->UpdateUI();
    // A claim since the last refresh may have changed the order, so the grid is asked to arrange
    // itself again.
    campaignGrid->repositionNow = true;
    scrollView->ResetPosition();
}

void WorldMapWinController::CloseDetailWins() {
    for (const engine::SceneObject* node : campaignGrid->Object().Children())
        Util::SetActive(node->GetComponent<WorldMapNodeController>()->dwc, false);
}

}  // namespace game
