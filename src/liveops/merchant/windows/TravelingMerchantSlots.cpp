/*
 * Draws one trade of the merchant, or the player's stock of one resource, and answers the taps on
 * them. A trade slot keeps just its slot id: Init stores it and wires the buttons, and UpdateUI
 * then looks the trade up and fills in state, price and goods, as often as it is called. Taps on a
 * trade slot ask the rails first, then begin the trade or explain one side of it in a bubble or
 * another window. A resource slot is filled in one call and shows the amount of that moment.
 */
#include "liveops/merchant/windows/TravelingMerchantSlots.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "liveops/merchant/MerchantTrade.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "liveops/merchant/windows/TravelingMerchantWinController.h"
#include "liveops/offers/windows/OfferItemController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

const engine::TemplateComponent<TravelingMerchantSlotController> s_merchantSlot("TravelingMerchantSlotController");
const engine::TemplateComponent<TravelingMerchantResourceSlotController> s_resourceStock(
    "TravelingMerchantResourceSlotController");

// One set of colors for a trade slot. ShowState picks the row of the table below by the number of
// the State, in the order Open, Locked, UsedUp, so a new state needs a row at the same place or
// the index would run past the end.
struct TradeColors {
    engine::Color backing, picture, amount, title, banner, bannerText;
};
constexpr engine::Color WHITE{1, 1, 1, 1}, GREY_PICTURE{0.68f, 0.68f, 0.68f, 1}, GREY_AMOUNT{0.59f, 0.59f, 0.59f, 1};
// By the slot's state.
constexpr TradeColors TRADE_COLORS[] = {
    {WHITE, WHITE, {1, 0.96f, 0.82f, 1}, {0.35f, 0.26f, 0.19f, 1}, WHITE, WHITE},
    {{0.45f, 0.44f, 0.53f, 1},
     GREY_PICTURE,
     GREY_AMOUNT,
     {0.19f, 0.16f, 0.14f, 1},
     {0.67f, 0.67f, 0.67f, 1},
     {0.76f, 0.76f, 0.76f, 1}},
    {{0.35f, 0.46f, 0.35f, 1}, GREY_PICTURE, GREY_AMOUNT, {0.12f, 0.18f, 0.11f, 1}, WHITE, WHITE},
};

// Null without a visit. The trade belongs to the visit's config, which a sync may replace, so use
// the pointer within the call and don't store it.
const TravelingMerchantSaleItem* FindTrade(int32_t slotId) {
    const auto& visit = Main::gameConfig().travelingMerchantConfig;
    return visit ? visit->GetSaleItem(slotId).get() : nullptr;
}

std::string MerchantText(const char* id) {
    return MiscMessageMgr::GetWithLoc(id);
}

// A requirement names goods by their key. Boxes and artifacts have no name without their description, which only the
// trades bring along.
std::string NameOfRequired(const std::string& requirement) {
    std::string name;
    // Splits the key into its name, written to the second argument, and its level. Both must match
    // a trade below: a requirement of level 3 isn't named after a trade of the same goods at level
    // 2.
    const int32_t level = Util::ParseInventoryKey(requirement, name);
    // Needs a visit, as the config isn't tested here. ShowLock has a trade from that config in
    // hand when it calls.
    for (const auto& trade : Main::gameConfig().travelingMerchantConfig->saleItems)
        if (trade->key == name && trade->level == level) return WinMgr::GetDisplayName(*trade);
    return WinMgr::GetDisplayNameTextOnly(name, level);
}

std::string ExpiryText(const GlobalExpirationData& item) {
    return std::string(UIMarkup::brownColor) + MerchantText("global_expiration_expire_text") +
           UIMarkup::GetDateStringSansYear(item.expirationTimeSeconds) + " " + MerchantText("inventory_utc_label");
}

