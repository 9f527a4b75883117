/*
 * Puts a general's figure on an event building, lets the base class send the general into defence,
 * and hands out tactics at home. The configuration names the general, the bonuses and the places
 * by level. At home the tick shows a pick once the wait is over; a tap on it leads through
 * DoHarvest to the collection, which fills the player's inventory and starts the next wait. The
 * figure is held by a reference that may be empty, so the methods that use it check it first.
 */
#include "liveops/events/buildings/EventGeneralBuildingHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/EventsSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "progression/wonders/PowerCooldown.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

EventGeneralBuildingHelperConfig::EventGeneralBuildingHelperConfig(const BXmlNode& node)
    : GeneralDefenceConfig(node),
      generalType(Util::BXmlTagEnumNoEdit(node, "generalType")),
      description(Util::BXmlString(node, "description", "")) {
    for (const BXmlNode& entry : node.FindChild("bonuses").FindChildren("bonus")) {
        // Bonuses of one type share a list in the order of the file. A list is made only when a
        // bonus goes into it, so a list that is found is not empty.
        EventGeneralBonus bonus = EventGeneralBonus::GetByXml(entry);
        eventGeneralBonuses.GetOrAdd(bonus.bonusType).push_back(std::move(bonus));
    }
    // A node without a level is filed under level 0.
    for (const BXmlNode& level : node.FindChildren("placements"))
        placements.Set(Util::BXmlInt(level, "level", 0), GarrisonedDefenderHelperConfig::ReadPlacements(level));
}

const EventGeneralBuildingHelperConfig& EventGeneralBuildingHelper::Config() const {
    return *ec.c->eventGeneralBuildingHelperConfig;
}

// --- defence

void EventGeneralBuildingHelper::Reset() {
    GeneralDefence::Reset();
    m_shouldDefend = true;
    m_bonusStartTime = 0;
    m_hideDisabledPick = false;
    m_stationedGeneral = nullptr;
    m_pick.Forget();
}

void EventGeneralBuildingHelper::OnAddedToSimulation() {
    // The configured general is the only one on both lists, and they are filled before the base
    // class runs, so that it finds them ready.
    m_activeGeneral = m_worldWarGenerals = {Config().generalType};
    GeneralDefence::OnAddedToSimulation();
    // A figure that is already there is kept, so that a second call doesn't put another one beside
    // it.
    if (!m_stationedGeneral) StationGeneral();
}

void EventGeneralBuildingHelper::OnRemovedFromSimulation() {
    m_pick.Forget();
    // The figure is an entity of its own and has to be dismissed along with the building; the
    // reference is cleared afterwards.
    if (m_stationedGeneral) GarrisonedDefenderHelper::Dismiss(*m_stationedGeneral);
    m_stationedGeneral = nullptr;
}

bool EventGeneralBuildingHelper::IsEnemy(const EntityController& unit) const {
    return !unit.HasTag(TagEnum::defender) && !unit.IsDead();  // also aircraft, if the configuration watches for them
}

void EventGeneralBuildingHelper::SetGeneralDefend(bool shouldDefend) {
    m_shouldDefend = shouldDefend;
    Main::UpdateEntity(ec);
}

// --- the figure on the building

void EventGeneralBuildingHelper::StationGeneral() {
    // Without a place for this level, a display or an owner the building simply has no figure.
    const auto places = GarrisonedDefenderHelperConfig::ForLevel(Config().placements, ec.GetLevel());
    if (places.empty() || !ec.display || !ec.pm) return;
    EntityController* general = EntityFactory::CreateEntityByConfig(Config().generalType, *ec.pm);
    if (!general) return;
    m_stationedGeneral = general;
    // The figure takes the level of the player's own troops of this kind, not the building's.
    general->SetLevel(ec.pm->GetTroopLevel(Config().generalType));
    GarrisonedDefenderHelper::HangOn(ec, *general);
    general->ChangeDisplayState(TagEnum::idle, TagEnum::se);
    GarrisonedDefenderHelper::Place(*general, places.front());
    ShowDefenders();
}

void EventGeneralBuildingHelper::HideDefenders() {
    if (m_stationedGeneral) m_stationedGeneral->display->Hide();
}

void EventGeneralBuildingHelper::ShowDefenders() {
    if (!m_stationedGeneral) return;
    Display& display = *m_stationedGeneral->display;
    // Glow and level are hidden anew at each showing, be it after the stationing or after a move.
    display.Show();
    display.HideGeneralGlow();
    display.HideGeneralLevel();
}

// --- the general's tactics

const EventGeneralBonus* EventGeneralBuildingHelper::GetPower() const {
    // Only the first bonus of this type counts. The front is there to take, since the constructor
    // adds a list together with its first bonus.
    const auto* powers = Config().eventGeneralBonuses.Find(TagEnum::event_summon_general_spell);
    return powers ? &powers->front() : nullptr;
}

