#pragma once

#include <cstdint>
#include <optional>

#include "core/SmallTypes.h"
#include "engine/Callback.h"
#include "player/client/AddedStats.h"
#include "social/laws/AllianceLaw.h"
#include "social/laws/AllianceLawModel.h"

namespace game {

class JsonValue;
class PlayerModel;

struct LawProgressEventArgs {
    AllianceLaw LawId;
    AllianceBranch BranchId;
    ChangedValue<int32_t> Progress, Level;
    ChangedValue<bool> IsMaxLevel;
};
struct LawLockEventArgs {
    AllianceLaw LawId;
    bool IsLocked;
};
struct LawHighlightEventArgs {
    ChangedValue<AllianceLaw> HighlightedLawId;
};

// The laws of one player's alliance, and what they add to that player's stats. Events are raised after a change, except
// during the first sync.
class AllianceResearchModel {
  public:
    explicit AllianceResearchModel(PlayerModel& player) : m_pm(player) {}
    AllianceResearchModel(const AllianceResearchModel&) = delete;

    AllianceLawModels Laws;
    AllianceLaw HighlightedLaw = AllianceLaw::NONE;  // by the alliance's leaders
    engine::Event<const LawProgressEventArgs&> LawProgressUpdated, LawLevelUpdated;
    engine::Event<const LawLockEventArgs&> LawLockUpdated;
    engine::Event<const LawHighlightEventArgs&> HighlightedLawUpdated;

    // The laws of a server's list of records, or nothing for what is no list.
    static std::optional<AllianceLawModels> GetManyFromServer(const JsonValue& lawsArray);
    static int32_t GetAllianceLawLevel(const AllianceLawModel* lawModel, AllianceLaw law);  // -1 for a locked one

    const AllianceLawModel* GetLawModel(AllianceLaw law) const;  // null for a locked one
    int32_t GetLawLevel(AllianceLaw law) const { return GetAllianceLawLevel(GetLawModel(law), law); }
    bool SetProgressForLaw(AllianceLaw lawId, int32_t newProgress);  // whether the level changed
    void IncrementProgressForLaw(AllianceLaw lawId, int32_t incrAmount);
    const AllianceLawModel& UnlockLaw(AllianceLaw lawId);
    void LockLaw(AllianceLaw lawId);
    void SetHighlightedLaw(AllianceLaw lawId);
    void Clear();

    // --- the sync with the server
    void Load(const JsonValue& dict, bool isFirstSync);
    void LoadLaws(const JsonValue& lawData, bool isFirstSync);

    // --- battles
    JsonValue GetLawDataForReplay() const;
    void LoadLawsForReplay(const JsonValue& lawData);
    void PrepLawsForBattle(const AllianceLawModels& laws);

    // --- the player's stats. They count while the player has a parliament.
    void LoadNonPersistentLawBonuses();
    void RemoveNonPersistentLawBonuses();
    void OnNonPersistentStatsReset() { m_bonuses.Forget(); }

  private:
    AllianceLawModel* FindLaw(AllianceLaw law);
    bool SetProgressForLawInternal(AllianceLaw lawId, AllianceLawModel& model, int32_t newProgress);
    bool NotifyOnProgressUpdate(AllianceLaw lawId, int32_t oldProgress, int32_t newProgress);
    void LoadLaw(const JsonValue& record, bool isFirstSync);

    PlayerModel& m_pm;
    AddedStats m_bonuses;
};

}  // namespace game
