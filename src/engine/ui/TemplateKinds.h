#pragma once

#include <functional>

#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TemplateBuilder.h"

namespace engine {

// One kind of line: `make` adds the widget, `finish` runs once it has its size and place, `link` once its children are
// there.
struct TemplateBuilder::Kind {
    using Step = std::function<void(SceneObject&, const TemplateAttributes&)>;
    Step make, finish, link;
};

namespace TemplateKinds {
inline constexpr int LAYER = Canvas::LAYER;
void Place(SceneObject& object, const TemplateAttributes& attributes);
void AddComponents(SceneObject& object, const TemplateAttributes& attributes);
}  // namespace TemplateKinds

}  // namespace engine
