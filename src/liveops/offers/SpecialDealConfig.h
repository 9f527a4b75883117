#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// A deal that is offered to one player for a while. Deals are numbered from 1.
struct SpecialDealConfig {
    PENDING("special deals: their definitions");
    TagEnum package{};   // the kind that holds what it sells
    TagEnum killStat{};  // ends the deal once the player has it
    std::string GetTitleLabel() const { return {}; }
    static const SpecialDealConfig* Get(int32_t) { return nullptr; }
};

}  // namespace game
