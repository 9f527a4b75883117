/*
 * Gives the player tactics or an air unit, then regenerates until the next gift is due. Collecting
 * sets the start time and the regenerating flag, SimTick ends the regeneration when its time is
 * up, and paying gems ends it early through the same steps. A persistent factory takes no part in
 * this cycle: it provides one tactic when it enters the simulation, and RemovePersistentSpell
 * takes it away. Gifts are given and regenerations ended by the clock only in the peaceful home
 * city.
 */
#include "liveops/events/buildings/EventSpellFactoryHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/tactics/SpellMgr.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PowerCooldown.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

// These texts are written to saves and compared on loading. If the second one changed, older saves
// would load as ready.
constexpr std::string_view STATE_READY = "state_ready", STATE_REGENERATING = "state_regenerating";

GuitarPick::Icon IconOfSpellFactory(const EntityController& building) {
    if (building.HasTag(TagEnum::event_zulu_camp)) return GuitarPick::Icon::Event_Zulu_Camp;
    if (building.HasTag(TagEnum::event_night_witch_hangar)) return GuitarPick::Icon::Event_Night_Witch;
    return GuitarPick::Icon::Event_French_Consulate;
}

}  // namespace

// --- the configuration

EventSpellFactoryHelperConfig::EventSpellFactoryHelperConfig(const BXmlNode& node)
    : spell(Util::BXmlString(node, "spell", "")),
      airTroop(Util::BXmlTagEnumNoEdit(node, "airTroop")),
      amount(Util::BXmlInt(node, "amount", 0)),
      regenTime(engine::RoundTowardZero<int64_t>(Util::BXmlDouble(node, "time", 0))),
      ignoreLevel(Util::BXmlBool(node, "ignoreLevel", false)),
      isPersistent(Util::BXmlBool(node, "isPersistent", false)) {}

TagEnum EventSpellFactoryHelperConfig::GetSpell(int32_t buildingLevel) const {
    if (spell.empty()) return TagEnum::NULL_TAG;
    // At level 3 a spell "x" becomes "x_3", while with ignoreLevel it stays "x". Each level of the
    // building thus needs a tag of its own.
    return Tag::GetTagFromString(ignoreLevel ? spell : spell + "_" + std::to_string(buildingLevel));
}

double EventSpellFactoryHelperConfig::GetRegenTime() const {
    constexpr int64_t SHORTEST = 10;
    // A missing or very short time still gives ten seconds. Fractions were already cut off when
    // the configuration was read, so 12.9 counts as 12.
    return static_cast<double>(std::max(SHORTEST, regenTime));
}

const EventSpellFactoryHelperConfig& EventSpellFactoryHelper::Config() const {
    return *ec.c->eventSpellFactoryHelperConfig;
}

TagEnum EventSpellFactoryHelper::GetSpell() const {
    return Config().GetSpell(ec.GetLevel());
}

// --- the gift

int32_t EventSpellFactoryHelper::GetMissingSpells(TagEnum spell) const {
    // This is negative when the player has more than the factory fills up to: an amount of 3 with
    // 5 in stock gives -2. Callers must test for more than zero.
    return spell == TagEnum::NULL_TAG ? 0 : Config().amount - ec.pm->GetSpellCount(spell);
}

std::string EventSpellFactoryHelper::GetGiftName() const {
    const TagEnum troop = Config().airTroop;
    return troop == TagEnum::NULL_TAG ? SpellMgr::GetDisplayName(GetSpell()) : TroopConfig::GetDisplayName(troop);
}

bool EventSpellFactoryHelper::GiveTroop(TagEnum troop) {
    // One such unit in any camp is enough to refuse another.
    for (const auto& camp : TagQuery::All(TagEnum::troop_camp))
        if (camp && camp->GetTroopCount(troop) > 0) return false;
    // Air units prefer the air barracks and fall back to the ordinary ones. With neither building
    // there is nowhere to add the unit, and the result is false as well.
    EntityController::Ref home = TroopConfig::IsAir(troop) ? TagQuery::First(TagEnum::air_barracks) : nullptr;
    if (!home) home = TagQuery::First(TagEnum::barracks);
    if (!home) return false;
    Util::AddTroopToSimulation(*home, troop);
    Main::UpdateEntity(*home);
    return true;
}

