/*
 * Runs a building that lends damage and defender bonuses to buildings in its range, can be boosted
 * for a price, and hurts its neighbours when it falls. The config maps receiving kinds to their
 * effects, once for the normal state and once for the boosted one, while the amounts come from the
 * entity's stats. m_isBoosted and m_defenseUses are the state that gets saved: DoBoost sets them
 * after payment, UpdateDefenseUses counts on and ends the boost at the limit, and Reset clears
 * both.
 */
#include "world/boosts/PowerPlantHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "engine/Ref.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "world/boosts/BoostRows.h"
#include "world/boosts/UtilBoosts.h"
#include "world/boosts/UtilBuildingPowers.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilGrid.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

bool GetsPlantEffect(const PowerPlantHelperConfig::EffectsByKind& effects, TagEnum building, TagEnum effect) {
    const auto* ofKind = effects.Find(building);
    return ofKind && std::ranges::count(*ofKind, effect) > 0;
}

// The plus sign is added here, so callers pass the bare amount: "15%" becomes the title "+15%".
InfoBarData MakePlantRow(const std::string& receiver, TagEnum effect, const std::string& amount, const char* sprite) {
    return {.title = "+" + amount,
            .subtitle = receiver + " " + Tag::GetTagDescription(effect),
            .max = 1,
            .spriteId = sprite};
}

}  // namespace

PowerPlantHelperConfig::PowerPlantHelperConfig(const BXmlNode& node)
    : resourceCostKey(Util::BXmlTagEnumNoEdit(node, "resourceCostKey")),
      maxDefenseUses(Util::BXmlInt(node, "maxDefenseUses", 0)),
      aoeDamagePercent(Util::BXmlFloat(node, "AoeDamagePercent", 0)) {
    // Several entries may name the same building; their effects gather in one list.
    for (const BXmlNode& entry : node.FindChild("buildingEffects").FindChildren("tag")) {
        const auto add = [&entry](EffectsByKind& effects, const char* attribute) {
            // The kind is entered before the effect is checked, so it gets a key in both maps even
            // if one of its lists stays empty. Select relies on the keys alone and therefore also
            // lights up kinds that only have a boosted effect.
            auto& ofKind = effects.GetOrAdd(Util::BXmlTagEnumNoEdit(entry, "building"));
            const TagEnum effect = Util::BXmlTagEnumNoEdit(entry, attribute);
            if (effect != TagEnum::NULL_TAG) ofKind.push_back(effect);
        };
        add(buildingEffects, "effect");
        add(buildingBoostedEffects, "boostedEffect");
    }
}

// Dereferences the entity's config unchecked, so this helper may only sit on entities whose config
// has a powerPlantHelperConfig.
const PowerPlantHelperConfig& PowerPlantHelper::Config() const {
    return *ec.c->powerPlantHelperConfig;
}

void PowerPlantHelper::Reset() {
    m_isBoosted = false;
    m_defenseUses = 0;
}

JsonValue PowerPlantHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_isBoosted", m_isBoosted}, {"m_defenseUses", m_defenseUses}});
}

// The keys must stay the same as those GetSaveObject writes.
void PowerPlantHelper::LoadObject(const JsonValue& save) {
    m_isBoosted = save["m_isBoosted"].ToBool(m_isBoosted);
    m_defenseUses = save["m_defenseUses"].ToInt(m_defenseUses);
}

// --- what it gives

float PowerPlantHelper::GetRange() const {
    return static_cast<float>(ec.GetStats().Get(TagEnum::RANGE));
}

int32_t PowerPlantHelper::GetPowerPlantDamageBoost() const {
    // The boosted stat replaces the sum below and doesn't add to it. With a base of 10 and a
    // technology bonus of 5 the plant gives 15 percent unboosted, and exactly the boosted stat
    // while the boost lasts.
    if (m_isBoosted) return ec.GetStats().Get(TagEnum::power_plant_damage_boosted);
    return ec.GetStats().Get(TagEnum::power_plant_damage) + OwnerTotal(TagEnum::TECH_POWERPLANT_BASE_ATTACK_BONUS);
}

int32_t PowerPlantHelper::GetBaseAmount(TagEnum building, TagEnum effect) const {
    if (!GetsPlantEffect(Config().buildingEffects, building, effect)) return 0;
    // Damage takes the detour because it depends on the boost and on the owner's technology; other
    // effects are read straight from the stats. While boosted, the "base" damage is thus already
    // the boosted one.
    return effect == TagEnum::power_plant_damage ? GetPowerPlantDamageBoost() : ec.GetStats().Get(effect);
}

// Doesn't look at m_isBoosted: the amount is the same before, during and after a boost. Callers
// that want it only during one must ask IsBoosted.
int32_t PowerPlantHelper::GetBoostedAmount(TagEnum building, TagEnum effect) const {
    return GetsPlantEffect(Config().buildingBoostedEffects, building, effect) ? ec.GetStats().Get(effect) : 0;
}

// --- the boost

