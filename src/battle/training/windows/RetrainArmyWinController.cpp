/*
 * Offers to bring back lost units, by group or all together, for goods and crowns or through a
 * free offer. SetRetrainAction logs clicks and turns them away while a free retrain is pending;
 * the button of the free offers has a handler with the same check. OfferRetrain quotes an order
 * and asks the player where needed, and AcceptRetrain quotes it again before paying. Nothing
 * reports back to the window: Update notices a new army version or pending flag and redraws, and
 * the window closes once no group has losses.
 */
#include "battle/training/windows/RetrainArmyWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopMgr.h"
#include "battle/training/UtilGenerals.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/UnitCardController.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/VideoSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/windows/CollectionCellController.h"
#include "services/analytics/events/AdEvents.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

using Retrain::Group;
using Retrain::Order;

const engine::TemplateComponent<RetrainSectionController> s_retrainSection("RetrainSectionController");

struct RetrainSectionKind {
    const char* name;  // in the event history
    TagEnum building;  // that it needs
};
// SectionKindOf uses the number of the group as an index, so the entries must stay in the order of
// the Group values. The army has no building, and HasBuilding must not look one up for it.
constexpr RetrainSectionKind RETRAIN_SECTIONS[] = {  // by group
    {"army", TagEnum::NULL_TAG},
    {"generals", TagEnum::fort},
    {"tactics", TagEnum::spell_factory},
    {"mercs", TagEnum::mercenary_camp}};

const RetrainSectionKind& SectionKindOf(Group group) {
    return RETRAIN_SECTIONS[static_cast<size_t>(group)];
}

// Shows the reason for the refusal as well as returning it: one text while the reward of a video
// is awaited, another for any other wait. A caller that gets true must stop.
bool RefuseWhileFreePending() {
    const bool isPending = Retrain::IsFreeRetrainPending();
    if (isPending)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc(AdMgr::IsAwaitingRetrainReward() ? "retrain_instant_pending"
                                                                                       : "settings_please_wait"));
    return isPending;
}

// The pending check runs at the click, not when the button is set up, since a free retrain can
// start in between. The name and the action are copied into the handler, and a refused click is
// still logged.
void SetRetrainAction(engine::Button* button, const std::string& name, std::function<void()> action) {
    Util::SetOnClick(&button->Object(), engine::Callback<>([name, action = std::move(action)] {
        DBG::AddEventHistory("retrain_army_win_on_click_" + name + "_button");
        if (!RefuseWhileFreePending()) action();
    }));
}

// The colour holds only until the pending flag changes, which is why Update watches that flag and
// draws the buttons again.
void ColorRetrainButton(engine::Button* button, void (*usualColor)(engine::Button*)) {
    (Retrain::IsFreeRetrainPending() ? Util::GrayOutButton : usualColor)(button);
}

std::string RetrainCostText(const Retrain::Amounts& amounts) {
    std::vector<Cost<TagEnum>> costs;
    for (const auto& [stat, amount] : amounts) costs.push_back({stat, amount});
    return Util::GetCostButtonText(costs, true);
}

// Declared early because it and AcceptRetrain call each other when a price has risen.
void OfferRetrain(const Order& order);

// The price is worked out again: if it has risen since the question, the player is asked again.
void AcceptRetrain(const Order& order, int32_t shownCrowns) {
    // If 40 crowns were shown and the price is now 45, the question comes again with 45; at 35 the
    // order goes ahead without another question.
    if (Retrain::GetQuote(order).crowns > shownCrowns) return OfferRetrain(order);
    // The button for all is the one place here that builds an order of several groups, so the size
    // tells which call to use. From either call, false is taken to mean too few crowns.
    const bool isAll = order.groups.size() > 1;
    if (!(isAll ? Util::InstantRetrainAll(true) : Retrain::Buy(order))) WinMgr::NotEnoughCrowns();
}

// Words the question by the number of different costs: none gives the text for free, one gives its
// amount and icon, more give the combined text. An order that takes food and also 5 crowns has
// two, since the crowns are added to the goods.
std::string InstantRetrainQuestion(const Retrain::Quote& quote) {
    Retrain::Amounts costs = quote.Taken();
    if (quote.crowns > 0) costs.Set(TagEnum::GEMS, quote.crowns);
    if (costs.Count() == 0) return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free");
    if (costs.Count() > 1) return Util::GetInstantBuyoutConfirmText(costs, false);
    // Count is exactly 1 here, so begin() has an entry.
    const auto& [stat, amount] = *costs.begin();
    return MiscMessageMgr::GetWithLoc("popup_finish_instant_body", NumericFormatter::ToDelimitedString(amount),
                                      UIMarkup::GetResourceTextIcon(stat));
}

