/*
 * Keeps the fill of a building that must be paid for before it works, and the tactic that comes
 * with it. Fill or FreeFill raises the saved fill and its battle copy to the full cost and hands
 * out the tactic; ChargeUse then lowers the saved one and ChargeBattleUse the copy.
 * OnAddedToSimulation settles a tactic that is gone from the inventory and only then renews the
 * copy, so loading must come before it. The remaining methods show the state as an icon, an action
 * or info rows.
 */
#include "world/boosts/ActivationHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/boosts/UtilBuildingPowers.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

// Without attributes the building has no minimum level and does show its fill.
ActivationHelperConfig::ActivationHelperConfig(const BXmlNode& node)
    : resourceKey(Util::BXmlTagEnumNoEdit(node, "resourceKey")),
      minLevel(Util::BXmlInt(node, "minLevel", 0)),
      spell(Util::BXmlTagEnumNoEdit(node, "spell")),
      hasFillDisplay(Util::BXmlBool(node, "hasFillDisplay", true)) {}

const ActivationHelperConfig& ActivationHelper::Config() const {
    // Needs an entity whose definition has an activationHelperConfig, as the pointer is followed
    // without a test.
    return *ec.c->activationHelperConfig;
}

void ActivationHelper::OnAddedToSimulation() {
    const TagEnum spell = Config().spell;
    const bool isHome = Main::IsAtPeacefulHome() && ec.pm;
    // At home, a filled building whose tactic is missing from the inventory has had it cast, so
    // one use is taken from the saved fill.
    const bool wasCast = isHome && spell != TagEnum::NULL_TAG && !ec.pm->GetSpellInventory().Find(spell);
    if (wasCast && m_fillLevel > 0) ChargeUse();
    // Copied after the charge above; the other way round the battle copy would still hold the
    // spent use.
    m_battleFillLevel = m_fillLevel;
    ec.UpdateDisplay();
    // The silo's level sets the missile's: with a minLevel of 3, a silo at level 5 gives level 3.
    if (isHome && ec.HasTag(TagEnum::tower_silo) && ec.GetLevel() >= Config().minLevel)
        ec.pm->SetSpellLevel(spell, ec.GetLevel() - Config().minLevel + 1);
}

// Shows an icon over the building while the player can pay to fill it.
void ActivationHelper::SimTick() {
    const bool isWanted = Main::IsAtPeacefulHome() && CanBeFilled();
    // The icon object may have passed to another building, so a reference that is no longer of
    // this one is dropped before use.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    if (isWanted && !m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::RearmTrap);
    // While the building is selected, the icon's visibility is left as it is.
    if (!m_guitarPick || ec.IsSelected()) return;
    isWanted ? Util::EnableGameObject(&m_guitarPick->Object()) : Util::DisableGameObject(&m_guitarPick->Object());
}

JsonValue ActivationHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_fillLevel", m_fillLevel}});
}

void ActivationHelper::LoadObject(const JsonValue& save) {
    // A save without the field keeps the present fill, and a negative one becomes 0.
    m_fillLevel = std::max(0, save["m_fillLevel"].ToInt(m_fillLevel));
}

// --- filling and spending

int32_t ActivationHelper::WithDiscount(int32_t cost) const {
    const bool isSilo = ec.entityId == TagEnum::tower_silo;
    // Only the silo has a discount. The result is cut to a whole number: 25 percent off 1001 is
    // 750.75, so 750.
    const int32_t discount = isSilo ? OwnerTotal(TagEnum::TECH_OFFENSIVE_MISSILE_SILO_REARM_COST_BONUS) : 0;
    return engine::RoundTowardZero(static_cast<float>(100 - discount) / 100.0f * static_cast<float>(cost));
}

int32_t ActivationHelper::GetActivationCost() const {
    return WithDiscount(ec.GetStats().Get(TagEnum::ACTIVATION_COST));
}

int32_t ActivationHelper::GetNextActivationCost() const {
    return WithDiscount(ec.GetNextLevelAmount(TagEnum::ACTIVATION_COST));
}

int32_t ActivationHelper::GetUseCost() const {
    // A silo spends its whole fill at once, other buildings a fixed amount per use.
    return ec.entityId == TagEnum::tower_silo ? m_fillLevel : ec.GetStats().Get(TagEnum::USE_COST);
}

bool ActivationHelper::CanBeFilled() const {
    // The floor of 1 excludes a building at level 0 even if its minLevel is 0.
    return !ec.IsUpgrading() && ec.GetLevel() >= std::max(1, Config().minLevel) && CostToFill() >= 1;
}

void ActivationHelper::Fill() {
    const int32_t cost = CostToFill();
    if (cost < 1 || !ec.pm) return;
    // The fill rises only if the payment reports success; the battle preparation window is
    // refreshed in either case.
    if (Util::PayForBuildingPower(ec, "fill", ResourceToFill(), cost, &EntityController::Fill)) {
        FillUp();
        Main::SavePlayerState();
        Main::UpdateEntity(ec);
    }
    WinMgr::UpdateBattlePrepWin();
}

