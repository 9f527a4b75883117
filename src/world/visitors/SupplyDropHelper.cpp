/*
 * Runs a box in the city. Its details are set at creation or loaded from a save; each tick at home
 * then decides whether it may stay and updates its guitar pick. Opening it shows the mystery box
 * window, and the finished claim deletes the box. The event hash in the loot separates two kinds:
 * an event's box needs its running event both to open and to stay, while an emissary's box takes
 * its window from its own config and isn't removed by time.
 */
#include "world/visitors/SupplyDropHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/visitors/SupplyDropEventConfig.h"

namespace game {

SupplyDropHelperConfig::SupplyDropHelperConfig(const BXmlNode& node)
    : lootTable(Util::BXmlString(node, "lootTable", "")),
      boxTitleId(Util::BXmlString(node, "boxTitleId", "")),
      boxBaseSprite(Util::BXmlString(node, "boxBaseSprite", "")),
      boxTopOpen(Util::BXmlString(node, "boxTopOpen", "")),
      boxTopClosed(Util::BXmlString(node, "boxTopClosed", "")),
      guitarPickId(Util::BXmlEnum(node, "guitarPickId", GuitarPick::Icon::Loot)) {}

const SupplyDropHelperConfig& SupplyDropHelper::Config() const {
    return *ec.c->supplyDropHelperConfig;
}

// The shorter overload sets what both kinds of box share. The other fields come from the event and
// stay empty for an emissary's box, which then falls back to the default look and the configured
// pick.
void SupplyDropHelper::SetSupplyDropDetails(const SupplyDropLoot& loot, const SupplyDropEventConfig& event) {
    SetSupplyDropDetails(loot, event.actionIcon);
    m_guitarPickIcon = event.guitarPick;
    m_spriteAssetName = event.sprite;
    m_lootTableId = event.lootTableId;
}

void SupplyDropHelper::SetSupplyDropDetails(const SupplyDropLoot& loot, const std::string& actionIcon) {
    m_supplyDropLoot = loot;
    m_actionIcon = actionIcon;
}

// Loading a null save resets the saved fields through the same code as a real load. The state of
// the pick isn't saved, so it is cleared by hand.
void SupplyDropHelper::Reset() {
    m_guitarPick = nullptr;
    m_guitarPickDismissed = false;
    LoadObject(JsonValue::Null());
}

// The event must still be the one that the box came from, and the box's own end date must not have
// passed. With an end date of 500 the box is still valid at 500, but not at 501. An emissary's box
// has an empty hash, so it doesn't match an event that has one.
const SupplyDropEventConfig* SupplyDropHelper::RunningEvent() const {
    const SupplyDropEventConfig* event = Main::gameConfig().supplyDropEventConfig.get();
    return event && event->dataHash == GetEventHash() && m_supplyDropLoot.endDate >= Main::getTime() ? event : nullptr;
}

void SupplyDropHelper::SimTick() {
    if (!Main::IsAtPeacefulHome()) return;
    // Returns at once, since a removed box must not get a new pick. In the map editor an event's
    // box stays even without its event.
    if (IsEventSupplyDrop() && !RunningEvent() && !GlobalVars::inMapEditorMode) return DeleteSelf();
    UpdateGuitarPick();
}

// The pick is attached on a later tick if the overlay component isn't there yet, and again if the
// held one no longer belongs to this entity. After a dismissal no new one is made, and an existing
// one is hidden.
void SupplyDropHelper::UpdateGuitarPick() {
    if (!m_guitarPick || !m_guitarPick->IsOf(ec)) {
        if (m_guitarPickDismissed || !ec.GetOverlayComponent()) return;
        m_guitarPick =
            Util::AttachGuitarpickToGameObject(ec, RVGUtil::ParseEnumDefault(m_guitarPickIcon, Config().guitarPickId));
    }
    if (m_guitarPick) m_guitarPick->Object().SetActive(!m_guitarPickDismissed);
}

// The event's sprite chooses among the looks that the kind has.
void SupplyDropHelper::UpdateDisplay(bool) {
    if (m_spriteAssetName.empty() || !ec.ShowDisplayState(m_spriteAssetName)) ec.ShowDisplayState("default");
}

// The dismissal isn't saved, so the pick shows again after a reload.
void SupplyDropHelper::Select() {
    if (!GlobalVars::inMapEditorMode) m_guitarPickDismissed = true;
}

void SupplyDropHelper::OnMoveComplete(const MoveEnd& end) {
    if (end.saveEntity) Main::UpdateEntity(ec);
}

void SupplyDropHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_open_present", InternedText(m_actionIcon)));
    icon.title = MiscMessageMgr::GetInterned("action_open");
    icon.action = [this] { ShowMysteryBoxWin(); };
}

// An event's box whose event is over opens nothing, even if SimTick hasn't removed it yet. Only an
// emissary's box may go on without an event, and its window is then built from the config.
void SupplyDropHelper::ShowMysteryBoxWin() {
    const SupplyDropEventConfig* event = RunningEvent();
    if (!event && !m_supplyDropLoot.isEmissary) return;
    const SupplyDropHelperConfig& config = Config();
    WinMgr::ShowMysteryBoxWin({
        .form = BoxOpening::Form::SupplyDrop,
        .box = event ? MysteryBox::GetFromSupplyDropEvent(*event, m_supplyDropLoot)
                     : MysteryBox::GetSimple(MiscMessageMgr::GetWithLoc(config.boxTitleId), {},
                                             {config.boxBaseSprite, config.boxTopClosed, config.boxTopOpen},
                                             config.lootTable),
        .source = m_supplyDropLoot.id,
        .onFinishClaim =
            [box = EntityController::Ref(&ec)] {
                // The claim finishes later, when the box may already be gone or the player may
                // have left the city, so both are checked first.
                if (box && Main::IsAtPeacefulHome()) box->Get<SupplyDropHelper>()->DeleteSelf();
            },
    });
}

// A box that has left the simulation is skipped, so a second call, say from a claim after the
// event's end, does nothing. The selection is dropped while the entity is still there, and the
// flush sends the batched requests without waiting for more.
void SupplyDropHelper::DeleteSelf() {
    if (!ec.InSimulation) return;
    if (GameInputArbitrator::isSelected(ec)) GameInputArbitrator::DoUnselect(false);
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
    ServerHVMREST::FlushAllBatches();
}

JsonValue SupplyDropHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_lootDrop", m_supplyDropLoot.GetSaveObject()},
                               {"m_guitarPickIcon", m_guitarPickIcon},
                               {"m_spriteAssetName", m_spriteAssetName},
                               {"m_actionIcon", m_actionIcon},
                               {"m_lootTableId", m_lootTableId}});
}

// The keys must match those in GetSaveObject, or the field is lost on the next load.
void SupplyDropHelper::LoadObject(const JsonValue& save) {
    m_supplyDropLoot = SupplyDropLoot::LoadObject(save["m_lootDrop"]);
    m_guitarPickIcon = save["m_guitarPickIcon"].ToText();
    m_spriteAssetName = save["m_spriteAssetName"].ToText();
    m_actionIcon = save["m_actionIcon"].ToText();
    m_lootTableId = save["m_lootTableId"].ToText();
}

REGISTER_HELPER(SupplyDropHelper, SupplyDropHelperConfig);

}  // namespace game
