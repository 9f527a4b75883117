/*
 * Draws one book of the tree and lets the player research its next chapter. UpdateUI counts the
 * researched chapters, picks the one after them, sorts it into a State and sets the widgets from
 * that, while the buttons look the chapter up again when clicked. The tree window answers what is
 * researched, at which level and in which library, so the same code serves the player's own
 * library and a spied one. Init has to come first, as the other methods read the tree and the book
 * id that it stores, and SetUpLinks has to come before the lines are coloured.
 */
#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/LibraryWinController.h"
#include "progression/research/windows/ResearchActions.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilNames.h"

namespace game {

namespace {

const engine::TemplateComponent<LibraryLeafController> s_libraryLeaf("LibraryLeafController");

// Scales byte channels to the range 0 to 1, so 251 becomes about 0.984, and sets full opacity.
// Being constexpr, it can fill the constant table below.
constexpr engine::Color FromBytes(int red, int green, int blue) {
    return {static_cast<float>(red) / 255, static_cast<float>(green) / 255, static_cast<float>(blue) / 255, 1};
}

// Economic, defensive and military books, by the first letter of their names.
struct BookLook {
    char letter;
    const char* cover;
    engine::Color line;
};
constexpr BookLook BOOK_LOOKS[] = {
    {'e', "button_gold", FromBytes(251, 177, 64)},
    {'d', "button_blue", FromBytes(110, 154, 238)},
    {'m', "button_red", FromBytes(236, 75, 75)},
};
constexpr const char* DEAD_BOOK = "button_grey";
constexpr engine::Color DEAD_LINE = FromBytes(130, 130, 130), BRIGHT{1, 1, 1, 1}, DIM{1, 1, 1, 0.45f};

// An empty id is treated as 'e', because front() needs a non-empty string, and an unlisted letter
// gets the first row too. The reference points into the constant table, so callers may keep it.
const BookLook& LookOf(const std::string& techId) {
    const auto look = std::ranges::find(BOOK_LOOKS, techId.empty() ? 'e' : techId.front(), &BookLook::letter);
    return look == std::end(BOOK_LOOKS) ? BOOK_LOOKS[0] : *look;
}

}  // namespace

// Keeps the book's id rather than the TechConfig, so each click and update looks up the
// configuration that is current by then.
void LibraryLeafController::Init(LibraryTreeWinController& tree, const TechConfig& book) {
    m_tree = &tree;
    m_bookId = book.id;
    Object().SetName(book.id);
    Util::SetOnClick(m_info, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("library_tree_info_click");
                         if (const TechConfig* tech = TechConfig::TryGet(m_bookId)) WinMgr::ShowTechInfoWin(*tech);
                     }));
    Util::SetOnClick(m_research, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("library_tree_research_click");
                         // The chapter is worked out at the click, not captured in Init, because
                         // the count may have grown since.
                         const TechConfig* next = NextChapter(CountChapters());
                         if (next) LibraryWinController::TryStartLibraryResearch(*next);
                     }));
    Util::SetOnClick(m_finish, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("library_tree_finish_click");
                         FinishResearch();
                     }));
}

void LibraryLeafController::SetUpLinks(const std::vector<TechLink>& links) {
    m_links = links;
    // ColorLinks switches on the lines that are in m_links but hides none, so the ones left over
    // have to be hidden here, before the next UpdateUI.
    for (const auto& line : m_lines) line->Object().SetActive(false);
}

// Checks each chapter rather than stopping at the first gap. NextChapter takes the count as the
// number of the last researched chapter, which relies on chapters being researched in order.
int32_t LibraryLeafController::CountChapters() const {
    int32_t count = 0;
    for (int32_t chapter = 1; chapter <= LibraryTreeConfig::CHAPTERS_PER_BOOK; ++chapter)
        count += m_tree->HasResearched(LibraryConfig::ChapterOf(m_bookId, chapter));
    return count;
}

