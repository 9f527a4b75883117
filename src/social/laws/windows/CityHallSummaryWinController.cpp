/*
 * Lists the active laws of one alliance and sorts them by the column the player taps. The laws
 * come straight from the player's model for the own alliance and from the server for another one;
 * both ways meet in OnLawsReceived, which copies them and applies the first sort. ApplySort orders
 * the law ids through LawComparer and fills the existing rows again in that order. Rows of the own
 * alliance then follow its model in Step, while those of others stay as they were filled.
 */
#include "social/laws/windows/CityHallSummaryWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/log/Errors.h"
#include "core/text/CultureInfo.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Markup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerLaws.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/laws/LastKnownLaws.h"
#include "social/laws/windows/CityHallWinController.h"
#include "social/laws/windows/WinMgrLaws.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<CityHallSummarySlotController> s_summarySlot("CityHallSummarySlotController");

const AllianceLawConfig& ConfigOf(AllianceLaw law) {
    return AllianceLawDataConfig::Current().GetLawConfig(law);
}

engine::Label& TextOf(engine::Button& button) {
    return *button.Object().GetComponentInChildren<engine::Label>(true);
}

// Compares instead of subtracting, as x - y can overflow for numbers far apart.
int CompareNumbers(int32_t x, int32_t y) {
    return x < y ? -1 : x > y ? 1 : 0;
}

int CompareNames(const std::string& x, const std::string& y) {
    const CultureInfo& culture = CultureInfo::Current();
    // Sort keys give the order of the player's culture instead of that of the bytes. The second
    // comparison brings the result down to -1, 0 or 1.
    return CompareNumbers(culture.SortKey(x).compare(culture.SortKey(y)), 0);
}

// --- the comparisons of which each order is made, ascending

const AllianceLawModel* ModelIn(const AllianceLawModels& models, AllianceLaw law) {
    // The law's number is its index in the models. The pointer leads into them and is valid no
    // longer than they are; null means the alliance has no model for this law.
    const auto& model = models[static_cast<size_t>(law)];
    return model ? &*model : nullptr;
}

int CompareLocked(const AllianceLawModels& models, AllianceLaw x, AllianceLaw y) {
    // A law without a model counts as 0 and one with a model as 1, so the descending order puts
    // those without at the end.
    return CompareNumbers(ModelIn(models, x) != nullptr, ModelIn(models, y) != nullptr);
}

int CompareLevel(const AllianceLawModels& models, AllianceLaw x, AllianceLaw y) {
    const auto level = [&models](AllianceLaw law) {
        // A level below 0 counts as 0.
        return std::max(0, AllianceResearchModel::GetAllianceLawLevel(ModelIn(models, law), law));
    };
    return CompareNumbers(level(x), level(y));
}

int CompareProgress(const AllianceLawModels& models, AllianceLaw x, AllianceLaw y) {
    const auto missing = [&models](AllianceLaw law) {
        const AllianceLawModel* model = ModelIn(models, law);
        return ConfigOf(law).GetPointsUntilNextLevel(model ? model->Progress : 0);
    };
    // The sides are swapped, because fewer missing points mean more progress. If x lacks 100 and y
    // lacks 400, this compares 400 with 100 and gives 1: x ranks higher and comes first when
    // descending.
    return CompareNumbers(missing(y), missing(x));
}

int CompareBranch(const AllianceLawModels&, AllianceLaw x, AllianceLaw y) {
    const auto name = [](AllianceLaw law) {
        return AllianceLawDataConfig::Current().GetBranchConfig(ConfigOf(law).BranchId).GetDisplayName();
    };
    // Laws of the same branch are equal here without a look at names, which leaves them to the
    // next comparison or to their former order.
    return ConfigOf(x).BranchId == ConfigOf(y).BranchId ? 0 : CompareNames(name(x), name(y));
}

int CompareLawName(const AllianceLawModels&, AllianceLaw x, AllianceLaw y) {
    return CompareNames(ConfigOf(x).GetDisplayName(), ConfigOf(y).GetDisplayName());
}

using LawComparison = int (*)(const AllianceLawModels&, AllianceLaw, AllianceLaw);
struct SortColumn {
    const char* title;
    // Entries that a column doesn't fill are null, and Compare passes over them.
    std::array<LawComparison, 3> comparisons;  // in turn; null: no more
};
// Compare picks the row by the number of SortBy, and the headers are matched to it by their index,
// so all three must keep the same order. Later comparisons break ties: by level, two laws at level
// 3 are ordered by the points they still lack.
constexpr SortColumn SORT_COLUMNS[] = {
    // by SortBy
    {"alliance_laws_summary_sort_level", {CompareLocked, CompareLevel, CompareProgress}},
    {"alliance_laws_summary_sort_branch", {CompareBranch}},
    {"alliance_laws_summary_sort_law", {CompareLawName, CompareBranch}},
    {"alliance_laws_summary_sort_progress", {CompareLocked, CompareProgress, CompareLevel}},
};

}  // namespace

