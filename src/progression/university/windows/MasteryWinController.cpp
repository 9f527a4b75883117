/*
 * Runs the university window, which switches between a grid of masters and the tree of one of
 * them; m_curMasterId says which, with -1 for the grid. It works either on the player's own
 * university or, read-only, on a spy's findings. University(), Skills() and UniversityLevel() hide
 * that difference from the tiles and the tree, and a null University() is what stops the actions
 * in a read-only window. UpdateUI redraws everything, whereas Update repeats only the resources
 * and the bar for running research. The WinMgr functions at the end are the way in, and they hand
 * over the data before anything is drawn.
 */
#include "progression/university/windows/MasteryWinController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "battle/replay/SpyReportUtils.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/research/windows/ResearchActions.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasteryJob.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/UtilMastery.h"
#include "progression/university/windows/MasteryTreeSelectController.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {
namespace {

constexpr auto UNIVERSITY_SPEEDUP = AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY;

}  // namespace

// The tiles are made once, here; later openings only refresh them through UpdateUI.
void MasteryWinController::Init() {
    WindowController::Init();
    WireButtons();
    CreateMasteryTreeUI();
    ShowSelection();
}

void MasteryWinController::WireButtons() {
    Util::OnTap(backButton, "university_back_click", [this] { GoBack(); });
    Util::OnTap(buffsButton, "buffswin_open_click", [] { WinMgr::ShowBuffsWin(); });
    // No event name is given here, because FinishAll picks one by what the window shows at the
    // time.
    Util::SetOnClick(mainFinishButton, engine::Callback<>(this, [this] { FinishAll(); }));
    Util::OnTap(mainCancelButton, "research_win_cancel", [this] {
        if (const MasterySkillConfig* skill = ShownResearch()) SkillTreeResearchCancelCallBack(skill->masterId);
    });
    Util::OnTap(flavorCloseButton, "university_info_button_close_click", [this] { flavorTextWin->SetActive(false); });
}

void MasteryWinController::CreateMasteryTreeUI() {
    for (const auto& [id, master] : Main::gameConfig().masters) {
        engine::SceneObject* tile = engine::AddChild(*characterGrid, *masterSelectButtonTemplate);
        tile->SetName(master->GetViewName(false));
        tile->SetActive(true);
        auto* controller = tile->GetComponent<MasteryTreeSelectController>();
        controller->Init(*master, *this);
        // Tiles are kept in the order in which they join the grid, and AutoScroll relies on that
        // to turn an index into a scroll position.
        masterSelectButtonControllers.emplace_back(controller);
    }
}

// m_university may still be set from an earlier visit to the player's own building, so the
// read-only flag is tested as well. Callers take null to mean that nothing can be researched,
// finished or cancelled.
UniversityHelper* MasteryWinController::University() const {
    return !m_isReadOnly && m_university ? m_university->Get<UniversityHelper>() : nullptr;
}

const MasterySkills& MasteryWinController::Skills() const {
    return m_isReadOnly ? m_spiedSkills : Main::pm()->sm.Masteries().GetSkillData();
}

// Falls back to 0 when no building has been set.
int MasteryWinController::UniversityLevel() const {
    return m_isReadOnly ? m_spiedLevel : m_university ? m_university->GetLevel() : 0;
}

// --- opening and closing

void MasteryWinController::OnEnable() {
    WindowController::OnEnable();
    // Each opening starts at the grid, whichever page was showing before. ShowSelection uses
    // m_tree without a test, hence the check.
    if (m_tree) ShowSelection();
}

void MasteryWinController::OnDisable() {
    WindowController::OnDisable();
    if (m_tree) m_tree->Clear();
    // With no current master, UpdateUI leaves the cleared tree alone.
    m_curMasterId = -1;
    if (PlayerModel* home = Main::pm()) home->CheckConditionalSaleStatus(false);
    // The callback is taken out of m_onClose before it runs. It therefore runs once per opening,
    // and if it shows this window again, the new callback isn't wiped afterwards.
    if (const auto onClose = std::exchange(m_onClose, {})) onClose();
}

void MasteryWinController::SetUniversity(EntityController& university) {
    m_university = &university;
    if (auto* helper = university.Get<UniversityHelper>()) helper->UpdateLeaderResearchedCount();
}

