/*
 * Keeps the list of enabled drawables, in which each one remembers its own index, so that leaving
 * takes constant time but changes the order.
 */
#include "engine/graphics/Drawable.h"

#include "engine/SceneObject.h"

namespace engine {
namespace {
std::vector<Drawable*>& Drawables() {
    static auto* drawables = new std::vector<Drawable*>;
    return *drawables;
}
}  // namespace

const std::vector<Drawable*>& Drawable::All() {
    return Drawables();
}

float Drawable::Depth() const {
    return Object().World().position.z + m_depthOffset;
}

void Drawable::OnEnable() {
    if (m_listed != SIZE_MAX) return;
    m_listed = Drawables().size();
    Drawables().push_back(this);
}

void Drawable::OnDisable() {
    if (m_listed == SIZE_MAX) return;
    auto& all = Drawables();
    all[m_listed] = all.back();
    // Must come before the reset below: if this drawable is the last entry, the line writes to
    // itself.
    all[m_listed]->m_listed = m_listed;
    all.pop_back();
    m_listed = SIZE_MAX;
}

Drawable::~Drawable() {
    Drawable::OnDisable();
}

}  // namespace engine
