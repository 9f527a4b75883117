/*
 * Builds the tree of one branch from its layout and keeps each law in it up to date. The view
 * draws slots and paths from two pools that grow on demand and are filled again when another
 * branch is shown. Placing gives a slot its law and its paths; Init then starts it from the last
 * known data, and Step compares that with the current model, records the difference and plays it.
 * Scrolling waits for the next frame, so a law to look at is remembered until then.
 */
#include "social/laws/windows/CityHallLawsViewController.h"

#include <algorithm>
#include <cfloat>

#include "app/Main.h"
#include "core/flow/UtilWaits.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/laws/LastKnownLaws.h"
#include "social/laws/windows/AllianceLawDetailWinController.h"
#include "social/laws/windows/CityHallWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<CityHallLawPathController> s_lawPath("CityHallLawPathController");
const engine::TemplateComponent<CityHallLawSlotController> s_lawSlot("CityHallLawSlotController");
const engine::TemplateComponent<CityHallLawsViewController> s_lawsView("CityHallLawsViewController");

// Takes channels from 0 to 255 and gives them as shares of 1, so 159 becomes about 0.62. The casts
// matter: whole-number division would turn every channel below 255 into 0.
constexpr engine::Color ColorOfPath(int red, int green, int blue) {
    return {static_cast<float>(red) / 255, static_cast<float>(green) / 255, static_cast<float>(blue) / 255, 1};
}

}  // namespace

// --- paths

void CityHallLawPathController::Paint(engine::Color color) {
    for (const auto& piece : PathSprites) piece->SetColor(color);
}

// The state lives in the colour of the pieces alone, so a later call of this or of Complete simply
// paints over it.
void CityHallLawPathController::SetLocked(bool isLocked) {
    isLocked ? Paint(ColorOfPath(61, 61, 61)) : Paint(ColorOfPath(159, 139, 100));
}

void CityHallLawPathController::Complete() {
    Paint(ColorOfPath(119, 192, 21));
}

// Fits a pooled path to a new layout, whatever it showed before. Sprites without a piece in the
// layout are hidden: with three sprites and two pieces, the one at index 2 goes dark. Pieces
// beyond the number of sprites are not drawn.
void CityHallLawPathController::LoadSaveData(const LawPathConfig& layout) {
    Object().SetActive(true);
    Object().SetLocalPosition(layout.Position);
    DestinationLawId = layout.DestinationLawId;
    for (size_t i = 0; i < PathSprites.size(); ++i) {
        engine::Image& piece = *PathSprites[i];
        piece.Object().SetActive(i < layout.pieces.size() && layout.pieces[i].IsActive);
        // The hidden sprites have no entry in the layout, so this must stay before the reads
        // below.
        if (i >= layout.pieces.size()) continue;
        piece.Object().SetLocalPosition(layout.pieces[i].Position);
        piece.Object().SetLocalRotation(layout.pieces[i].Rotation);
        piece.SetWidth(static_cast<float>(layout.pieces[i].Scale));
    }
    // Every path starts locked; UpdatePostreqs lights it when the level suffices.
    SetLocked(true);
}

// --- a law

void CityHallLawSlotController::OneTimeInit() {
    Util::SetOnClick(detailsButton, engine::Callback<>(this, [this] { ShowDetails(); }));
    infoButton->SetOnClick(engine::Callback<>(this, [this] { ShowInfoWin(); }));
    donateButton->SetOnClick(engine::Callback<>(this, [this] { TryDonate(); }));
}

void CityHallLawSlotController::ShowDetails() const {
    // A place that is still to come has no details, so it is treated like a missing window.
    CityHallWinController* window = m_isComingSoon ? nullptr : WinMgr::AllianceLawWin();
    if (window) window->ShowDetails(LawId, IsCapstone());
}