void MasteryWinController::OnShow(std::function<void()> onClose) {
    m_onClose = std::move(onClose);
    // Must be set before UpdateUI, as the flag decides whose data gets drawn. It may still be true
    // from a spy's report.
    m_isReadOnly = false;
    UpdateUI();
    AutoScroll();
}

void MasteryWinController::ShowReadOnly(int universityLevel, const MasterySkills& skills,
                                        const std::string& playerName) {
    m_isReadOnly = true;
    // The window keeps its own copy of the skills, since tiles and tree go on reading them through
    // Skills() after this call.
    m_spiedSkills = skills;
    m_spiedLevel = universityLevel;
    UpdateUI();
    UpdateSpyProgressBar(playerName);
    m_scrollView->ResetPosition();
}

// Resets the page but doesn't redraw the tiles or the bar; a caller that needs them current calls
// UpdateUI afterwards, as GoBack does.
void MasteryWinController::ShowSelection() {
    OpenInfoPanel(nullptr);
    m_tree->Clear();
    m_curMasterId = -1;
    masterTreeWin->SetActive(false);
    flavorTextWin->SetActive(false);
    masterSelectWin->SetActive(true);
    backButton->SetActive(false);
    buffsButton->SetActive(false);
}

// From a tree to the masters, and from there out. A guided sequence needs the window open.
void MasteryWinController::GoBack() {
    // One layer closes per call: first the description, then the tree, then the window. Close
    // leads here too, so it may take several calls to leave.
    if (flavorTextWin->IsActiveSelf()) return flavorTextWin->SetActive(false);
    if (masterTreeWin->IsActiveSelf()) {
        // This sets m_curMasterId to -1, so the UpdateUI after it reckons the bar for all masters
        // again.
        ShowSelection();
        return UpdateUI();
    }
    if (RailsMgr::IsEnabled() || RailsMgr::RailId() == "university") return;
    DBG::AddEventHistory("university_close_click");
    WinMgr::HideMasteryWin();
}

void MasteryWinController::AutoScroll() {
    m_scrollView->ResetPosition();
    const UniversityHelper* university = University();
    // With fewer than two tiles there is nothing to scroll to, and the share below would divide by
    // zero.
    if (!university || masterSelectButtonControllers.size() < 2) return;
    const auto researching =
        std::ranges::find_if(masterSelectButtonControllers, [&](const engine::Ref<MasteryTreeSelectController>& tile) {
            return tile && university->IsResearchingUniversityMaster(tile->GetMasterId());
        });
    if (researching == masterSelectButtonControllers.end()) return;
    const auto last = static_cast<float>(masterSelectButtonControllers.size() - 1);
    // The index becomes a share of the way: the third of five tiles has index 2, which gives 2 / 4
    // = 0.5. If several masters research, the first in the grid counts.
    m_scrollView->SetShare(static_cast<float>(researching - masterSelectButtonControllers.begin()) / last, 0);
}

// An unknown id is ignored, and a master who isn't available gets a message while the grid stays.
// Otherwise the id is set before UpdateUI, which refreshes the tree only when there is a current
// master, and the tree is filled by Show before it is refreshed and scrolled.
void MasteryWinController::ShowMasteryTree(int masterId) {
    const MasterConfig* master = MasterConfig::Get(masterId);
    if (!master) return;
    if (!master->IsAvailable()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("university_coming_soon"));
    m_curMasterId = masterId;
    masterSelectWin->SetActive(false);
    masterTreeWin->SetActive(true);
    backButton->SetActive(true);
    m_tree->Show(*master, *this);
    UpdateUI();
    m_tree->ScrollToNextSkill();
}

void MasteryWinController::OpenInfoPanel(engine::SceneObject* panel) {
    // Has to be read before the panel is closed below. Asking for the open panel again thus closes
    // it, while asking for another one swaps them. The panel stays remembered after it closes, so
    // IsActiveSelf is what lets a third request open it again.
    const bool wasOpen = panel && curOpenInfoPanel.Get() == panel && panel->IsActiveSelf();
    if (curOpenInfoPanel) curOpenInfoPanel->SetActive(false);
    curOpenInfoPanel = panel;
    if (panel) panel->SetActive(!wasOpen);
}

void MasteryWinController::ShowDescription(const MasterConfig& master) {
    flavorWinTitle->SetText(master.GetDisplayedName());
    flavorTextLabel->SetText(master.GetDescription());
    flavorTextWin->SetActive(true);
}

// --- what it shows