void AskForInstantRetrain(const Retrain::Quote& quote, std::function<void()> accept) {
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), InstantRetrainQuestion(quote),
                           std::move(accept));
}

void AskToBuyMissing(const Retrain::Quote& quote, std::function<void()> accept) {
    std::string list;
    for (const auto& [stat, amount] : quote.Missing())
        list += Extensions::Colorized(NumericFormatter::ToDelimitedString(amount), UIMarkup::errorColor) +
                std::string(UIMarkup::GetResourceTextIcon(stat)) + " ";
    // An empty list: no goods are missing, but a recipe costs crowns.
    if (list.empty()) return AskForInstantRetrain(quote, std::move(accept));
    // The list names the missing goods, while the button bears the crowns for the whole quote,
    // including recipes that cost crowns themselves.
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc("popup_resource_more"),
                             MiscMessageMgr::GetWithLoc("popup_resource_buy", list, ""), std::move(accept),
                             Util::AmountWithIcon(quote.crowns, TagEnum::GEMS), {},
                             MiscMessageMgr::GetWithLoc("popup_cancel"));
}

void OfferRetrain(const Order& order) {
    const Retrain::Quote quote = Retrain::GetQuote(order);
    // The price that the player is about to see travels with the answer, so that AcceptRetrain can
    // compare it with the price at that time.
    const auto accept = [order, crowns = quote.crowns] { AcceptRetrain(order, crowns); };
    if (order.mode == Order::Mode::Instant) return AskForInstantRetrain(quote, accept);
    // A queued order with no crowns to pay starts at once. An instant one has already gone to its
    // question above, even if it is free.
    quote.crowns < 1 ? accept() : AskToBuyMissing(quote, accept);
}

// It comes back by filling its silo, which takes no time that crowns could buy.
bool IsOnlyMissile(const Retrain::Amounts& lost) {
    return lost.Count() == 1 && lost.ContainsKey(TagEnum::offensive_missile);
}

// Joins the groups so that the button for all can be judged by the whole loss: a missile together
// with one lost troop is more than a missile.
Retrain::Amounts GetAllReturning() {
    Retrain::Amounts all;
    for (const Group group : Retrain::ALL_GROUPS)
        for (const auto& [kind, count] : Retrain::GetReturning(group)) all.Set(kind, count);
    return all;
}

void PlayRetrainVideo() {
    auto& record = Analytics::GetEvent<FyberEvent>();
    // The click is recorded for both outcomes, before a missing video ends the attempt.
    if (AdMgr::IsVideoAvailable())
        record.VideoClick(FyberEvent::Place::Retrain);
    else
        record.VideoNotAvailable(FyberEvent::Place::Retrain);
    if (!AdMgr::IsVideoAvailable()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("video_ad_error"));
    Retrain::ForgetKeptLosses();
    // The player is saved only when ShowVideo returns true.
    if (AdMgr::ShowVideo(GlobalVars::RetrainIronSourcePlacement, Util::OnRetrainRewarded, WinMgr::OnArmyChanged))
        Main::SavePlayerModel();
}

}  // namespace

// --- one section

void RetrainSectionController::Init(Group group) {
    m_group = group;
    const std::string name = SectionKindOf(group).name;
    // The handlers hold the group and not the section, so a question that is still open doesn't
    // depend on this controller.
    SetRetrainAction(instantButton, "instant_" + name, [group] { OfferRetrain({{group}, Order::Mode::Instant}); });
    SetRetrainAction(retrainButton, "retrain_" + name, [group] { OfferRetrain({{group}, Order::Mode::Queued}); });
    SetRetrainAction(unlockButton, "disabled_" + name, [] {
        // The category is set before the market is shown, so that it opens there.
        WinMgr::SetMarketCategory("army");
        WinMgr::ShowMarket();
    });
}

bool RetrainSectionController::HasBuilding() const {
    // Generals depend on the home castle, not on a tag lookup. The fort in the table still
    // supplies the name when the castle is missing.
    if (m_group == Group::Generals) return Util::GetHomeCastle();
    return m_group == Group::Army || TagQuery::First(SectionKindOf(m_group).building);
}