void WinMgr::ShowAllianceLawSummaryWin(const Clan2& alliance) {
    if (Show(WindowId::AllianceLawSummaryWin)) AllianceLawSummaryWin()->Show(alliance);
}

// --- the order

LawComparer& LawComparer::WithSortAndModels(SortBy sortBy, bool descendingSort, AllianceLaw highlighted,
                                            const AllianceLawModels& models) {
    m_sortBy = sortBy;
    m_descendingSort = descendingSort;
    m_highlighted = highlighted;
    // Only the address is kept. The models must outlive each Compare that follows, and a change in
    // them shows without another call.
    m_lawModels = &models;
    return *this;
}

int LawComparer::CompareHighlight(AllianceLaw x, AllianceLaw y) const {
    if (!IsLaw(m_highlighted) || (m_highlighted != x && m_highlighted != y)) return 0;
    const AllianceLawModel* model = ModelIn(*m_lawModels, m_highlighted);
    // A highlighted law that needs no more points loses its place at the front and is sorted like
    // the others. One without a model keeps it.
    const bool isComplete = model && ConfigOf(m_highlighted).GetPointsUntilNextLevel(model->Progress) == 0;
    return isComplete ? 0 : m_highlighted == x ? -1 : 1;
}

int LawComparer::Compare(AllianceLaw x, AllianceLaw y) const {
    if (!m_lawModels)
        throw InvalidOperationError(
            "Must call LawComparer.WithSortAndModels() at least once before calling LawComparer.Compare()");
    // Also needed for the sort itself: the highlighted law compared with itself would otherwise
    // come before itself, which a sort doesn't allow.
    if (x == y) return 0;
    // Stands before the swap, so that the highlighted law leads in both directions.
    if (const int first = CompareHighlight(x, y)) return first;
    // Swapping the laws reverses all comparisons of the column at once, the tie-breakers included.
    if (m_descendingSort) std::swap(x, y);
    for (const LawComparison compare : SORT_COLUMNS[static_cast<size_t>(m_sortBy)].comparisons)
        if (const int result = compare ? compare(*m_lawModels, x, y) : 0) return result;
    return 0;
}

// --- a row

void CityHallSummarySlotController::OneTimeInit() {
    // Branch and law are read at the click, not here, as the row gets another law whenever the
    // list is sorted.
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { m_onClick(Config().BranchId, m_law); }));
    infoButton->SetOnClick(engine::Callback<>(this, [this] { ShowInfoWin(); }));
}

void CityHallSummarySlotController::PopulateUiForLaw(AllianceLaw law, const AllianceLawModel* model,
                                                     bool isUserAlliance) {
    // Set first, so that IsUserAlliance already gives the new answer while the law is loaded.
    m_isUserAlliance = isUserAlliance;
    Object().SetName(std::string(ToText(law)));
    LoadLaw(law, model);
    InitLaw();
    // A row that served the own alliance at an earlier opening must drop its subscriptions when it
    // shows another one.
    isUserAlliance ? SubscribeToBaseEvents() : UnsubscribeFromBaseEvents();
}

void CityHallSummarySlotController::InitPerLawLoc() {
    lawNameLabel->SetText(Config().GetDisplayName());
    branchNameLabel->SetText(AllianceLawDataConfig::Current().GetBranchConfig(Config().BranchId).GetDisplayName());
}

// Brings a row of the own alliance up to the current model, playing an unlock if it showed no
// model and progress if the points differ.
void CityHallSummarySlotController::Step() {
    if (!m_isUserAlliance) return;
    const AllianceLawModel* current = CurrentModel();
    if (!current) {
        if (m_lawModel) Reinit();
        return;
    }
    if (m_lawModel && current->Progress == m_lawProgress) return;
    // The tree reads the same record, so what is played here isn't played there again.
    AllianceLawMgr::LastKnownData().UpdateLastKnownLawData(m_law, current);
    m_lawModel ? ShowProgress(*current) : PlayUnlock(*current);
}

// --- the list

void CityHallSummaryWinController::Init() {
    WindowController::Init();
    for (size_t i = 0; i < sortHeaders.size() && i < std::size(SORT_COLUMNS); ++i) {
        sortHeaders[i]->SetOnClick(engine::Callback<>(this, [this, i] { ApplySort(SortBy{static_cast<int16_t>(i)}); }));
    }
    // One row is made for each active law. From here on only the order of the ids changes, and
    // ApplySort relies on there being as many rows as ids.
    m_sortedLawIds = AllianceLawDataConfig::Current().GetActiveLaws();
    for (size_t i = 0; i < m_sortedLawIds.size(); ++i) {
        engine::SceneObject* row = engine::AddChild(*slotGrid, *rowTemplate);
        row->SetActive(true);
        m_slotControllers.emplace_back(row->GetComponent<CityHallSummarySlotController>());
        m_slotControllers.back()->Init([this](AllianceBranch branch, AllianceLaw law) { OnSlotClicked(branch, law); });
    }
}

