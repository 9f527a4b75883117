#include "battle/ai/TroopHelper_AwayHelper.h"

#include "engine/Pending.h"

namespace game {

PENDING("battles: the kinds of AI");

TroopHelper_AwayHelper::TroopHelper_AwayHelper(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : m_troop(troop), m_attackHelper(attackHelper), m_AI(std::make_unique<TroopAI>()) {}

TroopHelper_AwayHelper::~TroopHelper_AwayHelper() = default;

void TroopHelper_AwayHelper::Reset() {}
void TroopHelper_AwayHelper::SwitchToDefense() {}
void TroopHelper_AwayHelper::DoConvert() {}
void TroopHelper_AwayHelper::SimTick() {}

}  // namespace game
