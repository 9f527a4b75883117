#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "config/tags/ResourceEnum.h"
#include "engine/Ref.h"
#include "social/laws/AllianceLaw.h"
#include "social/laws/LawConstants.h"

namespace game {

class EntityController;
class JsonValue;
class LastKnownLaws;
class PlayerModel;
struct AllianceLawModel;
struct BranchConfig;

// How members contribute to the alliance's laws. A contribution counts at once, and its price goes to the server in
// the same save; the server checks it by the same rules. What it refuses is taken back.
struct AllianceLawMgr {
    using Action = std::function<void()>;
    using ContributionSuccessCallback = std::function<void(uint16_t multiplier, int32_t bonus)>;

    struct Eligibility {
        bool canContribute = false;
        int32_t pointsUntilNextLevel = 0, researchCost = 0, walletSize = 0;
        TagEnum costTypeTag{};
    };
    struct Progress {
        int32_t researchedLevels = 0, totalLevels = 0;
    };

    static LastKnownLaws& LastKnownData();

    // --- questions
    static bool HasBuiltParliament(const PlayerModel* player = nullptr);  // the home player's, if none is given
    static engine::Ref<EntityController> GetParliament();
    static bool CanTriggerFtue();
    static Eligibility CanContributeToLaw(AllianceLaw law);
    static int32_t GetResearchCostWithBonuses(AllianceLaw law, ResourceEnum& resourceType);
    static Progress GetBranchLevelProgress(const BranchConfig& branch);  // of the player's alliance
    static bool CheckIfLawIsCapstone(AllianceLaw law);                   // no other law needs it
    static ContributionMultiplierParliamentLevel::Modifiers GetMultiplierChanceModifiers();
    static int32_t GetImprovedMultiplier(size_t place, int32_t amount);  // a configured multiplier, improved by a law
    static uint16_t GetMultiplierWithBonuses(int32_t parliamentLevel);   // of the player's next contribution

    // --- actions
    // Asks before crowns are spent. If the player declines, neither callback runs.
    static void TryContributeToLaw(AllianceLaw law, ContributionSuccessCallback onSuccess, Action onFailure);
    // False: nothing was sent, because the law is locked or the player's rank is too low.
    static bool HighlightLaw(AllianceLaw law, bool highlighted, Action onServerResponse);

    // --- what follows from others' changes
    static void CheckDependenciesToLaw(AllianceLaw law, int32_t lawLevel, bool undo);
    static void HandleBatchReturn(const JsonValue& data);
    static void OnLeaveAllianceHandler();
    static void OnLoadNewlyJoinedAllianceHandler();
};

}  // namespace game