void PowerPlantHelper::DoBoost() {
    const int32_t cost = ec.GetStats().Get(TagEnum::oil_boost_cost);
    // Keeps a second call, such as the retry after a resource purchase, from charging for a boost
    // that already runs. The payment also needs the player model, which it uses unchecked.
    if (m_isBoosted || !ec.pm) return;
    // On false nothing has been paid and the state stays as it was; the purchase popup holds the
    // retry.
    if (!Util::PayForBuildingPower(ec, "buy", Config().resourceCostKey, cost, &EntityController::BoostPowerPlant))
        return;
    // The flag and the count change before the display refresh and the saving calls, so that those
    // work with the new state.
    m_isBoosted = true;
    ++m_defenseUses;
    ec.UpdateSecondaryDisplay();
    Main::SavePlayerState();
    Main::UpdateEntity(ec);
}

// The replay of a real attack counts the use too, so that the boost ends at the same moment as it did in the battle.
void PowerPlantHelper::UpdateDefenseUses() {
    const bool isSaved = Main::IsAttackingRealPerson() && Main::ShouldSaveInBattle();
    if (!isSaved && !Util::IsReplayOfRealAttack()) return;
    // The count goes up even when the limit is 0 or less, but then never ends the boost. With a
    // limit of 3, paying makes the count 1, the first counted defence 2, and the second 3, which
    // ends it.
    if (++m_defenseUses >= GetMaxDefenseUses() && GetMaxDefenseUses() > 0) RemovePowerPlantBoost();
    // Comes after the possible removal, so that an ended boost is what gets updated. A replay
    // changes only the state in memory here.
    if (isSaved) Main::UpdateEntity(ec);
}

void PowerPlantHelper::RemovePowerPlantBoost() {
    Reset();
    ec.UpdateSecondaryDisplay();
}

// The plant blows up. The list is copied, because its neighbours may fall in turn.
void PowerPlantHelper::OnDeath() {
    // The damage is a share of this plant's full health, whatever the neighbour's own: at 25
    // percent and 4000 health, every living neighbour takes 1000.
    const float share = Config().aoeDamagePercent / 100.0f;
    if (share <= 0 || !ec.isobody) return;
    const std::vector neighbours =
        Util::GetEntitiesInIsoAreaOfType(ec.isobody->position(), GetRange(), TagEnum::building)->List;
    for (const auto& building : neighbours) {
        // Tested inside the loop, since an earlier hit may have brought down a building further
        // along in the list.
        if (!building || building->IsDead()) continue;
        building->ApplyAttackDamage(share * ec.GetMaxHealth(), BattleMgr::GetAttackerModel());
        if (Main::ShouldSaveInBattle()) Main::UpdateEntity(*building);
    }
}

// --- display; the entity itself shows the range circle

void PowerPlantHelper::Select() {
    for (const auto& [kind, effects] : Config().buildingEffects) Util::ShowBuffEffectInRange(ec, kind);
}

void PowerPlantHelper::Unselect() {
    for (const auto& [kind, effects] : Config().buildingEffects) Util::HideBuffEffectInRange(kind);
}

void PowerPlantHelper::UpdateSecondaryDisplay() {
    // At level 3 the boosted state is "level_3_boosted", plus whatever nation prefix the level
    // name carries.
    Util::ShowSecondaryState(ec, m_isBoosted ? Util::GetLevelStateName(ec) + "_boosted" : "");
}

void PowerPlantHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading() || ec.GetLevel() < 1 || m_isBoosted) return;
    ActionIconData icon = ActionIconData::Make("action_sub_boost", "boost");
    icon.id = "action_boost";
    icon.costType = Config().resourceCostKey;
    icon.cost = static_cast<float>(ec.GetStats().Get(TagEnum::oil_boost_cost));
    // The action runs later, when the building may be gone, so it holds a Ref and tests it first.
    icon.action = [self = engine::Ref(&ec)] {
        if (self) self->BoostPowerPlant();
    };
    list.push_back(std::move(icon));
}

void PowerPlantHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (m_isBoosted) list.push_back(BoostRows::OfUses("action_sub_defense_uses", m_defenseUses, GetMaxDefenseUses()));
    list.push_back(MakePlantRow(Tag::GetTagDescription(TagEnum::defensive), TagEnum::power_plant_damage,
                                NumericFormatter::ToPercentString(GetPowerPlantDamageBoost()),
                                "icon_action_boost_amount"));
    AddDefenderRows(list);
}

void PowerPlantHelper::AddDefenderRows(std::vector<InfoBarData>& list) const {
    // The boost switches both the stat and the map of receivers, and the two must match: the tag
    // chosen here is also the one searched for in the lists below. The caption keeps the plain tag
    // in both states.
    const TagEnum effect =
        m_isBoosted ? TagEnum::power_plant_max_defenders_boosted : TagEnum::power_plant_max_defenders;
    const std::string amount = NumericFormatter::ToDelimitedString(ec.GetStats().Get(effect));
    for (const auto& [kind, effects] : m_isBoosted ? Config().buildingBoostedEffects : Config().buildingEffects)
        if (std::ranges::count(effects, effect) > 0)
            list.push_back(MakePlantRow(Util::GetDisplayName(kind) + ":", TagEnum::power_plant_max_defenders, amount,
                                        "icon_action_max_defenders"));
}

REGISTER_HELPER(PowerPlantHelper, PowerPlantHelperConfig);

}  // namespace game