// Joins the bonus key, "_level_" and the general's level: a level of 3 gives a tag that ends in
// "_level_3". GetFreeSpells counts NULL_TAG as nothing to give.
TagEnum EventGeneralBuildingHelper::GetSpellTagWithLevel(const EventGeneralBonus& power) const {
    return Tag::FindByParts({ToText(power.key), "_level_", std::to_string(ec.pm->GetTroopLevel(Config().generalType))});
}

// With an amount of 3 and 1 in the inventory, 2 are free. With 4 held the result is -1, so callers
// compare with 1 and not with 0.
int32_t EventGeneralBuildingHelper::GetFreeSpells() const {
    const EventGeneralBonus* power = GetPower();
    const TagEnum spell = power ? GetSpellTagWithLevel(*power) : TagEnum::NULL_TAG;
    return spell == TagEnum::NULL_TAG ? 0 : power->amount - ec.pm->GetSpellCount(spell);
}

double EventGeneralBuildingHelper::GetElapsed() const {
    return Main::getTime() - m_bonusStartTime;
}

// A general without tactics is never on cooldown, so callers that need tactics ask GetPower as
// well.
bool EventGeneralBuildingHelper::OnCooldown() const {
    return GetPower() && GetElapsed() < GlobalVars::EVENT_GENERAL_COLLECT_PROCESS_TIME;
}

void EventGeneralBuildingHelper::TickAtHome() {
    if (!GetPower() || OnCooldown()) return;
    const bool canTake = GetFreeSpells() >= 1;
    // A full inventory still shows a disabled pick, until a tap has explained why. After that it
    // stays away until there is room, which also clears the flag.
    if (m_hideDisabledPick && !canTake) return;
    m_hideDisabledPick = false;
    const TagEnum general = Config().generalType;
    if (GuitarPickController* pick = m_pick.Show(GuitarPick::Icon::Event_General_Building, canTake)) {
        const int32_t level = ec.pm->GetTroopLevel(general);
        pick->SetGeneralIcon(Util::GetUnitSpriteName(general, level));
        pick->SetShieldLabel(std::to_string(level));
    }
}

void EventGeneralBuildingHelper::CollectGeneralPowerSpell() {
    const EventGeneralBonus* power = GetPower();
    if (!power || !m_pick.IsShown()) return;
    m_pick.Hide();
    const TagEnum spell = GetSpellTagWithLevel(*power);
    // Counted once before the loop, because each spell added lowers the number that is free.
    const int32_t free = GetFreeSpells();
    m_hideDisabledPick = free < 1;
    // This way out doesn't start the wait, so the player can collect as soon as a tactic has been
    // used.
    if (m_hideDisabledPick)
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("wonder_spell_cap_error", SpellMgr::GetDisplayName(spell)));
    for (int32_t i = 0; i < free; ++i) ec.pm->AddToSpellInventory(spell);
    ec.AddBubbleText(MiscMessageMgr::GetWithLoc("wonder_received_bonus", free, SpellMgr::GetDisplayName(spell)));
    // The wait begins only here, after something was given, and the save below then holds both.
    m_bonusStartTime = Main::getTime();
    if (ec.IsSelected()) ShowGiftBar(ec, true);
    Main::UpdateEntity(ec);
    Main::SavePlayerState();  // in one batch: the gift and the wait for the next
}

void EventGeneralBuildingHelper::RenderTick() {
    // The bar belongs to the selected building and is brought up to date with each rendered frame:
    // progress during the wait, none after it.
    if (!ec.IsSelected() || !GetPower() || !Main::IsAtPeacefulHome()) return;
    if (OnCooldown())
        PowerCooldown::UpdateBar(ec, GetElapsed(), GlobalVars::EVENT_GENERAL_COLLECT_PROCESS_TIME);
    else
        ShowGiftBar(ec, false);
}

void EventGeneralBuildingHelper::Select() {
    if (Main::IsAtPeacefulHome() && OnCooldown()) ShowGiftBar(ec, true);
}

void EventGeneralBuildingHelper::Unselect() {
    if (OnCooldown()) ShowGiftBar(ec, false);
}

void EventGeneralBuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const TagEnum general = Config().generalType;
    list.push_back(Defence::Row("info_window_event_deploy_general",
                                TroopConfig::GetDisplayName(general, ec.GetNation(), ec.pm->GetTroopLevel(general)),
                                "icon_action_defender_type"));
}

// --- saving

JsonValue EventGeneralBuildingHelper::GetSaveObject() {
    // m_hideDisabledPick isn't saved, so after a load the disabled pick can appear once more.
    return JsonValue::MakeMap({{"m_shouldDefend", m_shouldDefend ? "True" : "False"},
                               {"m_bonusStartTime", JsonValue(m_bonusStartTime).ToText()}});
}

void EventGeneralBuildingHelper::LoadObject(const JsonValue& save) {
    // A save without the flag lets the general defend.
    m_shouldDefend = save["m_shouldDefend"].ToBool(true);
    m_bonusStartTime = save["m_bonusStartTime"].ToDouble();
}

REGISTER_HELPER(EventGeneralBuildingHelper, EventGeneralBuildingHelperConfig);

}  // namespace game
