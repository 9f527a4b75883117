#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "progression/university/MasterySkillInfo.h"
#include "world/items/Consumable.h"

namespace game {

class EntityController;
class PlayerModel;
struct MasterySkillConfig;

// What a player has learnt and researches at the university. The server keeps it. A change shows here at once and is
// then told to the server, whose replies are merged: local changes that it hasn't confirmed yet are kept.
//
// Researched levels raise stats of the player that aren't saved: each skill remembers which level it has given.
class MasteryData {
  public:
    using Action = std::function<void()>;

    explicit MasteryData(PlayerModel& owner) : pm(owner) {}

    // --- what the player has learnt
    const MasterySkills& GetSkillData() const { return m_skillData; }
    bool HasResearched(int32_t skillId) const { return m_skillData.ContainsKey(skillId); }  // or researches
    bool HasCompleted(int32_t skillId) const;
    int32_t GetSkillLevel(int32_t skillId) const;
    int32_t GetLevelsOfMaster(int32_t masterId) const;

    // --- what is researched now: the one that ends first stands first
    std::vector<int32_t> GetCurrentSkillsBeingResearched() const { return m_currentSkillsBeingResearched; }
    int32_t GetNumCurrentResearch() const { return static_cast<int32_t>(m_currentSkillsBeingResearched.size()); }
    bool IsResearching(int32_t skillId) const;
    int32_t GetCurrentResearchByMaster(int32_t masterId) const;  // 0: none
    bool IsResearchingUniversityMaster(int32_t masterId) const { return GetCurrentResearchByMaster(masterId) > 0; }
    double GetResearchStartTime(int32_t skillId) const;
    double GetResearchTimeLeft(const MasterySkillConfig& skill) const;  // below 0 once it is due
    bool IsSpeedUpInFlight(int32_t skillId) const;
    void SetSpeedUpInFlight(int32_t skillId, bool isInFlight);
    bool IsRequestInFlight() const { return m_requestsInFlight > 0; }  // a change that the server is still to confirm

    // --- bonuses. Research keeps the bonuses that applied at its start.
    bool ShouldApplyBonus(int32_t skillId, TagEnum modifier, bool isLibraryTech) const;
    std::vector<const MasterySkillConfig*> GetModifierConfigs(TagEnum target) const;
    void ApplyLibraryDependentStats();

    // --- the server's record, and the levels alone as battles keep them
    void LoadData(const JsonValue& record, bool shouldProcessTree);
    void ProcessTreeData();           // adds the bonuses of levels that haven't been applied yet
    void LoadNonPersistentBonuses();  // the same after the player's stats were cleared
    JsonValue GetSaveData() const;
    void SetDataForReplay(const JsonValue& levels);

    // --- research (MasteryDataResearch.cpp). Prices and citizens are the university's; "spend" says what the change
    // has cost, for the case that the server refuses it (RefusedPayments.h).
    void StartResearchSkill(int32_t skillId, int32_t buildingId, bool isInstant, const JsonValue& spend);
    // A research that items have ended needs no request: the server has ended it too.
    void FinishResearchSkill(int32_t skillId, EntityController& university, bool isInstant, bool isSpedUp,
                             const JsonValue& spend = {});
    void FinishResearchSkillMultiple(EntityController& university, const std::vector<int32_t>& skills,
                                     const JsonValue& spend);
    void CancelResearchSkill(int32_t skillId, const JsonValue& spend);
    void ApplySpeedUp(const Consumable::Counts& items, int32_t skillId, Action onComplete);
    bool TrySetResearchStartTime(int32_t skillId, double startTime, const Action& onComplete);

  private:
    MasterySkillInfo& InfoOf(int32_t skillId);
    void SortCurrentResearch();
    void LoadResearched(const JsonValue& record);
    void LoadResearching(const JsonValue& record);
    void ClampLevel(MasterySkillInfo& info, const MasterySkillConfig& skill) const;
    void GiveLevels(MasterySkillInfo& info, const MasterySkillConfig& skill);
    void GrantGeneral() const;
    void RecordModifiers(MasterySkillInfo& info) const;
    static void RefreshUniversity();

    int32_t EndResearch(int32_t skillId);  // the experience that the level brings
    std::function<void(bool)> OnAnswer(bool shouldProcessTree, Action then = {});
    void TakeServersRecord();
    std::vector<std::string> GetResearchedTechs(const MasterySkillInfo& info) const;

    PlayerModel& pm;
    MasterySkills m_skillData;
    std::vector<int32_t> m_currentSkillsBeingResearched;
    // Ended here: the server may still list them as running.
    std::vector<int32_t> m_skillsWereBeingResearched;
    std::vector<int32_t> m_modifiers;  // learnt skills that affect research
    int32_t m_requestsInFlight = 0;
};

}  // namespace game
