/*
 * Carries out one attack of a unit with special attacks, working directly on the AI's cooldown and
 * attacking flag. Start chooses the kind: a burst fires one shot per call, a volley only stores
 * its spot, and the others strike at once. A volley then depends on CountDown and ContinueVolley
 * being called step by step until it reports the attack as finished. The cast counter outlives a
 * change of target, while the burst count does not.
 */
#include "battle/ai/SpecialAttacks.h"

#include <iterator>

#include "app/Main.h"
#include "battle/ai/UnitAI.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "core/random/UtilRandom.h"

namespace game {

void CastOnAttackCounter::DrawPattern() {
    m_patternRand = Util::RandomRangeForBattle(0, 1000);
}

void CastOnAttackCounter::Count(const TroopHelper& troop) {
    mAttackCount = troop.GetIsBlockingCastOnAttackCounting() ? 0 : mAttackCount + 1;
}

// The parameter ahead adds attacks that aren't counted yet. With castOnAttackCount 3 and two
// attacks counted, ahead 1 gives 3 % 3 = 0, so the coming attack is due. The first test also
// prevents a division by zero.
bool CastOnAttackCounter::IsDue(const TroopHelper& troop, int32_t ahead) const {
    return troop.castOnAttackCount() > 0 && (mAttackCount + ahead) % troop.castOnAttackCount() == 0;
}

engine::Vector3 CastOnAttackCounter::Scatter(const TroopHelper& troop, engine::Vector3 position) const {
    const auto& pattern = TroopAttackHelper::MULTI_PATTERN_OFFSET;
    if (troop.multiAttackRadius() <= 0) return position;
    // The random number sets the starting offset, and the count moves on from there. With 13
    // drawn, 3 attacks counted and 5 offsets, it would be index 16 % 5 = 1.
    return position + pattern[(m_patternRand + mAttackCount) % std::ssize(pattern)] * troop.multiAttackRadius();
}

void CastOnAttackCounter::Cast(TroopHelper& troop, engine::Vector3 position) const {
    SpellMgr::CastUnitSpell(troop.castSpell(), troop.spellLevel(), Scatter(troop, position), &troop.ec);
}

SpecialAttacks::SpecialAttacks(UnitAI& ai)
    : m_ai(ai),
      troop(ai.troop),
      mIsMultiAttack(ai.ec.HasTag(TagEnum::multi_attack)),
      m_hasBurstAttack(ai.ec.HasTag(TagEnum::has_burst_attack)) {}

void SpecialAttacks::OnTargetDropped() {
    // A unit that fires only bursts gets a full one for its next target. The others have to earn
    // theirs with plain shots.
    troop.burstAttacksRemaining = troop.burstOnAttackCount() == 0 ? troop.numberOfBurstAttacks() : 0;
}

void SpecialAttacks::CountDown() {
    if (mMultiAttackCooldown >= 0) mMultiAttackCooldown -= Main::FIXED_UPDATE_TIME;
}

void SpecialAttacks::Start(engine::Vector3 targetPosition, float interval) {
    // This is the default, which a burst step may replace. The effects are applied at the end to
    // whichever value remains.
    m_ai.attackCooldown = interval;
    if (m_hasBurstAttack) {
        StartBurstStep();
    } else if (mIsMultiAttack) {
        mMultiAttackCount = 0;
        // The whole volley goes to this spot, even if the target walks away.
        mVolleyTarget = targetPosition;
    } else if (troop.castOnAttackCount() > 0) {
        // Set before the strike, so that it already applies to it. The attack itself is counted
        // only after it, hence the 1.
        if (m_casts.IsDue(troop, 1)) troop.useCastOnAttackVariants = true;
        m_ai.Strike(m_ai.WhileInCharge([this, targetPosition] { DoCastOnAttack(targetPosition); }));
    } else {
        m_ai.Strike(m_ai.FinishAttack());
    }
    m_ai.attackCooldown = m_ai.WithAttackSpeedEffects(m_ai.attackCooldown);
}

// After burstOnAttackCount plain shots at the usual interval comes a burst, and then a full interval again. The next
// shot doesn't wait for the last one to hit.
void SpecialAttacks::StartBurstStep() {
    const bool isInBurst = troop.burstAttacksRemaining > 0;
    // With burstOnAttackCount 2 and 3 shots to a burst, two plain shots each wait a full interval.
    // The second loads the burst, whose first two shots are followed by the short cooldown and the
    // third by the full interval.
    if (!isInBurst && troop.burstOnAttackCount() == 0) {  // it fires only bursts, and reloads in this step
        troop.burstAttacksRemaining = troop.numberOfBurstAttacks();
        m_ai.OnFinishedAttack();
        // No shot was fired in this step, so it adds no interval to the one already waited.
        m_ai.attackCooldown = 0;
        return;
    }
    m_ai.Strike(m_ai.FinishAttack());
    m_ai.m_isAttacking = false;
    if (isInBurst) {
        if (--troop.burstAttacksRemaining > 0) m_ai.attackCooldown = troop.burstAttackCooldown();
    } else if (++mNonBurstAttackCount >= troop.burstOnAttackCount()) {
        troop.burstAttacksRemaining = troop.numberOfBurstAttacks();
        mNonBurstAttackCount = 0;
    }
}

void SpecialAttacks::ContinueVolley(bool castsAfterwards) {
    if (!mIsMultiAttack || !m_ai.m_isAttacking) return;
    // Each call fires at most one shot. With a count of 3, three calls fire the shots 0 to 2, and
    // the next call ends the attack without waiting for the delay.
    if (mMultiAttackCount < troop.GetMultiAttackCountWithBonuses()) {
        if (mMultiAttackCooldown > 0) return;
        m_ai.attackHelper.MultiAttack(mMultiAttackCount++, mVolleyTarget);
        mMultiAttackCooldown = m_ai.WithAttackSpeedEffects(troop.multiAttackDelay(), false);
        return;
    }
    if (castsAfterwards) {
        // Counted before the test, so IsDue needs no look ahead here.
        ++m_casts.mAttackCount;
        if (m_casts.IsDue(troop)) m_casts.Cast(troop, mVolleyTarget);
    }
    m_ai.OnFinishedAttack();
}

void SpecialAttacks::DoCastOnAttack(engine::Vector3 position) {
    if (m_casts.IsDue(troop, 1)) {
        const SpellConfig* spell = SpellConfig::Get(troop.castSpell());
        if (spell && spell->selfCast)
            SpellMgr::CastUnitSpell(troop.castSpell(), troop.spellLevel(), m_ai.Position(), &troop.ec, &troop.ec, true,
                                    false);
        else
            m_casts.Cast(troop, position);
    }
    m_ai.OnFinishedAttack();
    // Counting comes last, so the test above looks one attack ahead, and Scatter still uses the
    // old count.
    m_casts.Count(troop);
}

}  // namespace game
