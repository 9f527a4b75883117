/*
 * Counts the boosts that the player owns and keeps snapshots of what the city offers for battle,
 * such as attack blessings, library techs and mastery skills. Each Store method replaces its whole
 * snapshot, so readers see the state at the last call, not the present one. Artifact percentages
 * for library research add up per tech until they are cleared. Saved command post loot waits in
 * m_commandPostStatsHelper until it can be loaded at the peaceful home.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

// Boosts for the player's next battle, and the loot that the command post keeps from earlier ones.
namespace game {

bool ClientModel::HasBoost(TagEnum boost) const {
    const int32_t* count = m_boostInventory.Find(boost);
    return count && *count > 0;
}

void ClientModel::GiveBoost(TagEnum boost) {
    ++m_boostInventory.GetOrAdd(boost);
}

// The entry goes when its count falls below 1: of two boosts, the first call leaves 1 and the
// second removes the entry.
void ClientModel::RemoveBoost(TagEnum boost) {
    if (--m_boostInventory.At(boost) < 1) m_boostInventory.Remove(boost);
}

// An air boost counts as used only if air units fought, a barracks boost only if barracks units
// did, and other kinds in any case. The answer comes from battleConsumptionHistory, so ask before
// that is reset.
bool ClientModel::ShouldUpdateBoostUses(TagEnum boost) const {
    if (Util::IsAirUnitsBoost(boost)) return battleConsumptionHistory.usedAirUnit;
    return !Util::IsBarrackUnitsBoost(boost) || battleConsumptionHistory.usedBarracksUnit;
}

// The list holds entity ids and bonus stats side by side.
void ClientModel::StoreAttackBlessings() {
    m_attackBlessings.clear();
    for (const TagEnum group : {TagEnum::attack_blessing, TagEnum::boost_industrial})
        for (const engine::Ref<EntityController>& entity : TagQuery::All(group))
            if (entity) m_attackBlessings.push_back(entity->entityId);
    for (const TagEnum bonus : {TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED, TagEnum::PEACE_TREATY_CANCEL_ATTACK_BONUS})
        if (HasAttackBonus(bonus)) m_attackBlessings.push_back(bonus);
}

// The victory bonus counts only for Germany.
bool ClientModel::HasAttackBonus(TagEnum stat) const {
    return (stat != TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED || m_nation == TagEnum::GERMANY) &&
           GetTotalStat(stat) > 0;
}

std::vector<TagEnum> ClientModel::GetActiveTroopAttackBlessingBuffs() const {
    std::vector<TagEnum> buffs;
    for (const TagEnum stat : GlobalVars::troopAttackBlessingBuffs)
        if (HasAttackBonus(stat)) buffs.push_back(stat);
    if (!Main::ShouldApplyCoalitions()) return buffs;
    // Coalition buffs follow the others and are judged by their stat alone, without the nation
    // check in HasAttackBonus.
    for (const TagEnum stat : GlobalVars::troopAttackCoalitionBuffs)
        if (GetTotalStat(stat) > 0) buffs.push_back(stat);
    return buffs;
}

int32_t ClientModel::GetArtifactBoostAmountsTouchingLibraryResearch(const std::string& techId) const {
    const int32_t* percent = m_libraryResearchTouchedByArtifactMods.Find(techId);
    return percent ? *percent : 0;
}

void ClientModel::AddLibraryResearchTouchedByArtifactMods(const std::string& techId, int32_t percent) {
    m_libraryResearchTouchedByArtifactMods.GetOrAdd(techId) += percent;
}

bool ClientModel::ClearLibraryResearchTouchedByArtifactMods(const std::string& techId) {
    return m_libraryResearchTouchedByArtifactMods.Remove(techId);
}

void ClientModel::StoreSpoilsOfWarTechs() {
    const engine::Ref<EntityController> library = TagQuery::First(TagEnum::library);
    // Without a library the snapshot becomes empty instead of keeping the former techs.
    m_spoilsOfWarTechs = library ? library->GetSpoilsOfWarTechs() : std::vector<std::string>();
}

void ClientModel::StoreResearchedTechs() {
    const engine::Ref<EntityController> library = TagQuery::First(TagEnum::library);
    m_researchedTechs = library ? library->GetResearchedTechs() : std::set<std::string>();
}

void ClientModel::StoreMasterySkills() {
    m_skillData = pm.sm.Masteries().GetSkillData();
}

int32_t ClientModel::GetMasterySkillLevel(int32_t skillId) const {
    const MasterySkillInfo* skill = m_skillData.Find(skillId);
    return skill ? skill->level : 0;
}

void ClientModel::TryLoadCommandPostLoot() {
    // Away from the peaceful home the helper is left as it is, so a later call can still load it.
    if (m_commandPostStatsHelper.IsNull() || !Main::IsAtPeacefulHome()) return;
    // Emptied at once, so that a second call can't load the same loot again.
    const JsonValue stats = std::exchange(m_commandPostStatsHelper, {});
    const auto post = TagQuery::FirstOfKind(TagEnum::command_post);
    if (!post) return;
    post->LoadStatsHelper(stats);
    // The loaded amounts may exceed what the post can hold now: 120 with a maximum of 100 becomes
    // 100.
    for (const TagEnum resource : post->GetResourceTypes())
        post->SetResource(resource, std::min(post->GetResourceAvailable(resource), post->GetMaxResource(resource)));
    Main::UpdateEntity(*post);
}

}  // namespace game
