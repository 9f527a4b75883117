/*
 * Works out which resources or workers are still lacking for something, what the gap costs in
 * crowns, and fills it. Missing is measured afresh on each call, and the price follows from it, so
 * the price can change while a window is open. Buy doesn't check whether the player can pay;
 * HasCrowns does that and has to be asked first.
 */
#include "ui/ResourceNeed.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/BattleMgr.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "ui/UIMarkup.h"
#include "ui/WinMgrResources.h"
#include "world/BuyoutCalculator.h"
#include "world/CitizenManager.h"
#include "world/UtilResourceMessages.h"

namespace game {
namespace {

int32_t PlayerTotal(TagEnum stat) {
    const PlayerModel* model = Main::pm();
    return model ? model->GetTotalStat(stat) : 0;
}

void BuyResourceInBattle(int32_t missing, int32_t price) {
    if (PlayerModel* attacker = BattleMgr::GetAttackerModel()) attacker->SimSubtract(TagEnum::GEMS, price);
    Main::pm()->OnFindNextMatch(-missing);
}

void BuyResourceAtHome(TagEnum resource, int32_t missing, int32_t price) {
    PENDING("analytics: crowns spent and resources earned");
    PlayerModel& model = *Main::pm();
    Main::IncrementPaidResourceTotal(resource, price, missing);
    model.DeductCrowns(resource, missing, price);
    // SimAdd returns what found no room, and only the rest counts for events: of 500 bought with
    // 80 unplaced, 420 count.
    const int32_t unplaced = model.SimAdd(resource, missing);
    Util::UpdateResourceEventProgress(resource, missing - unplaced);
    Main::SavePlayerState();
}

}  // namespace

ResourceNeed ResourceNeed::Of(TagEnum resource, int32_t amount) {
    if (resource == TagEnum::NULL_TAG) return {};
    return {resource, amount, PlayerTotal(resource)};
}

int32_t ResourceNeed::Missing() const {
    if (resource == TagEnum::NULL_TAG) return 0;
    // The target is the total at opening plus the amount. With 100 lacking at a total of 40, a
    // total of 70 now leaves 70 missing, and from 140 on nothing. Doubles keep the sum from
    // overflowing.
    return engine::SaturatingCast<int32_t>(std::max(0.0, double{1} * amount + totalAtOpening - PlayerTotal(resource)));
}

int32_t ResourceNeed::Price() const {
    const int32_t missing = Missing();
    return missing > 0 ? BuyoutCalculator::ConvertResourcesToGems(missing, resource) : 0;
}

void ResourceNeed::Buy() const {
    const int32_t missing = Missing();
    if (missing < 1 || !Main::pm()) return;
    if (Main::IsInAttackState())
        BuyResourceInBattle(missing, Price());
    else
        BuyResourceAtHome(resource, missing, Price());
}

int32_t WorkerNeed::Missing() const {
    return std::max(wanted - CitizenManager::GetNumCitizensAvailable(), 0);
}

int32_t WorkerNeed::Price() const {
    return Missing() > 0 ? CitizenManager::GetCostToFreeUpWorkers(Missing()) : 0;
}

// The text depends on whether some workers are free, and if none are, on whether one or more are
// wanted.
std::string WorkerNeed::Story() const {
    const int32_t available = CitizenManager::GetNumCitizensAvailable();
    if (available > 0) return MiscMessageMgr::GetWithLoc("popup_citizen_only", wanted, available);
    return MiscMessageMgr::GetWithLoc(wanted < 2 ? "popup_citizen_none_singular" : "popup_citizen_none_plural", wanted);
}

void WorkerNeed::FreeThem() const {
    if (Missing() > 0) CitizenManager::FreeUpWorkers(Missing());
}

std::string CrownCaption(int32_t price) {
    return NumericFormatter::ToDelimitedString(price) + std::string(UIMarkup::gemsIcon);
}

// A refusal also opens a window, so this is more than a plain query.
bool HasCrowns(int32_t price) {
    if (PlayerTotal(TagEnum::GEMS) >= price) return true;
    WinMgr::NotEnoughCrowns();
    return false;
}

}  // namespace game
