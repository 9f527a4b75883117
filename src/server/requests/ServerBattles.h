#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "server/ServerHVMREST.h"

namespace game {

struct AttackCandidate {
    int32_t id = -1;
    std::string name;
    int32_t rating = 0;
    std::vector<int32_t> ratingDeltas;  // for one to five stars
    int32_t lossDelta = 0;
};

}  // namespace game

namespace game::ServerHVMREST {

// Battles (ServerBattles.cpp).
void FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                        std::function<void(const std::vector<AttackCandidate>&)> OnComplete);
void GetLeagueRankingData(DataAction OnComplete);
void LoadMasterRaidMapData(const std::string& name, DataAction OnComplete);
void UpdateMasterRaidMapData(const std::string& name, const JsonValue& data);
void InsertMasterRaidMapData(const std::string& name, const JsonValue& data);

}  // namespace game::ServerHVMREST
