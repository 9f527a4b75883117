/*
 * Fills the info window for library technologies and mastery skills. SetTech and SetCapstone both
 * start with ShowBook, which resets the window, so rows and buttons have to be added after it.
 * Rows are collected in a local list and handed over together, which means a missing level leaves
 * no gap. The capstone page also wires its buttons, whose handlers hide this window first and then
 * call into LibraryWinController.
 */
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/BookcaseSlotController.h"
#include "progression/library/windows/LibraryWinController.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UtilMastery.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilUnlocks.h"

// The pages of research: a technology with its five levels, a capstone with the way to research it, a master's skill.
namespace game {
namespace {

// Nothing for a level that the configuration lacks.
void AddTechRow(InfoWinController::Rows& rows, const std::string& techId, std::string subtitle) {
    // AddInfoBar returns the row it has just added, which is how max can be set on it in the same
    // statement. When the id isn't found, the list stays as it was.
    if (const TechConfig* tech = TechConfig::TryGet(techId))
        InfoWinController::AddInfoBar(rows, std::move(subtitle), tech->GetFormattedDescriptionText(),
                                      "icon_action_tech_bonus")
            .max = -1;
}

// Closes this window and continues in the library. Keeps the id, as the configuration may have been reloaded since.
void LeadToLibrary(engine::SceneObject* button, std::string techId, void (*action)(const TechConfig&)) {
    // The handler owns its copy of the id and a plain function pointer, so it needs nothing from
    // the page it closes. The window is hidden even if the id no longer resolves, and then no
    // action follows.
    Util::SetOnClick(button, engine::Callback<>([techId = std::move(techId), action] {
                         WinMgr::HideInfoWin();
                         if (const TechConfig* tech = TechConfig::TryGet(techId)) action(*tech);
                     }));
}

}  // namespace

// The opening shared by book and capstone pages. It resets the window before setting anything, so
// callers add their rows and buttons afterwards.
void InfoWinController::ShowBook(const TechConfig& tech, const std::string& coverId) {
    constexpr float ON_THE_COVER = 0.6f;
    m_entityType = TagEnum::NULL_TAG;
    ResetInfoWindow();
    SetTitle(MiscMessageMgr::GetWithLoc("library_info_title") + tech.GetDisplayName());
    descriptionLabel->SetText(tech.GetFlavorText());
    techBook->SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(techBookSprite, coverId);
    ShowIcon(tech.id);
    // The size is worked out from the stored m_iconSize and not from the sprite's present size, so
    // opening several books in a row doesn't shrink the icon further each time.
    iconSprite->SetSize(m_iconSize * ON_THE_COVER);
}

// Takes any chapter: the page is about the whole book.
void InfoWinController::SetTech(const TechConfig& tech) {
    // Strips the level from the id to find the book's own entry. If there is none, the chapter
    // that was passed in stands for the book, both on the cover and in the rows.
    const TechConfig* book = TechConfig::TryGet(Util::GetLibraryTechWithoutLevel(tech.id));
    ShowBook(book ? *book : tech, "library_book_closed_regular");
    BuildTechInfoBars(book ? book->id : tech.id);
}

void InfoWinController::BuildTechInfoBars(const std::string& techId) {
    Rows rows;
    // Chapters count from 1 and the last one is included. If chapter 3 isn't configured, the row
    // titled with 2 is followed by the one titled with 4.
    for (int32_t chapter = 1; chapter <= LibraryTreeConfig::CHAPTERS_PER_BOOK; ++chapter)
        AddTechRow(rows, LibraryConfig::ChapterOf(techId, chapter),
                   MiscMessageMgr::GetWithLoc("library_info_bar_title", chapter));
    ResetInfoBars();
    BuildInfoBars(*techTopPanel, *techInfoBarGrid, *techInfoBar, rows);
}

// A capstone has no chapters, so its page gets a single row with an empty subtitle.
void InfoWinController::BuildCapstoneInfoBars(const std::string& techId) {
    Rows rows;
    AddTechRow(rows, techId, {});
    ResetInfoBars();
    BuildInfoBars(*techTopPanel, *techInfoBarGrid, *techInfoBar, rows);
}

void InfoWinController::SetCapstone(const TechConfig& tech, int capstoneState, bool infoOnly) {
    using enum BookcaseSlotController::CapstoneResearchState;
    // The state arrives as a plain int and has to hold a CapstoneResearchState value.
    const auto state = static_cast<BookcaseSlotController::CapstoneResearchState>(capstoneState);
    ShowBook(tech, "library_book_closed_capstone");
    BuildCapstoneInfoBars(tech.id);
    // At most one of these three flags is true. A capstone in either research slot is running, an
    // unlocked one is offered unless infoOnly is set, and a state not named here counts as locked.
    // RESEARCHED, or UNLOCKED with infoOnly, leaves all three false and hides the whole group.
    // infoOnly doesn't affect a running capstone, which can still be sped up.
    const bool isRunning = state == RESEARCHING_FIRST_SLOT || state == RESEARCHING_SECOND_SLOT;
    const bool isOffered = state == UNLOCKED && !infoOnly;
    const bool isLocked = !isRunning && state != UNLOCKED && state != RESEARCHED;
    purchaseGrp->SetActive(isRunning || isOffered || isLocked);
    purchaseButton->SetActive(isOffered);
    instantButton->SetActive(isRunning || isOffered);
    requirementsGrp->SetActive(isLocked);
    if (isRunning) OfferSpeedUp(state == RESEARCHING_FIRST_SLOT);
    if (isOffered) OfferResearch(tech);
    if (isLocked) requirementsLabel->SetText(MiscMessageMgr::GetWithLoc("library_bookcases_requries_completed_tree"));
}

// Captures just the slot, so what is sped up is whatever that slot holds when the button is
// tapped.
void InfoWinController::OfferSpeedUp(bool firstSlot) {
    Util::SetOnClick(instantButton, engine::Callback<>([firstSlot] {
                         WinMgr::HideInfoWin();
                         LibraryWinController::SpeedUpResearch(firstSlot);
                     }));
    const auto [text, isGeneric] = LibraryWinController::GetSpeedUpString(firstSlot);
    instantButtonLabel->SetText(text);
    // A generic text stands alone, so the line about finishing now is blanked instead of keeping
    // an earlier caption.
    instantTimeLabel->SetText(isGeneric ? std::string() : MiscMessageMgr::GetWithLoc("library_finish_now"));
}

// Both buttons close this window and go on in the library with the same technology: one starts the
// normal research, the other asks to confirm the instant one.
void InfoWinController::OfferResearch(const TechConfig& tech) {
    LeadToLibrary(purchaseButton, tech.id, LibraryWinController::AttemptResearchTech);
    LeadToLibrary(instantButton, tech.id, LibraryWinController::ConfirmInstant);
    const LibraryWinController::CostTimeStrings cost = LibraryWinController::GetResearchCostStrings(tech);
    purchaseButtonLabel->SetText(cost.ResearchPriceMessage);
    purchaseTimeLabel->SetText(cost.ResearchTimeMessage);
    instantButtonLabel->SetText(cost.InstantPriceMessage);
    instantTimeLabel->SetText(cost.InstantTimeMessage);
}

void InfoWinController::SetMasterySkillNode(const MasterySkillConfig& config, const EntityController& university) {
    m_entityType = config.target;
    ResetInfoWindow();
    SetTitle(config.GetDisplayName());
    descriptionLabel->SetText(config.GetDescription());
    ShowIcon(config.spriteA);
    Rows rows;
    // The reward shown is that of the level still to be earned. With maxLevel 3 and level 2
    // researched, next is 3 and its reward appears; with level 3 researched, next is 4 and the row
    // is left out.
    const int next = university.GetResearchedMasterySkillLevel(config) + 1;
    if (const int xp = config.GetLevelXPReward(next); xp > 0 && next <= config.maxLevel)
        rows.push_back(InfoBarData::MakeXpReward(xp));
    if (!config.hideInfoBar)
        rows.emplace_back(Util::GetMasterySkillBonusInfoBar(config, university.pm->sm.Masteries().GetSkillData(), true))
            .spriteScale = 1;
    ShowStats(rows);
}

}  // namespace game
