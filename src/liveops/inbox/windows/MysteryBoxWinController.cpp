/*
 * Shows what a box may contain, opens it and presents what came out. ShowMysteryBoxWin fetches the
 * loot table and then puts a page on the window's stack; a box viewed for information lies on top
 * of the page below, and Back returns to it. Opening runs from OnOpen, with a question if it costs
 * something, through Open to OnAnswer, which leads to the reward window. A request lock and the
 * claiming flag keep these steps from overlapping.
 */
#include "liveops/inbox/windows/MysteryBoxWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/inbox/windows/LootTiles.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "server/RequestLock.h"
#include "server/requests/ServerItems.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

using BoxForm = BoxOpening::Form;

// Held from the request for a loot table until its answer, so a second tap meanwhile is ignored.
RequestLock s_mysteryBoxRequest;

}  // namespace

void WinMgr::ShowMysteryBoxWin(BoxOpening opening) {
    if (!s_mysteryBoxRequest.TryHold()) return;
    ShowSavingAnimation();
    // Copied out first, because the capture below moves the opening away and a reference into it
    // would then see an emptied string.
    const std::string table = opening.box.lootTable;
    ServerHVMREST::GetLootTable(table, [opening = std::move(opening)](const JsonValue& data) {
        HideSavingAnimation();
        // Released before the answer is judged, so a failed load does not block the next try. The
        // player may have left home while waiting, in which case no window appears.
        s_mysteryBoxRequest.Release();
        if (!data.IsNull() && Main::IsAtPeacefulHome() && Show(WindowId::MysteryBoxWin))
            MysteryBoxWin()->Show(opening, LootTable::GetFromServer(data));
    });
}

bool WinMgr::IsMysteryBoxRequestInFlight() {
    return s_mysteryBoxRequest.IsHeld();
}

void WinMgr::ShowMysteryBoxRewardWin(const MysteryBox& box, std::vector<LootItem> items,
                                     BoxOpening::Action onComplete) {
    // A box without base art has nothing to animate and goes to the plain claim window.
    if (box.art.base.empty()) return ShowClaimRewardWin(box, std::move(items), std::move(onComplete));
    if (Show(WindowId::mysteryBoxRewardWin))
        mysteryBoxRewardWin()->SetMysteryBox(box, std::move(items), std::move(onComplete));
}

// --- before

void MysteryBoxWinController::Init() {
    WindowController::Init();
    m_openButton->SetOnClick(engine::Bind<&MysteryBoxWinController::OnOpen>(this));
    m_backButton->SetOnClick(engine::Bind<&MysteryBoxWinController::OnBack>(this));
}

// Refuses while a claim is awaiting its answer or the rails forbid it. OnAnswer therefore calls
// the base method directly.
void MysteryBoxWinController::Close() {
    if (!m_isClaiming && RailsMgr::ShouldAllowMysteryBoxWinAction()) WindowController::Close();
}

// Clears the flag too, or a window hidden during a claim would refuse to open boxes or close when
// shown again.
void MysteryBoxWinController::OnDisable() {
    WindowController::OnDisable();
    m_pages.clear();
    m_isClaiming = false;
}

void MysteryBoxWinController::Show(BoxOpening opening, LootTable table) {
    // An information page is added to the stack, any other form starts a new one. Viewing a box
    // from within another thus gives two pages and a Back button.
    if (opening.form != BoxForm::InfoOnly) m_pages.clear();
    if (opening.form == BoxForm::Inventory)
        RailsMgr::GoOnceIfIdle(Tag::GetTagFromString("STAT_FTUE_MYSTERY_BOX"), "mystery_box");
    table.SortPossible();
    // Moves the showcase items to the front. The partition is stable, so the order from the sort
    // above survives within both groups.
    std::ranges::stable_partition(table.possibleItems, &LootItem::showCase);
    m_pages.push_back({std::move(opening), std::move(table)});
    UpdateUI();
}

void MysteryBoxWinController::UpdateUI() {
    const auto& [opening, table] = m_pages.back();
    SetTitle(UIMarkup::Escape(opening.box.displayName));
    m_description->SetText(opening.box.description);
    Extensions::SetUISpriteNameUsingXmlId(m_base, opening.box.art.base);
    Extensions::SetUISpriteNameUsingXmlId(m_top, opening.box.art.topClosed);
    m_guaranteedPanel->SetActive(!table.guaranteedItems.empty());
    m_possiblePanel->SetActive(!table.possibleItems.empty());
    m_possibleTitle->SetText(MiscMessageMgr::GetWithLoc("mystery_box_possible", table.numRolls));
    ShowLootTiles(*m_guaranteed, *m_tile, table.guaranteedItems, false);
    ShowLootTiles(*m_possible, *m_tile, table.possibleItems, true);
    const std::string price =
        " " + NumericFormatter::ToDelimitedString(opening.crownCost) + std::string(UIMarkup::gemsIcon);
    m_openLabel->SetText(MiscMessageMgr::GetWithLoc("action_open") + (opening.crownCost > 0 ? price : ""));
    Util::SetActive(m_openButton.Get(), opening.form != BoxForm::InfoOnly);
    Util::SetActive(m_backButton.Get(), m_pages.size() > 1);
}

