/*
 * Runs two lists of alliances, one found by name and filters and one of the player's bookmarks. A
 * search goes out from Search and comes back through OnFound, with a guard held in between so that
 * searches don't overlap. Bookmarks are drawn at once from their saved copies, then refreshed with
 * a request for each and drawn again after the last answer. Taps in both lists go to the alliance
 * window around the view. Callbacks hold a reference that they test, since an answer can come
 * after the view has gone.
 */
#include "social/alliance/windows/AllianceSearchViewController.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "core/text/UtilTextFilters.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/AllianceWinController.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<AllianceSearchViewController> s_searchView("AllianceSearchViewController");
const engine::TemplateComponent<AllianceBookmarksController> s_bookmarksView("AllianceBookmarksController");

// Makes a stepper's lowest position read as no limit: with least at 10000, 10000 gives the "none"
// text and 15000 a grouped number.
auto NoneUpTo(int least) {
    return [least](int value) {
        return value <= least ? MiscMessageMgr::GetWithLoc("battle_results_none")
                              : NumericFormatter::ToDelimitedString(value);
    };
}

// Returns a callback that opens the tapped alliance in the window.
auto ShowingFrom(const engine::Component& view) {
    return [window = engine::Ref(view.Object().GetComponentInParent<AllianceWinController>())](int32_t allianceId) {
        if (window) window->ShowAlliance(allianceId);
    };
}

}  // namespace

void AllianceSearchViewController::OnEnable() {
    Controller::OnEnable();
    // The handlers must be added once, though the view can be enabled many times. Filters and
    // results therefore also survive hiding and showing the view.
    if (std::exchange(m_isWired, true)) return;
    medalFilter->Init({0, GlobalVars::MaxRatingReq, MEDAL_STEP}, NoneUpTo(0));
    // The upper end is at least GLORY_MIN, so a lower setting can't give a range that runs
    // backwards.
    gloryFilter->Init({GLORY_MIN, std::max(GlobalVars::MaxGloryReq, GLORY_MIN), GLORY_STEP}, NoneUpTo(GLORY_MIN));
    searchInput->OnSubmitted().Add({this, [this](engine::InputField*) { Search(); }});
    Util::OnTap(searchButton, "search_updateui", [this] { Search(); });
    Util::OnTap(clearButton, "search_clear_click", [this] { ClearFilters(); });
    Util::OnTap(languageButton, "search_language_click", [this] {
        languageList->Choose(MiscMessageMgr::GetWithLoc("alliance_search_any"),
                             [this](const std::string& name) { SetLanguage(name); });
    });
    ClearFilters();
}

void AllianceSearchViewController::ClearFilters() {
    searchInput->SetValue({});
    medalFilter->SetValue(0);
    gloryFilter->SetValue(GLORY_MIN);
    SetLanguage({});
    resultsLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_search_help"));
    foundLabel->SetText({});
    Util::DestroyChildren(*resultList, true);
}

void AllianceSearchViewController::SetLanguage(const std::string& name) {
    m_language = name;
    languageLabel->SetText(name.empty() ? MiscMessageMgr::GetWithLoc("alliance_search_any_language") : name);
}

void AllianceSearchViewController::Search() {
    // A copy, because the field can be edited before the answer comes, and the result texts must
    // name what was searched for.
    const std::string searched = searchInput->Value();
    // The empty test comes first, so that a blank search doesn't take the guard, which OnFound
    // gives back.
    if (searched.empty() || !m_guard.TryBegin()) return;
    Util::DestroyChildren(*resultList, true);
    resultsLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_searching"));
    // The lowest position is sent as 0: 10000 becomes 0, while 15000 goes out unchanged.
    const int glory = gloryFilter->Value();
    ServerHVMREST::GetAlliancesList({.search = searched,
                                     .language = m_language,
                                     .clean = true,
                                     .minRatingRequirement = medalFilter->Value(),
                                     .minGloryRequirement = glory > GLORY_MIN ? glory : 0},
                                    [self = engine::Ref(this), searched](const std::vector<Clan2>* alliances) {
                                        if (self) self->OnFound(alliances, searched);
                                    });
}

void AllianceSearchViewController::OnFound(const std::vector<Clan2>* alliances, const std::string& searched) {
    m_guard.End();
    resultsLabel->SetText({});
    // Null means that the request failed. An empty list is a normal answer and is handled below.
    if (!alliances) return AllianceBanners::Refuse("alliance_cant_happen");
    AllianceSlotController::Fill(*resultList, *resultSlot, *alliances, ShowingFrom(*this));
    const std::string shown = Util::EmojiFilter(Util::ProfanityFilter(searched, true));
    foundLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_search_results", shown));
    if (alliances->empty()) resultsLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_no_search_results", shown));
}

// --- bookmarks

void AllianceBookmarksController::OnEnable() {
    Controller::OnEnable();
    if (!Main::pm()) return;
    UpdateUI();
    // Earlier answers are still due. A new count would be lowered by them as well and would end
    // the wait too early.
    if (m_answersDue > 0) return;
    // Set in full before the first request, so that an early answer can't bring it to 0 while
    // others are still to be sent.
    m_answersDue = static_cast<int>(Main::pm()->GetAllianceBookmarks().size());
    if (m_answersDue > 0) WinMgr::ShowSavingAnimation();
    // Walks a copy, because the answers update the player's bookmarks.
    for (const AllianceBookmarkData& known : std::vector(Main::pm()->GetAllianceBookmarks())) {
        ServerHVMREST::GetAllianceMembers(known.allianceId, [self = engine::Ref(this)](const Alliance* alliance) {
            if (alliance && Main::pm()) {
                const Clan2& now = alliance->info;
                Main::pm()->UpdateBookmark({now.clanId, now.clanName, now.crest, now.privacy, now.memberCount,
                                            now.rating, now.glory, now.level});
            }
            // A failed request counts too, or the count would never reach 0 and the animation
            // would stay up.
            if (self) self->OnAnswer();
        });
    }
}

// A bookmark whose alliance the server didn't return keeps its last known data.
void AllianceBookmarksController::OnAnswer() {
    // With three bookmarks the count goes 2, 1, 0, so only the third answer saves and redraws.
    if (--m_answersDue > 0) return;
    WinMgr::HideSavingAnimation();
    Main::SavePlayerModel();
    UpdateUI();
}

void AllianceBookmarksController::UpdateUI() {
    // Bookmarks are turned into alliance records to share the rows with the search. Only the
    // fields that a row reads are filled.
    std::vector<Clan2> alliances;
    for (const AllianceBookmarkData& known : Main::pm()->GetAllianceBookmarks()) {
        Clan2& alliance = alliances.emplace_back();
        alliance.clanId = known.allianceId;
        alliance.clanName = known.allianceName;
        alliance.crest = known.allianceCrest;
        alliance.privacy = known.alliancePrivacy;
        alliance.memberCount = known.allianceMemberCount;
        alliance.rating = known.rating;
        alliance.glory = known.glory;
        alliance.level = known.level;
    }
    AllianceSlotController::Fill(*bookmarkList, *bookmarkSlot, alliances, ShowingFrom(*this));
    noneLabel->SetText(alliances.empty() ? MiscMessageMgr::GetWithLoc("alliance_no_bookmarks") : "");
}

}  // namespace game
