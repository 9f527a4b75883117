/*
 * Works out what a blow does to an entity and answers questions about how it fights.
 * ApplyAttackDamage first opens a share of the stores to the attacker, then lowers the health, and
 * then picks the sound. Questions about range, slowing, lockdown, suppression and taunts are
 * handed to the entity's helpers through Ask and Tell, with a HelperAnswers list that names the
 * kinds concerned. The killed flag and the stolen-resource counters are kept on the entity between
 * calls.
 */
#include <cmath>

#include "app/Main.h"
#include "battle/BattleMgr.h"
#include "config/GlobalVars.h"
#include "engine/Clock.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "presentation/AudioMgr.h"
#include "presentation/ParticleEffectsMgr.h"
#include "world/BuildingHelper.h"
#include "world/HelperCalls.h"

// Being attacked, and defending.
namespace game {

int64_t EntityController::GetOwnerPlayerId() const {
    return pm ? pm->id() : 0;
}

float EntityController::ApplyAttackDamage(float delta, PlayerModel* playerDoingDamage) {
    // The share of its stores that a blow opens is the share of its health that it takes.
    float share = 0;
    // The last of these helpers that the entity has decides the share. With none of them, or with
    // a maximum health of 0, the share stays 0 and no division by zero can happen.
    for (HelperKind kind : {HelperKind::BuildingHelper, HelperKind::GoodyHutHelper, HelperKind::CaravanLootHelper}) {
        const EntityHelper* helper = Find(kind);
        if (helper) share = helper->GetMaxHealth() > 0 ? delta / helper->GetMaxHealth() : 0;
    }
    constexpr TagEnum LOOT_ORDER[] = {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL};
    int loot[std::size(LOOT_ORDER)];
    // The amounts are all fixed before the first is stolen. A blow of 50 against a maximum health
    // of 200 gives a share of 0.25; of 1001 gold at the start it opens 250.25, rounded up to 251,
    // or less if less is still available.
    for (size_t i = 0; i < std::size(LOOT_ORDER); ++i) {
        const float initial = static_cast<float>(GetInitialBattleResourcesAvailable(LOOT_ORDER[i]));
        loot[i] =
            std::min(engine::RoundTowardZero(std::ceil(share * initial)), GetAvailableBattleResources(LOOT_ORDER[i]));
    }
    PENDING("RoadLootHelper: gold from the road, after the gold");
    for (size_t i = 0; i < std::size(LOOT_ORDER); ++i)
        if (loot[i] >= 1) StealResource(LOOT_ORDER[i], static_cast<float>(loot[i]), playerDoingDamage);

    // Health is read before and after the update, so the caller learns what was really lost, which
    // can differ from delta.
    const float before = GetClampedHealth();
    UpdateHealth(-delta, true, false);
    PENDING("TradeGoodContainerHelper: a storehouse gives up its goods one by one as its health falls");
    if (!BattleMgr::IsWorldWar() && IsBuilding() && Main::IsAttackingRealPerson() && Main::ShouldSaveInBattle())
        Main::UpdateEntity(*this);
    // The flag lets the death sound play once; a further blow to a dead entity plays the hurt
    // sound.
    const bool dies = GetHealth() <= 0 && !m_killedAudioFlag;
    if (dies) m_killedAudioFlag = true;
    AudioMgr::Play(IsBuilding() ? TagEnum::building : entityId, dies ? AudioClipAction::Die : AudioClipAction::Hurt);
    return before - GetClampedHealth();
}

void EntityController::PlayResourceStolen(TagEnum type, float delta) {
    StolenParticleCounter* counter = type == TagEnum::GOLD   ? &stolenGoldParticleCounter
                                     : type == TagEnum::FOOD ? &stolenFoodParticleCounter
                                     : type == TagEnum::OIL  ? &stolenOilParticleCounter
                                                             : nullptr;
    if (!counter) return;
    // Thefts are summed and shown at most once in half a second. If 5 gold is shown at 10.0
    // seconds, then 3 at 10.2 and 4 at 10.4 are only added up, and 2 more at 10.6 shows 9.
    counter->amountStolenCounter += delta;
    const float now = static_cast<float>(engine::Clock::RealTime());
    if (now - counter->lastStolenTime < 0.5f) return;
    ParticleEffectsMgr::PlayResourceStolen(type, counter->amountStolenCounter, *this);
    *counter = {0, now};
}

bool EntityController::CanBeAttacked(const EntityController* attacker) const {
    // Two attackable entities cannot attack each other; without a given attacker only the target's
    // own tag is tested here.
    if (!HasTag(TagEnum::attackable) || (attacker && attacker->HasTag(TagEnum::attackable))) return false;
    return AskOr(HasTag(TagEnum::attack_lootable), *this, HelperAnswers::CAN_BE_ATTACKED, &EntityHelper::CanBeAttacked);
}

bool EntityController::CanBeNuked() const {
    return CanBeAttacked() || HasTag(TagEnum::wall);
}

// A target that stands is always worth a shot; one that moves only until enough is aimed at it.
bool EntityController::AttackLimiterShouldAttack(const EntityController& target) const {
    // With a coefficient of 1.5 and a health of 100, a moving target draws further attackers until
    // 150 damage is on its way.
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
    return !HasTag(TagEnum::ignore_lockdown) && FirstOf(HelperAnswers::LOCKDOWN);
}

void EntityController::SetLockdown(bool onOff, bool isBlitzkrieg, double duration) {
    if (!FirstOf(HelperAnswers::LOCKDOWN)) return;
    Tell(*this, HelperAnswers::LOCKDOWN, &EntityHelper::SetLockdown, onOff, duration);
    const TagEnum lockdown = TagEnum::lockdown_debuff, onslaught = TagEnum::onslaught_debuff;
    const TagEnum shown = isBlitzkrieg ? onslaught : lockdown;
    if (onOff) {
        // The two effects replace each other, so the one not wanted is stopped before the other
        // starts.
        StopParticle(isBlitzkrieg ? lockdown : onslaught);
        PlayParticle(shown);
    }
    if (IsActiveAndEnabled()) After(duration, [this, shown] { StopParticle(shown); });
}

void EntityController::SetSuppressed(double duration, int amount) {
    Tell(*this, HelperAnswers::SUPPRESS, &EntityHelper::SetSuppressed, duration, amount);
}

bool EntityController::CanBeTaunted() const {
    return Ask(*this, HelperAnswers::CAN_BE_TAUNTED, &EntityHelper::CanBeTaunted);
}

void EntityController::Taunt(EntityController& taunter) {
    Tell(*this, HelperAnswers::TAUNT, &EntityHelper::Taunt, taunter);
}

}  // namespace game