// A law that was closed again, or has lost points, shows so at once.
void CityHallLawSlotController::Init() {
    m_law = LawId;
    const AllianceLawModel* current = CurrentModel();
    LastKnownLaws& lastKnown = AllianceLawMgr::LastKnownData();
    const AllianceLawModel* known = lastKnown.GetLastKnownLawData(LawId);
    // Only a record that is ahead of the present is corrected here. With 500 points known and 200
    // now, the record drops to 200 and Step finds nothing to play. With 200 known and 500 now it
    // stays, so that the slot starts at 200 and Step plays the gain.
    if (known && (!current || current->Progress < known->Progress)) lastKnown.UpdateLastKnownLawData(LawId, current);
    LoadLaw(LawId, lastKnown.GetLastKnownLawData(LawId));
    m_isComingSoon = Config().IsNull();
    m_resourcePurchaser.ResetNumTaps();
    if (m_isComingSoon) {
        // The slot is reused between branches and may still be subscribed for the law it held
        // before.
        UnsubscribeFromBaseEvents();
        return ApplyState("ComingSoon");
    }
    InitLaw();
    SubscribeToBaseEvents();
    RecheckEverything();
}

// Compares what the slot shows with the current model. A law that is gone is set up anew, one that
// has appeared plays its unlocking, and one with other points plays its progress.
void CityHallLawSlotController::Step() {
    // While this rail runs nothing is played or recorded, so the difference is still there
    // afterwards.
    if (RailsMgr::RailId() == "alliance_laws") return;
    const AllianceLawModel* current = CurrentModel();
    if (!current) {
        if (m_lawModel) Reinit();
    } else if (!m_lawModel) {
        // Recorded before it is played: if the tree is closed halfway, the next Init starts from
        // the new state and does not play it again.
        AllianceLawMgr::LastKnownData().UpdateLastKnownLawData(LawId, current);
        PlayUnlock(*current);
    } else if (current->Progress != m_lawProgress) {
        AllianceLawMgr::LastKnownData().UpdateLastKnownLawData(LawId, current);
        ShowProgress(*current);
    }
}

void CityHallLawSlotController::Reinit() {
    AllianceLawMgr::LastKnownData().UpdateLastKnownLawData(LawId, CurrentModel());
    BaseAllianceLawWinController::Reinit();
}

void CityHallLawSlotController::OnContributionAttemptComplete(uint16_t multiplier, int32_t crownBonus) {
    BaseAllianceLawWinController::OnContributionAttemptComplete(multiplier, crownBonus);
    // The player has just seen the result of this donation, so it must not be played as news at
    // the next opening.
    AllianceLawMgr::LastKnownData().UpdateLastKnownLawData(LawId, CurrentModel());
}

// A path lights up once this law has the level that the next one needs.
void CityHallLawSlotController::UpdatePostreqs() {
    for (const auto& path : Paths) {
        const auto& needed = AllianceLawDataConfig::Current().GetLawConfig(path->DestinationLawId).Prerequisites;
        const auto own = std::ranges::find(needed, LawId, &AllianceLawPrereqConfig::LawId);
        // If the next law needs level 3 of this one, the path is locked at level 2, as 3 > 2, and
        // lit from 3 on. A destination that doesn't list this law keeps it locked, and that test
        // must come before own is read.
        path->SetLocked(!m_lawModel || own == needed.end() || own->Level > m_currentLevel);
    }
}

// --- the tree

CityHallLawSlotController& CityHallLawsViewController::SlotAt(size_t index) {
    // Adds at most one slot, so indexes must be asked for in rising order from 0, as Show does.
    if (index >= m_slots.size()) {
        engine::SceneObject* copy = engine::AddChild(scroll->Object(), *slotTemplate);
        m_slots.emplace_back(copy->GetComponent<CityHallLawSlotController>());
    }
    return *m_slots[index];
}

CityHallLawPathController& CityHallLawsViewController::TakePath() {
    // Paths below m_usedPaths belong to slots of the present branch. Show sets the count back to 0
    // before placing, which frees them all for reuse.
    if (m_usedPaths >= m_paths.size()) {
        engine::SceneObject* copy = engine::AddChild(scroll->Object(), *pathTemplate);
        m_paths.emplace_back(copy->GetComponent<CityHallLawPathController>());
    }
    return *m_paths[m_usedPaths++];
}

void CityHallLawsViewController::Place(CityHallLawSlotController& slot, const LawSlotConfig& place) {
    slot.LawId = place.LawId;
    slot.Object().SetLocalPosition(place.LocalPosition);
    slot.Object().SetName(IsLaw(place.LawId) ? std::string(ToText(place.LawId)) : "ComingSoon");
    // The old entries point to pooled paths that may by now belong to another slot.
    slot.Paths.clear();
    for (const LawPathConfig& path : place.Paths) {
        slot.Paths.emplace_back(&TakePath());
        slot.Paths.back()->LoadSaveData(path);
    }
    slot.Object().SetActive(true);
}

