/*
 * Collects path searches and runs them together in FixedUpdate, which first updates at most one
 * landmark. Search only queues a request, but the first one of a category also creates the
 * LandmarkSet that later searches of that category share. The queue, the landmarks and the switch
 * for them live in one static object, so Reset has to clear what belongs to a battle.
 */
#include "battle/paths/FloodSearchManager.h"

#include <array>
#include <vector>

#include "battle/paths/LandmarkSet.h"
#include "config/settings/GlobalVars.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

constexpr size_t SEARCH_CATEGORIES = static_cast<size_t>(FloodSearchCategory::NumCategories);

// FixedUpdate skips a request whose ec is empty, be it cancelled or already taken out to run.
struct FloodSearchRequest {
    EntityController::Ref ec;  // cleared to cancel the request
    UnitNodeCostData costs;
    FloodCell start, target;
    FloodSearcher::Receiver OnSearchNodeFound;
};

struct FloodSearchQueue {
    std::vector<FloodSearchRequest> m_searchRequests;
    std::array<std::unique_ptr<LandmarkSet>, SEARCH_CATEGORIES> mLandmarks;
    size_t mNextUpdateCategory = 0;
    bool m_landmarksEnabled = true;

    LandmarkSet* LandmarksOf(FloodSearchCategory category) const {
        const auto index = static_cast<size_t>(category);
        // NumCategories and Invalid lie beyond the array and give null, as does a category that
        // hasn't been searched yet.
        return index < SEARCH_CATEGORIES ? mLandmarks[index].get() : nullptr;
    }

    // The categories take turns.
    void UpdateOneLandmark() {
        // Makes one round at most, so it ends when everything is up to date. The turn moves on
        // before the check: if both categories need work, they alternate from step to step.
        for (size_t tried = 0; tried < SEARCH_CATEGORIES; ++tried) {
            LandmarkSet* landmarks = mLandmarks[mNextUpdateCategory].get();
            mNextUpdateCategory = (mNextUpdateCategory + 1) % SEARCH_CATEGORIES;
            if (landmarks && !landmarks->IsUpToDate()) return landmarks->UpdateLandmark();
        }
    }
};

FloodSearchQueue& SearchQueue() {
    static FloodSearchQueue queue;
    return queue;
}

}  // namespace

void FloodSearchManager::Search(EntityController& owner, UnitNodeCostData costs, FloodCell start, FloodCell target,
                                FloodSearcher::Receiver receiver) {
    FloodSearchQueue& queue = SearchQueue();
    const auto category = static_cast<size_t>(costs.mCategory);
    // Must come before the costs are moved into the request, since it copies their cost function.
    if (category < SEARCH_CATEGORIES && queue.m_landmarksEnabled && !queue.mLandmarks[category])
        queue.mLandmarks[category] = std::make_unique<LandmarkSet>(costs.mCostFunction);
    queue.m_searchRequests.push_back({&owner, std::move(costs), start, target, std::move(receiver)});
}

void FloodSearchManager::ClearEntityRequests(const EntityController& requester) {
    const uint64_t id = EntityController::Ref::FromBase(requester).Id();
    // The request is emptied but not erased, because erasing would shift the entries under
    // FixedUpdate's index if a receiver cancels requests.
    for (FloodSearchRequest& request : SearchQueue().m_searchRequests)
        if (request.ec.Id() == id) request.ec = nullptr;
}

void FloodSearchManager::FixedUpdate() {
    // Requests stay queued meanwhile.
    if (GlobalVars::isInBattleCompletion()) return;
    FloodSearchQueue& queue = SearchQueue();
    queue.UpdateOneLandmark();
    // Receivers may add requests, which run in this step too.
    for (size_t i = 0; i < queue.m_searchRequests.size(); ++i) {
        // Taken out before it runs: a receiver may add a request and make the vector reallocate,
        // which would leave a reference into it dangling.
        FloodSearchRequest request = std::exchange(queue.m_searchRequests[i], {});
        if (!request.ec) continue;
        const LandmarkSet* landmarks = GetLandmarks(request.costs.mCategory);
        FloodSearcher::GetOne(std::move(request.costs), landmarks)
            ->Search(request.start, request.target, request.OnSearchNodeFound);
    }
    queue.m_searchRequests.clear();
}

// Dropping the landmarks lets the next battle's first search supply a new cost function. The
// switch for landmarks keeps its setting.
void FloodSearchManager::Reset() {
    FloodSearchQueue& queue = SearchQueue();
    queue.m_searchRequests.clear();
    queue.mLandmarks = {};
    queue.mNextUpdateCategory = 0;
}

void FloodSearchManager::DirtyLandmarks(FloodSearchCategory category) {
    if (LandmarkSet* landmarks = SearchQueue().LandmarksOf(category)) landmarks->MarkDirty();
}

void FloodSearchManager::DirtyAllLandmarks() {
    DirtyLandmarks(FloodSearchCategory::BaseDefender);
    DirtyLandmarks(FloodSearchCategory::BaseAttacker);
}

bool FloodSearchManager::LandmarksEnabled() {
    return SearchQueue().m_landmarksEnabled;
}

void FloodSearchManager::LandmarksEnabled(bool enabled) {
    SearchQueue().m_landmarksEnabled = enabled;
    // Existing landmarks are kept while switched off, so they are marked for updating before
    // searches rely on them again.
    if (enabled) DirtyAllLandmarks();
}

const LandmarkSet* FloodSearchManager::GetLandmarks(FloodSearchCategory category) {
    return LandmarksEnabled() ? SearchQueue().LandmarksOf(category) : nullptr;
}

}  // namespace game
