/*
 * Decides which parts of the HUD are visible in each play mode and writes the player's figures
 * into its labels. A change of mode starts with Reset, which hides the optional parts, and then
 * switches on what the mode needs. Default play goes further and adds buttons by the player's
 * progress in the tutorial and by age. Reset has to come first, because some later steps only
 * switch parts on or take a button's present visibility into account. The setters for numbers
 * compare with the values kept in m_shown and leave a label alone when nothing has changed.
 */
#include "ui/hud/HudWinController.h"

#include "app/Main.h"
#include "battle/session/BattleMatchmaker.h"
#include "config/settings/StoreSettings.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/RVGStringUtil.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "player/PlayerModel.h"
#include "ui/info/DetailsWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

// The visibility of the HUD's parts, and its counters.
namespace game {
namespace {

// The parts that are hidden first at every change of play mode.
constexpr HudWinController::Part HudWinController::*OPTIONAL_HUD_PARTS[] = {
    &HudWinController::shieldWin,          &HudWinController::trophiesWin,
    &HudWinController::clanButton,         &HudWinController::replayButton,
    &HudWinController::belowCounters,      &HudWinController::settingsButton,
    &HudWinController::editorButton,       &HudWinController::allianceButton,
    &HudWinController::messagesButton,     &HudWinController::combatLogButton,
    &HudWinController::inventoryButton,    &HudWinController::leaderboardButton,
    &HudWinController::buildersWin,        &HudWinController::xpWin,
    &HudWinController::crownsWin,          &HudWinController::anchorBottomLeft,
    &HudWinController::anchorBottomRight,  &HudWinController::worldWarButton,
    &HudWinController::worldWarNotifPanel, &HudWinController::saleButton,
    &HudWinController::vipButton,          &HudWinController::warSeasonButton,
    &HudWinController::specialDealButton,  &HudWinController::victoryStarContainer,
};

}  // namespace

// --- play modes

void HudWinController::Reset() {
    Object().SetActive(true);
    actionWin->Reset();
    actionWin->Object().SetActive(false);
    // The table holds pointers to members, applied here to this HUD. A part that only some modes
    // show belongs in it; otherwise it would stay visible from the mode before.
    for (const auto part : OPTIONAL_HUD_PARTS) (this->*part)->SetActive(false);
    Util::SetActive(laypWin.Get(), false);
    for (HudCounter* counter : {gold.Get(), food.Get(), oil.Get()}) counter->Object().SetActive(false);
    ShowAccountButton(false);
    ClearDetailWins();
    SpecialDealMgr::ResetDeal();
    // Cleared together with the deal itself, since UpdateButtons takes an ID below 1 to mean that
    // the deal's button must be hidden.
    m_specialDealID = 0;
    saleFace->Reset();
    // Forgets whose crest is shown, so the crest is set again after the change of mode.
    SetAllianceDirty();
}

void HudWinController::ShowSettingsOnly() {
    Reset();
    belowCounters->SetActive(true);  // a spacer that leaves room for the battle's counters
    settingsButton->SetActive(true);
}

void HudWinController::PrepareUIForMapEditor() {
    // Starts from the same reduced HUD as visits and battles, then takes the spacer away and
    // brings back the action bar that Reset has hidden.
    ShowSettingsOnly();
    belowCounters->SetActive(false);  // the spacer would move the button onto the editor's own ones
    actionWin->Object().SetActive(true);
    actionWin->Init();
}

void HudWinController::PrepareUIForDefaultPlay() {
    Reset();
    for (engine::SceneObject* part : {&gold->Object(), &food->Object(), anchorBottomLeft.Get(), anchorBottomRight.Get(),
                                      buildersWin.Get(), xpWin.Get(), crownsWin.Get(), &actionWin->Object()})
        part->SetActive(true);
    Util::ShouldShowOil(true) ? ActivateOilHUD() : ActivateNonOilHUD();
    UpdateInboxIcon();
    // A missing player is treated like one in the tutorial: the later buttons stay hidden, and the
    // account button is offered if a connection is possible.
    if (Main::pm() && !Main::pm()->IsInFTUE())
        ShowButtonsAfterFirstSteps();
    else
        ShowAccountButton(CanConnectAccount());
    UpdateWorldWarNotifPanel();
    // Runs after the buttons above are set, because it adds those that depend on age and hides the
    // deal's button while no deal is known.
    UpdateButtons();
    CheckForCrownSale();
    UpdateVictoryStarDisplay();
    UpdateVipDisplay();
    SpecialDealMgr::refreshSpecialDealsFlag = true;  // Reset has withdrawn the deal
}

// UpdateButtons shows the buttons that wait for an age.
void HudWinController::ShowButtonsAfterFirstSteps() {
    laypWin->Object().SetActive(true);
    laypWin->UpdateUI();
    inventoryButton->SetActive(true);
    messagesButton->SetActive(true);
    settingsButton->SetActive(true);
    marketButton->SetActive(true);
    attackButton->SetActive(true);
}

void HudWinController::UpdateButtons() {
    constexpr int32_t FIRST_NEWS = 2, FIRST_BATTLES = BattleMatchmaker::FIRST_AGE, FIRST_WARS = 4;
    // Without a player the lowest age is assumed. At age 1 the VIP, combat log and war buttons
    // stay hidden; at age 2 the combat log appears, and VIP too if its bonus is enabled.
    const int32_t age = Main::pm() ? Main::pm()->GetAge() : 1;
    vipButton->SetActive(age >= FIRST_NEWS && GlobalVars::vipBonusEnabled);
    combatLogButton->SetActive(age >= FIRST_NEWS);
    // Only ever switches the button on. Hiding it again is left to Reset.
    if (combatLogButton->IsActiveSelf()) messagesButton->SetActive(true);  // the visible part of combatLogButton
    shieldWin->SetActive(age >= FIRST_BATTLES);
    trophiesWin->SetActive(age >= FIRST_BATTLES);
    leaderboardButton->SetActive(age >= FIRST_BATTLES);
    victoryStarContainer->SetActive(age >= FIRST_BATTLES);
    editorButton->SetActive(age >= FIRST_BATTLES || (!editorButton->IsActiveSelf() && !Main::IsLoggedIn()));
    // Once visible, the button stays even if worldWarEnabled is switched off later, so it does not
    // vanish in the middle of play. Only a lower age or Reset removes it.
    worldWarButton->SetActive(age >= FIRST_WARS && (worldWarButton->IsActiveSelf() || GlobalVars::worldWarEnabled));
    for (const Part* button : {&addCrownsButton, &addCitizensButton}) (*button)->SetActive(WinMgr::ShowAddButtons());
    // Hides but never shows: an existing deal leaves the button as it is.
    if (m_specialDealID < 1) specialDealButton->SetActive(false);
}

void HudWinController::UpdateInboxIcon() {
    inboxSprite->Object().SetActive(true);
    giftSprite->Object().SetActive(false);
}

// The layout moves the crowns behind the last resource by itself.
void HudWinController::ActivateOilHUD() {
    oil->Object().SetActive(true);
    // The window can be null, and while it is hidden there is nothing to redraw.
    AchieveGoalsWinController* goals = WinMgr::achieveGoalsWin(Load::Never);
    if (goals && goals->Object().IsActiveSelf()) goals->questWin().UpdateUI();  // its rewards may be oil now
}

void HudWinController::ActivateNonOilHUD() {
    oil->Object().SetActive(false);
}

void HudWinController::SetLowerHUDActive(bool active) {
    anchorBottomLeft->SetActive(active);
    anchorBottomRight->SetActive(active);
    anchorBottom->SetActive(active);
}

bool HudWinController::ClearDetailWins() {
    bool wasOpen = false;
    for (engine::SceneObject* details :
         {&playerDetails->Object(), &builderDetails->Object(), &resourceDetails->Object()}) {
        // Collected over all three panels, without an early exit, so that each one is closed and
        // the result still tells whether any was open.
        wasOpen |= details->IsActive();
        details->SetActive(false);
    }
    return wasOpen;
}

// --- figures

void HudWinController::SetName(std::string_view crestIcon, std::string_view name) {
    // The name is escaped so that markup characters in it appear as plain text. The crest icon is
    // markup itself and must not be escaped.
    usernameLabel->SetText(std::string(crestIcon) + UIMarkup::Escape(name));
}

void HudWinController::SetNation(std::string_view nationAndAge) {
    nationLabel->SetText(nationAndAge);
}

void HudWinController::SetLeagueSprite(const std::string& imageId) {
    Extensions::SetUISpriteNameUsingXmlId(leagueSprite, imageId, true);
}

void HudWinController::SetTrophies(int32_t trophies) {
    // The exchange stores the new value and returns the old one in a single step. As m_shown
    // starts at -1, a first value of 0 still counts as a change and is written.
    if (std::exchange(m_shown.trophies, trophies) != trophies)
        curTrophiesAmount->SetText(NumericFormatter::ToDelimitedString(trophies) + "[trophy]");
}

void HudWinController::SetGems(int32_t gems) {
    if (std::exchange(m_shown.gems, gems) != gems) curGemAmount->SetText(NumericFormatter::ToDelimitedString(gems));
}

void HudWinController::SetBuilders(int32_t availableBuilders, int32_t totalBuilders) {
    // Either number can change alone, so both are compared. With 2 builders free out of 5 the
    // label reads 2/5, in the bonus colour while a villa is active.
    if (m_shown.buildersAvailable == availableBuilders && m_shown.buildersTotal == totalBuilders) return;
    m_shown.buildersAvailable = availableBuilders;
    m_shown.buildersTotal = totalBuilders;
    buildersAmount->SetText(std::string(Util::HasActiveVilla() ? UIMarkup::bonusColor : std::string_view()) +
                            std::to_string(availableBuilders) + "/" + std::to_string(totalBuilders));
}

void HudWinController::SetXp(int32_t xp, int32_t xpForNextLevel) {
    // Both values shape the bar: 150 of 600 fills a quarter of it, and the same 150 with a new
    // goal of 300 fills half. The label needs only the first.
    if (m_shown.xp == xp && m_shown.xpForNextLevel == xpForNextLevel) return;
    m_shown.xp = xp;
    m_shown.xpForNextLevel = xpForNextLevel;
    xpAmount->SetText(std::to_string(xp));
    // There is no level after the last.
    xpProgressBar->SetValue(xpForNextLevel > 0 ? static_cast<float>(xp) / static_cast<float>(xpForNextLevel) : 1);
}

void HudWinController::SetLevel(int32_t level) {
    if (std::exchange(m_shown.level, level) != level) levelAmount->SetText(RVGStringUtil::ToStringCached(level));
}

void HudWinController::UpdateShieldTimer() {
    // An end time in the past is clamped: with an end of 500, a clock at 440 leaves 60 and a clock
    // at 510 leaves 0. After the shield has ended the value stays 0, so the next line returns each
    // frame without touching the label.
    const double remaining = std::max(0.0, m_shieldEndTime - Main::getUnwarpedTime());
    // The start value of -1 cannot equal a clamped time, so the first call gets past the
    // comparison even when there is no shield.
    const double last = std::exchange(m_lastRemainingShield, remaining);
    if (remaining == last) return;
    if (remaining <= 0)
        shieldLabel->SetText("[ff5d3d]" + MiscMessageMgr::GetWithLoc("hud_treaty_none"));
    else if (UIMarkup::HasTimeChangedEnoughToUpdateString(static_cast<int64_t>(remaining), static_cast<int64_t>(last)))
        shieldLabel->SetText("[83ff97]" + UIMarkup::GetTimeString(remaining));
}

REGISTER_WINDOW(HudWinController);

}  // namespace game
