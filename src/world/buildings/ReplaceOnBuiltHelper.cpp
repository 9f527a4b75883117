/*
 * Lets the player build another kind in the place of a placeholder entity. The action icon starts
 * a replacement through an item purchaser, whose overlay leads to either confirming or cancelling.
 * Confirming completes the purchase and removes the placeholder, while cancelling puts it back on
 * the grid and shows it again. The purchaser exists only from the start of a placement on, so the
 * later steps test it first.
 */
#include "world/buildings/ReplaceOnBuiltHelper.h"

#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/display/Display.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/WorldGrid.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/ConfirmationOverlay.h"

namespace game {

namespace {
// Remembers whose placement was started last, so that the static CancelPlacement can find it
// without being given an entity.
engine::Ref<EntityController> s_beingReplaced;
}

ReplaceOnBuiltHelperConfig::ReplaceOnBuiltHelperConfig(const BXmlNode& node)
    : replaceType(Util::BXmlTagEnumNoEdit(node, "replaceType")) {}

ReplaceOnBuiltHelper::ReplaceOnBuiltHelper(EntityController& entity) : EntityHelper(entity) {}

ReplaceOnBuiltHelper::~ReplaceOnBuiltHelper() = default;

void ReplaceOnBuiltHelper::InitOnceOnCreateNew() {
    m_stateMachine.Register(STATE_IDLE, StateMachine::ON_ENTER, [this] { UpdateDisplay(false); });
}

void ReplaceOnBuiltHelper::Reset() {
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    m_itemPurchaser = nullptr;
    m_inSimulation = false;
}

void ReplaceOnBuiltHelper::SimTick() {
    if (m_inSimulation) m_stateMachine.Tick();
}

void ReplaceOnBuiltHelper::OnSoftReset() {
    // A soft reset drops the purchase only; unlike Cancel, it does not put the placeholder back on
    // the grid.
    if (m_itemPurchaser) m_itemPurchaser->CancelPurchase(true);
    m_itemPurchaser = nullptr;
}

JsonValue ReplaceOnBuiltHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"nextState", m_stateMachine.nextState}});
}

void ReplaceOnBuiltHelper::LoadObject(const JsonValue&) {
    m_stateMachine.nextState = STATE_IDLE;  // the only state
    // Nothing is read from the save, since there is just one state to be in.
    m_stateMachine.ReenterCurrentState();
}

void ReplaceOnBuiltHelper::UpdateDisplay(bool) {
    if (ec.display) ec.display->changeState("level_1", {.forceRebuild = true});
}

void ReplaceOnBuiltHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    list.push_back(ActionIconData::Make("action_build", "upgrade"));
    list.back().action =
        ActLater<ReplaceOnBuiltHelper>(ec, [](ReplaceOnBuiltHelper& helper) { helper.BeginPlacement(); });
}

void ReplaceOnBuiltHelper::BeginPlacement() {
    Main::AddToSoftResetCallbackList(ec);
    m_itemPurchaser = std::make_unique<ItemPurchaser>();
    ConfirmationOverlay* overlay = m_itemPurchaser->StartReplace(ec.c->replaceOnBuiltHelperConfig->replaceType, ec);
    // No overlay means that no placement began. The placeholder stays visible, and dropping the
    // purchaser turns a later Confirm or Cancel into a no-op.
    if (!overlay) {
        m_itemPurchaser = nullptr;
        return;
    }
    s_beingReplaced = &ec;
    if (ec.display) ec.display->Hide();
    overlay->SetConfirmationAction(
        ActLater<ReplaceOnBuiltHelper>(ec, [](ReplaceOnBuiltHelper& helper) { helper.Confirm(); }));
    overlay->SetCancelVisibility(!RailsMgr::NoCancel());
    overlay->SetCancelAction(ActLater<ReplaceOnBuiltHelper>(ec, [](ReplaceOnBuiltHelper& helper) { helper.Cancel(); }));
}

void ReplaceOnBuiltHelper::Confirm() {
    if (!m_itemPurchaser) return;
    // A refusal with text is shown to the player, and one with empty text ends the attempt
    // silently. Either way the placeholder and the purchaser stay, so the overlay's action can be
    // tried again.
    if (const ItemPurchaser::Refusal refusal = m_itemPurchaser->CompleteReplacement())
        return refusal->empty() ? void() : GlobalMessage::Add(*refusal);
    DestroyMe();
}

// Puts the placeholder back on the grid, from which the placement had removed it.
void ReplaceOnBuiltHelper::Cancel() {
    if (!m_itemPurchaser || !m_itemPurchaser->ItemToPurchase()) return;
    m_itemPurchaser->CancelPurchase(true);
    // The pair takes the entity through a building start and completion at once, which is how it
    // gets its place on the grid back.
    World::StartObjectBuilding(ec);
    World::CompleteObjectBuilding(ec);
    if (ec.display) ec.display->Show();
    UpdateDisplay(false);
}

void ReplaceOnBuiltHelper::CancelPlacement() {
    // The reference is cleared before the cancel, so a second call finds nothing to do.
    const engine::Ref<EntityController> placeholder = std::exchange(s_beingReplaced, nullptr);
    if (auto* helper = placeholder ? placeholder->Get<ReplaceOnBuiltHelper>() : nullptr) helper->Cancel();
}

void ReplaceOnBuiltHelper::DestroyMe() {
    // Reported first, while the entity and its id are still in use.
    RailsMgr::OnReplaced(ec.entityId, 1);
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
}

REGISTER_HELPER(ReplaceOnBuiltHelper, ReplaceOnBuiltHelperConfig);

}  // namespace game
