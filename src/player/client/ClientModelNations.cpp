/*
 * Switches the bonuses that a nation gives and keeps the member and the attribute for each choice
 * in step. ProcessNonPersistentNationDelta adds or subtracts a nation's bonuses, and the other
 * methods decide when. A bonus must be taken away before its nation is forgotten, since the nation
 * is what tells which amounts to subtract.
 */
#include <utility>

#include "app/simulation/MainLoops.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"

// The player's nation, and the one that waits for the fourth age. What a nation adds to stats is never saved: loading
// adds it again.
namespace game {

void ClientModel::ProcessNonPersistentNationDelta(TagEnum nation, bool shouldSubtractNonPersistentDeltas) {
    const NationConfig* config = NationConfig::Get(nation);
    if (!config) return;
    for (const DeltaConfig& delta : config->nonPersistentPlayerDeltas)
        shouldSubtractNonPersistentDeltas ? SubtractNonPersistent(delta.tag, delta.amount)
                                          : AddNonPersistent(delta.tag, delta.amount);
}

// Only one nation's bonuses are added: those of the desired nation if there is one, otherwise
// those of the current nation.
void ClientModel::LoadNonPersistentNationBonuses() {
    const bool isWaiting = m_desiredNation != TagEnum::NULL_TAG && m_desiredNation != TagEnum::DEFAULT;
    ProcessNonPersistentNationDelta(isWaiting ? m_desiredNation : m_nation);
}

void ClientModel::SetNation(TagEnum nation, bool clearDesiredNationBonus) {
    if (nation != TagEnum::DEFAULT) {
        TryClearNationBonus();
        if (clearDesiredNationBonus) TryClearDesiredNationBonus();
        ProcessNonPersistentNationDelta(nation);
    }
    m_nation = nation;
    attribs.Set(ATTRIB_NATION, Tag::GetStringFromTag(nation));
    Main::RefreshNationSpecificDisplays();
}

void ClientModel::SetDesiredNation(TagEnum nation, bool clearNationBonus) {
    if (clearNationBonus) TryClearNationBonus();
    TryClearDesiredNationBonus();
    attribs.Set(ATTRIB_DESIRED_NATION, Tag::GetStringFromTag(nation));
    m_desiredNation = nation;
    ProcessNonPersistentNationDelta(nation);
    // Below this age the choice only waits in m_desiredNation, though its bonuses already count.
    if (GetAge() >= NationConfig::FIRST_AGE) SetNation(nation);
}

void ClientModel::ForgetDesiredNation() {
    attribs.Remove(ATTRIB_DESIRED_NATION);
    // DEFAULT stands for no waiting nation, and LoadNonPersistentNationBonuses treats NULL_TAG the
    // same way.
    m_desiredNation = TagEnum::DEFAULT;
}

void ClientModel::TryClearNationBonus() {
    if (m_nation == TagEnum::DEFAULT) return;
    // The exchange sets m_nation to DEFAULT and passes on the old nation. A second call then
    // returns early and can't subtract the same bonuses twice.
    ProcessNonPersistentNationDelta(std::exchange(m_nation, TagEnum::DEFAULT), true);
    attribs.Set(ATTRIB_NATION, Tag::GetStringFromTag(TagEnum::DEFAULT));
    ForgetDesiredNation();
}

void ClientModel::TryClearDesiredNationBonus() {
    if (m_desiredNation == TagEnum::DEFAULT) return;
    ProcessNonPersistentNationDelta(m_desiredNation, true);
    ForgetDesiredNation();
}

void ClientModel::ClearNationBonuses(bool clearNationBonus, bool clearDesiredNationBonus) {
    if (clearNationBonus) TryClearNationBonus();
    if (clearDesiredNationBonus) TryClearDesiredNationBonus();
}

}  // namespace game
