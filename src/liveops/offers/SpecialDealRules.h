#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"

namespace game {

struct SpecialDealConfig;

// Whether a special deal suits the home player.
struct SpecialDealRules {
    static bool CanStart(const SpecialDealConfig& deal);
    static bool CanGoOn(const SpecialDealConfig& deal);  // while it is on offer

    static bool HasRequiredCap(int32_t housing);                                 // free places for troops
    static bool LessThanReqEntities(TagEnum kind, int32_t count);                // in the city and in the inventory
    static bool HasEntity(TagEnum kind);                                         // that is built
    static bool HasResearchedAnyOfTechs(const std::vector<std::string>& techs);  // or researches it now
    static DateTime Now();                                                       // in the deals' calendar
};

}  // namespace game
