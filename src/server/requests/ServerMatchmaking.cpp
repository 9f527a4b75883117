/*
 * Finds opponents, releases them, starts attacks, and reads and claims victory rewards. The usual
 * path is FindPeopleToAttack, then TryToStartAttack for one candidate, with UnlockPeopleForAttack
 * for cities to be released. These three and GetVictoryBonusRewards flush the waiting batches
 * first, so that the server decides on the player's latest state. Small helpers translate between
 * JSON and the plain types that callers see.
 */
#include "server/requests/ServerMatchmaking.h"

#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"

namespace game {

// Entries without a positive amount are dropped: {"gold": 50, "oil": 0} gives one reward, 50 of
// "gold". An empty result therefore means that there is nothing to show.
std::vector<VictoryReward> VictoryReward::ListFrom(const JsonValue& amounts) {
    std::vector<VictoryReward> rewards;
    for (const auto& [key, amount] : amounts.Entries())
        if (amount.ToInt() > 0) rewards.push_back({key, amount.ToInt()});
    return rewards;
}

}  // namespace game

namespace game::ServerHVMREST {
namespace {

// Yields an empty list, not null, when there are no players.
JsonValue WritePlayerIds(const std::vector<int32_t>& players) {
    JsonValue ids = JsonValue::MakeList();
    for (const int32_t id : players) ids.Append(id);
    return ids;
}

// Tells a failure from an empty search: without a list the result is nullopt, while an empty list
// gives an empty vector.
std::optional<std::vector<AttackCandidate>> ReadCandidates(const JsonValue& players) {
    if (!players.IsList()) return std::nullopt;
    std::vector<AttackCandidate> candidates;
    for (const JsonValue& player : players.Items()) {
        AttackCandidate candidate{.id = player["id"].ToInt(-1),
                                  .name = player["name"].ToText(),
                                  .rating = player["rating"].ToInt(),
                                  .ratingDeltas = {},
                                  .lossDelta = player["LossELO"].ToInt()};
        // A player without an id couldn't be attacked or unlocked, so the entry is skipped and the
        // others are kept. The result can thus be shorter than the server's list.
        if (candidate.id == -1) continue;
        // The deltas keep the server's order, so their positions carry over to ratingDeltas.
        for (const JsonValue& delta : player["ELO"].Items()) candidate.ratingDeltas.push_back(delta.ToInt());
        candidates.push_back(std::move(candidate));
    }
    return candidates;
}

// With player 42, "victorybonusrewards" becomes "victorybonusrewards/42".
std::string VictoryChestPath(const char* operation) {
    return std::string(operation) + "/" + std::to_string(ServerRequests::Session().playerId);
}

}  // namespace

// The excluded players go into the body as a list of ids, and the steps are passed on unchecked.
// OnComplete has to handle nullopt.
void FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                        std::function<void(const std::optional<std::vector<AttackCandidate>>&)> OnComplete) {
    FlushAllBatches();
    const JsonValue body = JsonValue::MakeMap({{"userId", ServerRequests::Session().playerId},
                                               {"excluded", WritePlayerIds(excluded)},
                                               {"lowerStep", lowerStep},
                                               {"upperStep", upperStep}});
    ServerRequests::Ask(
        ServerDataTransferHVMREST::Post("FindPeopleToAttack", "matchmaking", body),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) { OnComplete(ReadCandidates(data["players"])); });
}

void UnlockPeopleForAttack(const std::vector<int32_t>& players) {
    FlushAllBatches();  // a request for one of these cities that is still queued would lock it again
    const JsonValue body = JsonValue::MakeMap({{"players", WritePlayerIds(players)}});
    // The empty callback means that nobody learns whether the cities were unlocked.
    ServerRequests::Ask(ServerDataTransferHVMREST::Post("UnlockPeopleForAttack", "matchmaking/unlock", body), {});
}

// OnComplete gets a plain yes or no; the reason for a refusal isn't passed on.
void TryToStartAttack(int32_t targetId, std::function<void(bool)> OnComplete) {
    FlushAllBatches();
    const JsonValue body = JsonValue::MakeMap({{"target_id", targetId}});
    ServerRequests::AskWhether(ServerDataTransferHVMREST::Post("TryToStartAttack", "attack_request", body),
                               std::move(OnComplete));
}

void GetVictoryBonusRewards(std::function<void(const std::vector<VictoryReward>&)> OnComplete) {
    FlushAllBatches();
    ServerRequests::Ask(
        ServerDataTransferHVMREST::Get("GetVictoryBonusRewards", VictoryChestPath("victorybonusrewards")),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            OnComplete(VictoryReward::ListFrom(data["rewards"]));
        });
}

// Takes the type of one reward, and hands the reply's data on unchanged, unlike
// GetVictoryBonusRewards, which converts it.
void ClaimVictoryBonusReward(const std::string& rewardType, std::function<void(const JsonValue&)> OnComplete) {
    const JsonValue body = JsonValue::MakeMap({{"rewardType", rewardType}});
    ServerRequests::Ask(
        ServerDataTransferHVMREST::Change("ClaimVictoryBonusReward", VictoryChestPath("claimvictoryreward"), body),
        std::move(OnComplete));
}

}  // namespace game::ServerHVMREST
