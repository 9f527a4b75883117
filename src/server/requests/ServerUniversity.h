#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "server/ServerHVMREST.h"

namespace game::ServerHVMREST {

// The player's research at the university (ServerUniversity.cpp). Changes leave in one batch with what was saved before
// them: the price. If the server refuses one, it owes the "spend" (RefusedPayments.h). Times are seconds of the
// server's clock.
struct FinishedSkill {
    int32_t id, level;  // the level that it has now
    double startTime;   // of its research
};
void RequestUniversitySkill(int32_t playerId, int32_t skillId, double startTime, int32_t buildingId,
                            const std::vector<std::string>& techs, const JsonValue& spend, SuccessAction OnComplete);
void FinishUniversitySkillInstant(int32_t playerId, const std::vector<FinishedSkill>& skills,
                                  const std::vector<std::string>& techs, int32_t buildingId, const JsonValue& spend,
                                  SuccessAction OnComplete);
void FinishUniversitySkill(int32_t playerId, int32_t skillId, SuccessAction OnComplete);
void CancelUniversitySkillResearchBatch(int32_t playerId, int32_t skillId, const JsonValue& spend,
                                        SuccessAction OnComplete);
void FreeUpUniversityCitizens(int32_t playerId, int32_t skillId);
void GetUniversityData(int32_t playerId, DataAction OnComplete);  // null when it didn't come

}  // namespace game::ServerHVMREST
