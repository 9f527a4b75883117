#pragma once

#include <functional>
#include <string>

#include "engine/Math.h"
#include "engine/ui/TouchArea.h"

namespace engine {
class Component;
class SceneObject;
class Widget;
}  // namespace engine

// Common operations on a window's objects. Every object may be null. Attaching, tinting and fading
// sprites of the world is in presentation/sprites/UtilSprites.h.
namespace game {

class EntityController;

namespace Util {

// --- clicks: the handler gets the clicked object
void SetOnClick(engine::SceneObject* object, engine::TouchEvents::Handler action);  // the only one; or none
void AddOnClick(engine::SceneObject* object, engine::TouchEvents::Handler action);

// --- children
void DestroyChildren(engine::SceneObject& object, bool immediate = false, int startingIndex = 0);
void DetachAndDisableChildren(engine::SceneObject& object);

// --- visibility
void SetActive(engine::SceneObject* object, bool active);
void SetActive(engine::Component* component, bool active);  // its object
// These switch the object and its renderer. They do nothing if the object is already in that state.
void EnableGameObject(engine::SceneObject* object);
void DisableGameObject(engine::SceneObject* object);
void Show(EntityController& entity);
void Hide(EntityController& entity);

// --- fades of widgets and panels, in seconds of game time. A new one ends the older.
void FadeIn(engine::Widget& widget, float seconds);
void FadeInSpecific(engine::Widget& widget, float alpha, float seconds);
void FadeOut(engine::Widget& widget, float seconds, std::function<void()> onComplete = {});

// A picture that shows at a place of the ground for a moment.
void FlashImage(engine::Vector3 isoPosition, const std::string& imageName);
void FlashMoveToImage(engine::Vector3 isoPosition);

}  // namespace Util
}  // namespace game