bool EventSpellFactoryHelper::GiveSpells(TagEnum spell) {
    const int32_t missing = GetMissingSpells(spell);
    // Fills up to the amount instead of adding all of it: with 1 of 3 in stock, two are added. A
    // stock that is full or overfull skips the loop and returns false.
    for (int32_t i = 0; i < missing; ++i) ec.pm->AddToSpellInventory(spell);
    return missing > 0;
}

void EventSpellFactoryHelper::CollectSpellOrTroop() {
    // The flag is tested here, not OnCooldown, so a regeneration whose time is up must first be
    // ended by SimTick before the next gift can be collected.
    if (m_isRegenerating || Config().isPersistent || !Main::IsAtPeacefulHome()) return;
    const TagEnum troop = Config().airTroop;
    m_pick.Hide();
    // Exactly one kind of gift is tried, and a configured unit goes before a tactic. A refusal
    // returns before the start time is set, so no regeneration begins without a gift.
    if (troop == TagEnum::NULL_TAG ? !GiveSpells(GetSpell()) : !GiveTroop(troop))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("wonder_spell_cap_error", GetGiftName()));
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("wonder_received_bonus", Config().amount, GetGiftName()));
    m_startTime = Main::getTime();
    m_isRegenerating = true;
    ShowGiftBar(ec, true);
    Main::UpdateEntity(ec);
    Main::SavePlayerState();  // in one batch: the gift and the wait for the next
}

void EventSpellFactoryHelper::ProvidePersistentSpell() {
    const TagEnum spell = GetSpell();
    // Whoever has the tactic already gets no second one, and its level stays as it is. This makes
    // it harmless to enter the simulation repeatedly.
    if (spell == TagEnum::NULL_TAG || ec.pm->GetSpellCount(spell) > 0) return;
    ec.pm->AddToSpellInventory(spell);
    ec.pm->SetSpellLevel(spell, ec.GetLevel());
}

void EventSpellFactoryHelper::RemovePersistentSpell() {
    // For factories that aren't persistent this gives NULL_TAG, so collected tactics stay with the
    // player when the building goes.
    const TagEnum spell = Config().isPersistent ? GetSpell() : TagEnum::NULL_TAG;
    if (spell != TagEnum::NULL_TAG && Main::pm()->GetSpellCount(spell) > 0) Main::pm()->RemoveSpell(spell);
}

// --- the regeneration

double EventSpellFactoryHelper::GetRegenTimeLeft() const {
    // With 100 seconds in total, a start at 1000 and the time now 1030, 70 are left. Past the end
    // the result turns negative, so callers compare it with zero or clamp it.
    return Config().GetRegenTime() - (Main::getTime() - m_startTime);
}

void EventSpellFactoryHelper::Reset() {
    m_isRegenerating = false;
    m_startTime = 0;
    m_pick.Forget();
}

void EventSpellFactoryHelper::OnAddedToSimulation() {
    // A factory that is still regenerating shows its pick later, from FinishRegenerate.
    if (!Main::IsAtPeacefulHome() || m_isRegenerating) return;
    Config().isPersistent ? ProvidePersistentSpell() : ProcessGuitarPick();
}

void EventSpellFactoryHelper::SimTick() {
    // Zero counts as finished here and as no cooldown in OnCooldown, so the two never disagree
    // about the last moment.
    if (m_isRegenerating && Main::IsAtPeacefulHome() && GetRegenTimeLeft() <= 0) FinishRegenerate();
}

void EventSpellFactoryHelper::FinishRegenerate() {
    // The start time may keep its old value, since it is read only while the flag is set and the
    // next collection overwrites it.
    m_isRegenerating = false;
    ShowGiftBar(ec, false);
    ProcessGuitarPick();
    Main::SavePlayerState();
    Main::UpdateEntity(ec);
}

void EventSpellFactoryHelper::ProcessGuitarPick() {
    // A unit counts as available without a look into the camps, so GiveTroop can still refuse it.
    // Tactics count only while some are missing.
    const bool canGive = Config().airTroop != TagEnum::NULL_TAG || GetMissingSpells(GetSpell()) > 0;
    m_pick.Show(IconOfSpellFactory(ec), canGive);
}