std::string TradesLeft(const TravelingMerchantSaleItem& trade) {
    // Zero or less stands for a trade without a limit. Otherwise 5 available and 2 purchased read
    // "3/5".
    if (trade.numAvailable < 1) return MerchantText("traveling_merchant_unlimited_trades");
    return std::to_string(trade.numAvailable - trade.numPurchased) + "/" + std::to_string(trade.numAvailable);
}

}  // namespace

// --- a trade

void TravelingMerchantSlotController::Init(int32_t slotId) {
    // Must come first: UpdateUI at the end finds the trade by this id, and the buttons read it
    // when they are tapped.
    m_slotId = slotId;
    youGetTitle->SetText(MerchantText("traveling_merchant_you_get"));
    // Wraps an action for a button. The tap goes into the event history even when the rails then
    // refuse it. The action is moved into the callback because it has to outlive Init, while the
    // history text is kept as a bare pointer and should therefore be a literal.
    const auto onClick = [this](engine::SceneObject* button, const char* history, std::function<void()> action) {
        Util::SetOnClick(button, engine::Callback<>(this, [history, action = std::move(action)] {
                             DBG::AddEventHistory(history);
                             if (RailsMgr::ShouldAllowTravelingMerchantWinAction()) action();
                         }));
    };
    // The same for both buttons below, of which ShowPrice shows one. The bubbles close first,
    // those of the other slots included.
    const auto trade = [this] {
        TravelingMerchantWinController::HideAllInfoBubbles();
        MerchantTrade::Begin(m_slotId);
    };
    onClick(tradeButton, "traveling_merchant_trade_click", trade);
    onClick(videoButton, "traveling_merchant_video_click", trade);
    onClick(giveInfoButton, "traveling_merchant costInfoButton", [this] { Explain(false); });
    onClick(getInfoButton, "traveling_merchant infoButton", [this] { Explain(true); });
    // Switches just this slot's panel and leaves other open bubbles as they are, unlike the two
    // info buttons.
    onClick(timerButton, "traveling_merchant expiry",
            [this] { expirationPanel->SetActive(!expirationPanel->IsActiveSelf()); });
    // Done here and not in UpdateUI, so a bubble that the player has opened survives a refresh of
    // the slot.
    HideInfoPanels();
    UpdateUI();
}

void TravelingMerchantSlotController::HideInfoPanels() {
    infoPanel->SetActive(false);
    expirationPanel->SetActive(false);
}

void TravelingMerchantSlotController::UpdateUI() {
    const TravelingMerchantSaleItem* trade = FindTrade(m_slotId);
    // A slot whose trade is gone keeps its last look until the window builds its grid anew.
    if (!trade) return;
    // A lock outranks the count: a trade that misses a requirement and has no trades left shows as
    // Locked, not as UsedUp.
    const bool isLocked = !Main::gameConfig().travelingMerchantConfig->GetMissing(*trade).empty();
    ShowState(isLocked ? State::Locked : trade->HasTradesLeft() ? State::Open : State::UsedUp);
    if (isLocked) ShowLock(*trade);
    const std::string requirement = OfferItemController::DescribeRequirement(*trade);
    // An unmet requirement takes the place of the number of trades left, in the color for errors.
    tradeCount->SetText(!requirement.empty()
                            ? Extensions::Colorized(requirement, UIMarkup::errorColor)
                            : MerchantText("traveling_merchant_trades_left") + " " + TradesLeft(*trade));
    ShowPrice(*trade);
    ShowGoods(*trade);
    // The question isn't about this slot: while one trade is under way, each slot that is
    // refreshed shows the snake.
    loadingSnake->SetActive(MerchantTrade::IsUnderWay());
}

