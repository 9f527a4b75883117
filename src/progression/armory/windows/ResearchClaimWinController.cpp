/*
 * Shows one research result at a time and steps through a queue of further ones. A WinMgr function
 * opens the window and calls a Setup method, which fills in texts, icon and figures and ends in
 * Begin; that queues the follow-up action and starts the clip and its sound. A tap runs the front
 * action of m_next, which may set up the next result in this same window. m_isAnimating and m_next
 * together decide whether the hint, the claim button and the tap area are active, so UpdateHints
 * has to follow when either changes in the open window.
 */
#include "progression/armory/windows/ResearchClaimWinController.h"

#include <algorithm>
#include <utility>

#include "battle/army/TroopConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Animation.h"
#include "engine/ui/Templates.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/armory/windows/ResearchFigures.h"
#include "progression/armory/windows/WinMgrResearch.h"
#include "progression/library/TechConfig.h"
#include "ui/info/InfoBarController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

namespace {

constexpr char CLAIM_CLIP[] = "ResearchClaim";

// The keys are pairs of a time in seconds and a value. The card swells from half size past full
// size and settles at 0.4 s; the icon's back starts at 0.3 s, and its glow turns until the clip
// ends at 1.1 s.
engine::AnimationClipPtr MakeClaimClip() {
    using enum engine::AnimationClip::Property;
    constexpr float SECONDS = 1.1f;
    auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = CLAIM_CLIP;
    clip->length = SECONDS;
    clip->tracks = {{"", Scale, {{0, 0.5f}, {0.25f, 1.06f}, {0.4f, 1}}},
                    {"iconBack", Scale, {{0.3f, 0.2f}, {0.7f, 1.15f}, {0.9f, 1}}},
                    {"iconBack/glow", Rotation, {{0.3f, -60}, {SECONDS, 0}}}};
    return clip;
}

}  // namespace

void ResearchClaimWinController::Init() {
    WindowController::Init();
    // The row is a template for ShowFigures. It has to sit outside the grid, because the grid's
    // children are destroyed before each filling.
    m_row->SetParent(&Object(), false);
    m_row->SetActive(false);
    m_card->GetOrAddComponent<engine::Animation>()->AddClip(MakeClaimClip());
    // The button only closes the window and runs nothing from m_next; UpdateHints shows it just
    // when that queue is empty.
    Util::SetOnClick(&m_claim->Object(), engine::Callback<>(this, [] {
        DBG::AddEventHistory("claim_research_win_close_click");
        WinMgr::HideResearchClaim();
    }));
    Util::SetOnClick(m_tapArea, engine::Callback<>(this, [this] { OnTap(); }));
    UpdateHints();
}

// Drops the results that are still queued; their buildings show an icon for them again.
void ResearchClaimWinController::OnDisable() {
    WindowController::OnDisable();
    m_next.clear();
    m_isAnimating = false;
}

// --- what is shown

void ResearchClaimWinController::SetupTroop(TagEnum troop, int level, const Action& next) {
    // A general shows its level even at 1. Another troop is told as upgraded from level 2 on, and
    // as unlocked at level 1.
    const bool isGeneral = TroopConfig::GetType(troop) == TagEnum::general;
    SetupUnit(troop, level,
              isGeneral   ? MiscMessageMgr::GetWithLoc("expedition_general_level_label", level)
              : level > 1 ? MiscMessageMgr::GetWithLoc("claim_window_upgrade_unlocked")
                          : MiscMessageMgr::GetWithLoc("claim_window_troop_unlocked"),
              next);
}

void ResearchClaimWinController::SetupSpell(TagEnum tactic, int level, const Action& next) {
    SetupUnit(tactic, level, MiscMessageMgr::GetWithLoc("expedition_general_level_label", level), next);
}

void ResearchClaimWinController::SetupCoalition(TagEnum coalition, int level, const Action& next) {
    // SetupUnit tells tactics and coalitions apart by the unit itself, so the same path serves
    // both.
    SetupSpell(coalition, level, next);
}

void ResearchClaimWinController::SetupUnit(TagEnum unit, int level, const std::string& levelText, const Action& next) {
    // Must be set before ShowFigures, which switches between the figures and the description by
    // it, and OnTap reads it too.
    m_isTech = false;
    SetTitle(GetResearchedName(unit, level));
    m_level->SetText(levelText);
    m_icon->ShowImage(GetResearchedPicture(unit, level));
    // Compares with the level before: 5 with 4. Level 1 is compared with itself, so no row has a
    // change; that is why rows without one are dropped only above level 1, or a new troop would
    // show nothing.
    std::vector<InfoBarData> figures = GetResearchFigures(unit, std::max(level - 1, 1), level);
    // A troop has many figures, and a level changes few.
    if (level > 1 && Util::IsTroop(unit))
        std::erase_if(figures, [](const InfoBarData& figure) { return figure.changedAmount.empty(); });
    ShowFigures(figures);
    Begin(next);
}

