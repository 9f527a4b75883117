/*
 * Draws one research slot in one of three states, running, locked or free, and passes its taps on
 * to ResearchActions. Init picks the slot and wires the buttons, then SetBuilding supplies the
 * building with its researcher and draws for the first time; until then UpdateUI and FixedUpdate
 * return at once. UpdateUI redraws everything, while FixedUpdate refreshes only what changes with
 * time, unless the slot holds other research than what was drawn.
 */
#include "progression/research/windows/ResearchSlotPanel.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "progression/research/ResearchHelper.h"
#include "progression/research/windows/ResearchActions.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilCosts.h"

namespace game {

namespace {

const engine::TemplateComponent<ResearchSlotPanel> s_researchSlotPanel("ResearchSlotPanel");

}  // namespace

void ResearchSlotPanel::Init(bool firstSlot, const Events& events) {
    m_firstSlot = firstSlot;
    Wire(m_finish, events.finish, &ResearchActions::Finish);
    Wire(m_cancel, events.cancel, &ResearchActions::AskToCancel);
    // Wire takes a plain function with two parameters, so this lambda captures nothing and drops
    // the slot.
    Wire(m_unlock, events.buySecondSlot,
         [](ResearchHelper& researcher, bool) { ResearchActions::OfferSecondSlot(researcher); });
    Util::SetOnClick(&m_icon->Object(), engine::Callback<>(this, [this] { ShowInfo(); }));
}

void ResearchSlotPanel::ShowInfo() const {
    if (ResearchHelper* researcher = Researcher(); researcher && researcher->IsResearching(m_firstSlot))
        researcher->ShowInfo(m_firstSlot);
}

void ResearchSlotPanel::Wire(engine::Button* button, const char* eventName,
                             void (*action)(ResearchHelper&, bool firstSlot)) {
    // The researcher is looked up at the tap, so wiring may come before SetBuilding. Only the
    // pointer eventName is kept: its text must outlive the button.
    Util::SetOnClick(&button->Object(), engine::Callback<>(this, [this, eventName, action] {
        DBG::AddEventHistory(eventName);
        if (Researcher()) action(*m_researcher, m_firstSlot);
    }));
}

ResearchHelper* ResearchSlotPanel::Researcher() const {
    // m_researcher is a raw pointer that belongs to the building, so m_building decides whether it
    // may still be used.
    return m_building ? m_researcher : nullptr;
}

void ResearchSlotPanel::SetBuilding(EntityController& building, ResearchHelper& researcher) {
    m_building = &building;
    m_researcher = &researcher;
    UpdateUI();
}

void ResearchSlotPanel::SetPrompt(const std::string& prompt) {
    m_prompt->SetText(prompt);
}

void ResearchSlotPanel::UpdateUI() {
    if (!Researcher()) return;
    const bool isRunning = m_researcher->IsResearching(m_firstSlot);
    const bool isEnabled = m_firstSlot || m_researcher->IsSecondSlotEnabled();
    // Only an idle second slot can be locked: research that already runs there shows even if the
    // slot is disabled or not unlocked.
    const bool isLocked = !m_firstSlot && !isRunning && (!isEnabled || !m_researcher->HasSecondSlotUnlocked());
    m_running->SetActive(isRunning);
    m_locked->SetActive(isLocked);
    m_unlock->Object().SetActive(isEnabled);
    m_prompt->Object().SetActive(!isRunning && !isLocked);
    m_lockedLabel->SetText(
        MiscMessageMgr::GetWithLoc(isEnabled ? "armory_unlock_slot_text" : "second_library_slot_disabled"));
    m_unlockPrice->SetText(
        Util::AmountWithIcon(m_researcher->GetSecondSlotCost(), m_researcher->GetSecondSlotCostType()));
    // Stored before the early return, so that a free slot too is compared with the right number
    // and isn't redrawn on each update.
    m_shown = m_researcher->GetSlot(m_firstSlot).number;
    if (!isRunning) return;
    m_name->SetText(m_researcher->GetItemBeingResearchedDisplayName(m_firstSlot));
    if (const SpeedableTarget::Ptr job = m_researcher->MakeSpeedableTarget(m_firstSlot)) job->ShowIcon(*m_icon);
    UpdateTimes();
}

void ResearchSlotPanel::FixedUpdate() {
    if (!Researcher()) return;
    if (m_researcher->GetSlot(m_firstSlot).number != m_shown) return UpdateUI();
    if (m_researcher->IsResearching(m_firstSlot)) UpdateTimes();
}

void ResearchSlotPanel::UpdateTimes() {
    const double total = m_researcher->GetResearchTime(m_firstSlot);
    // Overdue research counts as 0 left, which keeps the bar from passing its end.
    const double left = std::max(m_researcher->GetResearchTimeLeft(m_firstSlot), 0.0);
    const bool isFaster = m_researcher->GetSlot(m_firstSlot).timeScale > 1;
    m_time->SetText((isFaster ? std::string(UIMarkup::greenColor) : std::string()) + UIMarkup::GetTimeString(left));
    // With 200 in total and 50 left the bar stands at 0.75. A total of 0 fills it instead of
    // dividing by zero.
    m_bar->SetValue(total > 0 ? static_cast<float>(1 - left / total) : 1);
    const auto [caption, isSpeedUp] = ResearchActions::GetFinishCaption(*m_researcher, m_firstSlot);
    m_finishPrice->SetText(caption);
    m_finishCaption->SetText(MiscMessageMgr::GetWithLoc("library_finish_now"));
    m_finishCaption->Object().SetActive(!isSpeedUp);
    m_waiting->SetActive(m_researcher->IsSpeedUpInFlight(m_firstSlot));
    // Research that is due can be collected but no longer cancelled.
    m_cancel->Object().SetActive(!m_researcher->IsDue(m_firstSlot));
}

}  // namespace game