const TechConfig* LibraryLeafController::NextChapter(int32_t researched) const {
    // For a finished book the count plus one would pass the end, so it is held at the last
    // chapter, and the leaf still has a title and a cost to show. Chapters count from 1, so a
    // count of 0 gives chapter 1.
    const int32_t next = std::min(researched + 1, LibraryTreeConfig::CHAPTERS_PER_BOOK);
    return TechConfig::TryGet(LibraryConfig::ChapterOf(m_bookId, next));
}

// The order of the tests matters. A finished book is settled first, since NextChapter then returns
// its last chapter, which is already researched. A spied library has no helper to ask, so only the
// level decides there between Waiting and LevelLocked.
LibraryLeafController::State LibraryLeafController::FindState(const TechConfig& next) const {
    if (CountChapters() >= LibraryTreeConfig::CHAPTERS_PER_BOOK) return State::Researched;
    const bool hasLevel = LibraryHelper::GetLevelReq(next) <= m_tree->GetLibraryLevel();
    const LibraryHelper* library = m_tree->GetLibrary();
    if (!library) return hasLevel ? State::Waiting : State::LevelLocked;
    if (library->IsBeingResearched(next.id)) return State::Researching;
    if (!library->CanStartLibraryResearch(next)) return hasLevel ? State::Locked : State::LevelLocked;
    // A second slot that is enabled but not yet unlocked counts as obtainable, so the research
    // button stays visible. AttemptResearchTech still turns a timed start down while no slot is
    // open, whereas researching at once doesn't ask for a slot.
    const bool canHaveSlot =
        library->HasOpenResearchSlot() || (library->IsSecondSlotEnabled() && !library->HasSecondSlotUnlocked());
    return canHaveSlot ? State::Active : State::Waiting;
}

// Names one reason, in order: the library level, the prerequisite technologies, the first missing
// building, and otherwise a general upgrade message. Technologies are alternatives: with A and B
// both unresearched, the text asks for A or B, and once either is researched the search moves on
// to buildings.
std::string LibraryLeafController::FindRequirement(const TechConfig& next, State state) const {
    if (state == State::LevelLocked)
        return MiscMessageMgr::GetWithLoc("library_requires_level", LibraryHelper::GetLevelReq(next));
    std::string text;
    for (const TechConfig::Requirement& needed : next.requirements) {
        const TechConfig* tech = needed.type == "TECH" ? TechConfig::TryGet(needed.value) : nullptr;
        // Requirements of another type, and technologies that the configuration doesn't know, add
        // nothing to the text.
        if (!tech) continue;
        if (m_tree->HasResearched(tech->id)) {  // one researched prerequisite is enough
            text.clear();
            break;
        }
        text += MiscMessageMgr::GetWithLoc(text.empty() ? "library_requires" : "info_or") + tech->GetDisplayName();
    }
    if (!text.empty()) return text;
    const std::vector<TagEnum> buildings = LibraryHelper::FindMissingBuildings(next);
    return buildings.empty() ? MiscMessageMgr::GetWithLoc("library_must_upgrade")
                             : MiscMessageMgr::GetWithLoc("library_requires") + Util::GetDisplayName(buildings.front());
}

