/*
 * Passes one change on to the objects of a group, walking its list of references from front to
 * back. Hiding and showing go through each member's Asset, which keeps the count; brightness,
 * colour and alpha go through Util; scale is written to the sprite or, without one, to the object.
 * The setters also store the value in the group, but reach only the members it has at that moment,
 * so an object added later keeps its own look until the next call.
 */
#include "presentation/display/SceneObjectGroup.h"

#include "engine/graphics/Sprite.h"
#include "presentation/display/RenderComponents.h"
#include "presentation/sprites/UtilSprites.h"

namespace game {

void SceneObjectGroup::Remove(const engine::SceneObject& object) {
    // An object that was added twice goes completely, and references to objects that have gone are
    // dropped with it.
    std::erase_if(sceneObjects, [&](const Member& member) { return !member || member == &object; });
}

void SceneObjectGroup::Hide() const {
    for (const Member& member : sceneObjects)
        if (auto* asset = member ? member->GetComponent<Asset>() : nullptr) asset->Hide();
}

void SceneObjectGroup::Show() const {
    for (const Member& member : sceneObjects)
        if (auto* asset = member ? member->GetComponent<Asset>() : nullptr) asset->Show();
}

void SceneObjectGroup::setBrightness(float brightness) {
    m_brightness = brightness;
    for (const Member& member : sceneObjects) Util::ChangeBrightness(member.Get(), brightness);
}

void SceneObjectGroup::SetColor(engine::Color color) {
    m_color = color;
    for (const Member& member : sceneObjects) Util::ChangeColor(member.Get(), color);
}

void SceneObjectGroup::SetAlpha(float alpha) {
    m_alpha = alpha;
    for (const Member& member : sceneObjects) Util::ChangeAlpha(member.Get(), alpha);
}

void SceneObjectGroup::scale(float scale) {
    m_scale = scale;
    for (const Member& member : sceneObjects) {
        if (!member) continue;
        // The size is replaced, not multiplied: at scale 1.1 a sprite with x = -1 gets {-1.1,
        // 1.1}, and one with x = 2 gets {1.1, 1.1}.
        if (auto* sprite = member->GetComponent<engine::Sprite>())
            sprite->SetScale({sprite->Scale().x < 0 ? -scale : scale, scale});  // what is mirrored stays so
        else
            member->SetLocalScale({scale, scale, 1});
    }
}

// Alpha and scale stay as they are.
void SceneObjectGroup::reset() {
    setBrightness(100);
    SetColor({});
}

// The groups' references are copied in order and duplicates are kept, so an object in two groups
// is hidden twice by one Hide, and needs a Show for each. The pointers must not be null.
SceneObjectGroup SceneObjectGroup::Union(std::initializer_list<const SceneObjectGroup*> groups) {
    SceneObjectGroup all;
    for (const SceneObjectGroup* group : groups)
        all.sceneObjects.insert(all.sceneObjects.end(), group->begin(), group->end());
    return all;
}

}  // namespace game
