/*
 * Works out when a wonder's powers can be used again and keeps the icon above it in step. The
 * cooldown runs from m_bonusStartTime, while a separate test asks whether a tap would bring
 * anything, such as a missing tactic or a resource with room left. ProcessWonderPower leads to
 * ShowReadiness, which picks, creates, shows or hides the icon; the tap checks at the end then
 * depend on that icon being visible. Icons are pooled, so a stored one must be checked for still
 * belonging to this wonder before it is used.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "progression/wonders/PowerCooldown.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/ItemUtil.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/rules/UtilItemKinds.h"

// When a wonder's powers are ready, and the icon that says so.
namespace game {
namespace {

// The powers that a tap on the icon collects.
constexpr TagEnum ANNOUNCED_POWERS[] = {TagEnum::wonder_resource_generation, TagEnum::wonder_spell,
                                        TagEnum::wonder_hire_troop, TagEnum::wonder_temp_bonus, TagEnum::wonder_chest};

using PickIcon = GuitarPick::Icon;

// Consumables are tested first because they are recognized by a rule and not by a single tag.
// Rewards without a case of their own get the food icon.
PickIcon PickOfReward(TagEnum key) {
    if (Util::IsConsumable(key)) return PickIcon::Speed_Up;
    switch (key) {
        case TagEnum::GOLD:
            return PickIcon::Gold;
        case TagEnum::COLLECTIBLE:
        case TagEnum::COALITION:
            return PickIcon::Treasure;
        case TagEnum::OIL:
            return PickIcon::Oil;
        case TagEnum::RUBIES:
            return PickIcon::Rubies;
        default:
            return PickIcon::Food;
    }
}

// Links a kind of wonder to its icon. The kind may be the entity's own id or one of its tags.
struct PickOfKind {
    TagEnum kind;
    PickIcon icon;
};
constexpr PickOfKind TACTIC_PICKS[] = {
    {TagEnum::wonder_colosseum, PickIcon::Colosseum},
    {TagEnum::wonder_terra_cotta_army, PickIcon::Terracotta},
    {TagEnum::wonder_brandenberg_gate, PickIcon::Brandenburg},
    {TagEnum::wonder_space_shuttle, PickIcon::Satellites},
};
constexpr PickOfKind CHEST_PICKS[] = {
    {TagEnum::wonder_taipei_101, PickIcon::Taipei101},
    {TagEnum::wonder_very_large_array, PickIcon::Speed_Up},
};

// The first match wins, and a wonder that isn't in the table gets the treasure icon.
PickIcon FindPick(std::span<const PickOfKind> picks, const EntityController& wonder) {
    for (const auto& [kind, icon] : picks)
        if (wonder.entityId == kind || wonder.HasTag(kind)) return icon;
    return PickIcon::Treasure;
}

}  // namespace

// --- the cooldown

double WonderHelper::GetWonderBonusProcessTime() const {
    // Later values replace earlier ones: with a general time of 100, a reset power of 80 and a
    // chest override of 60, the base is 60. An override of 0 leaves the base alone. Technologies
    // are applied last, to whichever base has won.
    double base = GlobalVars::WONDER_BONUS_PROCESS_TIME;
    for (const WonderBonus& power : Config().GetWonderBonus(TagEnum::wonder_reset_wonder_powers))
        base = power.GetAmount();
    for (const WonderBonus& power : Config().GetWonderBonus(TagEnum::wonder_chest))
        if (power.cooldownOverride > 0) base = power.cooldownOverride;
    return PowerCooldown::WithTechnologies(ec, base, TagEnum::TECH_WONDER_COLLECT_TIME_BONUS);
}

bool WonderHelper::IsReady() const {
    return Main::getTime() > m_bonusStartTime + GetWonderBonusProcessTime();
}

// Not the exact opposite of IsReady: at the very moment the time is up, both are false.
bool WonderHelper::OnCooldown() const {
    return Main::getTime() < m_bonusStartTime + GetWonderBonusProcessTime();
}

// Sets the start so that the cooldown ends after the given time. At 1000, with a process time of
// 300 and 50 remaining, the start becomes 750 and the end 1050.
void WonderHelper::SetBonusCooldownRemaining(double remaining) {
    m_bonusStartTime = Main::getTime() - GetWonderBonusProcessTime() + remaining;
}

// --- readiness

void WonderHelper::ProcessWonderPower(TagEnum bonusType, TagEnum key, int32_t amount) {
    // An unfinished wonder gives nothing. Harvest bonuses are added at once, while the announced
    // powers just refresh the icon and wait for a tap.
    if (!IsConstructed()) return;
    if (bonusType == TagEnum::wonder_harvest)
        AddHarvestBonus(key, amount);
    else if (std::ranges::count(ANNOUNCED_POWERS, bonusType) > 0 && Has(bonusType))
        ShowReadiness(bonusType);
}

// Whether a tap would give something now.
bool WonderHelper::IsAvailable(TagEnum power) const {
    // One bonus entry that passes the test is enough, and a power without entries fails it.
    const auto any = [&](const auto& test) { return std::ranges::any_of(Config().GetWonderBonus(power), test); };
    switch (power) {
        case TagEnum::wonder_spell:
            return any([this](const WonderBonus& tactic) { return GetMissingTactics(tactic) > 0; });
        case TagEnum::wonder_resource_generation:
            return !LacksOilStorage() && any([this](const WonderBonus& reward) { return CanTake(reward.key); });
        case TagEnum::wonder_hire_troop:
            return ItemUtil::HasRandomMercenary();
        default:
            return true;
    }
}

// With an allowance of 3 and 1 in stock, 2 are missing. A player above the allowance gets a
// negative number, so callers compare with 0.
int32_t WonderHelper::GetMissingTactics(const WonderBonus& tactic) const {
    return ec.pm ? tactic.GetAmountWithTechModifier(*ec.pm) - ec.pm->GetSpellCount(tactic.key) : 0;
}

// A single oil reward without a storage makes the whole resource power unavailable, even if its
// other rewards could be taken.
bool WonderHelper::LacksOilStorage() const {
    const auto& rewards = Config().GetWonderBonus(TagEnum::wonder_resource_generation);
    return std::ranges::count(rewards, TagEnum::OIL, &WonderBonus::key) > 0 &&
           !Util::PlayerHasConstructedBuilding(TagEnum::oil_storage);
}

// Stored goods need an owner with room for more. Rewards that aren't stored and aren't
// collectibles can always be taken.
bool WonderHelper::CanTake(TagEnum reward) const {
    if (reward == TagEnum::COALITION) return Util::HasActiveEmbassy() && Collectible::HasRoomForRandom(true);
    if (reward == TagEnum::COLLECTIBLE) return Collectible::HasRoomForRandom(false);
    const bool isStored = Util::IsResource(reward) || reward == TagEnum::RUBIES;
    return !isStored || (ec.pm && ec.pm->CanHoldMoreResource(reward));
}

// After a refusal the icon stays away until the power would give something again.
void WonderHelper::ShowReadiness(TagEnum power) {
    const bool isAvailable = IsAvailable(power);
    // IsAvailable says true for wonder_temp_bonus by default, so that power would lift the hiding
    // at once and is left out.
    if (m_hideDisabledPick && isAvailable && power != TagEnum::wonder_temp_bonus) m_hideDisabledPick = false;
    if (m_hideDisabledPick) return SetPickShown(false);
    EnsureGuitarPick();
    if (!m_guitarPick) return;
    // Has to come before the icon is shown, because IsPickShown is what tells that the cooldown
    // bar still has to go.
    if (ec.IsSelected() && !IsPickShown()) PowerCooldown::ShowBar(ec, false);
    SetPickShown(true);
    isAvailable ? m_guitarPick->ShowEnabledBackground() : m_guitarPick->ShowDisabledBackground();
}

// --- the icon

GuitarPick::Icon WonderHelper::FindPickIcon() const {
    // The order decides for a wonder with several powers: resources before tactics, tactics before
    // troops, and the chest table last.
    if (Has(TagEnum::wonder_resource_generation)) return PickOfReward(GetHarvestResourceType());
    if (Has(TagEnum::wonder_spell)) return FindPick(TACTIC_PICKS, ec);
    if (Has(TagEnum::wonder_hire_troop)) return PickIcon::Mercenary;
    if (ec.HasTag(TagEnum::wonder_lotus_temple)) return PickIcon::Lotus_Temple;
    return FindPick(CHEST_PICKS, ec);
}

// A tap on the icon collects. Init resets its action, because a pooled icon may still ask allies for help.
void WonderHelper::EnsureGuitarPick() {
    // A pooled icon may stand over another entity by now, so it is let go without being touched. A
    // new one starts hidden until ShowReadiness shows it.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    if (m_guitarPick || !std::ranges::any_of(ANNOUNCED_POWERS, [this](TagEnum power) { return Has(power); })) return;
    if (GuitarPickController* pick = EnsurePick(FindPickIcon())) {
        pick->Init(ec);
        Util::DisableGameObject(&pick->Object());
    }
}

// One icon at a time stands over a wonder.
GuitarPickController* WonderHelper::EnsurePick(GuitarPick::Icon icon) {
    // An icon of the wrong kind is switched off if it is still this wonder's; one that has moved
    // on is just forgotten. The result can be null, and callers test for that.
    if (m_guitarPick && (!m_guitarPick->IsOf(ec) || m_guitarPick->icon != icon)) {
        if (m_guitarPick->IsOf(ec)) Util::DisableGameObject(&m_guitarPick->Object());
        m_guitarPick = nullptr;
    }
    if (!m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, icon);
    return m_guitarPick.Get();
}

bool WonderHelper::IsPickShown() const {
    return m_guitarPick && m_guitarPick->Object().IsActiveSelf();
}

void WonderHelper::SetPickShown(bool isShown) {
    // Does nothing if the icon is already as wanted. Hiding keeps the pointer, so the same icon
    // can be shown again.
    if (!m_guitarPick || isShown == IsPickShown()) return;
    if (!isShown) return Util::DisableGameObject(&m_guitarPick->Object());
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->addGuitarPick(&m_guitarPick->Object());
    Util::EnableGameObject(&m_guitarPick->Object());
}

// --- taps

bool WonderHelper::CanBeHarvested() const {
    // Asks what the wonder has, not whether it is ready. The reset power counts although it isn't
    // among the announced ones.
    return Has(TagEnum::wonder_reset_wonder_powers) ||
           std::ranges::any_of(ANNOUNCED_POWERS, [this](TagEnum power) { return Has(power); });
}

// The first reward stands for all of them, and FindPickIcon chooses the picture by it.
TagEnum WonderHelper::GetHarvestResourceType() const {
    const auto& rewards = Config().GetWonderBonus(TagEnum::wonder_resource_generation);
    return rewards.empty() ? TagEnum::NULL_TAG : rewards.front().key;
}

// On an unfinished wonder the icon is about the help of allies.
bool WonderHelper::ShouldHarvestOnTap() const {
    return IsWaitingForTap() || (IsConstructed() && CanBeHarvested() && IsPickShown());
}

bool WonderHelper::CanHarvest() const {
    // The completing tap needs neither a power nor an icon.
    if (IsWaitingForTap()) return true;
    if (!IsConstructed() || !CanBeHarvested() || !IsPickShown()) return false;
    const auto& rewards = Config().GetWonderBonus(TagEnum::wonder_resource_generation);
    // A wonder without resource rewards passes, as its other powers have their own checks.
    // Collectibles and consumables pass without a look at the room left.
    return rewards.empty() || std::ranges::any_of(rewards, [this](const WonderBonus& reward) {
               return reward.key == TagEnum::COLLECTIBLE || Util::IsConsumable(reward.key) || CanTake(reward.key);
           });
}

}  // namespace game
