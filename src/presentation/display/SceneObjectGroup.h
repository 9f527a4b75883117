/*
 * Holds references to scene objects together with the brightness, scale, alpha and colour last set
 * for them. The getters return these stored values and ask no member, so they don't notice when an
 * object is changed from elsewhere. The group doesn't own its objects; whoever destroys one
 * needn't tell the group.
 */
#pragma once

#include <initializer_list>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/SceneObject.h"

namespace game {

// Scene objects that are changed together. Members that have gone are skipped.
class SceneObjectGroup {
  public:
    using Member = engine::Ref<engine::SceneObject>;

    // There is no check for duplicates: an object added twice gets every change twice, which
    // matters for the counting Hide and Show.
    void Add(engine::SceneObject* object) { sceneObjects.emplace_back(object); }
    void Remove(const engine::SceneObject& object);
    // Members that have gone still count until a Remove or Clear drops them.
    int Count() const { return static_cast<int>(sceneObjects.size()); }
    void Clear() { sceneObjects.clear(); }
    void Hide() const;  // counts: as many Shows are needed
    void Show() const;
    void setBrightness(float brightness);
    float brightness() const { return m_brightness; }
    void SetColor(engine::Color color);
    engine::Color color() const { return m_color; }
    void SetAlpha(float alpha);
    float alpha() const { return m_alpha; }
    void scale(float scale);
    float scale() const { return m_scale; }
    void reset();
    static SceneObjectGroup Union(std::initializer_list<const SceneObjectGroup*> groups);

    std::vector<Member>::const_iterator begin() const { return sceneObjects.begin(); }
    std::vector<Member>::const_iterator end() const { return sceneObjects.end(); }

  private:
    // These starting values are only assumed: nothing is applied to a member before a setter runs.
    float m_brightness = 100;
    float m_scale = 1;
    float m_alpha = 1;
    std::vector<Member> sceneObjects;
    engine::Color m_color;
};

}  // namespace game
