/*
 * Drives the university building through idle, researching and finished states, and keeps its
 * progress bar, the icon above it and its citizens in step with the research recorded in
 * MasteryData. Each tick at home resumes first if that is needed, then runs the current state,
 * then considers the reminder. GoOn picks the next state from what is still running, so code that
 * starts or ends research calls it afterwards. The states, the progress bar and the queue time
 * draw on the same list of running skills.
 */
#include "progression/university/UniversityHelper.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/windows/MasteryWinController.h"
#include "server/requests/ServerUniversity.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/manager/WindowTypes.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// The icon is only switched off while it still belongs to this building. Otherwise just the
// reference is dropped, so that an icon now used elsewhere stays visible.
void HidePick(const EntityController& building, engine::Ref<GuitarPickController>& pick) {
    if (pick && pick->IsOf(building)) Util::DisableGameObject(&pick->Object());
    pick = nullptr;
}

// An icon over the university says that allies can be asked to help with what it researches.
void UpdateHelpPick(EntityController& building, engine::Ref<GuitarPickController>& pick) {
    constexpr auto HELP = AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY;
    // An icon that belongs to something else by now is forgotten, so that a new one can be
    // attached below.
    if (pick && !pick->IsOf(building)) pick = nullptr;
    if (building.IsUpgrading() || !GlobalVars::EnableAllianceRequests ||
        !AllianceSpeedupRequestUtility::CanRequestForType(HELP)) {
        HidePick(building, pick);
    } else if (!pick) {
        pick = Util::AttachGuitarpickToGameObject(building, GuitarPick::Icon::Speed_Up);
        // Nothing is lost if no icon could be attached: TickResearching calls this again on its
        // next tick.
        if (!pick) return;
        Util::EnableGameObject(&pick->Object());
        pick->ShowEnabledBackground();
        Util::SetOnClick(&pick->Object(), engine::Callback<>(&building, [&building] {
            building.Get<UniversityHelper>()->OfferSpeedUp();
        }));
    }
}

}  // namespace

UniversityHelper* UniversityHelper::AtHome() {
    const auto building = Main::IsAtPeacefulHome() ? TagQuery::FirstOfKind(TagEnum::university) : nullptr;
    return building ? building->Get<UniversityHelper>() : nullptr;
}

void UniversityHelper::UpdateWindow() {
    if (WinMgr::IsMasteryWinActive() && !WinMgr::masteryWin()->IsReadOnly()) WinMgr::masteryWin()->UpdateUI();
}

MasteryData& UniversityHelper::Masteries() const {
    return ec.pm->sm.Masteries();
}

int32_t UniversityHelper::MasterOf(const Skill& skill) {
    return skill.masterId;
}

// --- life

void UniversityHelper::InitOnceOnCreateNew() {
    // Idle gets no handlers, so whatever has to disappear on the way into it is removed by GoOn
    // and Reset.
    for (const char* state : {STATE_IDLE, STATE_RESEARCHING, STATE_FINISHED_RESEARCHING})
        m_stateMachine.Register(state);
    m_stateMachine.Register(STATE_RESEARCHING, StateMachine::ON_ENTER, [this] { EnterResearching(); });
    m_stateMachine.Register(STATE_RESEARCHING, StateMachine::ON_TICK, [this] { TickResearching(); });
    m_stateMachine.Register(STATE_FINISHED_RESEARCHING, StateMachine::ON_ENTER, [this] { EnterFinished(); });
    m_stateMachine.Register(STATE_FINISHED_RESEARCHING, StateMachine::ON_TICK, [this] { ReleaseFinished(); });
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
}

// Clearing m_hasResumed makes the next tick at home call Resume, which rebuilds the list of
// finished skills and the citizens' tasks that can't be carried over.
void UniversityHelper::Reset() {
    m_reminder.Restart();
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    HideProgressBar();
    HidePick(ec, m_guitarPick);
    m_paid.clear();
    m_finishedSkills.clear();
    m_skillsForCitizenFreeUp.clear();
    m_hasResumed = false;
}

void UniversityHelper::OnAddedToSimulation() {
    UpdateLeaderResearchedCount();
}

// Workers on the building are stopped first, then the ledger task of each running skill is
// replaced, and at the end the citizens go back to work. Research whose time has run out gets no
// new task: the server is told that its citizens are free, and its id is listed so that
// FreeUpCitizens won't release them a second time.
void UniversityHelper::Resume() {
    m_hasResumed = true;
    UpdateLeaderResearchedCount();
    // During an upgrade the citizens on the building are left alone, both here and at the end.
    if (const auto workers = static_cast<int32_t>(CitizenManager::GetCitizensOnJob(ec).size());
        workers > 0 && !ec.IsUpgrading())
        CitizenManager::StopCitizenMultiJob(ec, workers, CitizenManager::TargetType::uni, 0);
    m_finishedSkills.clear();
    for (const Skill* skill : RunningSkills()) {
        ec.pm->sm.StopCitizenTask(CitizenManager::TargetType::uni, skill->id);  // of an earlier world
        if (GetResearchTimeLeft(*skill) > 0) {
            // The number of citizens is worked out anew with the present bonuses.
            ec.pm->sm.StartCitizenTask(CitizenManager::TargetType::uni, skill->id,
                                       skill->GetCitizenCostWithBonus(*ec.pm));
            continue;
        }
        ServerHVMREST::FreeUpUniversityCitizens(ec.pm->id(), skill->id);
        m_finishedSkills.push_back(skill->id);
    }
    if (!ec.IsUpgrading()) CitizenManager::ContinueCitizenMultiJob(ec);
    GoOn();
}

