/*
 * Small scene components that set what is drawn and at which depth: a hide counter switches a
 * drawable, a marker removes its low LOD objects, and particles are placed in depth by a target or
 * by their queue.
 */
#include "presentation/display/RenderComponents.h"

#include "engine/SceneObject.h"
#include "engine/graphics/Drawable.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/Image.h"

namespace game {

void Asset::UpdateMe() const {
    if (auto* drawable = GetComponent<engine::Drawable>()) drawable->SetVisible(m_hideCounter <= 0);
}

void LODMarker::RemoveLowLODObjects(const engine::SceneObject& root) {
    // Moved out first, since the loop may destroy this marker, after which no member may be
    // touched.
    const auto objects = std::move(m_objectsToRemove);
    m_objectsToRemove.clear();
    for (const auto& object : objects) {
        if (!object) continue;
        if (object != &root) {
            object->DestroyNow();
            continue;
        }
        object->DestroyChildren(true);
        std::vector<engine::Component*> components;
        // Copied, as destroying a component changes the list being walked.
        for (const auto& component : object->Components()) components.push_back(component.get());
        for (engine::Component* component : components) object->DestroyComponent(component);  // itself among them
    }
}

void RenderQueueModifier::Init() {
    if (!m_particles) m_particles = Object().GetOrAddComponent<engine::DrawableHost>();
}

void RenderQueueModifier::LateUpdate(float) {
    if (m_particles && m_target) m_particles->SetDepth(m_target->Depth() + (m_type == RenderType::FRONT ? 1 : -1));
}

void SetParticleRenderQueue::Start() {
    constexpr float DEPTH_OF_QUEUE = 1000;  // more than anything in the scene is deep
    std::vector<engine::ParticleEmitter*> emitters;
    Object().GetComponentsInChildren(emitters, true);
    // A queue one above the usual one shifts by -1000, one below by 1000, which outweighs the
    // scene's own depth.
    for (engine::ParticleEmitter* emitter : emitters)
        emitter->SetDepthOffset(DEPTH_OF_QUEUE * static_cast<float>(USUAL_QUEUE - renderQueue));
}

}  // namespace game