void CityHallSummaryWinController::Show(const Clan2& alliance) {
    const PlayerModel& player = *Main::pm();
    // Noted before the request is sent, as the answer is matched against it.
    m_shownAlliance = alliance.clanId;
    m_isUserAlliance = alliance.clanId == player.GetClanId2();
    // Escaping keeps characters in the clan's name from being read as markup of the title.
    SetTitle(MiscMessageMgr::GetWithLoc("alliance_laws_win_title", engine::EscapeMarkup(alliance.clanName)));
    Extensions::SetUISpriteNameUsingXmlId(titleIconSprite, alliance.GetCrestSpriteId());
    donationGroup->SetActive(m_isUserAlliance);
    if (m_isUserAlliance) {
        donationQuantityLabel->SetText(
            NumericFormatter::ToDelimitedString(player.am.PlayerData.ResearchPointsContributed()));
        return OnLawsReceived(player.am.ResearchData.Laws);
    }
    slotGrid->SetActive(false);
    // The visible loadSnake also tells ApplySort that there is nothing to sort yet.
    loadSnake->SetActive(true);
    ServerHVMREST::AllianceGetLaws(alliance.clanId, [self = engine::Ref(this), id = alliance.clanId](
                                                        const std::optional<AllianceLawModels>& laws) {
        // The answer may come late. If alliance 12 was asked for and 15 has been opened since, the
        // answer for 12 is dropped, as it is when the window has been closed.
        if (!self || !self->IsShown() || self->m_shownAlliance != id) return;
        if (laws) return self->OnLawsReceived(*laws);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_laws_fail"));
        WinMgr::HideAllianceLawSummaryWin();
    });
}

// Every opening begins with the highest levels.
void CityHallSummaryWinController::OnLawsReceived(const AllianceLawModels& laws) {
    // A copy, since the comparer keeps pointing to the models long after the server's callback has
    // ended.
    m_lawModels = laws;
    slotGrid->SetActive(true);
    // Must come before ApplySort, which does nothing while loadSnake is active.
    loadSnake->SetActive(false);
    m_currentSortBy = SortBy::LEVEL;
    // ApplySort turns the direction round when the column stays the same. Starting from LEVEL and
    // false, it arrives at descending.
    m_descendingSort = false;
    ApplySort(SortBy::LEVEL);
    scrollView->ResetPosition();
}

void CityHallSummaryWinController::ApplySort(SortBy sortBy) {
    if (loadSnake->IsActiveSelf()) return;
    // A new column starts descending and a second tap turns it round: LEVEL, LEVEL, BRANCH gives
    // descending, ascending, descending. The old column is needed here, so it is replaced
    // afterwards.
    m_descendingSort = sortBy != m_currentSortBy || !m_descendingSort;
    m_currentSortBy = sortBy;
    const AllianceResearchModel& own = Main::pm()->am.ResearchData;
    // Takes the own laws afresh, so that each sort counts what has changed since the window
    // opened.
    if (m_isUserAlliance) m_lawModels = own.Laws;
    m_lawComparer.WithSortAndModels(sortBy, m_descendingSort, m_isUserAlliance ? own.HighlightedLaw : AllianceLaw::NONE,
                                    m_lawModels);
    // Laws that compare equal keep the order of the sort before.
    std::ranges::stable_sort(m_sortedLawIds,
                             [this](AllianceLaw x, AllianceLaw y) { return m_lawComparer.Compare(x, y) < 0; });
    // The rows stay where they are; each gets the law that now belongs in its place.
    for (size_t i = 0; i < m_sortedLawIds.size(); ++i)
        m_slotControllers[i]->PopulateUiForLaw(m_sortedLawIds[i], ModelIn(m_lawModels, m_sortedLawIds[i]),
                                               m_isUserAlliance);
    for (size_t i = 0; i < sortHeaders.size() && i < std::size(SORT_COLUMNS); ++i) {
        const bool isActive = i == static_cast<size_t>(sortBy);
        const char* arrow = !isActive ? "" : m_descendingSort ? " ▼" : " ▲";
        engine::Label& title = TextOf(*sortHeaders[i]);
        title.SetText(MiscMessageMgr::GetWithLoc(SORT_COLUMNS[i].title) + arrow);
        title.SetColor(isActive ? engine::Color{1, 0.914f, 0.651f, 1} : engine::Color{1, 1, 1, 1});
    }
}

void CityHallSummaryWinController::OnSlotClicked(AllianceBranch branch, AllianceLaw law) {
    // The laws of another alliance can be read, but lead nowhere.
    if (!m_isUserAlliance) return;
    // Tested before the summary is hidden, so that a player without a parliament keeps the list.
    if (!AllianceLawMgr::HasBuiltParliament())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_laws_no_parliament"));
    WinMgr::HideAllianceLawSummaryWin();
    WinMgr::ShowAllianceLawWin(branch, law);
}

REGISTER_WINDOW(CityHallSummaryWinController);

}  // namespace game