void TravelingMerchantSlotController::ShowState(State state) {
    const TradeColors& colors = TRADE_COLORS[static_cast<size_t>(state)];
    activeSlot->SetActive(state == State::Open);
    // Locked and UsedUp share this part. The title tells them apart, and the list of what is
    // missing appears for Locked alone.
    lockedSlot->SetActive(state != State::Open);
    lockedInfo->Object().SetActive(state == State::Locked);
    lockedTitle->SetText(MerchantText(state == State::Locked ? "traveling_merchant_trade_locked"
                                                             : "traveling_merchant_trades_completed"));
    backing->SetColor(colors.backing);
    banner->SetColor(colors.banner);
    targetedLabel->SetColor(colors.bannerText);
    timerButton->GetComponent<engine::Widget>()->SetColor(colors.picture);
    for (ArmyPicture* picture : {givePicture.Get(), getPicture.Get()}) picture->SetTint(colors.picture);
    for (engine::Label* label : {giveAmount.Get(), getAmount.Get()}) label->SetColor(colors.amount);
    for (engine::Label* label : {youGiveTitle.Get(), youGetTitle.Get()}) label->SetColor(colors.title);
}

void TravelingMerchantSlotController::ShowLock(const TravelingMerchantSaleItem& trade) {
    std::string text;
    // One line for each missing requirement. The break goes before a line and not after it, so the
    // text neither starts nor ends with an empty one.
    for (const auto& [requirement, count] : Main::gameConfig().travelingMerchantConfig->GetMissing(trade))
        text += (text.empty() ? "" : "\n") + MiscMessageMgr::GetWithLoc("traveling_merchant_locked_info", count,
                                                                        NameOfRequired(requirement),
                                                                        WinMgr::GetDisplayName(trade));
    lockedInfo->SetText(text);
}

void TravelingMerchantSlotController::ShowPrice(const TravelingMerchantSaleItem& trade) {
    const bool isVideo = trade.IsVideoTrade();
    // A video has no price the player could lack. For goods, a price of 500 with 300 in stock
    // counts as missing and is shown in the color for errors below; exactly 500 is enough.
    const bool isMissing = !isVideo && Main::pm()->GetTotalStat(trade.costKey) < trade.costAmount;
    const std::string amount = NumericFormatter::ToDelimitedString(trade.costAmount);
    youGiveTitle->SetText(MerchantText(isVideo ? "traveling_merchant_you_watch" : "traveling_merchant_you_give"));
    // The two buttons exclude each other, so the slot offers one way to make the trade.
    videoButton->SetActive(isVideo);
    tradeButton->SetActive(!isVideo);
    givePicture->Show(isVideo ? "video" : WinMgr::GetInventoryIcon(ToText(trade.costKey), 1));
    giveAmount->SetText(isMissing ? std::string(UIMarkup::errorColor) + amount + std::string(UIMarkup::endMarkup)
                                  : amount);
}

void TravelingMerchantSlotController::ShowGoods(const TravelingMerchantSaleItem& trade) {
    const std::string amount = NumericFormatter::ToDelimitedString(trade.amount);
    // The picture of a spell depends on its level, so it is drawn from tag and level instead of a
    // sprite name.
    if (Util::IsSpell(trade.tag))
        getPicture->ShowTactic(trade.tag, trade.level);
    else
        getPicture->Show(trade.GetSpriteName());
    // The first match wins. Resources show the amount with their icon, collectibles the bare
    // amount. Other goods show their name, with the amount added unless it is 1, so three of them
    // read as the name and " x3".
    getAmount->SetText(Util::IsResource(trade.tag)      ? amount + UIMarkup::GetResourceTextIcon(trade.tag)
                       : Util::IsCollectible(trade.tag) ? amount
                       : trade.amount == 1              ? WinMgr::GetDisplayName(trade)
                                                        : WinMgr::GetDisplayName(trade) + " x" + amount);
    banner->Object().SetActive(trade.highlight);
    // Without an expiry the label keeps its old text, but the button that opens its panel is
    // hidden.
    timerButton->SetActive(trade.globalExpirationData != nullptr);
    if (trade.globalExpirationData) expirationLabel->SetText(ExpiryText(*trade.globalExpirationData));
}

