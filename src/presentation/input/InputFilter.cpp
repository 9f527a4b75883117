/*
 * Narrows the hits under a touch while a guided step is running. Init registers ProcessRaycastHits
 * as the hit filter; it decides from the current step whether to narrow at all and hands the hits
 * to RestrictTo, which leaves one of them or none. The remaining methods maintain or query one
 * static list of allowed touch areas.
 */
#include "presentation/input/InputFilter.h"

#include <algorithm>
#include <limits>

#include "config/settings/GlobalVars.h"
#include "engine/SceneObject.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/Widget.h"

#include "engine/NativeAlert.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

using AllowedColliders = std::vector<engine::Ref<engine::TouchArea>>;
AllowedColliders& TheAllowedColliders() {
    static auto* list = new AllowedColliders;
    return *list;
}

// Whether the hit object is visible.
bool IsVisibleHit(const engine::Touches::Hit& hit) {
    constexpr float INVISIBLE = 0.001f;
    if (const auto* widget = hit.object->GetComponent<engine::Widget>()) return widget->IsVisible();
    const auto* holder = hit.object->GetComponentInParent<engine::Widget>();
    return !holder || holder->FinalAlpha() >= INVISIBLE;
}

}  // namespace

void InputFilter::Init() {
    Clear();
    engine::Touches::SetHitFilter(&ProcessRaycastHits);
}

bool InputFilter::Enabled() {
    auto& allowed = TheAllowedColliders();
    // Areas can be destroyed while they are listed, so dead references are dropped first. A list
    // with only dead ones counts as empty.
    std::erase_if(allowed, [](const auto& collider) { return !collider; });
    return !allowed.empty();
}

void InputFilter::Whitelist(engine::TouchArea* collider) {
    if (collider) TheAllowedColliders().emplace_back(collider);
}

void InputFilter::Blacklist(engine::TouchArea* collider) {
    auto& allowed = TheAllowedColliders();
    const auto found = std::ranges::find(allowed, engine::Ref<engine::TouchArea>(collider));
    if (collider && found != allowed.end()) allowed.erase(found);
}

void InputFilter::Clear() {
    TheAllowedColliders().clear();
}

bool InputFilter::IsWhiteListed(const engine::Touches::Hit& hit) {
    return !Enabled() || std::ranges::count(TheAllowedColliders(), engine::Ref<engine::TouchArea>(hit.area)) > 0;
}

void InputFilter::ProcessRaycastHits(Hits& hits) {
    if (engine::NativeAlert::Current()) return;
    if (!RailsMgr::IsEnabled() || GlobalVars::inPersistenceError || WinMgr::IsPopupUp()) return;
    const RailStep* step = RailsMgr::CurrentStep();
    if (!step || step->HasTags(TagEnum::allow_freedom)) return;
    if (step->HasTags(TagEnum::click) || step->HasTags(TagEnum::filter_raycasts))
        RestrictTo([step](const engine::SceneObject& object) { return step->IsTarget(object); }, hits);
}

void InputFilter::RestrictTo(const IsTarget& isTarget, Hits& hits) {
    const Hits all = std::move(hits);
    hits.clear();
    const bool isEnabled = Enabled();
    Hits allowed;
    int top = std::numeric_limits<int>::min();
    for (const auto& hit : all) {
        // IsWhiteListed is also true for every hit while the list is empty, so without isEnabled
        // the target branch would then never be reached.
        if (isEnabled && IsWhiteListed(hit)) {
            allowed.push_back(hit);
        } else if (isTarget(*hit.object)) {
            hits = {hit};
            return;
        } else if (IsVisibleHit(hit)) {
            top = std::max(top, hit.depth);
        }
    }
    // An allowed hit must lie strictly above every other visible hit: with one of those at depth
    // 7, allowed hits at 5 and 7 are dropped and one at 8 is kept. If none qualifies, hits stays
    // empty.
    const auto onTop = std::ranges::find_if(allowed, [top](const auto& hit) { return hit.depth > top; });
    if (onTop != allowed.end()) hits = {*onTop};
}

}  // namespace game