// Grants a full fill without payment, even if the building is already full, and saves the player
// model at once.
void ActivationHelper::FreeFill() {
    FillUp();
    Main::SavePlayerModelImmediate();
    Main::UpdateEntity(ec);
}

void ActivationHelper::FillUp() {
    // Sets both values to the full cost, not by adding, so repeated fills can't pile up.
    m_fillLevel = m_battleFillLevel = GetActivationCost();
    if (Config().hasFillDisplay) ec.UpdateSecondaryDisplay();
    if (m_guitarPick && m_guitarPick->IsOf(ec)) Util::DisableGameObject(&m_guitarPick->Object());
    const TagEnum spell = Config().spell;
    if (spell == TagEnum::NULL_TAG || !ec.pm) return;
    // Adds the tactic only below the player's maximum, so refilling can't exceed it.
    if (ec.pm->GetSpellCount(spell) < ec.pm->GetTotalMaxStat(spell)) ec.pm->AddToSpellInventory(spell);
    ec.pm->GetRetrainSpells().Remove(spell);  // the lost one has been replaced
}

void ActivationHelper::ChargeUse() {
    // Stops at 0, so a last use that costs more than is left can't make the saved fill negative.
    m_fillLevel = std::max(0, m_fillLevel - GetUseCost());
    if (Main::ShouldSaveInBattle()) Main::UpdateEntity(ec);
}

void ActivationHelper::ChargeBattleUse() {
    // The battle copy may fall below 0; the display and its callers need only know whether at
    // least 1 is left.
    m_battleFillLevel -= GetUseCost();
    if (m_battleFillLevel < 1) ec.UpdateSecondaryDisplay();
}

// --- display

void ActivationHelper::UpdateSecondaryDisplay() {
    // A building at level 3 with at least 1 left in battle shows "level_3_boosted".
    Util::ShowSecondaryState(ec, m_battleFillLevel >= 1 ? "level_" + std::to_string(ec.GetLevel()) + "_boosted" : "");
}

void ActivationHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!CanBeFilled()) return;
    ActionIconData icon = ActionIconData::Make("action_activation_fill", "fill");
    icon.id = "action_boost";
    if (ec.HasTag(TagEnum::event_boost_mayan)) icon.icon = "collectfood";
    icon.costType = ResourceToFill();
    icon.cost = static_cast<float>(CostToFill());
    // The action holds a reference and tests it when run, because the building may be gone by
    // then.
    icon.action = [self = engine::Ref(&ec)] {
        if (self) self->Fill();
    };
    list.push_back(std::move(icon));
}

InfoBarData ActivationHelper::MakeFillRow() const {
    return {.title = NumericFormatter::ToDelimitedString(GetActivationCost()),
            .subtitle = MiscMessageMgr::GetWithLoc("info_activation_fill_level"),
            .spriteId = "icon_action_defense_uses"};
}

// The tactic is coloured as a gain while the building is still too low for it.
void ActivationHelper::AddTacticRow(std::vector<InfoBarData>& list) const {
    const SpellConfig* tactic = Util::GetSpellConfig(Config().spell);
    if (!tactic) return;
    const std::string name = tactic->GetDisplayName();
    list.push_back(
        {.title = ec.GetLevel() < Config().minLevel ? Extensions::Colorized(name, UIMarkup::bonusColor) : name,
         .subtitle = MiscMessageMgr::GetWithLoc("info_activation_new_spell"),
         .spriteId = "activation_spell"});
}

void ActivationHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (ec.GetLevel() < Config().minLevel) return;
    InfoBarData& row = list.emplace_back(MakeFillRow());
    // MakeFillRow puts the full cost in the title, and the saved fill goes before it: 30 of 100
    // reads "30 / 100".
    row.title = NumericFormatter::ToDelimitedString(m_fillLevel) + " / " + row.title;
    row.max = static_cast<float>(GetActivationCost());
    row.current = static_cast<float>(m_fillLevel);
    AddTacticRow(list);
}

void ActivationHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    // Looks one level ahead: with a minLevel of 3 the rows appear from level 2, just before
    // filling becomes possible.
    if (ec.GetLevel() + 1 < Config().minLevel) return;
    InfoBarData& row = list.emplace_back(MakeFillRow());
    row.max = static_cast<float>(ec.GetMaxStats().Get(TagEnum::ACTIVATION_COST));
    // A change is shown only when the next level's amount, after the discount, is positive.
    if (const int32_t more = GetNextActivationCost(); more > 0)
        row.changedAmount = NumericFormatter::ToDelimitedString(more);
    AddTacticRow(list);
}

REGISTER_HELPER(ActivationHelper, ActivationHelperConfig);

}  // namespace game
