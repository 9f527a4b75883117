/*
 * Declares the library's side of research. ResearchHelper runs the slots, and asks the private
 * overrides for the name, time and price of what is in them. This class keeps the set of
 * researched technologies, answers what is known and what may be started, and processes the known
 * ones at wake-up and with each tick. The statuses of the bookcases' scenes are kept and saved
 * beside that set.
 */
#pragma once

#include <set>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "progression/research/ResearchHelper.h"

namespace game {

// The declarations below use these types only by reference, so their headers aren't needed here.
// Code that reads their members has to include them.
class LibraryHelperConfig;
struct LibraryTreeConfig;
struct TechConfig;

// Researches technologies. What they add to the player isn't saved: it is added anew whenever the library wakes up, and
// when one is finished.
class LibraryHelper final : public ResearchHelper {
  public:
    explicit LibraryHelper(EntityController& entity);
    const LibraryHelperConfig& Config() const;

    // --- life
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void OnNewWorldWakeup() override { ProcessCurrentTechs(); }
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- research
    bool StartLibraryResearch(const TechConfig& tech);
    void InstantResearch(const TechConfig& tech);  // without a price
    bool IsSecondSlotEnabled() const override;
    Amount GetSecondSlotPrice() const override;
    bool HasMoreToResearch() const override;
    SpeedableTarget::Ptr MakeSpeedableTarget(bool firstSlot) override;
    void ShowInfo(bool firstSlot) const override;
    SpeedupType GetSpeedupType() const override { return SpeedupType::LIBRARY; }
    std::vector<std::string> GetResearchingLibraryTechs() const;  // whose time isn't over
    bool IsCapstoneFinished() const { return IsAnyDue(true); }
    // Not the opposite of the method above: it asks for a book that is due. With a due capstone in
    // one slot and a due book in the other, both are true; with nothing due, both are false.
    bool IsNotCapstoneFinished() const { return IsAnyDue(false); }
    bool IsTechDue(const std::string& techId) const;
    void FinishCapstone();

    // --- what is known (LibraryHelperTechs.cpp)
    const std::set<std::string>& GetResearchedTechs() const { return m_researchedTechs; }
    bool HasResearchedTech(const TechConfig& tech) const;
    // Looks only at the set, so a technology whose time is over but which hasn't been collected
    // isn't found.
    bool HasResearchedTech(const std::string& techId) const { return m_researchedTechs.contains(techId); }
    // Nothing is saved or redrawn here, and an id that isn't in the set is ignored.
    void RemoveTech(const std::string& techId) { m_researchedTechs.erase(techId); }  // what it added stays
    bool IsTechProcessed() const { return m_techsProcessed; }
    std::vector<std::string> GetSpoilsOfWarTechs() const;
    std::pair<int32_t, int32_t> GetLibraryTreeProgress(const LibraryTreeConfig& tree) const;
    static std::vector<std::string> GetTechUnlocks(int32_t level);  // of the library
    static int32_t GetLevelReq(const TechConfig& tech);             // of the library; 0 without one

    // --- what may be researched
    bool CanStartLibraryResearch(const TechConfig& tech) const;
    static std::vector<TagEnum> FindMissingBuildings(const TechConfig& tech);  // that it needs
    bool CanStartAnyLibraryResearch(const LibraryTreeConfig& tree) const;
    bool CanResearchCapstone(const TechConfig& tech) const;
    bool CanAffordTech() const;  // any
    bool TechAvailable() const;

    // --- room for artifacts that some technologies give
    static constexpr int32_t ARTIFACT_STORAGE_TECHS = 7;
    static void SetLocalArtifactStorageBonusFlag(const std::string& techId);
    static bool HasLocalArtifactStorageBonusFlag(int32_t index);
    static TagEnum GetArtifactStorageBonusTagByIndex(int32_t index);  // NULL_TAG, logged, for any other
    static void ResetLocalArtifactStorageBonusFlags();                // only at home

    // --- which of the bookcases' scenes the player has seen
    bool GetEventStatus(const std::string& key) const;
    void SetEventStatus(const std::string& key, bool status);
    void ClearEventStatuses();

  private:
    static const Traits TRAITS;

    bool IsKnown(const ResearchSlot& slot) const override;
    double TimeOf(const ResearchSlot& slot) const override;
    std::string NameOf(const ResearchSlot& slot) const override;
    // The same icon for any technology.
    std::string IconOf(const ResearchSlot&) const override { return "research"; }
    Amount CurrentPriceOf(const ResearchSlot& slot) const override;
    // The slot isn't asked, so 0 says nothing about the technology's own level.
    int32_t LevelOf(const ResearchSlot&) const override { return 0; }
    // The same name that the traits use for finishing.
    std::string_view SpendingOf(const ResearchSlot&) const override { return "tech_track"; }
    void Collect(const ResearchSlot& done, const Action& next) override;
    void OnBegun(const ResearchSlot& slot) override;
    void OnEnded(const ResearchSlot& slot) override;
    // Both must hold: a technology that can be paid for is no reason while none is available, and
    // the other way round.
    bool HasReasonToRemind() const override { return CanAffordTech() && TechAvailable(); }
    void OpenWindow() override;
    void RefreshWindow() override;
    bool HideWindow() override;
    void CheckAllianceSpeedUpGuitarPick() override;

    // In either slot; the argument chooses between capstones and books.
    bool IsAnyDue(bool isCapstone) const;
    // Called from both SimTick and OnNewWorldWakeup, so a change here has to allow for many calls.
    void ProcessCurrentTechs();
    void ProcessNonPersistentLevelDelta(const TechConfig& tech, bool showMsg);
    void Learn(const TechConfig& tech);

    // Sorted and without duplicates, so the save lists the ids in a stable order.
    std::set<std::string> m_researchedTechs;
    SmallerDictionary<std::string, bool> m_animationEventStatuses;
    // Isn't part of what this class saves, so a new helper starts with false even when its set
    // comes from a save.
    bool m_techsProcessed = false;
};

}  // namespace game