void CityHallLawsViewController::Show(AllianceBranch branch) {
    // Slots and paths are placed again only for another branch. Init below runs at each call, so
    // that showing the same branch again still brings its laws up to date.
    if (branch != m_branch) {
        m_branch = branch;
        m_usedPaths = 0;
        const std::vector<LawSlotConfig>& places = AllianceLawDataConfig::Current().GetLayoutConfig(branch).LawSlots;
        m_usedSlots = places.size();
        for (size_t i = 0; i < places.size(); ++i) Place(SlotAt(i), places[i]);
        // Hides what a larger branch left over: with nine slots in the pool and six in use, those
        // at 6 to 8. For the paths this works only after all slots are placed, when m_usedPaths is
        // final.
        for (size_t i = m_usedSlots; i < m_slots.size(); ++i) m_slots[i]->Object().SetActive(false);
        for (size_t i = m_usedPaths; i < m_paths.size(); ++i) m_paths[i]->Object().SetActive(false);
    }
    for (size_t i = 0; i < m_usedSlots; ++i) m_slots[i]->Init();
    // Its size is known once it has been laid out.
    m_lookedAt = AllianceLaw::NONE;
    // The law is read when the callback runs, not now. A LookAt that follows Show in the same
    // frame is thus repeated with the final sizes; without one, the law is NONE and the tree stays
    // at its start. The view may be gone by then, hence the test of self.
    Util::WaitForNextFrame([self = engine::Ref(this)] {
        if (!self) return;
        self->scroll->ResetPosition();
        self->LookAt(self->m_lookedAt, self->m_covered);
    });
}

CityHallLawSlotController* CityHallLawsViewController::GetSlot(AllianceLaw law) const {
    // Slots past m_usedSlots keep the laws of an earlier branch and must not be searched. IsLaw
    // keeps NONE from matching a place that is still to come.
    for (size_t i = 0; i < m_usedSlots; ++i)
        if (m_slots[i]->LawId == law && IsLaw(law)) return m_slots[i].Get();
    return nullptr;
}

bool CityHallLawsViewController::IsInLastColumn(AllianceLaw law) const {
    const CityHallLawSlotController* slot = GetSlot(law);
    float first = FLT_MAX, last = -FLT_MAX;
    for (size_t i = 0; i < m_usedSlots; ++i) {
        first = std::min(first, m_slots[i]->Object().LocalPosition().x);
        last = std::max(last, m_slots[i]->Object().LocalPosition().x);
    }
    // With columns at 0, 200 and 400 this holds for laws at 400. A tree of a single column has
    // last equal to first and gives false, as does an empty one, where last stays below first.
    return slot && last > first && slot->Object().LocalPosition().x >= last;
}

// Moves the tree so that the law stands in the middle of what can be seen, as far as its ends allow.
void CityHallLawsViewController::LookAt(AllianceLaw law, float covered) {
    // Stored even if the law isn't found, as the callback of Show reads both values.
    m_lookedAt = law;
    m_covered = covered;
    const CityHallLawSlotController* slot = GetSlot(law);
    if (!slot) return;
    const engine::Rect content = scroll->ContentRect(), view = scroll->GetPanel()->LocalRect();
    const engine::Vector3 place = slot->Object().LocalPosition();
    const auto share = [](float at, float start, float length, float shown, float hidden) {
        // Puts the law in the middle of the uncovered part. At 700 in a content of 1000 from 0,
        // with 400 shown and 100 of them hidden, the view must start at 700 - 150 = 550, which is
        // 550 / 600 or about 0.92 of the way. Content that fits returns early, which also avoids
        // dividing by zero.
        return length <= shown ? 0.0f : std::clamp((at - start - (shown - hidden) / 2) / (length - shown), 0.0f, 1.0f);
    };
    // The vertical share is turned round, so that in a tree taller than the view the greatest y
    // gives 0. Only the width can be covered.
    scroll->SetShare(share(place.x, content.x, content.width, view.width, covered),
                     1 - share(place.y, content.y, content.height, view.height, 0));
}

}  // namespace game
