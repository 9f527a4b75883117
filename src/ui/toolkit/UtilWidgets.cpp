/*
 * Helpers for clicks, visibility, children and fades of scene objects. The pointer forms accept
 * null and then do nothing, so callers can pass optional parts of a window. EnableGameObject and
 * DisableGameObject also switch the object's drawable, which SetActive leaves alone; the fades
 * share FadeWidget.
 */
#include "ui/toolkit/UtilWidgets.h"

#include "engine/Tween.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Widget.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"

namespace game::Util {
namespace {

void FadeWidget(engine::Widget& widget, float from, float to, float seconds, std::function<void()> onComplete) {
    // A fade still running would go on writing the same alpha and fight the new one.
    engine::Tween::StopAll(&widget);
    widget.SetAlpha(from);
    // The tween keeps a reference to the widget, which must therefore live until the fade ends or
    // is stopped.
    engine::Tween::Value<float>(&widget, "alpha", from, to, seconds, [&widget](float alpha) { widget.SetAlpha(alpha); })
        .With(engine::Ease::QuadOut)
        .OnComplete(std::move(onComplete));
}

void ShowDrawable(engine::SceneObject& object, bool show) {
    if (auto* drawable = object.GetComponent<engine::Drawable>()) drawable->SetVisible(show);
}

}  // namespace

void SetOnClick(engine::SceneObject* object, engine::TouchEvents::Handler action) {
    if (object) engine::TouchEvents::Of(*object).SetOnClick(std::move(action));
}

void AddOnClick(engine::SceneObject* object, engine::TouchEvents::Handler action) {
    if (object) engine::TouchEvents::Of(*object).AddOnClick(std::move(action));
}

void DestroyChildren(engine::SceneObject& object, bool immediate, int startingIndex) {
    // Goes backwards, since immediate destruction shifts the later children down. With five
    // children and a startingIndex of 2, children 4, 3 and 2 go and the first two stay.
    for (int i = object.ChildCount() - 1; i >= startingIndex; --i)
        immediate ? object.Child(i)->DestroyNow() : object.Child(i)->Destroy();
}

void DetachAndDisableChildren(engine::SceneObject& object) {
    // Must come before the detaching, after which the children can no longer be reached through
    // the object.
    for (int i = object.ChildCount() - 1; i >= 0; --i) DisableGameObject(object.Child(i));
    object.DetachChildren();
}

void SetActive(engine::SceneObject* object, bool active) {
    if (object) object->SetActive(active);
}

void SetActive(engine::Component* component, bool active) {
    if (component) component->Object().SetActive(active);
}

void EnableGameObject(engine::SceneObject* object) {
    // An object that is already active returns early, so its drawable isn't touched.
    if (!object || object->IsActiveSelf()) return;
    object->SetActive(true);
    ShowDrawable(*object, true);
}

void DisableGameObject(engine::SceneObject* object) {
    if (!object || !object->IsActiveSelf()) return;
    object->SetActive(false);
    ShowDrawable(*object, false);
}

void Show(EntityController& entity) {
    EnableGameObject(&entity.Object());
}

void Hide(EntityController& entity) {
    DisableGameObject(&entity.Object());
}

void FadeIn(engine::Widget& widget, float seconds) {
    FadeInSpecific(widget, 1, seconds);
}

void FadeInSpecific(engine::Widget& widget, float alpha, float seconds) {
    FadeWidget(widget, 0, alpha, seconds, {});
}

void FadeOut(engine::Widget& widget, float seconds, std::function<void()> onComplete) {
    // Starts from the current alpha, so a fade-in cut short doesn't jump. The widget stays active
    // at alpha 0 unless onComplete hides it.
    FadeWidget(widget, widget.GetAlpha(), 0, seconds, std::move(onComplete));
}

void FlashImage(engine::Vector3 isoPosition, const std::string& imageName) {
    constexpr float SHOWN_SECONDS = 1, FADE_SECONDS = 0.25f;
    engine::SceneObject* image = EntityFactory::createSpriteByConfig(imageName);
    if (!image) return;
    image->SetLocalPosition(IsoTransform::iso2Screen(isoPosition));
    image->SetActive(true);
    auto* sprite = image->GetComponent<engine::Sprite>();
    // Without a sprite no tween would run to dismiss the image, so that is done here.
    if (!sprite) return EntityFactory::DismissSprite(*image);
    sprite->SetAlpha(1);
    // Waits one second at full alpha, then fades; the image is dismissed after 1.25 seconds in
    // all.
    engine::Tween::Value<float>(sprite, "alpha", 1, 0, FADE_SECONDS, [sprite](float alpha) { sprite->SetAlpha(alpha); })
        .Delay(SHOWN_SECONDS)
        .OnComplete([image] { EntityFactory::DismissSprite(*image); });
}

void FlashMoveToImage(engine::Vector3 isoPosition) {
    FlashImage(isoPosition, "moveToImage");
}

}  // namespace game::Util
