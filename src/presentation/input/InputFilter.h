#pragma once

#include <string_view>
#include <vector>

#include "engine/ui/Touches.h"

namespace game {

// While a step of a guided sequence waits for one widget, no other can be touched, apart from those that are allowed
// here and lie on top.
struct InputFilter {
    using Hits = std::vector<engine::Touches::Hit>;
    using IsTarget = std::function<bool(const engine::SceneObject&)>;

    static void Init();  // none allowed; from now on the interface asks this filter
    static bool Enabled();
    static void Whitelist(engine::TouchArea* collider);
    static void Blacklist(engine::TouchArea* collider);  // removes one entry, if it was added several times
    static void Clear();
    static bool IsWhiteListed(const engine::Touches::Hit& hit);

    static void ProcessRaycastHits(Hits& hits);
    // The same when only the widget of this name may be touched, whatever its letters' case.
    static void RestrictTo(const IsTarget& isTarget, Hits& hits);
};

}  // namespace game