void MysteryBoxWinController::OnBack() {
    // The last page is never removed. While a loot table is loading Back waits too, as the answer
    // may put a page on the stack.
    if (m_pages.size() < 2 || WinMgr::IsMysteryBoxRequestInFlight()) return;
    m_pages.pop_back();
    UpdateUI();
}

void MysteryBoxWinController::OnOpen() {
    if (m_pages.empty() || m_isClaiming || !RailsMgr::ShouldAllowMysteryBoxWinAction()) return;
    const int32_t cost = m_pages.back().opening.crownCost;
    if (cost < 1) return Open();
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("purchase_museum_currency_label"),
        MiscMessageMgr::GetWithLoc("purchase_museum_currency_confirm_body", cost, UIMarkup::gemsIcon),
        [self = engine::Ref(this), cost] {
            // The balance is checked on confirming, not on the first click, since it may change
            // while the question is open. The window may be gone by then as well, hence the
            // reference.
            if (Main::pm()->GetTotalStat(TagEnum::GEMS) < cost) return WinMgr::NotEnoughCrowns();
            if (self) self->Open();
        });
}

void MysteryBoxWinController::Open() {
    // The exchange raises the flag and stops a second call at once. With no pages the flag is left
    // untouched.
    if (m_pages.empty() || std::exchange(m_isClaiming, true)) return;
    WinMgr::ShowSavingAnimation();
    BoxOpening& opening = m_pages.back().opening;
    // The opening is copied into the callback, because the stack may be cleared before the answer
    // comes. The copy also outlives the Close in OnAnswer.
    opening.Claim([self = engine::Ref(this), opening](BoxOpening::Outcome outcome, std::vector<LootItem> items) {
        WinMgr::HideSavingAnimation();
        // The animation is hidden before this test, so it ends even if the window no longer
        // exists.
        if (self) self->OnAnswer(opening, outcome, std::move(items));
    });
}

void MysteryBoxWinController::OnAnswer(const BoxOpening& opening, BoxOpening::Outcome outcome,
                                       std::vector<LootItem> items) {
    // Lowered for every outcome. After a failure the window stays open, so the player can try
    // again.
    m_isClaiming = false;
    if (outcome == BoxOpening::Outcome::Failed)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("mystery_box_failed"));
    WindowController::Close();
    if (outcome == BoxOpening::Outcome::AlreadyTaken)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("mystery_box_taken"));
    if (Main::IsAtPeacefulHome()) WinMgr::ShowMysteryBoxRewardWin(opening.box, std::move(items), opening.onComplete);
}

// --- after

void MysteryBoxRewardWinController::SetMysteryBox(const MysteryBox& box, std::vector<LootItem> items,
                                                  BoxOpening::Action onComplete) {
    constexpr float LID_SECONDS = 0.35f, GLOW_SECONDS = 0.5f;
    // The tiles wait for the lid: at 0.35 seconds the lid art changes, the glow starts to grow and
    // the first tile pops in. The glow is full at 0.85 seconds.
    ShowRewards(UIMarkup::Escape(box.displayName), std::move(items), std::move(onComplete), LID_SECONDS);
    Extensions::SetUISpriteNameUsingXmlId(m_base, box.art.base);
    Extensions::SetUISpriteNameUsingXmlId(m_top, box.art.topClosed);
    m_glow->SetLocalScale(0.01f);
    engine::Tween::Scale(m_glow, {1, 1, 1}, GLOW_SECONDS).With(engine::Ease::CubicOut).Delay(LID_SECONDS);
    // The art name is copied, since the box reference need not last until the delay is over.
    After(LID_SECONDS, [this, openLid = box.art.topOpen] {
        Extensions::SetUISpriteNameUsingXmlId(m_top, openLid);
        AudioMgr::Play(TagEnum::ui_claim_quest);
    });
}

REGISTER_WINDOW(MysteryBoxWinController);
REGISTER_WINDOW(MysteryBoxRewardWinController);

}  // namespace game
