/*
 * Shows one bookcase in the library window: its progress, its lock, its capstone and the scenes
 * played when something opens or is completed. Init ties the slot to a window and a place in the
 * configured list and has to come before the clicks can work. UpdateUI then derives the whole
 * display from the configuration and the LibraryHelper, and stores the capstone's state in
 * m_capstoneState. FixedUpdate and the capstone's click handler rely on that stored state between
 * updates, while Celebrate uses the library's event statuses to play each scene once.
 */
#include "progression/library/windows/BookcaseSlotController.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Animation.h"
#include "engine/ui/Templates.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/LibraryWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilNames.h"

namespace game {

namespace {

const engine::TemplateComponent<BookcaseSlotController> s_bookcaseSlot("BookcaseSlotController");

constexpr char CELEBRATION_CLIP[] = "BookcaseSlot_Celebrate", CAPSTONE_CLIP[] = "BookcaseCapstone_Celebrate";
constexpr engine::Color LOCKED_TINT{0.55f, 0.55f, 0.55f, 1}, OPEN_TINT{1, 1, 1, 1};

// Kept with the library, so that each plays once for a player.
constexpr const char *CASE_UNLOCKED = "bookcase_unlocked", *CASE_COMPLETE = "bookcase_complete",
                     *CAPSTONE_UNLOCKED = "capstone_unlocked", *CAPSTONE_CLAIMED = "capstone_claimed";

// Keys are pairs of time and value. The scale returns to 1 and the rotation to 0, so the books end
// as they began. Celebrate plays the clip by the name set here.
engine::AnimationClipPtr MakeCelebrationClip() {
    using enum engine::AnimationClip::Property;
    auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = CELEBRATION_CLIP;
    clip->length = 0.9f;
    clip->tracks = {{"books", Scale, {{0, 1}, {0.2f, 1.06f}, {0.45f, 0.98f}, {0.9f, 1}}},
                    {"books", Rotation, {{0.1f, 0}, {0.2f, 3}, {0.4f, -3}, {0.6f, 0}}}};
    return clip;
}

engine::AnimationClipPtr MakeCapstoneClip() {
    using enum engine::AnimationClip::Property;
    auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = CAPSTONE_CLIP;
    clip->length = 1.2f;
    // The sprite swells to 1.35, dips to 0.9 and settles at 1, while it makes one full turn
    // between 0.1 and 0.7 seconds.
    clip->tracks = {{"techSprite", Scale, {{0, 1}, {0.3f, 1.35f}, {0.6f, 0.9f}, {1.2f, 1}}},
                    {"techSprite", Rotation, {{0.1f, 0}, {0.7f, 360}}}};
    return clip;
}

}  // namespace

const LibraryTreeConfig* BookcaseSlotController::Config() const {
    const auto& bookcases = LibraryConfig::Current().bookcases;
    // A negative place turns into a very large unsigned number, so this one comparison rejects it
    // as well as a place past the end. Callers get null for both.
    const auto place = static_cast<size_t>(m_bookcase);
    return place < bookcases.size() ? &bookcases[place] : nullptr;
}

void BookcaseSlotController::Init(LibraryWinController& window, int32_t bookcase) {
    m_window = &window;
    m_bookcase = bookcase;
    // Celebrate fetches these Animation components without creating them, so both have to be added
    // here first.
    Object().GetOrAddComponent<engine::Animation>()->AddClip(MakeCelebrationClip());
    m_capstoneWin->GetOrAddComponent<engine::Animation>()->AddClip(MakeCapstoneClip());
    Util::SetOnClick(&m_browse->Object(), engine::Callback<>(this, [this] {
        DBG::AddEventHistory("bookcase_slot_browse");
        // The tree is looked up at the click and not captured at Init, so the handler uses the
        // configuration current at that moment.
        if (const LibraryTreeConfig* tree = Config()) m_window->ShowTree(*tree, nullptr);
    }));
    Util::SetOnClick(m_capstoneWin, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("bookcase_slot_capstone_info");
                         ShowCapstone();
                     }));
    Util::SetOnClick(m_infoButton, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("bookcase_slot_info");
                         m_infoPopup->SetActive(!m_infoPopup->IsActiveSelf());
                     }));
}

