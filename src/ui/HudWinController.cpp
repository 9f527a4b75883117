/*
 * Decides which parts of the HUD are active and turns figures into text. Reset switches parts off;
 * ShowSettingsOnly and PrepareUIForDefaultPlay start from it and switch on what they need, the
 * latter with UpdateButtons, which checks each row of HUD_BUTTONS against the player's age, the
 * first steps, a setting and the window. The setters for numbers remember in m_shown what the
 * labels say and write only on a change. UpdateShieldTimer does much the same with the time left.
 */
#include "ui/HudWinController.h"

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "core/RVGStringUtil.h"
#include "engine/Pending.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/ActionWinController.h"
#include "ui/DetailsWinController.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/UIMarkup.h"
#include "ui/WinMgr.h"
#include "ui/WindowTypes.h"
#include "world/UtilWorldQueries.h"

// Which parts of the HUD show, and what its figures say.
namespace game {
namespace {

// A button is there from some age on, once the first steps are done, and as soon as its window is built.
struct HudButton {
    // A pointer to the member, not to the object, so the table can be constexpr and serve
    // whichever controller applies it with this->*.
    engine::Bound<engine::SceneObject> HudWinController::*button;
    int32_t firstAge;
    WindowId window;
    const bool* isOn = nullptr;  // a setting that can switch it off
};
// Rows that leave out the last value get a null isOn, which means that no setting applies.
constexpr HudButton HUD_BUTTONS[] = {
    {&HudWinController::settingsButton, 1, WindowId::settingsWin},
    {&HudWinController::marketButton, 1, WindowId::marketWin},
    {&HudWinController::attackButton, 1, WindowId::combatSelectWin},
    {&HudWinController::combatLogButton, 2, WindowId::attackHistoryWin},
    {&HudWinController::leaderboardButton, 3, WindowId::leaderboardWin},
    {&HudWinController::editorButton, 3, WindowId::mapEditorWin},
    {&HudWinController::vipButton, 2, WindowId::vipWin, &GlobalVars::vipBonusEnabled},
    {&HudWinController::worldWarButton, 4, WindowId::worldWarWin, &GlobalVars::worldWarEnabled},
};

bool IsHudWindowBuilt(WindowId window) {
    // A window counts as built when its type has a take function.
    return WindowTypes::Get(window).take != nullptr;
}

bool HasDoneFirstSteps() {
    // Without a player model the answer is no, which hides every button in the table.
    return Main::pm() && Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0;
}

}  // namespace

// --- play modes

void HudWinController::Reset() {
    Object().SetActive(true);
    actionWin->Reset();
    // This loop covers the whole table, so a button added to HUD_BUTTONS needs no entry in the
    // list below.
    for (const HudButton& button : HUD_BUTTONS) (this->*button.button)->SetActive(false);
    for (engine::SceneObject* part : {allianceButton.Get(),
                                      messagesButton.Get(),
                                      clanButton.Get(),
                                      replayButton.Get(),
                                      warSeasonButton.Get(),
                                      worldWarNotifPanel.Get(),
                                      inventoryButton.Get(),
                                      shieldWin.Get(),
                                      trophiesWin.Get(),
                                      buildersWin.Get(),
                                      xpWin.Get(),
                                      crownsWin.Get(),
                                      anchorBottomLeft.Get(),
                                      anchorBottomRight.Get(),
                                      &actionWin->Object(),
                                      &gold->Object(),
                                      &food->Object(),
                                      &oil->Object(),
                                      googlePlayButton.Get(),
                                      specialDealButton.Get(),
                                      saleButton.Get(),
                                      buildingRecButton.Get(),
                                      victoryStarContainer.Get()})
        part->SetActive(false);
    ClearDetailWins();
    SetAllianceDirty();
}

void HudWinController::ShowSettingsOnly() {
    Reset();
    // Asks only for a built window, not for the first steps or an age as UpdateButtons does, so
    // the settings can be reached earlier.
    settingsButton->SetActive(IsHudWindowBuilt(WindowId::settingsWin));
}

void HudWinController::PrepareUIForMapEditor() {
    ShowSettingsOnly();
    actionWin->Object().SetActive(true);
    actionWin->Init();
}

void HudWinController::PrepareUIForDefaultPlay() {
    Reset();
    // Shield, trophies and stars are left out on purpose of this list: UpdateButtons decides on
    // them by age.
    for (engine::SceneObject* part : {&gold->Object(), &food->Object(), anchorBottomLeft.Get(), anchorBottomRight.Get(),
                                      buildersWin.Get(), xpWin.Get(), crownsWin.Get(), &actionWin->Object()})
        part->SetActive(true);
    Util::ShouldShowOil(true) ? ActivateOilHUD() : ActivateNonOilHUD();
    UpdateInboxIcon();
    PENDING("inventory: its button shows after the first steps");
    UpdateButtons();
    CheckForCrownSale();
    UpdateVictoryStarDisplay();
    UpdateVipDisplay();
}

void HudWinController::UpdateButtons() {
    const int32_t age = Main::pm() ? Main::pm()->GetAge() : 1;
    const bool isFree = HasDoneFirstSteps();
    // All conditions must hold. The editor, with firstAge 3, stays hidden at age 2 and shows at
    // age 3 once the first steps are done and its window is built. The setting is read through its
    // pointer on each call, so a change shows at the next one.
    for (const auto& [button, firstAge, window, isOn] : HUD_BUTTONS)
        (this->*button)->SetActive(isFree && age >= firstAge && (!isOn || *isOn) && IsHudWindowBuilt(window));
    messagesButton->SetActive(isFree);
    addCrownsButton->SetActive(IsHudWindowBuilt(WindowId::purchaseCrownWin));
    constexpr int32_t FIRST_BATTLES = 3;
    // The shield and the trophies depend on age alone, not on the first steps.
    shieldWin->SetActive(age >= FIRST_BATTLES);
    trophiesWin->SetActive(age >= FIRST_BATTLES);
    // Stars are won in battles.
    victoryStarContainer->SetActive(age >= FIRST_BATTLES && IsHudWindowBuilt(WindowId::combatSelectWin));
}

void HudWinController::UpdateInboxIcon() {
    inboxSprite->Object().SetActive(true);
    giftSprite->Object().SetActive(false);
}

// The crowns follow the last resource by themselves.
void HudWinController::ActivateOilHUD() {
    oil->Object().SetActive(true);
}

void HudWinController::ActivateNonOilHUD() {
    oil->Object().SetActive(false);
}

void HudWinController::SetLowerHUDActive(bool active) {
    anchorBottomLeft->SetActive(active);
    anchorBottomRight->SetActive(active);
    anchorBottom->SetActive(active);
}

void HudWinController::ClearDetailWins() {
    playerDetails->Object().SetActive(false);
    builderDetails->Object().SetActive(false);
    resourceDetails->Object().SetActive(false);
}

// --- figures

void HudWinController::SetName(std::string_view crestIcon, std::string_view name) {
    // The name is escaped so that markup typed into it shows as plain characters; the crest goes
    // in unescaped, ahead of it.
    usernameLabel->SetText(std::string(crestIcon) + UIMarkup::Escape(name));
}

void HudWinController::SetNation(std::string_view nationAndAge) {
    nationLabel->SetText(nationAndAge);
}

void HudWinController::SetLeagueSprite(const std::string& imageId) {
    Extensions::SetUISpriteNameUsingXmlId(leagueSprite, imageId, true);
}

void HudWinController::SetTrophies(int32_t trophies) {
    // The exchange stores the new number and returns the old one, so an unchanged figure costs no
    // formatting.
    if (std::exchange(m_shown.trophies, trophies) != trophies)
        curTrophiesAmount->SetText(NumericFormatter::ToDelimitedString(trophies));
}

void HudWinController::SetGems(int32_t gems) {
    if (std::exchange(m_shown.gems, gems) != gems) curGemAmount->SetText(NumericFormatter::ToDelimitedString(gems));
}

void HudWinController::SetBuilders(int32_t availableBuilders, int32_t totalBuilders) {
    if (m_shown.buildersAvailable == availableBuilders && m_shown.buildersTotal == totalBuilders) return;
    m_shown.buildersAvailable = availableBuilders;
    m_shown.buildersTotal = totalBuilders;
    // With 2 of 5 builders available the text is "2/5", with the bonus colour in front while a
    // villa is active.
    buildersAmount->SetText(std::string(Util::HasActiveVilla() ? UIMarkup::bonusColor : std::string_view()) +
                            std::to_string(availableBuilders) + "/" + std::to_string(totalBuilders));
}

// 50 of 200 fills a quarter of the bar; an xpForNextLevel of 0 or less fills it whole and avoids a
// division by zero.
void HudWinController::SetXp(int32_t xp, int32_t xpForNextLevel) {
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
    // Held at 0 once the end has passed, so the difference can't go negative.
    const double remaining = std::max(0.0, m_shieldEndTime - Main::getUnwarpedTime());
    const double last = std::exchange(m_lastRemainingShield, remaining);
    // After the end both values are 0, so the text for no treaty is written once and not on every
    // call.
    if (remaining == last) return;
    // Before the end, the whole seconds now and at the last call decide whether to write: 90.7 and
    // 90.2 both go in as 90.
    if (remaining <= 0)
        shieldLabel->SetText("[ff5d3d]" + MiscMessageMgr::GetWithLoc("hud_treaty_none"));
    else if (UIMarkup::HasTimeChangedEnoughToUpdateString(static_cast<int64_t>(remaining), static_cast<int64_t>(last)))
        shieldLabel->SetText("[83ff97]" + UIMarkup::GetTimeString(remaining));
}

}  // namespace game
