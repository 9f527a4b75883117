/*
 * Lets the player choose the general for one expedition slot. The picker makes one card for each
 * kind that the home castle lists, and a card that is chosen passes its kind to
 * Expeditions::SetGeneral and then runs the callback its opener gave. A card stores just the
 * slot's number and that callback. It looks the slot up again when it draws or is tapped, so it
 * follows changes made in the meantime.
 */
#include "liveops/expeditions/windows/AddGeneralWinController.h"

#include <utility>

#include "battle/training/UtilGenerals.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Button.h"
#include "engine/ui/Templates.h"
#include "liveops/expeditions/Expeditions.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

const engine::TemplateComponent<ExpeditionGeneralController> s_expeditionGeneral("ExpeditionGeneralController");
const engine::TemplateComponent<AddGeneralWinController> s_generalPicker("AddGeneralWinController");

}  // namespace

void ExpeditionGeneralController::Init(TagEnum general, EntityController& castle, int slot,
                                       std::function<void()> onDone) {
    m_slot = slot;
    m_onDone = std::move(onDone);
    SetGeneral(general, castle);
    UpdateUI();
}

// Compares by kind, so a slot without a record, or one with another general, counts as not here.
bool ExpeditionGeneralController::IsHere() const {
    const ExpeditionInfo* expedition = Expeditions::Slot(m_slot);
    return expedition && expedition->general == GetKind();
}

// Two cases give a button: a free general, and one who boards elsewhere. If he waits at slot 0 and
// the picker is open for slot 2, the state is Boarding and IsHere is false, so canChange holds and
// the label offers the transfer. At slot 0 itself the same state shows the active label and no
// button.
void ExpeditionGeneralController::ShowState(State state) {
    const bool isHere = IsHere(), canChange = state == State::Boarding && !isHere;
    const bool isInCastle = state == State::Active || state == State::Training;
    ShowUnit(isHere || state == State::Available);
    ShowRequirement(isHere || canChange ? std::string()
                    : isInCastle        ? MiscMessageMgr::GetWithLoc("unavailable_general_castle")
                                        : GetBusyText(state));
    activeLabel->SetActive(isHere);
    activateButton->SetActive(canChange || state == State::Available);
    costLabel->SetText(MiscMessageMgr::GetWithLoc(canChange ? "action_free_transfer" : "add_general_label"));
}

void ExpeditionGeneralController::OnActivate() {
    DBG::AddEventHistory("expedition_add_general_" + ToText(GetKind()));
    const State state = GetState();
    if (state == State::Available) return Board();
    if (state != State::Boarding || IsHere()) return;
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("alliance_leave_confirmation_title"),
        MiscMessageMgr::GetWithLoc("expedition_reassign_general_body", Util::GetDisplayName(GetKind())),
        engine::Callback<>(this, [this] {
            // The ship he waits at may leave while the question is open, so the state is read
            // again before he is moved.
            if (GetState() == State::Boarding) Board();
        }));
}

void ExpeditionGeneralController::Board() const {
    Expeditions::SetGeneral(m_slot, GetKind());
    m_onDone();
}

void ExpeditionGeneralController::RecordFinishClick() const {
    DBG::AddEventHistory("expedition_speed_up_" + ToText(GetKind()));
}

void AddGeneralWinController::Show(int slot, const std::function<void()>& onDone) {
    EntityController* castle = Util::GetHomeCastle();
    // Without a home castle the list is empty: the grid gets no cards, but the button for no
    // general still works.
    const std::vector<TagEnum> generals = castle ? castle->GetTroopTypes() : std::vector<TagEnum>();
    const auto cards = ResizeSlotList<ExpeditionGeneralController>(*m_grid, *m_card, generals.size());
    for (size_t i = 0; i < generals.size(); ++i) cards[i]->Init(generals[i], *castle, slot, onDone);
    m_scroll->ResetPosition();
    m_noGeneral->SetOnClick(engine::Callback<>([slot, onDone] {
        // NULL_TAG empties the slot's place for a general. The slot and the callback are captured
        // by value because the tap comes after Show has returned.
        Expeditions::SetGeneral(slot, TagEnum::NULL_TAG);
        onDone();
    }));
}

}  // namespace game