void ResearchClaimWinController::SetupLibraryTech(const TechConfig& tech, const Action& next) {
    m_isTech = true;
    SetTitle(tech.GetDisplayName() + MiscMessageMgr::GetWithLoc("research_complete_title"));
    m_level->SetText(tech.isCapstone
                         ? std::string()
                         : MiscMessageMgr::GetWithLoc("library_info_bar_title", Util::GetLevelFromTechID(tech.id)));
    m_icon->ShowTech(tech.id, tech.isCapstone);
    m_description->SetText(MiscMessageMgr::GetWithLoc("research_complete_discovered", tech.GetDisplayName()) +
                           Extensions::Colorized(tech.GetFormattedDescriptionText(), UIMarkup::darkGreenColor) + "\n" +
                           Extensions::Colorized(tech.GetXPText(), UIMarkup::darkGreenColor));
    // The empty list removes the rows of an earlier result and brings up the description in their
    // place.
    ShowFigures({});
    Begin(next);
}

void ResearchClaimWinController::ShowFigures(const std::vector<InfoBarData>& figures) {
    m_figures->SetActive(!m_isTech);
    m_description->Object().SetActive(m_isTech);
    Util::DestroyChildren(*m_grid, true);
    for (const InfoBarData& figure : figures)
        engine::AddChild(*m_grid, *m_row)->GetComponent<InfoBarController>()->SetData(figure);
    m_grid->GetComponentInParent<engine::ScrollView>()->ResetPosition();
}

// --- going on

void ResearchClaimWinController::Begin(const Action& next) {
    // An empty action is left out, because OnTap calls what it takes from the queue, and calling
    // an empty std::function throws.
    if (next) m_next.push_back(next);
    m_isAnimating = true;
    AudioMgr::Play(TagEnum::level_up);
    m_card->GetComponent<engine::Animation>()->Play(CLAIM_CLIP, [this] { EndAnimation(); });
    UpdateHints();
}

// The action must not be empty, since it is queued without a test.
void ResearchClaimWinController::AddOnContinue(Action next) {
    m_next.push_back(std::move(next));
    UpdateHints();
}

// Runs both from the end of the clip and from a tap that cuts it short; running it twice changes
// nothing more.
void ResearchClaimWinController::EndAnimation() {
    m_isAnimating = false;
    UpdateHints();
}

void ResearchClaimWinController::OnTap() {
    // A tap during the clip jumps to its end. For a unit the same tap then goes on to the next
    // result, while a tech stays and needs another tap.
    if (m_isAnimating) {
        auto* animation = m_card->GetComponent<engine::Animation>();
        // Sampling at the clip's full length of 1.1 s puts the card into its final pose before the
        // clip is stopped.
        animation->Sample(CLAIM_CLIP, MakeClaimClip()->length);
        animation->Stop();
        EndAnimation();
        if (m_isTech) return;
    }
    if (m_next.empty()) return;
    // The action is taken out of the queue before it runs, because it may change the queue: a
    // Setup method adds to it, and closing the window clears it.
    const Action next = std::move(m_next.front());
    m_next.pop_front();
    next();
    // Needed for an action that sets up nothing new; the queue has become shorter, and the claim
    // button may be due.
    UpdateHints();
}

void ResearchClaimWinController::UpdateHints() {
    // While the clip runs, only the tap area is active. After it, a waiting action brings the hint
    // and the tap area, and an empty queue brings the claim button alone.
    const bool isLast = m_next.empty();
    m_claim->Object().SetActive(!m_isAnimating && isLast);
    m_hint->Object().SetActive(!m_isAnimating && !isLast);
    m_tapArea->SetActive(m_isAnimating || !isLast);
}

// The lambda holds its arguments by reference, as do the three below, so Open must run it before
// it returns.
void WinMgr::ShowResearchClaimTroop(TagEnum troop, int level, const Action& onComplete) {
    Open(researchClaimWin(), OVER_OTHERS, [&](auto& win) { win.SetupTroop(troop, level, onComplete); });
}

void WinMgr::ShowResearchClaimSpell(TagEnum spell, int level, const Action& onComplete) {
    Open(researchClaimWin(), OVER_OTHERS, [&](auto& win) { win.SetupSpell(spell, level, onComplete); });
}

void WinMgr::ShowResearchClaimCoalition(TagEnum coalition, int level, const Action& onComplete) {
    Open(researchClaimWin(), OVER_OTHERS, [&](auto& win) { win.SetupCoalition(coalition, level, onComplete); });
}

void WinMgr::ShowResearchClaimLibraryTech(const TechConfig& tech, const Action& onComplete) {
    Open(researchClaimWin(), OVER_OTHERS, [&](auto& win) { win.SetupLibraryTech(tech, onComplete); });
}

REGISTER_WINDOW(ResearchClaimWinController);

}  // namespace game