// Finished research takes precedence over running research: with one skill at 0 and another with
// 300 left, the next state is the finished one, so that the player can collect the first.
void UniversityHelper::GoOn() {
    m_stateMachine.nextState = GetNumCurrentResearch() < 1 ? STATE_IDLE
                               : IsAnyResearchComplete()   ? STATE_FINISHED_RESEARCHING
                                                           : STATE_RESEARCHING;
    // Idle has no enter handler that could do this, so the bar and the icon are removed here.
    if (m_stateMachine.nextState != STATE_IDLE) return;
    HideProgressBar();
    HidePick(ec, m_guitarPick);
}

JsonValue UniversityHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap({{"nextState", m_stateMachine.nextState}});
    JsonValue paid = JsonValue::MakeMap();
    // Ids become text because they serve as map keys; LoadObject turns them back into numbers.
    for (const auto& [skill, amount] : m_paid) paid.Set(std::to_string(skill), amount);
    if (!m_paid.empty()) save.Set("paid", std::move(paid));
    return save;
}

void UniversityHelper::LoadObject(const JsonValue& save) {
    m_paid.clear();
    // A negative amount is raised to 0, so that a later refund can't take resources away.
    for (const auto& [skill, amount] : save["paid"].Entries())
        m_paid[JsonValue(skill).ToInt()] = std::max(0, amount.ToInt());
    std::string state = save["nextState"].ToText();
    if (!m_stateMachine.HasState(state)) state = STATE_IDLE;
    // While research is recorded, researching replaces whatever state was saved, because
    // TickResearching finds out by itself what has ended and moves on from there.
    if (GetNumCurrentResearch() >= 1 && state != STATE_RESEARCHING) {
        if (state != STATE_FINISHED_RESEARCHING)  // that state is valid; the next fixed step restores it
            DBG::Log("saved incorrect university state when it should be researching: " + state, DBG::ERROR);
        state = STATE_RESEARCHING;
    }
    m_stateMachine.nextState = state;
    m_stateMachine.ReenterCurrentState();
}

void UniversityHelper::ApplyLibraryDependentStats() {
    Masteries().ApplyLibraryDependentStats();
}

void UniversityHelper::SimTick() {
    if (!Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating) return;
    // The server's record may arrive after the city.
    if (!m_hasResumed || (m_stateMachine.nextState == STATE_IDLE && GetNumCurrentResearch() > 0)) Resume();
    m_stateMachine.Tick();
    if (ec.IsUpgrading() || !m_reminder.IsDue()) return;
    // A reminder makes sense when the building has at least level 1, no research still needs time
    // and something could be started. Research that is done but not collected doesn't prevent it.
    if (m_reminder.Advance(ec.GetLevel() > 0 && !IsResearching() && CanResearch()))
        BubbleText::Fire(MiscMessageMgr::GetWithLoc("reminder_research"), ec, Reminder::YELLOW);
}

// --- its states

void UniversityHelper::ShowProgressBar() {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    overlay->SetProgressBarActive(true, TagEnum::progress_bar_university);
    overlay->SetProgressBarIcon("diploma", "isSpriteLarge");
    overlay->SetProgressBarWorkers(ec);
}

void UniversityHelper::HideProgressBar() {
    Overlay* overlay = ec.GetOverlayComponent();
    // The overlay may be showing another kind of progress, which has to stay.
    if (overlay && overlay->GetProgressBarType() == TagEnum::progress_bar_university)
        overlay->SetProgressBarActive(false, TagEnum::progress_bar_university);
}

void UniversityHelper::ShowSpinner(bool isWaiting) const {
    if (Overlay* overlay = ec.GetOverlayComponent())
        isWaiting ? overlay->ShowBuildingSpinner() : overlay->HideBuildingSpinner();
}

// Removes an icon left over from the finished state; the one for help is attached by later ticks
// if it is allowed.
void UniversityHelper::EnterResearching() {
    HidePick(ec, m_guitarPick);
    ShowProgressBar();
}

