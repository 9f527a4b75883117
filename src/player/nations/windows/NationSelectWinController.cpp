/*
 * Runs the window for choosing a nation in its three modes. Init makes a tab for each nation from
 * a hidden template. OpenNationSelect calls Prepare, which sets the mode, the action and the
 * visible parts, and activates the window last. A tap on a tab goes to OnClickedNation, which
 * stores the nation and refills what depends on it. The button leads through Confirm to a yes/no
 * question whose action calls NationWindows::Choose; a revolution has its crowns and citizens
 * checked before that.
 */
#include "player/nations/windows/NationSelectWinController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextLetters.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/nations/NationSelecterHelper.h"
#include "player/nations/windows/NationWindows.h"
#include "player/nations/windows/WinMgrNations.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {
namespace {

const engine::TemplateComponent<NationTabController> s_nationTab("NationTabController");

// What a revolution takes, and what the player has of it.
struct Needs {
    // The first two are amounts of NATION_CHANGE_COST_TYPE, the last two are numbers of citizens,
    // so cost is compared with wallet and citizens with idle.
    int32_t cost, wallet, citizens, idle;

    // Reads the values anew at each call. The button's text and the check in ConfirmRevolution
    // each take their own, so a change between showing and pressing is noticed.
    static Needs Now() {
        const PlayerModel& player = *Main::pm();
        return {NationSelecterHelper::GetRevolutionCost(player),
                player.GetTotalStat(GlobalVars::NATION_CHANGE_COST_TYPE), CitizenManager::GetNumCitizensForRevolution(),
                CitizenManager::GetNumCitizensAvailable()};
    }
};

// Colours the needed amount as an error when too little is there: 500 needed with 300 available is
// coloured, 500 with 500 stays plain.
std::string AmountText(int32_t needed, int32_t available) {
    const std::string amount = NumericFormatter::ToDelimitedString(needed);
    return available < needed ? std::string(UIMarkup::errorColor) + amount + std::string(UIMarkup::endMarkup) : amount;
}

// Shown as a grown-up soldier: the first levels hardly differ.
int32_t GetShownLevel(TagEnum unit) {
    return unit == TagEnum::soldier ? 4 : unit == TagEnum::archer ? 3 : 1;
}

}  // namespace

void NationSelectWinController::Init() {
    WindowController::Init();
    // The template stays hidden; each copy is switched on once it has been filled.
    nationTab->Object().SetActive(false);
    for (const TagEnum nation : NationWindows::NATIONS) {
        NationTabController& tab = Util::AddCopy(*nationTab, tabGrid->Object());
        // OnClickedNation and UpdateUI find out from this field which nation a tab stands for.
        tab.nation = nation;
        tab.Object().SetName(NationWindows::GetFlag(nation));
        Extensions::SetUISpriteNameUsingXmlId(tab.flag, NationWindows::GetFlag(nation), true);
        Util::OnTap(&tab.Object(), "nation_select_" + ToLowerLetters(Tag::GetStringFromTag(nation)),
                    [this, nation] { OnClickedNation(nation); });
        tab.Object().SetActive(true);
    }
    // The copies were added just now, so the grid has to arrange its children again.
    tabGrid->repositionNow = true;
    nationBonusListController->Init();
    Util::OnTap(&selectNationButton->Object(), "nation_select_confirm", [this] { Confirm(); });
    // The loop above sets no names on the tabs; they come from here. While the mode has its
    // initial value Choice, no costs are read.
    UpdateUI();
}

void NationSelectWinController::Prepare(Mode mode, std::function<void(TagEnum)> onChosen) {
    m_mode = mode;
    if (onChosen) m_callback = std::move(onChosen);
    const PlayerModel& player = *Main::pm();
    const bool isRevolution = mode == Mode::Revolution;
    SetTitle(MiscMessageMgr::GetWithLoc(isRevolution         ? "nation_change_title"
                                        : mode == Mode::Info ? "nation_select_title_info_label"
                                                             : "nation_select_title_label"));
    // In Choice mode the close button is hidden and Close returns early as well; the other two
    // modes can be left without a choice.
    closeButton->SetActive(mode != Mode::Choice);
    selectNationButton->Object().SetActive(mode != Mode::Info);
    // Holds the player's amounts, which NationLabelsUpdate fills in Revolution mode only.
    anchorTopLeft->SetActive(isRevolution);
    // The note about the required age is for readers below FIRST_AGE; from that age on it stays
    // hidden.
    reqWin->SetActive(mode == Mode::Info && player.GetAge() < NationConfig::FIRST_AGE);
    // Comes last because OnClickedNation reads m_mode for the dimmed tab and the button's text. A
    // revolution starts with the player's own nation; the other modes, or a player without a
    // nation, start with China.
    OnClickedNation(isRevolution && player.HasSelectedNation() ? player.GetNation() : TagEnum::CHINA);
}

