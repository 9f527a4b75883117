/*
 * Handles the blows that an entity takes and the shots it fires, along with its ranges, lockdown,
 * suppression and taunts. ApplyAttackDamage turns a blow into a share of the loot, hands that
 * over, and then lowers the health, on which the trade goods and the choice of sound depend. Many
 * of the other methods just pass a question or an order to the entity's helpers, with a
 * HelperAnswers list to say which. The counters of stolen loot, the trade good threshold and the
 * flag for the death sound carry state from one blow to the next.
 */
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/Clock.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/WorldGrid.h"

// Being attacked, and defending.
namespace game {

namespace {

// All buildings share one set of sounds. A decoy has the same sounds at every level.
void PlayHitSound(const EntityController& entity, AudioClipAction action) {
    // Buildings are tested first, so one that also had a decoy helper would still use the shared
    // sounds.
    if (entity.IsBuilding())
        AudioMgr::Play(TagEnum::building, action);
    else if (entity.Has<DecoyTroopHelper>())
        AudioMgr::Play(entity.entityId, action);
    else
        AudioMgr::Play(entity, action);
}

}  // namespace

// An entity without an owner gives 0.
int64_t EntityController::GetOwnerPlayerId() const {
    return pm ? pm->id() : 0;
}

// Returns the drop in clamped health and not delta, so a blow larger than the health that was left
// counts only for what it took.
float EntityController::ApplyAttackDamage(float delta, PlayerModel* playerDoingDamage) {
    // An attack makes the same share of the loot available as the share of health that it takes.
    float share = 0;
    // If several of these helpers are present, the last one decides, as each overwrites the share.
    // A blow of 50 against a maximum health of 200 gives 0.25. A maximum of 0 gives a share of 0
    // instead of a division by zero.
    for (HelperKind kind : {HelperKind::BuildingHelper, HelperKind::GoodyHutHelper, HelperKind::CaravanLootHelper}) {
        const EntityHelper* helper = Find(kind);
        if (helper) share = helper->GetMaxHealth() > 0 ? delta / helper->GetMaxHealth() : 0;
    }
    // Compute all amounts before taking any.
    const auto opened = [share](int initial, int available) {
        // Rounding up lets even a weak blow open one unit, and the cap keeps it within what is
        // left. With a share of 0.25 and 1001 at the start, 250.25 becomes 251; if only 100
        // remain, the result is 100.
        return static_cast<float>(
            std::min(engine::RoundTowardZero(std::ceil(share * static_cast<float>(initial))), available));
    };
    // The share is taken of the initial amount, so equal blows open equal amounts until the store
    // runs out.
    const auto stored = [&](TagEnum type) {
        return opened(GetInitialBattleResourcesAvailable(type), GetAvailableBattleResources(type));
    };
    const float food = stored(TagEnum::FOOD), gold = stored(TagEnum::GOLD), oil = stored(TagEnum::OIL);
    const float roadGold =
        opened(GetInitialBattleRoadResourcesAvailable(TagEnum::GOLD), GetAvailableBattleRoadResources(TagEnum::GOLD));
    // The amounts are whole numbers by now, so the test for 1 leaves out just the empty ones.
    if (food >= 1) StealResource(TagEnum::FOOD, food, playerDoingDamage);
    if (gold >= 1) StealResource(TagEnum::GOLD, gold, playerDoingDamage);
    if (roadGold >= 1) StealRoadResource(TagEnum::GOLD, roadGold, playerDoingDamage);
    if (oil >= 1) StealResource(TagEnum::OIL, oil, playerDoingDamage);

    const float before = GetClampedHealth();
    UpdateHealth(-delta, true, false);
    // Must follow UpdateHealth, because the goods go by the health that is left after the blow.
    if (GlobalVars::STOREHOUSE_ENABLED) LoseTradeGoods(playerDoingDamage);
    if (!BattleMgr::IsWorldWar() && IsBuilding() && Main::IsAttackingRealPerson() && Main::ShouldSaveInBattle())
        Main::UpdateEntity(*this);
    // Once the flag is set, a further blow at no health sounds like a hurt and not like a second
    // death.
    const bool dies = GetHealth() <= 0 && !m_killedAudioFlag;
    if (dies) m_killedAudioFlag = true;
    PlayHitSound(*this, dies ? AudioClipAction::Die : AudioClipAction::Hurt);
    return before - GetClampedHealth();
}

// A storehouse gives up its goods one by one, as its health falls through evenly spaced steps.
void EntityController::LoseTradeGoods(PlayerModel* thief) {
    constexpr float LAST_STEP = 50;  // health at which all that is left goes
    TellEach<TradeGoodContainerHelper>(*this, [&](auto& goods) {
        const float fullHealth = GetMaxHealth();
        const int count = goods.GetInitialBattleTradeGoodsAvailable();
        if (count < 1) return;
        // With 1000 health and 4 goods a step is 250, so the threshold goes from 1000 to 750, 500,
        // 250 and then 50, where the lower limit replaces 0.
        const auto lower = [&] {
            m_tradeGoodThreshold = std::max(LAST_STEP, m_tradeGoodThreshold - fullHealth / static_cast<float>(count));
        };
        // A threshold at full health or above means that no step has been set yet. This blow sets
        // the first one, and goods can go from the next blow on.
        if (m_tradeGoodThreshold >= fullHealth) return lower();  // the first blow
        // One blow can pass several steps: a fall from 800 to 400 passes 750 and 500 and costs two
        // goods. At the last step the threshold stops falling, so there the loop ends only when no
        // good is left.
        while (GetClampedHealth() <= m_tradeGoodThreshold) {
            const TagEnum good = goods.GetAvailableBattleTradeGood();
            if (good == TagEnum::NULL_TAG) return;
            StealTradeGood(good, thief);
            lower();
        }
    });
}

void EntityController::FireProjectile() {
    // The garrisoned guard fires before the cannon is looked at, even if a silo then holds its
    // fire. Its answer shifts the start of the cannon's shot; without a guard the shift is zero.
    const auto sourceOffset = AskFirst<GarrisonedDefenderHelper>(*this, engine::Vector3(),
                                                                 [](auto& guard) { return guard.FireProjectile(); });
    const auto playShot = [this] { AudioMgr::Play(*this, AudioClipAction::Attack); };
    // A return in here leaves only the function for this cannon, so the rotating shooters below
    // still get their turn.
    TellEach<CannonHelper>(*this, [&](auto& cannon) {
        if (!HasTag(TagEnum::tower_silo) || !Has<ThreatHelper>()) {
            cannon.FireProjectile(sourceOffset);
            return playShot();
        }
        // A missile silo only fires once the threat to the city is high enough.
        if (!AskFirst<ThreatHelper>(*this, false, [](auto& threat) { return threat.HasReachedActiveThreshold(); }))
            return;
        const auto target = Util::PickPreferredTargetArea(*this);
        // A target off the grid ends the attempt before the sound, the shot and the reload.
        if (!World::IsValid(engine::RoundTowardZero(target.x), engine::RoundTowardZero(target.y))) return;
        playShot();
        cannon.FireProjectileAtCoordinate(Util::GetGameCoordinatesOfPosition(target));
        ReloadMissile();
    });
    TellEach<RotatingShooterHelper>(*this, [&](auto& shooter) {
        shooter.FireProjectile();
        if (HasTag(TagEnum::defensive_flamethrower)) playShot();
    });
}

void EntityController::PlayResourceStolen(TagEnum type, float delta) {
    StolenParticleCounter* counter = type == TagEnum::GOLD   ? &stolenGoldParticleCounter
                                     : type == TagEnum::FOOD ? &stolenFoodParticleCounter
                                     : type == TagEnum::OIL  ? &stolenOilParticleCounter
                                                             : nullptr;
    if (!counter) return;
    counter->amountStolenCounter += delta;
    const float now = static_cast<float>(engine::Clock::RealTime());
    if (now - counter->lastStolenTime < 0.5f) return;
    ParticleEffectsMgr::PlayResourceStolen(type, counter->amountStolenCounter, *this);
    *counter = {0, now};
}

bool EntityController::CanBeAttacked(const EntityController* attacker) const {
    // An attacker that carries the attackable tag itself is refused. Without an attacker, only the
    // target's side is checked.
    if (!HasTag(TagEnum::attackable) || (attacker && attacker->HasTag(TagEnum::attackable))) return false;
    return AskOr(HasTag(TagEnum::attack_lootable), *this, HelperAnswers::CAN_BE_ATTACKED, &EntityHelper::CanBeAttacked);
}

bool EntityController::CanBeNuked() const {
    return CanBeAttacked() || HasTag(TagEnum::wall);
}

// Always attack a target that can't move. Attack a moving target only until enough damage is aimed at it.
bool EntityController::AttackLimiterShouldAttack(const EntityController& target) const {
    // If the coefficient were 1.5, a moving target with 100 health would draw new attackers until
    // 150 damage is aimed at it.
    return !target.Moves() ||
           target.troopDamageBeingDoneToMe < target.GetHealth() * GlobalVars::TROOP_OVERKILL_COEFFICIENT;
}

float EntityController::GetRange() const {
    return Ask(*this, HelperAnswers::RANGE, &EntityHelper::GetRange);
}

float EntityController::GetMinRange() const {
    return Ask(*this, HelperAnswers::MIN_RANGE, &EntityHelper::GetMinRange);
}

float EntityController::GetBuildingDamageDealt() const {
    float damage = 0;
    // Adds up the answers of all helpers in the list, as more than one can have dealt damage; with
    // none the total is 0.
    EachOf(HelperAnswers::DAMAGE_DEALT, [&damage](EntityHelper& helper) { damage += helper.GetTotalDamageDealt(); });
    return damage;
}

bool EntityController::IsConnectedToTownHall() const {
    return Ask(*this, HelperAnswers::CONNECTED_TO_TOWN_HALL, &EntityHelper::IsConnectedToTownHall);
}

int EntityController::GetSlow() const {
    return Ask(*this, HelperAnswers::SLOW, &EntityHelper::GetSlow);
}

bool EntityController::ShouldSlow() const {
    return Ask(*this, HelperAnswers::SLOW, &EntityHelper::ShouldSlow);
}

bool EntityController::IsLockdown() const {
    return Ask(*this, HelperAnswers::LOCKDOWN, &EntityHelper::IsLockdown);
}

bool EntityController::CanBeLockDowned() const {
    // Asks only whether a helper for lockdown exists, not whether a lockdown is on.
    return !HasTag(TagEnum::ignore_lockdown) && FirstOf(HelperAnswers::LOCKDOWN);
}

void EntityController::SetLockdown(bool onOff, bool isBlitzkrieg, double duration) {
    if (!FirstOf(HelperAnswers::LOCKDOWN)) return;
    Tell(*this, HelperAnswers::LOCKDOWN, &EntityHelper::SetLockdown, onOff, duration);
    const TagEnum lockdown = TagEnum::lockdown_debuff, onslaught = TagEnum::onslaught_debuff;
    const TagEnum shown = isBlitzkrieg ? onslaught : lockdown;
    if (onOff) {
        // The two effects exclude each other, so the other one is stopped before this one plays.
        StopParticle(isBlitzkrieg ? lockdown : onslaught);
        PlayParticle(shown);
    }
    // Runs for turning on and for turning off alike, so the duration also says how long the effect
    // stays after this call.
    if (IsActiveAndEnabled()) After(duration, [this, shown] { StopParticle(shown); });
}

void EntityController::SetSuppressed(double duration, int amount) {
    // An amount of 0.5 arrives as 0 and becomes 1, while 3 stays 3, so the helpers never get a
    // divisor of 0.
    const int divisor = std::max(amount, 1);  // an aura passes a fraction, cut to 0
    Tell(*this, HelperAnswers::SUPPRESS, &EntityHelper::SetSuppressed, duration, divisor);
}

bool EntityController::CanBeTaunted() const {
    return Ask(*this, HelperAnswers::CAN_BE_TAUNTED, &EntityHelper::CanBeTaunted);
}

void EntityController::Taunt(EntityController& taunter) {
    Tell(*this, HelperAnswers::TAUNT, &EntityHelper::Taunt, taunter);
}

}  // namespace game