// Once any research is done, the citizens of all that are done go free. With the window open the
// results are collected at once, and ShowFinishResearch sets the next state through GoOn;
// otherwise the finished state waits for a tap. Until then each tick refreshes the help icon and
// the bar, which follows the research that ends first.
void UniversityHelper::TickResearching() {
    if (IsAnyResearchComplete()) {
        ReleaseFinished();
        HideProgressBar();
        if (WinMgr::IsMasteryWinActive())
            ShowFinishResearch();
        else
            m_stateMachine.nextState = STATE_FINISHED_RESEARCHING;
        return Main::UpdateEntity(ec);
    }
    UpdateHelpPick(ec, m_guitarPick);
    const Skill* skill = GetShortestResearchSkill();
    Overlay* overlay = ec.GetOverlayComponent();
    const double total = skill ? GetResearchTimeWithBonus(*skill) : 0;
    // The total is 0 when no skill needs time, so this check also guards the use of skill and the
    // division below.
    if (!overlay || total <= 0) return;
    if (!overlay->IsProgressBarActive()) ShowProgressBar();
    const double left = GetResearchTimeLeft(*skill);
    // With a total of 600 and 150 left, the bar stands at 1 - 0.25 = 0.75.
    overlay->UpdateProgressBarSlider(static_cast<float>(1 - left / total));
    overlay->UpdateProgressBarText(UIMarkup::GetTimeString(std::nearbyint(left)));
}

// An icon for help, or one that belongs elsewhere, is replaced by the university's own. One that
// already fits is kept, so entering this state again doesn't attach a second.
void UniversityHelper::EnterFinished() {
    if (m_guitarPick && (!m_guitarPick->IsOf(ec) || m_guitarPick->icon != GuitarPick::Icon::University))
        HidePick(ec, m_guitarPick);
    if (!m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::University);
    if (m_guitarPick) Util::EnableGameObject(&m_guitarPick->Object());
}

// --- what it researches

std::vector<int32_t> UniversityHelper::GetCurrentSkillsBeingResearched() const {
    return Masteries().GetCurrentSkillsBeingResearched();
}

int UniversityHelper::GetNumCurrentResearch() const {
    // Without a player model the count is 0, which makes GoOn settle on idle.
    return ec.pm ? Masteries().GetNumCurrentResearch() : 0;
}

std::vector<const MasterySkillConfig*> UniversityHelper::RunningSkills() const {
    std::vector<const Skill*> skills;
    if (!ec.pm) return skills;
    // Ids without a config are left out, so callers can use each entry without a null check.
    for (const int32_t id : GetCurrentSkillsBeingResearched())
        if (const Skill* skill = Skill::Get(id)) skills.push_back(skill);
    return skills;
}

const MasterySkillConfig* UniversityHelper::GetCurrentResearchByMaster(int masterId) const {
    return Skill::Get(Masteries().GetCurrentResearchByMaster(masterId));
}

// Ties keep the earlier one.
const MasterySkillConfig* UniversityHelper::GetShortestResearchSkill() const {
    const Skill* shortest = nullptr;
    double best = 0;
    for (const Skill* skill : RunningSkills()) {
        // Research whose citizens were released counts as done. With 0, 300 and 120 left, the
        // first is skipped, the second is taken for a start and the third replaces it.
        const double left = IsReleased(skill->id) ? 0 : GetResearchTimeLeft(*skill);
        if (left <= 0 || (shortest && left >= best)) continue;
        shortest = skill;
        best = left;
    }
    return shortest;
}

bool UniversityHelper::IsAnyResearchComplete() const {
    return std::ranges::any_of(RunningSkills(),
                               [this](const Skill* skill) { return GetResearchTimeLeft(*skill) <= 0; });
}

double UniversityHelper::GetResearchTimeLeft(const Skill& skill) const {
    return Masteries().GetResearchTimeLeft(skill);
}

double UniversityHelper::GetResearchTimeLeftAll() const {
    double sum = 0;
    // Overdue research counts as 0, or it would eat into the time of the others: -50 and 200 give
    // 200, not 150.
    for (const Skill* skill : RunningSkills()) sum += std::max(0.0, GetResearchTimeLeft(*skill));
    return sum;
}

double UniversityHelper::GetResearchTimeWithBonus(const Skill& skill) const {
    return skill.GetLevelResearchTimeWithBonus(*ec.pm, GetResearchedMasterySkillLevel(skill) + 1);
}

bool UniversityHelper::IsSpeedUpInFlight(const Skill& skill) const {
    return Masteries().IsSpeedUpInFlight(skill.id);
}

std::optional<double> UniversityHelper::GetQueueTimeLeft() const {
    const Skill* shortest = GetShortestResearchSkill();
    return shortest ? std::optional(GetResearchTimeLeft(*shortest)) : std::nullopt;
}

// C++ wants an explicit specialization declared before any use that would instantiate the template
// for this class, so it stands ahead of the registration.
template <>
inline constexpr bool TICKS_AT_HOME_ONLY<UniversityHelper> = true;
REGISTER_HELPER(UniversityHelper, UniversityHelperConfig);

}  // namespace game
