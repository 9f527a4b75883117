/*
 * Adds the modifiers of exhibited artifacts to the owner's temporary stats and takes them out
 * again. m_appliedBonuses remembers by artifact id what was added, and removal relies on it.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/MuseumSettings.h"
#include "player/PlayerModel.h"
#include "progression/museum/MuseumData.h"

// What exhibited artifacts add to their owner's stats.
namespace game {

void MuseumData::AddNonPersistentBonuses(const Artifact& artifact, bool isPeace) {
    // Artifacts of the other wing give nothing and get no entry.
    if (isPeace != artifact.isPeace) return;
    auto& applied = m_appliedBonuses.GetOrAdd(artifact.id);
    for (int32_t i = 0; i < artifact.UnlockedModifiers(); ++i) {
        const TagEnum stat = artifact.modifiers[static_cast<size_t>(i)].tag;
        const int32_t amount = artifact.ModifierAmount(i, m_owner);
        m_owner.AddNonPersistent(stat, amount);
        // Noted because ModifierAmount depends on the owner and may give another number later;
        // removal has to subtract what was added. A second call without a removal would add
        // everything twice.
        applied.emplace_back(stat, amount);
    }
}

void MuseumData::RemoveNonPersistentBonuses(const Artifact& artifact) {
    const auto* applied = m_appliedBonuses.Find(artifact.id);
    if (!applied) return;
    for (const auto& [stat, amount] : *applied) m_owner.SubtractNonPersistent(stat, amount);
    m_appliedBonuses.Remove(artifact.id);
}

// Sets these stats to zero rather than subtracting the bonuses, as the player's stats may have been reset since.
// Nothing else changes these stats.
void MuseumData::RemoveAllNonPersistentBonuses() {
    // A stat shared by two artifacts comes up twice; the second time its total is already zero and
    // nothing is subtracted.
    const auto zeroOut = [this](TagEnum stat) { m_owner.SubtractNonPersistent(stat, m_owner.GetTotalStat(stat)); };
    for (const auto& [id, applied] : m_appliedBonuses)
        for (const auto& [stat, amount] : applied) zeroOut(stat);
    m_appliedBonuses.Clear();
}

void MuseumData::LoadNonPersistentBonuses(bool isWorldWar) {
    RemoveAllNonPersistentBonuses();
    // With the war wing disabled, war bonuses are still loaded for replays.
    if (isWorldWar && !Main::IsInReplay() && !GlobalVars::EnableMuseumWarWing) return;
    for (const ArtifactPtr& artifact : m_artifactsActive) AddNonPersistentBonuses(*artifact, !isWorldWar);
}

void MuseumData::ReloadNonPersistentBonuses(bool isWorldWar) {
    LoadNonPersistentBonuses(isWorldWar);
}

}  // namespace game