// Ends in one of three pictures: tiles with their buttons, a missing building, or a text that
// nothing can return. The buttons are hidden first, so each path has to show just the ones it
// wants.
void RetrainSectionController::UpdateUI() {
    const Retrain::Amounts returning = Retrain::GetReturning(m_group);
    const bool isOffered = HasBuilding() && returning.Count() > 0;
    for (engine::Button* button : {instantButton.Get(), retrainButton.Get(), unlockButton.Get()})
        Util::SetActive(button, false);
    Util::SetActive(noneLabel, !isOffered);
    // A section without an offer gets an empty list, which clears tiles left from an earlier
    // drawing.
    SetupGrid(isOffered ? returning : Retrain::Amounts());
    if (isOffered) return SetupButtons(returning);
    if (!HasBuilding()) return ShowMissingBuilding();
    // Losses that exist but aren't returning get the text about upgrades; without losses the text
    // is simply that there are none.
    noneLabel->SetText(MiscMessageMgr::GetWithLoc(Retrain::GetLost(m_group).Count() > 0 ? "retrain_army_all_upgrading"
                                                                                        : "battle_results_none"));
}

void RetrainSectionController::ShowMissingBuilding() {
    const TagEnum building = SectionKindOf(m_group).building;
    const std::string name = Util::GetDisplayName(building);
    noneLabel->SetText(MiscMessageMgr::GetWithLoc("building_required", name));
    unlockLabel->SetText(MiscMessageMgr::GetWithLoc("upgrade_unlock_building", name));
    // The way to the market is offered only if the player's maximum for this building is above
    // zero; otherwise the text alone remains.
    Util::SetActive(unlockButton, Main::pm()->GetTotalMaxStat(building) > 0);
    ColorRetrainButton(unlockButton, Util::GreenOutButton);
}

// The tiles stay while nothing has changed: the player may have scrolled, or be tapping one.
void RetrainSectionController::SetupGrid(const Retrain::Amounts& lost) {
    std::vector<std::pair<TagEnum, int32_t>> tiles;
    for (const auto& [kind, count] : lost) tiles.emplace_back(kind, count);
    // The counts are compared as well as the kinds, so going from 5 to 4 of one troop rebuilds the
    // grid. m_tiles starts empty, and a first call without losses therefore does nothing.
    if (m_tiles == tiles) return;
    m_tiles = std::move(tiles);
    Util::DestroyChildren(*grid, true);
    for (const auto& [kind, count] : lost) {
        InfoWinTroopController& tile = InfoWinTroopController::Add(*grid, *slot, UnitCardController::GetPicture(kind));
        tile.Object().SetName("lost_" + ToText(kind));
        // Generals are single, so a count would say nothing.
        tile.amountLabel->SetText(m_group == Group::Generals ? "" : std::to_string(count));
        if (m_group == Group::Tactics)
            tile.InitSpell(kind, InfoReturnTarget());
        else
            tile.InitTroop(kind, Main::pm()->GetTroopLevel(kind));
    }
    // Reached only after a rebuild, when the old scroll position no longer fits the tiles.
    scrollView->ResetPosition();
}

void RetrainSectionController::SetupButtons(const Retrain::Amounts& lost) {
    // Mercenaries can only be hired again and generals only brought back at once, so these two
    // groups have one button each. The others have both, except that a lone missile loses the
    // instant one.
    Util::SetActive(instantButton, m_group != Group::Mercenaries && !IsOnlyMissile(lost));
    Util::SetActive(retrainButton, m_group != Group::Generals);
    ColorRetrainButton(instantButton, m_group == Group::Generals ? Util::GreenOutButton : Util::AquaOutButton);
    ColorRetrainButton(retrainButton, Util::GreenOutButton);

    // One quote serves both buttons: crowns and taken goods for the instant one, needs and seconds
    // for the queued one.
    const Retrain::Quote quote = Retrain::GetQuote({{m_group}, Order::Mode::Instant});
    // Only generals list the goods on the instant button. For the other groups it names just
    // crowns, and goods that are taken appear in the question.
    Retrain::Amounts instantCosts = m_group == Group::Generals ? quote.Taken() : Retrain::Amounts();
    // With neither goods nor crowns to pay, an entry of 0 crowns is still set, so that the label
    // has a cost to show.
    if (quote.crowns > 0 || instantCosts.Count() == 0) instantCosts.Set(TagEnum::GEMS, quote.crowns);
    instantAmountLabel->SetText(RetrainCostText(instantCosts));
    retrainAmountLabel->SetText(RetrainCostText(quote.needs));
    retrainTitle->SetText(m_group == Group::Mercenaries ? MiscMessageMgr::GetWithLoc("retrain_mercs_hire")
                                                        : UIMarkup::GetTimeString(quote.seconds));
}