// --- what it is about

void TravelingMerchantSlotController::ShowHelp(const std::string& text) {
    infoLabel->SetText(text);
    infoPanel->SetActive(true);
}

void TravelingMerchantSlotController::Explain(bool isGoods) {
    // Must be read before the bubbles are closed on the next line. Afterwards it would be false
    // each time, and a second tap would open the bubble again. Price and goods share this one
    // bubble, so a tap on either info button closes it.
    const bool wasOpen = infoPanel->IsActiveSelf();
    TravelingMerchantWinController::HideAllInfoBubbles();
    const TravelingMerchantSaleItem* trade = FindTrade(m_slotId);
    if (!trade) return;
    // A second tap closes the bubble.
    const auto showHelp = [&](const std::string& text) {
        if (!wasOpen) ShowHelp(text);
    };
    // The order matters from here on, as the first match ends the call. Boxes and artifacts have
    // windows of their own, videos and plain currencies use the bubble, goods that expire get a
    // window with their expiry data, and what is left goes to the general info window.
    if (isGoods && trade->mysteryBox) return WinMgr::ShowMysteryBoxWinInfoOnly(*trade->mysteryBox);
    if (isGoods && trade->artifact) return WinMgr::ShowArtifactWin(trade->artifact, true);
    const TagEnum tag = isGoods ? trade->tag : trade->costKey;
    if (tag == TagEnum::watch_video) return showHelp(MerchantText("video_ad_merchant_trade_help"));
    if (Util::IsPlainCurrency(tag)) return showHelp(Util::GetHelpInfo(tag));
    // Asked for goods alone: the expiry belongs to what the player gets, not to what is paid.
    if (isGoods && trade->globalExpirationData)
        return WinMgr::ShowInfoWinSimple(Tag::GetTagFromString(trade->globalExpirationData->key), trade->level,
                                         trade->globalExpirationData.get(), true, false);
    WinMgr::ShowInfo(isGoods ? trade->key : ToText(trade->costKey), trade->level);
}

// --- what the player has

void TravelingMerchantResourceSlotController::SetupWithResource(TagEnum resource, bool flipTooltip) {
    constexpr float AROUND_AMOUNT = 60;
    Extensions::SetUISpriteNameUsingXmlId(icon, UIMarkup::GetResourceXmlId(resource, true));
    // Without a player the amount is 0. The text must be set before the width is worked out below,
    // as that measures the printed amount.
    amountLabel->SetText(NumericFormatter::ToDelimitedString(Main::pm() ? Main::pm()->GetTotalStat(resource) : 0));
    auto* slot = GetComponent<engine::Widget>();  // wide enough for large amounts
    // Widens the slot but doesn't narrow it. At a width of 100, an amount printed 75 wide gives 60
    // + 75 = 135, while one printed 30 wide gives 90 and leaves the slot at 100.
    slot->SetWidth(std::max(slot->Width(), AROUND_AMOUNT + amountLabel->PrintedSize().x));
    SetupTooltip(Util::GetHelpInfo(resource), flipTooltip);
}

void TravelingMerchantResourceSlotController::SetupTooltip(const std::string& text, bool flipped) {
    (flipped ? detailsLabelFlip : detailsLabel)->SetText(text);
    // Both bubbles are closed, not just the one in use, so a slot that is set up again starts
    // without an open one.
    details->SetActive(false);
    detailsFlip->SetActive(false);
    engine::SceneObject* bubble = flipped ? detailsFlip.Get() : details.Get();
    // Each tap turns the bubble over. An empty text keeps it from opening, so a resource without
    // help shows no blank bubble. The callback has its own copy of the text, since the argument is
    // gone by the time of the tap.
    Util::SetOnClick(&Object(), engine::Callback<>(this, [bubble, text] {
        bubble->SetActive(!bubble->IsActiveSelf() && !text.empty());
    }));
}

}  // namespace game