void BookcaseSlotController::ShowCapstone() {
    const LibraryTreeConfig* tree = Config();
    const TechConfig* tech = tree && tree->capstone ? TechConfig::TryGet(*tree->capstone) : nullptr;
    LibraryHelper* library = m_window->GetLibrary();
    if (!tech || !library) return;
    // When the capstone's research is due, the click finishes it instead of opening the
    // information window.
    if (library->IsTechDue(tech->id)) return library->FinishCapstone();
    WinMgr::ShowCapstoneInfoWin(*tech, static_cast<int>(m_capstoneState), false);
}

// --- what it shows

void BookcaseSlotController::UpdateUI() {
    const LibraryTreeConfig* tree = Config();
    // Without a window, a library or a configured bookcase the slot keeps what it showed before.
    LibraryHelper* library = m_window ? m_window->GetLibrary() : nullptr;
    if (!tree || !library) return;
    m_title->SetText(tree->GetDisplayName());
    m_info->SetText(tree->GetDescription());
    Extensions::SetUISpriteNameUsingXmlId(m_icon, tree->bookcaseIcon);
    ShowCase(*tree, *library);
}

void BookcaseSlotController::ShowCase(const LibraryTreeConfig& tree, LibraryHelper& library) {
    const auto [done, total] = library.GetLibraryTreeProgress(tree);
    const bool isRead = !tree.comingSoon && done == total, isResearching = IsResearching(tree, library);
    // The bookcase with id 0 is never locked. Another one is locked while none of its books can be
    // started, none is being researched and it isn't fully read.
    const bool isLocked = !isRead && !isResearching && tree.id != 0 && !library.CanStartAnyLibraryResearch(tree);
    // A locked bookcase with at least one book done stays open to the eye: with 3 of 12 read and
    // nothing to start now, it shows its progress without the lock or the dark tint.
    const bool isClosed = tree.comingSoon || (isLocked && done == 0);
    m_progress->Object().SetActive(!tree.comingSoon);
    // A tree without books shows a full bar, which also avoids dividing by zero.
    m_progress->SetValue(total > 0 ? static_cast<float>(done) / static_cast<float>(total) : 1);
    m_browse->Object().SetActive(!tree.comingSoon);
    m_lock->SetActive(isClosed);
    m_busy->SetActive(isResearching);
    m_done->SetActive(isRead);
    m_back->SetColor(isClosed ? LOCKED_TINT : OPEN_TINT);
    m_icon->SetColor(isClosed ? LOCKED_TINT : OPEN_TINT);
    m_requirement->SetText(isClosed && !tree.comingSoon ? GetRequirementsDescription(tree, library) : std::string());
    // Has to come before isComplete is worked out, because it refreshes m_capstoneState, which
    // that line reads.
    ShowCapstoneState(tree, library, isRead);
    const bool isComplete = isRead && (!tree.capstone || m_capstoneState == CapstoneResearchState::RESEARCHED);
    // The order of the cases matters, since a complete bookcase is also read. With 12 of 12 books
    // and the capstone still open, the text says the tree is completed; once the capstone is
    // researched it says complete. With 7 of 12 it shows the numbers.
    m_status->SetText(tree.comingSoon ? MiscMessageMgr::GetWithLoc("library_bookcases_coming_soon")
                      : isComplete    ? MiscMessageMgr::GetWithLoc("quest_complete")
                      : isRead        ? MiscMessageMgr::GetWithLoc("library_bookcases_tree_completed")
                                      : MiscMessageMgr::GetWithLoc("library_bookcases_progress_label", done, total));
    // A bookcase that is already read when first shown plays only the completion scene, not the
    // unlocking one before it.
    if (isRead)
        Celebrate(library, CASE_COMPLETE);
    else if (!isClosed)
        Celebrate(library, CASE_UNLOCKED);
}

void BookcaseSlotController::ShowCapstoneState(const LibraryTreeConfig& tree, LibraryHelper& library, bool isRead) {
    using enum CapstoneResearchState;
    m_capstoneWin->SetActive(tree.capstone && !tree.comingSoon);
    // Leaves before the capstone's id is read, since there may be none. m_capstoneState isn't
    // touched in this case.
    if (!tree.capstone || tree.comingSoon) return;
    m_capstoneState = FindCapstoneState(library, isRead);
    Extensions::SetUISpriteNameUsingXmlId(m_capstone, *tree.capstone);
    m_capstone->SetColor(m_capstoneState == LOCKED ? LOCKED_TINT : OPEN_TINT);
    const TechConfig* tech = TechConfig::TryGet(*tree.capstone);
    m_capstoneLabel->SetText(tech ? tech->GetDisplayName() : std::string());
    if (m_capstoneState == RESEARCHED)
        Celebrate(library, CAPSTONE_CLAIMED);
    else if (m_capstoneState == UNLOCKED)
        Celebrate(library, CAPSTONE_UNLOCKED);
}

