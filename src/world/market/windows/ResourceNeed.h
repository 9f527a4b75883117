#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {

// The shortage that a popup offers to fill. The missing amount follows the player's current total.
struct ResourceNeed {
    TagEnum resource = TagEnum::NULL_TAG;  // NULL_TAG: none is missing
    int32_t amount = 0;                    // missing at the opening
    int32_t totalAtOpening = 0;
    WinMgr::PurchaseSubject subject;

    static ResourceNeed Of(TagEnum resource, int32_t amount, WinMgr::PurchaseSubject subject);
    int32_t Missing() const;
    int32_t Price() const;  // in crowns
    void Buy() const;       // pays and takes, without asking
};

// Citizens whose jobs would have to end for this one to begin.
struct WorkerNeed {
    int32_t wanted = 0;

    int32_t Missing() const;
    int32_t Price() const;         // in crowns
    std::string Story() const;     // how many there are and how many it takes
    bool WaitsForGeneral() const;  // one of the jobs is an expedition that can't end yet
    void FreeThem() const;
};

// Report to analytics. Call these before the player's totals change.
void RecordCrownsSpent(const WinMgr::PurchaseSubject& subject, int32_t price, int32_t quantity);
void RecordBought(const WinMgr::PurchaseSubject& subject, TagEnum currency, int32_t amount, int32_t paidAmount);

std::string CrownCaption(int32_t price);
// If the player has too few crowns, shows the way to the store and returns false.
bool HasCrowns(int32_t price);

}  // namespace game