void MasteryWinController::UpdateUI() {
    // Tiles are refreshed even while a tree covers them, so they are current when the player goes
    // back.
    for (const engine::Ref<MasteryTreeSelectController>& tile : masterSelectButtonControllers)
        if (tile) tile->UpdateUI();
    if (m_curMasterId >= 0) m_tree->UpdateUI();
    spyIntelContainer->SetActive(m_isReadOnly);
    resourceContainer->SetActive(!m_isReadOnly);
    UpdateFinishWin();
    UpdateResourceUI();
}

void MasteryWinController::Update(float) {
    // A spy's report doesn't change while it is shown, so there is nothing to repeat.
    if (!University()) return;
    UpdateResourceUI();
    UpdateFinishWin();
}

bool MasteryWinController::IsResearchingOneTech() const {
    return University() && University()->GetNumCurrentResearch() == 1;
}

// The bar below concerns the research of the master whose tree shows, else all. Null for none or several.
const MasterySkillConfig* MasteryWinController::ShownResearch() const {
    const UniversityHelper* university = University();
    if (university && m_curMasterId >= 0) return university->GetCurrentResearchByMaster(m_curMasterId);
    return OnlyResearch();
}

const MasterySkillConfig* MasteryWinController::OnlyResearch() const {
    // front() needs a list that isn't empty, so the count is tested first.
    return IsResearchingOneTech() ? MasterySkillConfig::Get(University()->GetCurrentSkillsBeingResearched().front())
                                  : nullptr;
}

// Sets the bar and the helper text, which don't always go together. With two researches and the
// grid showing, single is null and count is 2, so the bar offers to finish all. In the tree of an
// idle master the bar is hidden, though the helper text still tells of research elsewhere.
void MasteryWinController::UpdateFinishWin() {
    const UniversityHelper* university = University();
    const MasterySkillConfig* single = ShownResearch();
    const int count = university ? university->GetNumCurrentResearch() : 0;
    mainFinishWin->SetActive(single || (count > 0 && m_curMasterId < 0));
    // A non-null single implies a university, because ShownResearch returns null without one; that
    // makes the call here valid.
    mainCancelButton->SetActive(single && university->GetResearchTimeLeft(*single) > 0);
    Util::SetActive(mainHelperLabel.Get(), university != nullptr);
    if (!university) return;
    // Nothing is running, so the bar is hidden and its button text can stay as it was.
    if (count == 0) return mainHelperLabel->SetText(MiscMessageMgr::GetWithLoc("mastery_idle_help"));
    const MasterySkillConfig* told = single ? single : OnlyResearch();  // the shown master may be idle
    mainHelperLabel->SetText(told
                                 ? Util::GetMasterySkillResearchingHelperText(*told, *university, true)
                                 : Util::GetMasterySkillResearchingHelperText(count, university->GetAllCivilianCost()));
    mainFinishButtonLabel->SetText(
        single ? Util::GetUniversityFinishButtonText(*single, *university)
               : Util::GetUniversityFinishButtonText(count, university->GetBuyThroughCostAll(), *university));
}

void MasteryWinController::UpdateResourceUI() {
    const PlayerModel* player = Main::pm();
    if (!player || m_isReadOnly) return;
    const auto show = [player](engine::Label* label, TagEnum stat) {
        label->SetText(NumericFormatter::ToDelimitedString(player->GetTotalStat(stat)));
    };
    show(goldLabel, TagEnum::GOLD);
    show(foodLabel, TagEnum::FOOD);
    show(gemLabel, TagEnum::GEMS);
    oilContainer->SetActive(Util::ShouldShowOil(true));
    show(oilLabel, TagEnum::OIL);
    citizenLabel->SetText(std::string(Util::HasActiveVilla() ? UIMarkup::bonusColor : "") +
                          std::to_string(CitizenManager::GetNumCitizensAvailable()) + "/" +
                          std::to_string(CitizenManager::GetNumHousedCitizens()));
}

void MasteryWinController::UpdateSpyProgressBar(const std::string& playerName) {
    const int32_t most = SpyReportUtils::GetMaxMasterySkillLevels();
    int32_t levels = 0;
    for (const auto& [id, info] : m_spiedSkills) levels += info.level;
    // The bar compares the sum of all spied skill levels with the highest sum possible: 30 of 120
    // gives 0.25.
    spyIntelProgressBar->SetValue(most > 0 ? static_cast<float>(levels) / static_cast<float>(most) : 0);
    spyIntelProgressBarLabel->SetText(MiscMessageMgr::GetWithLoc("spy_progress_bar", levels, most));
    // The name is free text going into a label that reads markup; escaped, it shows as written and
    // can't change the label's look.
    spyIntelNameLabel->SetText(MiscMessageMgr::GetWithLoc("spy_university_player", UIMarkup::Escape(playerName)));
}