// --- the window

void RetrainArmyWinController::Init() {
    WindowController::Init();
    army->Init(Group::Army);
    mercenaries->Init(Group::Mercenaries);
    tactics->Init(Group::Tactics);
    generals->Init(Group::Generals);
    SetRetrainAction(instantAllButton, "instant_all", [] {
        OfferRetrain({{std::begin(Retrain::ALL_GROUPS), std::end(Retrain::ALL_GROUPS)}, Order::Mode::Instant});
    });
    // Handled apart from SetRetrainAction because the logged event depends on which of the two
    // free offers applies at the click.
    instantVideoButton->SetOnClick(engine::Callback<>(this, [this] { OnVideoButton(); }));
}

void RetrainArmyWinController::Close() {
    WinMgr::HideRetrainArmyWin();
}

void RetrainArmyWinController::OnShow(bool shouldShowConditional) {
    // Kept until OnDisable, where it decides whether conditional sales are checked.
    m_shouldShowConditional = shouldShowConditional;
    m_goodCells = ResizeSlotList<CollectionCellController>(*goodsGrid, *goodCell, std::size(MERCENARY_GOODS));
    for (size_t i = 0; i < m_goodCells.size(); ++i) m_goodCells[i]->Init(MERCENARY_GOODS[i]);
    UpdateUI();
}

void RetrainArmyWinController::OnDisable() {
    WindowController::OnDisable();
    // The flags are read and then cleared before the check, so one showing of the window leads to
    // at most one check and the next starts afresh. The player model may already be gone here.
    const bool checksSales = m_showedFTUE || m_shouldShowConditional;
    m_showedFTUE = m_shouldShowConditional = false;
    if (checksSales && Main::pm()) Main::pm()->CheckConditionalSaleStatus();
}

void RetrainArmyWinController::Update(float) {
    // At 60 frames a second the countdown is renewed five times a second, which is enough for a
    // label that shows seconds.
    constexpr uint32_t FRAMES_PER_COUNTDOWN = 12;
    if (!Main::pm() || !IsShown()) return;
    if (m_shownArmyVersion != TroopMgr::GetVersion() || m_showsFreePending != Retrain::IsFreeRetrainPending())
        UpdateUI();
    else if (++m_frames % FRAMES_PER_COUNTDOWN == 0)
        SetupInstantVideoButton();
}

void RetrainArmyWinController::UpdateUI() {
    // Both values are stored before the drawing and before the early close, so that Update sees
    // any later change as new and doesn't redraw for this one again.
    m_shownArmyVersion = TroopMgr::GetVersion();
    m_showsFreePending = Retrain::IsFreeRetrainPending();
    // Goes by what is lost, not by what can return: units whose buildings are being upgraded keep
    // the window open although no retrain is possible for them yet.
    if (std::ranges::all_of(Retrain::ALL_GROUPS, [](Group group) { return Retrain::GetLost(group).Count() == 0; }))
        return Close();
    const Retrain::Amounts returning = GetAllReturning();
    Util::SetActive(instantAllButton, returning.Count() > 0 && !IsOnlyMissile(returning));
    ColorRetrainButton(instantAllButton, Util::AquaOutButton);
    const std::string crowns = NumericFormatter::ToDelimitedString(Retrain::GetQuote(Order::All()).crowns);
    instantAllAmountLabel->SetText(MiscMessageMgr::GetWithLoc("retrain_all", crowns, UIMarkup::gemsIcon));
    SetupInstantVideoButton();
    for (RetrainSectionController* section : {army.Get(), mercenaries.Get(), tactics.Get(), generals.Get()})
        section->UpdateUI();
    UpdateResources();
    WinMgr::RefreshSelectedLabel();
    // Comes last, so that the guided sequence starts on a window that is fully drawn.
    TryVideoAdRetrainFTUE();
}

void RetrainArmyWinController::UpdateResources() {
    for (const auto& [label, stat] : {std::pair{currentFood.Get(), TagEnum::FOOD},
                                      {currentOil.Get(), TagEnum::OIL},
                                      {currentCrowns.Get(), TagEnum::GEMS}})
        label->SetText(NumericFormatter::ToDelimitedString(Main::pm()->GetTotalStat(stat)));
    oilContainer->SetActive(Util::ShouldShowOil(true));
    for (CollectionCellController* cell : m_goodCells) cell->UpdateUI();
}