// Expects a configured bookcase with a capstone, which ShowCapstoneState has checked. A researched
// capstone comes first, so it stays RESEARCHED even if the tree is no longer fully read, for
// example after books were added. The slots are looked at only once the books are read.
BookcaseSlotController::CapstoneResearchState BookcaseSlotController::FindCapstoneState(const LibraryHelper& library,
                                                                                        bool isRead) const {
    using enum CapstoneResearchState;
    const std::string& capstone = *Config()->capstone;
    if (library.HasResearchedTech(capstone)) return RESEARCHED;
    if (!isRead) return LOCKED;
    if (library.GetSlot(true).id == capstone) return RESEARCHING_FIRST_SLOT;
    return library.GetSlot(false).id == capstone ? RESEARCHING_SECOND_SLOT : UNLOCKED;
}

bool BookcaseSlotController::IsResearching(const LibraryTreeConfig& tree, const LibraryHelper& library) const {
    return std::ranges::any_of(std::initializer_list<bool>{true, false}, [&](bool firstSlot) {
        const TechConfig* tech = TechConfig::TryGet(library.GetSlot(firstSlot).id);
        // Compares addresses, which works because the tree passed in comes from the same current
        // configuration. A copy of the tree would never match.
        return tech && LibraryConfig::Current().GetByTechConfig(*tech) == &tree;
    });
}

// Lists the requirements of the book that can be opened first.
std::string BookcaseSlotController::GetRequirementsDescription(const LibraryTreeConfig& tree,
                                                               const LibraryHelper& library) const {
    // Only the first column is searched, for the lowest required level. On a tie the earlier book
    // stays: levels 4, 2 and 2 choose the second book.
    const LibraryBranchConfig* branch = tree.GetById(0);
    const TechConfig* tech = nullptr;
    for (const std::string& id : branch ? branch->techs : std::vector<std::string>())
        if (const TechConfig* book = TechConfig::TryGet(id);
            book && (!tech || LibraryHelper::GetLevelReq(*book) < LibraryHelper::GetLevelReq(*tech)))
            tech = book;
    if (!tech) return {};
    std::string text = MiscMessageMgr::GetWithLoc("library_bookcases_requires");
    // Only what is still unmet gets a line, so a level already reached is left out, just like
    // constructed buildings.
    if (const int32_t level = LibraryHelper::GetLevelReq(*tech); library.Entity().GetLevel() < level)
        text += "\n- " + MiscMessageMgr::GetWithLoc("library_bookcases_requires_library", level);
    for (const TagEnum building : LibraryHelper::FindMissingBuildings(*tech))
        text += "\n- " + Util::GetDisplayName(building);
    return text;
}

void BookcaseSlotController::Celebrate(LibraryHelper& library, const char* event) {
    // The bookcase's id keeps the keys apart: the completion of bookcase 3 is stored as
    // "3_bookcase_complete". Changing an event's text would make its scene play again for players
    // who have seen it.
    const std::string key = std::to_string(Config()->id) + "_" + event;
    if (library.GetEventStatus(key)) return;
    // Stored before the clip starts, so a further UpdateUI while it plays doesn't start it again.
    library.SetEventStatus(key, true);
    // Compares pointers, not text, so callers have to pass the constants declared above.
    const bool isOfCapstone = event == CAPSTONE_UNLOCKED || event == CAPSTONE_CLAIMED;
    if (isOfCapstone)
        m_capstoneWin->GetComponent<engine::Animation>()->Play(CAPSTONE_CLIP);
    else
        Object().GetComponent<engine::Animation>()->Play(CELEBRATION_CLIP);
}

void BookcaseSlotController::FixedUpdate() {
    using enum CapstoneResearchState;
    const LibraryHelper* library = m_window ? m_window->GetLibrary() : nullptr;
    // The countdown replaces the capstone's name only while it is being researched. The next
    // UpdateUI puts the name back and picks up the new state.
    if (!library || (m_capstoneState != RESEARCHING_FIRST_SLOT && m_capstoneState != RESEARCHING_SECOND_SLOT)) return;
    const double left = library->GetResearchTimeLeft(m_capstoneState == RESEARCHING_FIRST_SLOT);
    // Research that has run out but isn't finished yet shows zero instead of a negative time.
    m_capstoneLabel->SetText(UIMarkup::GetTimeString(std::max(left, 0.0)));
}

}  // namespace game