void EventSpellFactoryHelper::ForceToBeReady() {
    // Without this test a factory that is ready would save and show its pick again for nothing.
    if (m_isRegenerating) FinishRegenerate();
}

// --- what the player sees and does

void EventSpellFactoryHelper::RenderTick() {
    if (!OnCooldown()) return;
    const double total = Config().GetRegenTime();
    // The bar takes the time passed, not the time left: 100 in total with 70 left gives 30.
    PowerCooldown::UpdateBar(ec, total - GetRegenTimeLeft(), total, true);
}

void EventSpellFactoryHelper::Select() {
    if (m_isRegenerating) ShowGiftBar(ec, true);
}

void EventSpellFactoryHelper::Unselect() {
    if (m_isRegenerating) ShowGiftBar(ec, false);
}

bool EventSpellFactoryHelper::CanHarvest() const {
    return !GlobalVars::inMapEditorMode && !OnCooldown();
}

std::optional<double> EventSpellFactoryHelper::GetQueueTimeLeft() const {
    // Between the end of the time and the next SimTick the flag is still set, and the clamp then
    // gives zero instead of a negative time.
    return m_isRegenerating ? std::optional(std::max(0.0, GetRegenTimeLeft())) : std::nullopt;
}

bool EventSpellFactoryHelper::CanBuyThrough() const {
    return m_isRegenerating && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void EventSpellFactoryHelper::DoJobBuyThrough() {
    // Read once, so the reported and the subtracted cost are the same. The player's gems aren't
    // checked here but in CanBuyThrough.
    const int32_t cost = ec.GetJobBuyThroughCost();
    Analytics::SpendEvent(Analytics::SpendOf(
        ec, {.action = "finish", .category = "gatherable", .currency = TagEnum::GEMS, .cost = cost}));
    // Subtracted before ForceToBeReady, because that saves the player's state, which then holds
    // both the payment and the finished regeneration.
    ec.pm->SimSubtract(TagEnum::GEMS, cost);
    ForceToBeReady();
}

void EventSpellFactoryHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!OnCooldown()) return;
    // This refers to the entry inside the list, so nothing may be added to the list until its
    // fields are filled in.
    ActionIconData& finish = list.emplace_back(ActionIconData::Make("action_finish", "finish"));
    finish.costType = TagEnum::GEMS;
    finish.cost = static_cast<float>(ec.GetJobBuyThroughCost());
    finish.action = ActLater<EventSpellFactoryHelper>(
        ec, [](auto& factory) { WinMgr::BuyThroughOrAskForCrowns(factory.Entity()); });
}

void EventSpellFactoryHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const bool isTroop = Config().airTroop != TagEnum::NULL_TAG;
    if (isTroop)
        list.push_back({.subtitle = GetGiftName()});
    else if (GetSpell() == TagEnum::event_offensive_missile)
        list.push_back({.title = GetGiftName(),
                        .subtitle = MiscMessageMgr::GetWithLoc("info_activation_new_spell"),
                        .spriteId = "activation_spell"});
    else
        list.push_back({.title = "+" + NumericFormatter::ToDelimitedString(Config().amount),
                        .subtitle = GetGiftName(),
                        .spriteId = "icon_action_troop_type_b"});
}

// --- saving

JsonValue EventSpellFactoryHelper::GetSaveObject() {
    return JsonValue::MakeMap(
        {{"nextState", m_isRegenerating ? STATE_REGENERATING : STATE_READY}, {"m_startTime", m_startTime}});
}

// A record that can't be read counts as ready.
void EventSpellFactoryHelper::LoadObject(const JsonValue& save) {
    m_isRegenerating = save["nextState"].ToText() == STATE_REGENERATING;
    // A regeneration saved without a readable start time begins now and so waits its full time
    // once more.
    m_startTime = save["m_startTime"].ToDouble(Main::getTime());
}

REGISTER_HELPER(EventSpellFactoryHelper, EventSpellFactoryHelperConfig);

}  // namespace game