// --- the free offers share one button

void RetrainArmyWinController::SetupInstantVideoButton() {
    // A pending VIP retrain still counts, so the button doesn't turn into the video offer while
    // that retrain is under way.
    const bool isVip = Retrain::IsVIPRetrainAvailable() || Retrain::IsVIPRetrainPending();
    Util::SetActive(instantVideoButton, isVip || AdMgr::VideosEnabled());
    if (!instantVideoButton->Object().IsActiveSelf()) return;
    // A free retrain would be used up for nothing while the buildings of all that was lost are being upgraded.
    const bool isBlocked = !Retrain::CanRetrainAnything() || Retrain::IsFreeRetrainPending();
    // The VIP offer goes before videos, and a blocked button doesn't ask for a video at all.
    const bool hasVideo = !isVip && !isBlocked && AdMgr::IsVideoAvailable();
    const bool canWatch = hasVideo && Main::pm()->CanWatchRetrainVideo();
    const double untilReset = Main::pm()->GetRetrainVideoResetTime() - Main::getUnwarpedTime();
    // The time until the reset is shown only if a video is ready and the player has used up the
    // allowed views.
    instantVideoButtonLabel->SetText(
        isVip                   ? MiscMessageMgr::GetWithLoc("vip_free_retrain", UIMarkup::gemsIcon)
        : hasVideo && !canWatch ? MiscMessageMgr::GetWithLoc("resets_in_time", UIMarkup::GetTimeString(untilReset))
                                : MiscMessageMgr::GetWithLoc("retrain_all_video", UIMarkup::videoIcon));
    // A blocked button stays clickable though gray, because OnVideoButton then explains the
    // reason. It is dead only if there is no VIP offer, nothing blocks it and no video can be
    // watched.
    instantVideoButton->SetInteractable(isVip || isBlocked || canWatch);
    ((isVip && !isBlocked) || canWatch ? Util::AquaOutButton : Util::GrayOutButton)(instantVideoButton);
}

void RetrainArmyWinController::OnVideoButton() {
    const bool isVip = Retrain::IsVIPRetrainAvailable();
    DBG::AddEventHistory(isVip ? "retrain_army_win_on_click_free_vip_retrain_button"
                               : "retrain_army_win_on_click_instant_video_button");
    // A pending retrain gives its own message, while a click during a running video is dropped
    // silently.
    if (RefuseWhileFreePending() || AdMgr::InVideoAd) return;
    // Tested before either offer is used, so that neither is spent when nothing can come back.
    if (!Retrain::CanRetrainAnything())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("retrain_instant_upgrading"));
    isVip ? Retrain::RetrainWithVIPBonus() : WatchInstantVideo();
}

void RetrainArmyWinController::WatchInstantVideo() {
    // The button may have been drawn up to some frames ago, so the limit is checked again at the
    // click.
    if (Main::pm()->CanWatchRetrainVideo()) return PlayRetrainVideo();
    const double untilReset = Main::pm()->GetRetrainVideoResetTime() - Main::getUnwarpedTime();
    GlobalMessage::Add(
        MiscMessageMgr::GetWithLoc("video_ad_no_retrains_remaining", UIMarkup::GetTimeString(untilReset)));
}

void RetrainArmyWinController::TryVideoAdRetrainFTUE() {
    PlayerModel& player = *Main::pm();
    if (!AdMgr::VideosEnabled() || Retrain::IsVIPRetrainAvailable() || RailsMgr::IsEnabled()) return;
    if (AdMgr::InVideoAd || Retrain::IsFreeRetrainPending()) return;
    // The stat marks that the sequence has been shown. It is raised and saved right after the
    // start, so that it doesn't come again in a later session.
    if (player.GetTotalStat(TagEnum::STAT_FTUE_RETRAIN_WIN_AD) > 0) return;
    RailsMgr::Go("retrain_win_video_ad");
    player.SimAdd(TagEnum::STAT_FTUE_RETRAIN_WIN_AD, 1);
    Main::SavePlayerModel();
    // Makes OnDisable check the conditional sales even if the window wasn't opened with that
    // request.
    m_showedFTUE = true;
}

REGISTER_WINDOW(RetrainArmyWinController);

}  // namespace game
