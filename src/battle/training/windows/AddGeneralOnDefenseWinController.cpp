/*
 * Fills the window in which the player picks a general for a defence post, and carries out the
 * choice. OnShow makes one slot for each general that the castle offers and binds it to the post.
 * A click changes the post through the functions in UtilGenerals, not the slot itself; Update
 * later sees a new army version and redraws all slots.
 */
#include "battle/training/windows/AddGeneralOnDefenseWinController.h"

#include "battle/army/TroopMgr.h"
#include "battle/training/UtilGenerals.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<AddGeneralSlotController> s_addGeneralSlot("AddGeneralSlotController");

}  // namespace

void AddGeneralSlotController::Init(TagEnum general, EntityController& castle, EntityController& generalDefender) {
    SetGeneral(general, castle);
    m_generalDefender = &generalDefender;
    Util::SetOnClick(deactivateButton, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("add_general_on_defense_deactivate_general_" + ToText(GetKind()));
                         // Tested again at the click, since the general may have left the post
                         // after the slot was last drawn.
                         if (IsOnDefenseHere()) Util::DeactivateOnDefense(*m_generalDefender, GetKind());
                     }));
}

bool AddGeneralSlotController::IsOnDefenseHere() const {
    return m_generalDefender && Util::IsGeneralActiveAt(*m_generalDefender, GetKind());
}

void AddGeneralSlotController::ShowState(State state) {
    // Being at this post outweighs the state: the unit is shown without a requirement text and
    // with the button to remove it. Otherwise only an available general is shown as usable, and
    // the text tells whether the castle or something else keeps it busy.
    const bool isHere = IsOnDefenseHere();
    const bool isInCastle = state == State::Active || state == State::Training;
    ShowUnit(isHere || state == State::Available);
    ShowRequirement(isHere       ? std::string()
                    : isInCastle ? MiscMessageMgr::GetWithLoc("unavailable_general_castle")
                                 : GetBusyText(state));
    deactivateButton->SetActive(isHere);
    const bool isFree = !m_generalDefender || m_generalDefender->GetActiveGenerals().empty();
    costLabel->SetText(MiscMessageMgr::GetWithLoc(isFree ? "add_general_label" : "wonder_replace_action"));
}

void AddGeneralSlotController::OnActivate() {
    DBG::AddEventHistory("add_general_on_defense_add_general_" + ToText(GetKind()));
    // Clicks in any other state are recorded but change nothing.
    if (m_generalDefender && GetState() == State::Available) Util::AddOnDefense(*m_generalDefender, GetKind());
}

void AddGeneralSlotController::RecordFinishClick() const {
    DBG::AddEventHistory("add_general_on_defense_speed_up_" + ToText(GetKind()));
}

void AddGeneralOnDefenseWinController::OnShow(EntityController& generalDefender) {
    EntityController* castle = Util::GetHomeCastle();
    // Without a castle the list is empty, so the loop below never dereferences the null pointer.
    const std::vector<TagEnum> generals = castle ? castle->GetTroopTypes() : std::vector<TagEnum>();
    m_slots = ResizeSlotList<AddGeneralSlotController>(*addGeneralGrid, *addGeneralSlot, generals.size());
    for (size_t i = 0; i < generals.size(); ++i) m_slots[i]->Init(generals[i], *castle, generalDefender);
    scrollView->ResetPosition();
    UpdateUI();
}

void AddGeneralOnDefenseWinController::UpdateUI() {
    // Stored with each redraw, so that Update doesn't redraw again until the army changes once
    // more.
    m_shownArmyVersion = TroopMgr::GetVersion();
    for (AddGeneralSlotController* slot : m_slots) slot->UpdateUI();
}

void AddGeneralOnDefenseWinController::Update(float) {
    if (m_shownArmyVersion != TroopMgr::GetVersion()) UpdateUI();
}

REGISTER_WINDOW(AddGeneralOnDefenseWinController);

}  // namespace game
