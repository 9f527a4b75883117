#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/flow/StateMachine.h"
#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"
#include "world/rules/Reminder.h"

namespace game {

class GuitarPickController;
class MasteryData;
struct MasterySkillConfig;

class UniversityHelperConfig {};  // a marker

// Levels of one master that are learnt, and all of them but one.
struct ResearchedMasterSkillsStruct {
    int32_t cur = 0, max = 0;
};

// The building in which the player researches what its masters teach: each of them one skill at a time. Levels and
// times are in the player's MasteryData, which the server keeps; this class takes prices and citizens, and shows what
// goes on.
class UniversityHelper final : public EntityHelper {
  public:
    static constexpr const char *STATE_IDLE = "idle", *STATE_RESEARCHING = "researching",
                                *STATE_FINISHED_RESEARCHING = "finished_researching";
    using Skill = MasterySkillConfig;

    explicit UniversityHelper(EntityController& entity) : EntityHelper(entity) {}
    static UniversityHelper* AtHome();  // the one in the player's own city; null without any
    static void UpdateWindow();         // the university's, when it is open
    // While the server is still to confirm a change, or a speed-up of these skills, a banner says so.
    static bool RefuseBusy(const std::vector<int32_t>& skills = {});

    // --- life (UniversityHelper.cpp)
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { m_guitarPick = nullptr; }
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void ForceReenterCurrentState() override { m_stateMachine.ReenterCurrentState(); }
    void ApplyLibraryDependentStats();
    void Resume();  // brings state and citizens in line with what the server says is being researched

    // --- what it researches
    std::vector<int32_t> GetCurrentSkillsBeingResearched() const;
    int GetNumCurrentResearch() const;
    const Skill* GetCurrentResearchByMaster(int masterId) const;  // null: none
    bool IsResearchingUniversityMaster(int masterId) const { return GetCurrentResearchByMaster(masterId) != nullptr; }
    bool IsResearchingSkill(const Skill& skill) const { return GetCurrentResearchByMaster(MasterOf(skill)) == &skill; }
    const Skill* GetShortestResearchSkill() const;  // the one that ends first, and still needs time
    bool IsResearching() const { return GetResearchTimeLeftAll() > 0; }
    bool IsAnyResearchComplete() const;
    double GetResearchTimeLeft(const Skill& skill) const;
    double GetResearchTimeLeftAll() const;
    double GetResearchTimeWithBonus(const Skill& skill) const;  // of the next level
    bool IsSpeedUpInFlight(const Skill& skill) const;
    std::optional<double> GetQueueTimeLeft() const override;

    // --- what the player has learnt, and may learn (UniversityHelperRules.cpp)
    int GetResearchedMasterySkillLevel(const Skill& skill) const;
    bool HasCompletedMasterySkill(const Skill& skill) const;
    bool MasterySkillAtMaxLevel(const Skill& skill) const;
    bool HasCompletedSkillTree(int masterId) const;
    ResearchedMasterSkillsStruct GetMasterySkillCountsByMaster(int masterId) const;
    void UpdateLeaderResearchedCount();
    bool CanResearch() const;
    bool CanResearchWithoutCheckingResource(const Skill& skill) const;
    bool CheckMasterySkillRequirement(const Skill& skill) const;
    std::string GetRequirementText(const Skill& skill) const;  // a line for each, in red while it isn't met
    void GetMasterySkillRequirementDataList(const Skill& skill, std::vector<InfoBarData>& rows) const;

    // --- research (UniversityHelperResearch.cpp)
    // Crowns that were paid before an instant research, with the missing resources that they bought.
    struct Purchase {
        int crowns = 0, resources = 0;
    };
    bool StartMasterySkillResearch(const Skill& skill);  // false, and nothing happens: it can't be
    bool InstantResearch(const Skill& skill, Purchase purchase);
    void FinishMasteryResearch(const Skill& skill, bool isSpedUp);
    void CancelSkillResearch(const Skill& skill);
    using EntityHelper::GetRefund;
    std::pair<TagEnum, int> GetRefund(const Skill& skill) const;
    bool IsRefundFull(const Skill& skill) const;

    // --- finishing for crowns
    int GetBuyThroughCost(const Skill& skill) const;
    int GetBuyThroughCostAll() const;
    // Returns the price of finishing enough research to free this many citizens; below 1: only the research that ends
    // first. DoJobBuyThrough then finishes exactly those.
    int GetBuyThroughCostByCitizens(int numCitizens);
    int GetAllCivilianCost() const;
    bool CanBuyThrough(const Skill& skill) const;
    bool CanBuyThroughAll() const;
    bool CanBuyThrough() const override;
    void DoBuyThrough(const Skill& skill);
    void DoJobBuyThrough() override;
    // Asks for confirmation and then finishes the research for crowns. New players aren't asked. Research that is done
    // is only collected.
    void OfferToFinish(const Skill& skill);
    void OfferToFinishAll();

    // --- taps (UniversityHelperIcons.cpp)
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return m_stateMachine.currentState == STATE_FINISHED_RESEARCHING; }
    void DoHarvest(HarvestOptions options) override { ShowFinishResearch(); }
    void ShowFinishResearch();  // collects what is ready
    void OfferSpeedUp() const;
    void ShowSpinner(bool isWaiting) const;  // while the server applies the help of allies

  private:
    using Price = std::pair<TagEnum, int>;

    static int32_t MasterOf(const Skill& skill);
    MasteryData& Masteries() const;
    std::vector<const Skill*> RunningSkills() const;
    bool IsReleased(int32_t skillId) const;

    void EnterResearching();
    void TickResearching();
    void EnterFinished();
    void ShowProgressBar();
    void HideProgressBar();
    void GoOn();  // to the state that fits what is still researched

    int32_t CitizensOf(const Skill& skill) const;
    void FreeUpCitizens(const Skill& skill);
    void ReleaseFinished();
    std::optional<Price> Pay(const Skill& skill, int citizens) const;  // none: it can't be researched now
    void FinishForCrowns(const std::vector<int32_t>& skills);
    void AskToFinish(const std::vector<int32_t>& skills) const;

    StateMachine m_stateMachine;
    Reminder m_reminder{85};
    engine::Ref<GuitarPickController> m_guitarPick;
    std::map<int32_t, int32_t> m_paid;              // the prices of research that can be cancelled, by skill
    std::vector<int32_t> m_finishedSkills;          // research that is done but not collected; its citizens are free
    std::vector<int32_t> m_skillsForCitizenFreeUp;  // chosen by GetBuyThroughCostByCitizens
    std::map<int32_t, ResearchedMasterSkillsStruct> totalMasterSkills;
    bool m_hasResumed = false;  // since the city was shown
};

}  // namespace game
