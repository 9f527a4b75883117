/*
 * Turns the steps of university research into entries for the save batch. Each change is a map
 * with an "action" that ChangeResearch wraps and queues, and the public functions then flush,
 * except FreeUpUniversityCitizens. Flushing after queueing sends the change together with the
 * saves already waiting. GetUniversityData is the one call that reads, with a request of its own.
 */
#include "server/requests/ServerUniversity.h"

#include <cmath>

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "server/ServerRequests.h"

namespace game::ServerHVMREST {
namespace {

// Rounds to the nearest millisecond instead of cutting off: 12.3456 seconds become 12346.
int64_t ToMilliseconds(double seconds) {
    return std::llround(seconds * 1000);
}

JsonValue ToList(const std::vector<std::string>& texts) {
    JsonValue list = JsonValue::MakeList();
    for (const std::string& text : texts) list.Append(text);
    return list;
}

// Maps the skill's id, as text, to the present time: skill 12 at 5.5 seconds gives {"12": 5500}.
JsonValue NowFor(int32_t skillId) {
    return JsonValue::MakeMap({{std::to_string(skillId), ToMilliseconds(Main::getUnwarpedTime())}});
}

// Only queues the change; sending it is up to the caller. "spend" is left out when it is null, so
// the entry then names no price.
void ChangeResearch(int32_t playerId, JsonValue change, const JsonValue& spend, SuccessAction OnComplete) {
    JsonValue data = JsonValue::MakeMap({{"university", std::move(change)}, {"subType", "university"}});
    if (!spend.IsNull()) data.Set("spend", spend);
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::ServerDataModel,
                                .data = std::move(data),
                                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
                                    // The callback may be empty, as it is for
                                    // FreeUpUniversityCitizens, and calling an empty std::function
                                    // throws.
                                    if (OnComplete) OnComplete(status == ServerStatus::OK);
                                }});
}

// Shared by normal and instant starts. The flag and the building's id travel as text, the flag as
// "True" or "False" and not as a JSON boolean.
JsonValue MakeStart(JsonValue skills, bool isInstant, int32_t buildingId, const std::vector<std::string>& techs) {
    return JsonValue::MakeMap({{"skills", std::move(skills)},
                               {"action", "start"},
                               {"isInstantPurchase", isInstant ? "True" : "False"},
                               {"entityId", std::to_string(buildingId)},
                               {"techResearched", ToList(techs)}});
}

}  // namespace

void RequestUniversitySkill(int32_t playerId, int32_t skillId, double startTime, int32_t buildingId,
                            const std::vector<std::string>& techs, const JsonValue& spend, SuccessAction OnComplete) {
    // Two times are sent: "skills" holds the moment of this call, "startTimeMS" the start that the
    // caller gives.
    JsonValue start = MakeStart(NowFor(skillId), false, buildingId, techs);
    start.Set("startTimeMS", ToMilliseconds(startTime));
    ChangeResearch(playerId, std::move(start), spend, std::move(OnComplete));
    FlushAllBatches();
}

void FinishUniversitySkillInstant(int32_t playerId, const std::vector<FinishedSkill>& skills,
                                  const std::vector<std::string>& techs, int32_t buildingId, const JsonValue& spend,
                                  SuccessAction OnComplete) {
    // Both maps use the skill's id as their key. A skill 4 of level 2 that was started at 10.5
    // seconds adds "4": 10500 to the starts and "4": 2 to the levels.
    JsonValue starts = JsonValue::MakeMap(), levels = JsonValue::MakeMap();
    for (const FinishedSkill& skill : skills) {
        starts.Set(std::to_string(skill.id), ToMilliseconds(skill.startTime));
        levels.Set(std::to_string(skill.id), skill.level);
    }
    JsonValue change = MakeStart(std::move(starts), true, buildingId, techs);
    change.Set("levels", std::move(levels));
    ChangeResearch(playerId, std::move(change), spend, std::move(OnComplete));
    FlushAllBatches();
}

void FinishUniversitySkill(int32_t playerId, int32_t skillId, SuccessAction OnComplete) {
    ChangeResearch(playerId, JsonValue::MakeMap({{"skills", NowFor(skillId)}, {"action", "finish"}}), {},
                   std::move(OnComplete));
    FlushAllBatches();
}

void CancelUniversitySkillResearchBatch(int32_t playerId, int32_t skillId, const JsonValue& spend,
                                        SuccessAction OnComplete) {
    // Here "skills" is a plain list of ids, not a map from ids to times as in the other actions.
    ChangeResearch(playerId, JsonValue::MakeMap({{"skills", JsonValue::MakeList({skillId})}, {"action", "cancel"}}),
                   spend, std::move(OnComplete));
    FlushAllBatches();
}

void FreeUpUniversityCitizens(int32_t playerId, int32_t skillId) {
    // There is no flush, so this waits for the next time the batch is sent, and no callback
    // reports the result.
    ChangeResearch(playerId, JsonValue::MakeMap({{"skillId", skillId}, {"action", "graduate"}}), {}, {});
}

void GetUniversityData(int32_t playerId, DataAction OnComplete) {
    auto request = ServerDataTransferHVMREST::Get("GetUniversityData", "university/skills/" + std::to_string(playerId));
    // The queue must be chosen before Ask, which takes the request over.
    request->Queue = ServerQueue::GAME_ACTIONS;
    ServerRequests::Ask(std::move(request), std::move(OnComplete));
    FlushAllBatches();
}

}  // namespace game::ServerHVMREST
