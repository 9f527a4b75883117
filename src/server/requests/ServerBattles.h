/*
 * Declares the requests for the league ranking and for raid maps kept by name; only the two that
 * read have a callback.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "server/ServerHVMREST.h"

namespace game::ServerHVMREST {

// Battles (ServerBattles.cpp).
void GetLeagueRankingData(DataAction OnComplete);
void LoadMasterRaidMapData(const std::string& name, DataAction OnComplete);
void UpdateMasterRaidMapData(const std::string& name, const JsonValue& data);
void InsertMasterRaidMapData(const std::string& name, const JsonValue& data);

}  // namespace game::ServerHVMREST
