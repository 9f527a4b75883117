/*
 * Runs the trade window that the embassy, the mercenary camp and other trading buildings share.
 * ShowTradeWin closes other windows and calls Show, which stores the building, rebuilds the recipe
 * cards and item cells for it and then updates them. Later changes go through UpdateTradeWin,
 * which refreshes the same widgets without rebuilding them. For an embassy, FixedUpdate also
 * counts down to the next prices and requests them when the time is up; the reply refreshes the
 * window or brings the next request forward.
 */
#include "progression/collections/windows/CollectionsWinController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "battle/army/TroopMgr.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Callback.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionConfig.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"

namespace game {
namespace {

// While rails run, they decide whether the window's buttons respond, the close button included.
// Without rails the answer is yes.
bool MayUseCollections() {
    return !RailsMgr::IsEnabled() || RailsMgr::ShouldAllowCollectionsWinAction();
}

std::string DescribeCapacity(std::string_view captionId, int32_t used, int32_t cap) {
    return MiscMessageMgr::GetWithLoc(captionId) + ": " + NumericFormatter::ToDelimitedString(used) + "/" +
           NumericFormatter::ToDelimitedString(cap);
}

// Closes an open confirmation, as its price is outdated.
void AnnounceNewPrices() {
    if (WinMgr::IsOkCancelPopupActive()) {
        // The old popup has to go first, because hiding popups after the message was opened would
        // take the message away too.
        WinMgr::HidePopups();
        Util::GenericPopup(MiscMessageMgr::GetWithLoc("coalition_new_prices_title"),
                           MiscMessageMgr::GetWithLoc("coalition_new_prices_body"));
    } else if (!RailsMgr::IsEnabled()) {
        // With no confirmation to replace, the news is told through rails, unless rails are
        // already running.
        RailsMgr::Go("coalition_prices_updated");
    }
}

}  // namespace

void CollectionsWinController::Init() {
    WindowController::Init();
    Util::SetOnClick(closeButton, engine::Callback<>([this] {
                         if (MayUseCollections()) Close();
                     }));
    Util::SetOnClick(dynamicPricingInfoButton, engine::Callback<>([this] {
                         if (MayUseCollections())
                             dynamicPricingInfoPanel->SetActive(!dynamicPricingInfoPanel->IsActiveSelf());
                     }));
    Util::SetOnClick(dynamicPricingInfoPanel,
                     engine::Callback<>([this] { dynamicPricingInfoPanel->SetActive(false); }));
}

void CollectionsWinController::Close() {
    WinMgr::HideTradeWin();
}

bool CollectionsWinController::IsEmbassy() const {
    return m_tradeBuilding && m_tradeBuilding->HasTag(TagEnum::embassy);
}

void CollectionsWinController::Show(EntityController& th, bool isTempleBattlePrep) {
    // Stored before anything else, since IsEmbassy and both list builders read these fields.
    m_tradeBuilding = &th;
    m_isTempleBattlePrep = isTempleBattlePrep;
    WinMgr::SetActiveAnimated(&Object(), true);

    const bool isWarDay = WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY;
    SetTitle(th.GetDisplayName());
    // War day matters to the embassy alone; other buildings show the temple hint whatever the
    // state of the war.
    hintLabel->SetText(MiscMessageMgr::GetWithLoc(!IsEmbassy() ? "temple_hint_text"
                                                  : isWarDay   ? "coalition_purchase_hint_war_day"
                                                               : "coalition_purchase_hint"));
    itemBucketTitle->SetText(
        MiscMessageMgr::GetWithLoc(IsEmbassy() ? "coalition_current_coalitions" : "collections_current"));
    timerContainer->SetActive(IsEmbassy());
    dynamicPricingInfoPanel->SetActive(false);
    // Cards and cells must exist before UpdateUI, which walks both lists. The scroll position is
    // reset last, when the content is in place.
    InitRecipeList();
    InitItems();
    UpdateUI();
    scrollView->ResetPosition();
}

void CollectionsWinController::InitRecipeList() {
    grid->DestroyChildren(true);
    // The list refers to the grid's children, so it is cleared together with them. Otherwise
    // UpdateUI would call cards that no longer exist.
    m_rowControllers.clear();
    const auto* trade = m_tradeBuilding->Get<TradeHelper>();
    // Preparing a temple battle makes sense for a temple alone, so any other building gets an
    // empty list in that mode.
    if (!trade || (m_isTempleBattlePrep && !m_tradeBuilding->HasTag(TagEnum::temple))) return;
    for (const RecipeConfig& recipe : trade->GetRecipes()) {
        // In battle preparation, blessings that don't help an attack are left out.
        if (m_isTempleBattlePrep && !Util::IsAttackBlessing(recipe.Output())) continue;
        m_rowControllers.emplace_back(&Util::AddCopy(*collectionRow, *grid))
            ->Init(*m_tradeBuilding, recipe, m_isTempleBattlePrep);
    }
}

void CollectionsWinController::InitItems() {
    itemBucket->DestroyChildren(true);
    m_cellControllers.clear();
    // The flag picks the goods that belong to the embassy or those of the other buildings.
    for (const TagEnum good : CollectibleConfig::GetTags(IsEmbassy()))
        m_cellControllers.emplace_back(&Util::AddCopy(*itemCell, *itemBucket))->Init(good);
}

void CollectionsWinController::UpdateUI() {
    if (!m_tradeBuilding) return;
    for (const auto& row : m_rowControllers) row->UpdateUI();
    for (const auto& cell : m_cellControllers) cell->UpdateUI();
    const int32_t cap = Main::pm()->GetTotalMaxStat(TagEnum::COLLECTIBLES);
    itemCapLabel->SetText(MiscMessageMgr::GetWithLoc("collectible_max", NumericFormatter::ToDelimitedString(cap)));
    UpdateCapLabel();
    displayBlessingsWin->UpdateUI(*m_tradeBuilding, m_isTempleBattlePrep);
}

void CollectionsWinController::UpdateCapLabel() {
    const EntityController& building = *m_tradeBuilding;
    // The window is reused for different buildings, so the last branch clears the label of the one
    // before. For the camp, population and cap are both converted to blocks, which makes the two
    // numbers comparable.
    if (IsEmbassy())
        capLabel->SetText(DescribeCapacity("coalition_capacity", building.GetNumActiveCoalitions(),
                                           building.GetMaxStats().Get(TagEnum::COALITIONS)));
    else if (building.HasTag(TagEnum::mercenary_camp))
        capLabel->SetText(DescribeCapacity("action_sub_merc_army_cap",
                                           Util::ToMercenaryBlocks(TroopMgr::GetTotalMercenaryPopulation()),
                                           Util::ToMercenaryBlocks(building.GetMercenaryCap())));
    else
        capLabel->SetText({});
}

void CollectionsWinController::ResetInfoBoxes() {
    for (const auto& row : m_rowControllers) row->ResetFlipCard();
}

// --- the embassy's prices

void CollectionsWinController::FixedUpdate() {
    if (!IsEmbassy()) return;
    const double remaining = CoalitionConfig::GetRemainingRecipeInputRefreshTime();
    // With 12.5 seconds left the countdown is shown. At -0.4 it stands at zero, and from -1 down
    // the text asks the player to wait. The request below starts as soon as the time reaches 0.
    timerLabel->SetText(remaining > -1 ? UIMarkup::GetTimeString(std::max(0.0, remaining))
                                       : MiscMessageMgr::GetWithLoc("settings_please_wait"));
    if (remaining <= 0) RefreshPrices();
}

// Used twice: as the pause between two requests, and as the time after expiry during which old
// prices lead to a faster retry.
constexpr double PRICE_RETRY_SECONDS = 5;

void CollectionsWinController::RefreshPrices() {
    auto* trade = m_tradeBuilding->Get<TradeHelper>();
    // FixedUpdate calls this again and again once the time is up, so the next allowed time is set
    // before the request goes out. Calls made while the reply is pending are dropped until then.
    if (!trade || Main::getTime() < m_nextPriceRequestTime) return;
    m_nextPriceRequestTime = Main::getTime() + PRICE_RETRY_SECONDS;
    // The reply may arrive after the window was destroyed, closed or reopened for another
    // building. The three tests drop it in those cases.
    trade->GetAndUpdateCoalitionInputs([self = engine::Ref(this)] {
        if (self && self->IsShown() && self->IsEmbassy()) self->OnPricesReply();
    });
}

// If the server's clock is behind, it still returns the old prices, so the request is repeated for some seconds.
void CollectionsWinController::OnPricesReply() {
    const double remaining = CoalitionConfig::GetRemainingRecipeInputRefreshTime();
    if (remaining > 0) {
        // The cards show the new prices before the player is told about them.
        UpdateUI();
        AnnounceNewPrices();
    } else if (remaining > -PRICE_RETRY_SECONDS) {
        // A reply at -2 seconds is within the limit of 5, so the next request may follow after 1
        // second. At -7 the normal pause stays in force.
        m_nextPriceRequestTime = Main::getTime() + 1;
    }
}

void WinMgr::ShowTradeWin(EntityController& th, KeptWindows kept, bool isTempleBattlePrep) {
    // If there is no window to show, the other windows stay open. They are closed before Show, so
    // that closing can't affect what it opens.
    if (CollectionsWinController* window = collectionsWin()) {
        CloseUIs(kept);
        window->Show(th, isTempleBattlePrep);
    }
}

void WinMgr::UpdateTradeWin() {
    // Load::Never keeps a mere refresh from creating the window, and a closed one is skipped, as
    // Show updates everything anyway.
    if (CollectionsWinController* window = IfOpen(collectionsWin(Load::Never))) window->UpdateUI();
}

void WinMgr::HideTradeWinInfoBoxes() {
    // Doesn't ask whether the window is open, as turning cards back does no harm in a closed one.
    if (CollectionsWinController* window = collectionsWin(Load::Never)) window->ResetInfoBoxes();
}

REGISTER_WINDOW(CollectionsWinController);

}  // namespace game