void NationSelectWinController::OnEnable() {
    WindowController::OnEnable();
    WinMgr::SetNationSelectActive(true);
}

void NationSelectWinController::OnDisable() {
    WinMgr::SetNationSelectActive(false);
    WindowController::OnDisable();
}

void NationSelectWinController::Close() {
    if (m_mode == Mode::Choice) return;
    DBG::AddEventHistory("nation_select_close");
    // Prepare keeps a stored action when it is given an empty one, so the action is dropped here
    // lest a later opening run it.
    m_callback = nullptr;
    WinMgr::HideNationSelect();
}

void NationSelectWinController::OnClickedNation(TagEnum nation) {
    // Stored first, since ShowUnit and NationLabelsUpdate below take the nation from the member.
    m_nation = nation;
    const NationConfig* config = NationConfig::Get(nation);
    if (!config) return;
    // Only a revolution dims the name of the player's present nation. In the other modes NULL_TAG
    // matches no tab, so all names keep full alpha.
    const TagEnum own = m_mode == Mode::Revolution ? Main::pm()->GetNation() : TagEnum::NULL_TAG;
    for (engine::SceneObject* child : tabGrid->Object().Children()) {
        auto* tab = child->GetComponent<NationTabController>();
        if (!tab) continue;
        tab->mark->SetActive(tab->nation == nation);
        tab->nameLabel->SetAlpha(tab->nation == own ? 0.5f : 1);
    }
    Extensions::SetUISpriteNameUsingXmlId(nationBackground, NationWindows::GetFlag(nation));
    ShowUnit(config->uniqueUnit, GetShownLevel(config->uniqueUnit));
    bodyTitleLabel->SetText(NationConfig::GetDisplayName(nation));
    bodyNationBodyLabel->SetText(config->GetShortDesc());
    nationBonusListController->SetData(NationWindows::GetBonusRows(config->nonPersistentPlayerDeltas, false));
    NationLabelsUpdate();
}

// Works for the nation in m_nation. The key of the description joins the nation in lower case with
// the unit's tag as it is spelt, so each pair of nation and unit needs a text of its own.
void NationSelectWinController::ShowUnit(TagEnum unit, int32_t level) {
    const std::string nation = Tag::GetStringFromTag(m_nation), kind = Tag::GetStringFromTag(unit);
    Extensions::SetUISpriteNameUsingXmlId(bodyUnitSprite, Util::GetUnitSpriteName(unit, level, nation));
    bodyUniqueUnitLabel->SetText(
        "[e4cf8f]" + MiscMessageMgr::GetWithLoc("nation_unique_unit",
                                                "[ffffff]" + TroopConfig::GetDisplayName(unit, m_nation, level)));
    bodyUniqueUnitDescLabel->SetText(
        MiscMessageMgr::GetWithLoc("nation_select_" + ToLowerLetters(nation) + "_" + kind));
}

// Renews the tab names and the labels around the button. The title, description and bonuses of the
// shown nation are not touched; those are filled by OnClickedNation.
void NationSelectWinController::UpdateUI() {
    for (engine::SceneObject* child : tabGrid->Object().Children())
        if (auto* tab = child->GetComponent<NationTabController>())
            tab->nameLabel->SetText(NationConfig::GetDisplayName(tab->nation));
    NationLabelsUpdate();
}

void NationSelectWinController::NationLabelsUpdate() {
    if (m_mode != Mode::Revolution)
        return selectNationButtonTitle->SetText(MiscMessageMgr::GetWithLoc("nation_select_confirm_button"));
    const Needs needs = Needs::Now();
    gemLabel->SetText(NumericFormatter::ToDelimitedString(Main::pm()->GetTotalStat(TagEnum::GEMS)));
    // Shows idle citizens against housed ones: 5 idle of 40 housed gives "5/40", in the bonus
    // colour while a villa is active.
    citizenLabel->SetText((Util::HasActiveVilla() ? std::string(UIMarkup::bonusColor) : std::string()) +
                          std::to_string(needs.idle) + "/" + std::to_string(CitizenManager::GetNumHousedCitizens()));
    const std::string name = NationConfig::GetDisplayName(m_nation);
    // For the player's own nation the button offers to keep playing, and ConfirmRevolution then
    // just closes. For another one it names the price in crowns and citizens, each in the error
    // colour if there are too few.
    selectNationButtonTitle->SetText(
        m_nation == Main::pm()->GetNation()
            ? MiscMessageMgr::GetWithLoc("nation_change_keep_playing", name)
            : MiscMessageMgr::GetWithLoc("nation_change_select_button", name, AmountText(needs.cost, needs.wallet),
                                         UIMarkup::GetResourceTextIcon(GlobalVars::NATION_CHANGE_COST_TYPE),
                                         AmountText(needs.citizens, needs.idle), UIMarkup::buildersIcon));
}