void LibraryLeafController::UpdateUI() {
    const int32_t researched = CountChapters();
    const TechConfig* next = m_tree ? NextChapter(researched) : nullptr;
    // A leaf hidden here isn't shown again by a later UpdateUI; it takes a new Fill of the tree,
    // which creates fresh leaves.
    if (!next) return Object().SetActive(false);
    const State state = FindState(*next);
    Extensions::SetUISpriteNameUsingXmlId(m_icon, m_bookId);
    m_title->SetText(next->GetDisplayName());
    int32_t pip = 0;
    // With two chapters researched, the sprites at 0 and 1 get the full star and the rest the
    // empty one.
    for (const auto& sprite : m_pips) sprite->SetSpriteName(pip++ < researched ? "star" : "star_empty");
    const bool isDone = state == State::Researched, isOwn = m_tree->GetLibrary() != nullptr;
    m_level->SetText(isDone || !isOwn ? std::string()
                                      : MiscMessageMgr::GetWithLoc("library_info_bar_title", researched + 1));
    const bool needsSomething = state == State::Locked || state == State::LevelLocked;
    m_description->SetText(isDone   ? MiscMessageMgr::GetWithLoc("library_slot_completed")
                           : !isOwn ? std::string()
                                    : next->GetFormattedDescriptionText());
    m_req->SetText(needsSomething ? FindRequirement(*next, state) : std::string());
    const auto [resource, cost] = next->GetCostWithBonus();
    // This only picks the colour of the cost. The button stays, as the missing amount can be
    // bought later on the way.
    const bool canAfford = Main::pm()->GetTotalStat(resource) >= cost;
    m_cost->SetText(Extensions::Colorized(Util::AmountWithIcon(cost, resource),
                                          canAfford ? UIMarkup::baseColor : UIMarkup::errorColor));
    m_time->SetText(state == State::Active ? UIMarkup::GetTimeString(next->GetTime(true)) : std::string());
    // ShowState stores the state that UpdateTime reads, so it has to run first. UpdateTime then
    // replaces the empty time text with the countdown if the chapter is being researched.
    ShowState(state);
    ColorLinks();
    UpdateTime();
}

void LibraryLeafController::ShowState(State state) {
    m_state = state;
    const bool isDim = state == State::Locked || state == State::LevelLocked;
    m_book->SetSpriteName(isDim ? DEAD_BOOK : LookOf(m_bookId).cover);
    m_icon->SetColor(isDim ? DIM : BRIGHT);
    m_research->SetActive(state == State::Active);
    m_upgrading->SetActive(state == State::Researching);
    m_finish->SetActive(state == State::Researching);
    // The requirement and the description take turns: exactly one of the two labels is active in
    // any state.
    m_req->Object().SetActive(isDim);
    m_description->Object().SetActive(!isDim);
}

// A line is coloured once one of those that it leads to is known.
void LibraryLeafController::ColorLinks() {
    for (const TechLink& link : m_links) {
        const auto index = static_cast<size_t>(link.line);
        // The link's line value doubles as the index of its sprite, so the order of m_lines must
        // match the enum. A value without a sprite is skipped.
        if (index >= m_lines.size()) continue;
        const bool isKnown =
            std::ranges::any_of(link.techs, [this](const std::string& tech) { return m_tree->HasResearched(tech); });
        engine::SceneObject& line = m_lines[index]->Object();
        line.SetActive(true);
        std::vector<engine::Image*> strokes;  // a crossing has two
        line.GetComponentsInChildren(strokes);
        for (engine::Image* stroke : strokes) stroke->SetColor(isKnown ? LookOf(m_bookId).line : DEAD_LINE);
    }
}

void LibraryLeafController::FixedUpdate() {
    // Only a running research has a countdown; the other states change through UpdateUI alone.
    if (m_state == State::Researching) UpdateTime();
}

void LibraryLeafController::FinishResearch() {
    LibraryHelper* library = m_tree->GetLibrary();
    const TechConfig* next = NextChapter(CountChapters());
    // The research may have ended since the button was drawn, so it is checked again. If the
    // chapter is being researched but isn't in the first slot, the second is meant.
    if (library && next && library->IsBeingResearched(next->id))
        ResearchActions::Finish(*library, library->GetSlot(true).id == next->id);
}

void LibraryLeafController::UpdateTime() {
    const LibraryHelper* library = m_tree->GetLibrary();
    const TechConfig* next = m_state == State::Researching ? NextChapter(CountChapters()) : nullptr;
    if (!library || !next) return m_waiting->SetActive(false);
    const bool firstSlot = library->GetSlot(true).id == next->id;
    m_finishLabel->SetText(ResearchActions::GetFinishCaption(*library, firstSlot).text);
    // The time left is held at zero, so the label doesn't show a negative time between the end of
    // the research and the next UpdateUI.
    m_time->SetText(UIMarkup::GetTimeString(std::max(library->GetResearchTimeLeft(firstSlot), 0.0)));
    m_waiting->SetActive(library->IsSpeedUpInFlight(firstSlot));
}

}  // namespace game