// --- finishing early, and cancelling

void MasteryWinController::FinishAll() {
    UniversityHelper* university = University();
    if (!university) return;
    const MasterySkillConfig* single = ShownResearch();
    DBG::AddEventHistory(m_curMasterId >= 0 ? "university_research_win_tree_finish"
                         : single           ? "university_research_win_finish"
                                            : "university_research_win_finish_all");
    if (single) return SpeedUpOrFinish(single);
    // In a tree whose master is idle the tap ends here, so that it can't finish the research of
    // other masters.
    if (m_curMasterId >= 0 || UniversityHelper::RefuseBusy()) return;
    // Speed-ups come before buying only if the setting is on, an archive is active and finishing
    // still costs something; otherwise the offer to finish all follows.
    if (GlobalVars::InstantToSpeedUpOverride && Util::HasActiveArchive() && university->GetBuyThroughCostAll() > 0)
        return WinMgr::ShowShowMeWin({.speedUp = true});
    university->OfferToFinishAll();
}

// Serves both the tiles and the window's bar. A skill may be null, since callers pass on the
// result of a lookup. If a speed-up for it is still under way the player is told to wait, so that
// no second one starts on top. After that comes the speed-up window where the price allows it,
// else the offer to finish.
void MasteryWinController::SpeedUpOrFinish(const MasterySkillConfig* skill) {
    UniversityHelper* university = University();
    if (!university || !skill) return;
    if (university->IsSpeedUpInFlight(*skill))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    if (UniversityHelper::RefuseBusy()) return;
    if (Util::CanShowSpeedUpActionForJob(university->GetBuyThroughCost(*skill), UNIVERSITY_SPEEDUP))
        return MasteryJob::OpenSpeedUpWindow(*skill, [] { UniversityHelper::UpdateWindow(); });
    university->OfferToFinish(*skill);
}

// The question names one research, and only that one ends.
void MasteryWinController::SkillTreeResearchCancelCallBack(int masterId) {
    UniversityHelper* university = University();
    const MasterySkillConfig* skill = university ? university->GetCurrentResearchByMaster(masterId) : nullptr;
    if (!skill) return;
    if (university->IsSpeedUpInFlight(*skill))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    if (UniversityHelper::RefuseBusy()) return;
    // Tells whether the research can still be cancelled, and with what refund, at the time it is
    // asked; things may have moved on since the tap. The helper was obtained from the building, so
    // the building is tested before the helper is used. An empty result means there is nothing
    // left to cancel.
    const auto running = [building = m_university, university, skill]() -> std::optional<ResearchActions::Cancellable> {
        if (!building || !university->IsResearchingSkill(*skill) || university->GetResearchTimeLeft(*skill) <= 0)
            return {};  // a skill that is already learned can only be collected
        return ResearchActions::Cancellable{skill->GetDisplayName(), university->IsRefundFull(*skill),
                                            university->GetRefund(*skill)};
    };
    ResearchActions::AskToCancel(running, [university, skill] { university->CancelSkillResearch(*skill); });
}

// Changes the building without a full redraw, so the tiles keep their state until the next
// UpdateUI.
void WinMgr::SetMasteryWinUniversity(EntityController& university) {
    if (MasteryWinController* window = masteryWin()) window->SetUniversity(university);
}

void WinMgr::ShowMasteryWin(EntityController& university, const Action& onClose) {
    Open(masteryWin(), CLOSE_OTHERS | DROP_INPUT, [&](auto& win) {
        // Comes before OnShow, which draws and scrolls by the university set here.
        win.SetUniversity(university);
        win.OnShow(onClose);
    });
}

// Takes no building: the level and the skills are enough to draw from, and University() stays null
// in this mode.
void WinMgr::ShowMasteryWinReadOnly(int universityLevel, const MasterySkills& skills, const std::string& playerName) {
    Open(masteryWin(), OVER_OTHERS, [&](auto& win) { win.ShowReadOnly(universityLevel, skills, playerName); });
}

REGISTER_WINDOW(MasteryWinController);

}  // namespace game