void NationSelectWinController::Confirm() {
    if (m_mode == Mode::Revolution) return ConfirmRevolution();
    AskWhetherSure(MiscMessageMgr::GetWithLoc("nation_select_sure_body", NationConfig::GetDisplayName(m_nation)));
}

void NationSelectWinController::ConfirmRevolution() {
    const PlayerModel& player = *Main::pm();
    // Tested before the costs, so that keeping the nation works without any crowns or idle
    // citizens.
    if (m_nation == player.GetNation()) return Close();
    const Needs needs = Needs::Now();
    // Having exactly the cost is enough. Too few crowns close this window, while too few citizens
    // leave it open under the popup.
    if (needs.wallet < needs.cost) {
        WinMgr::NotEnoughCrowns();
        return Close();
    }
    if (needs.idle < needs.citizens) {
        // The town hall is looked up for the analytics event alone; without one the level is
        // reported as 0.
        const auto townHall = TagQuery::FirstOfKind(TagEnum::town_hall);
        Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", "change_nation",
                                                townHall ? townHall->GetLevel() : 0);
        // The action is empty, so the revolution doesn't go on from here; the player has to press
        // the button again.
        return WinMgr::ShowWorkerFinishPopup(needs.idle, needs.citizens, [] {});
    }
    // A count of 0 picks the text for a first revolution, 1 or more the general one.
    const bool isFirst = player.GetTotalStat(TagEnum::STAT_NATION_CHANGE_COUNT) < 1;
    AskWhetherSure(MiscMessageMgr::GetWithLoc(
        isFirst ? "nation_change_confirm_body_first" : "nation_change_confirm_body",
        NationConfig::GetDisplayName(m_nation), NumericFormatter::ToDelimitedString(needs.cost),
        UIMarkup::GetResourceTextIcon(GlobalVars::NATION_CHANGE_COST_TYPE), ""));
}

void NationSelectWinController::AskWhetherSure(const std::string& body) {
    const char* title = m_mode == Mode::Revolution ? "nation_change_confirm_title" : "nation_select_sure_title";
    // Nation and action are copied into the lambda. The answer thus applies to the nation named in
    // the question, even if another tab is tapped or Close clears m_callback meanwhile.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc(title), body,
                           [nation = m_nation, onChosen = m_callback] { NationWindows::Choose(nation, onChosen); });
}

namespace WinMgr {

namespace {

void OpenNationSelect(NationSelectWinController::Mode mode, NationAction onChosen, TagEnum shown = {}) {
    NationSelectWinController* window = nationSelectWin();
    if (!window) return;
    GlobalMessage::ClearAging();  // the name of the new age would cover the nation's
    window->Prepare(mode, std::move(onChosen));
    // Has to follow Prepare, which shows a nation of its own choice and would otherwise replace
    // this one. The empty tag means that the caller has no wish.
    if (shown != TagEnum{}) window->OnClickedNation(shown);
    SetActiveAnimated(&window->Object(), true);
}

}  // namespace

void ShowNationSelect(bool isRevolution, NationAction onChosen, TagEnum shown) {
    using enum NationSelectWinController::Mode;
    OpenNationSelect(isRevolution ? Revolution : Choice, std::move(onChosen), shown);
}

void ShowNationSelectInfo() {
    DBG::AddEventHistory("nation_select_show_as_info");
    // Needs no action, because Prepare hides the select button in this mode.
    OpenNationSelect(NationSelectWinController::Mode::Info, {});
}

void HideNationSelect() {
    Hide(WindowId::nationSelectWin);
}

}  // namespace WinMgr

void WinMgr::UpdateNationSelectWin() {
    if (NationSelectWinController* window = IfOpen(nationSelectWin(Load::Never))) window->UpdateUI();
}

REGISTER_WINDOW(NationSelectWinController);

}  // namespace game
