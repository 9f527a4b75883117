/*
 * Manages what floats over one entity: progress bar, icon to tap, info panel, spinner and road
 * buff sign. Two anchors are made on first use, a container under the entity's display and a top
 * anchor inside it, raised by the height of the entity's box. The spinner hangs on the container,
 * the others on the top anchor. Bars and picks come from pools and have to go back there, so
 * removal deals with them before it treats the remaining children as sprites. Separate flags
 * remember what each kind of temporary hiding has switched off.
 */
#include "ui/overlays/Overlay.h"

#include "core/log/DBG.h"
#include "engine/ui/Widgets.h"
#include "engine/ui/WorldWidgets.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/sprites/UtilSprites.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/OverlayTemplates.h"
#include "ui/overlays/ProgressBarController.h"
#include "ui/overlays/RoadBuffIndicatorController.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

void HangOverlay(engine::SceneObject* overlay, engine::SceneObject* anchor, engine::Vector3 place = {}) {
    Util::Parent(overlay, anchor);
    // Set after parenting, because the place is relative to the anchor.
    if (overlay) overlay->SetLocalPosition(place);
}

void DismissOverlaySprites(engine::SceneObject& anchor, const engine::SceneObject* except) {
    // Runs backwards because a dismissed sprite may leave the anchor, which would shift the
    // children behind it.
    for (int i = anchor.ChildCount() - 1; i >= 0; --i)
        if (anchor.Child(i) != except) EntityFactory::DismissSprite(*anchor.Child(i));
}

// Something that is hidden a second time is still remembered as shown.
void HideAndRemember(engine::SceneObject* object, bool& wasShown) {
    // An object that is already off leaves the flag as it is, so ShowAgain will not switch on
    // something that was not showing.
    if (!object || !object->IsActiveSelf()) return;
    wasShown = true;
    object->SetActive(false);
}

void ShowAgain(engine::SceneObject* object, bool& wasShown) {
    // The flag is used up here; a second call does nothing until the object has been hidden and
    // remembered again.
    if (std::exchange(wasShown, false)) Util::SetActive(object, true);
}

}  // namespace

// --- life

// Pooled objects are returned; the anchors, the panel and the spinner stay with the entity.
void Overlay::Reset() {
    if (m_activeProgressBar) DismissProgressBar();
    DismissGuitarPicks();
    // A flag left from before the reset would let the next call to show things switch on a new bar
    // or pick that nobody had hidden.
    m_progressBarWasEnabled = m_guitarPickWasEnabled = m_progressBarVisibility = m_guitarPickVisibility = false;
}

void Overlay::OnRemovedFromSimulation() {
    // Dismiss objects with pools of their own first: everything that is left is treated as a sprite.
    DismissGuitarPicks();
    DismissProgressBar();
    if (!overlayContainer) return;
    // The top anchor is a child of the container but not a sprite, so it is spared here and its
    // own children are cleared separately.
    DismissOverlaySprites(*overlayContainer, overlayTopAnchor.Get());
    if (overlayTopAnchor) DismissOverlaySprites(*overlayTopAnchor, nullptr);
}

// --- anchors

void Overlay::InitAnchors() {
    if (overlayContainer && overlayTopAnchor) return;
    constexpr float TOWARDS_VIEWER = -50;
    overlayContainer = engine::SceneObject::Create("overlayContainer");
    overlayTopAnchor = engine::SceneObject::Create("overlayTopAnchor");
    // An entity without an isobody counts as having no height.
    const float height = ec->isobody ? ec->isobody->box().z : 0;
    overlayTopAnchor->Translate({0, -IsoTransform::iso2Screen({0, 0, height}).y, 0});
    overlayContainer->Translate({0, 0, TOWARDS_VIEWER});
    overlayContainer->AddComponent<engine::WorldWidgets>();
    Util::Parent(overlayTopAnchor.Get(), overlayContainer.Get());
    Util::Parent(overlayContainer.Get(), ec->display ? ec->display->display.Get() : &ec->Object());
}

engine::SceneObject* Overlay::GetOverlayContainer() {
    InitAnchors();
    return overlayContainer.Get();
}

engine::SceneObject* Overlay::GetOverlayTopAnchor() {
    InitAnchors();
    return overlayTopAnchor.Get();
}

void Overlay::addOverlay(engine::SceneObject* overlay) {
    HangOverlay(overlay, GetOverlayContainer());
}

void Overlay::addOverlayTopAnchor(engine::SceneObject* overlay) {
    HangOverlay(overlay, GetOverlayTopAnchor());
}

void Overlay::addOverlayTopAnchorAmmo(engine::SceneObject* overlay) {
    HangOverlay(overlay, GetOverlayTopAnchor(), {0, -20, 0});
}

void Overlay::removeOverlay(engine::SceneObject* overlay) {
    // Only detaches the object; it is neither destroyed nor returned to a pool here.
    if (overlay) overlay->SetParent(nullptr);
}

// --- the progress bar

bool Overlay::TakeProgressBar(TagEnum type) {
    m_progressBar = EntityFactory::CreateProgressBar(type);
    if (!m_progressBar) {
        DBG::Log("Instantiated a null progress bar of type " + ToText(type), DBG::ERROR);
        return false;
    }
    m_progressBar->SetLocalPosition({});
    // Starts switched off, since the caller decides whether the new bar is to show.
    m_progressBar->SetActive(false);
    // Either part may be missing. Its field then stays null, as DismissProgressBar leaves it, and
    // updates to that part are skipped.
    if (const engine::SceneObject* fill = m_progressBar->FindDescendant("Foreground"))
        m_slider = fill->GetComponent<engine::Image>();
    if (const engine::SceneObject* label = m_progressBar->FindDescendant("Label"))
        m_label = label->GetComponent<engine::Label>();
    m_progressBarController = m_progressBar->GetComponent<ProgressBarController>();
    return true;
}

void Overlay::DismissProgressBar() {
    if (!m_progressBar) return;
    // The controller knows the type its bar was made for; the remembered type serves bars without
    // a controller.
    const TagEnum type = m_progressBarController ? m_progressBarController->type : m_currentProgressBarType;
    EntityFactory::DissmissProgressBar(type, *m_progressBar);
    m_progressBar = nullptr;
    m_slider = nullptr;
    m_label = nullptr;
    m_progressBarController = nullptr;
}

void Overlay::SetProgressBarActive(bool onoff, TagEnum type) {
    InitAnchors();
    if (m_progressBar && m_currentProgressBarType != type) {
        // A late request to turn off one type must not touch a bar of another type that has since
        // taken its place.
        if (!onoff) return;
        // Has to happen while m_currentProgressBarType still names the old bar, because a bar
        // without a controller is returned under that type.
        DismissProgressBar();
    }
    // A missing bar is taken even when onoff is false; it then waits, switched off, for a later
    // call.
    if (!m_progressBar && !TakeProgressBar(type)) return;
    m_currentProgressBarType = type;
    m_activeProgressBar = onoff;
    m_progressBar->SetActive(onoff);
    if (onoff) {
        HangOverlay(m_progressBar.Get(), overlayTopAnchor.Get(),
                    type == TagEnum::deploy_timer ? engine::Vector3{0, 25, 0} : engine::Vector3{});
        // A bar that is taken while the entity is already selected has to learn of the selection
        // here.
        if (m_progressBarController) m_progressBarController->ToggleWorkers(ec->IsSelected());
    }
    PlaceAll();
}

// Swaps the bar even if the type stays the same, and the new one shows even if the old one was
// off. Without a bar nothing happens.
void Overlay::ChangeProgressBars(TagEnum type) {
    if (!m_progressBar) return;
    if (m_progressBarController) m_progressBarController->SetSpriteActive(false);
    DismissProgressBar();
    SetProgressBarActive(true, type);
}

void Overlay::UpdateProgressBarText(std::string_view txt) {
    // Text that arrives while the bar is off is dropped, not kept for later, so it has to be set
    // after the bar is turned on. The slider follows the same rule.
    if (m_activeProgressBar && m_label) m_label->SetText(txt);
}

void Overlay::UpdateProgressBarSlider(float val) {
    if (m_activeProgressBar && m_slider) m_slider->SetFillAmount(val);
}

void Overlay::SetProgressBarIcon(const std::string& iconName, std::string_view iconType) {
    if (!m_progressBarController) return;
    m_progressBarController->SetSizeClass(iconType);
    m_progressBarController->SetSprite(iconName);
}

void Overlay::SetProgressBarIcon(TagEnum iconName, std::string_view iconType) {
    SetProgressBarIcon(ToText(iconName), iconType);
}

void Overlay::SetProgressBarWorkers(const EntityController& job) {
    if (!m_activeProgressBar || !m_progressBarController) return;
    m_progressBarController->SetWorkers(job);
    // The workers come from job, but the panel's level label belongs to this overlay's own entity.
    if (selectedInfoWin) selectedInfoWin->SetLevelLabel(*ec);
}

bool Overlay::ProgressBarHasWorkers() const {
    return m_activeProgressBar && m_progressBarController && m_progressBarController->HasWorkers();
}

void Overlay::ToggleWorkers(bool onoff) {
    if (m_activeProgressBar && m_progressBarController) m_progressBarController->ToggleWorkers(onoff);
}

// --- the icon to tap

void Overlay::addGuitarPick(engine::SceneObject* guitarPick) {
    if (!guitarPick || m_guitarPick == guitarPick) return;
    if (m_guitarPick) {
        // The replaced pick is only hidden. It stays on the list, from which it can be added
        // again, until DismissGuitarPicks returns it.
        Util::DisableGameObject(m_guitarPick.Get());
        m_replacedGuitarPicks.push_back(m_guitarPick);
    }
    // A pick that comes back into use has to leave the list, or DismissGuitarPicks would return it
    // twice.
    std::erase(m_replacedGuitarPicks, ObjectRef(guitarPick));
    m_guitarPick = guitarPick;
    HangOverlay(guitarPick, GetOverlayTopAnchor());
    UpdateSelectedInfoWinPosition();
    UpdateGuitarPickPosition();
}

// Helpers hold their pick by its controller's IsOf(entity): once it is back in its pool, it is no longer theirs.
void Overlay::DismissGuitarPicks() {
    // The current pick joins the replaced ones so that a single loop returns them all. The list is
    // emptied before that loop starts.
    if (m_guitarPick) m_replacedGuitarPicks.push_back(m_guitarPick);
    m_guitarPick = nullptr;
    for (const ObjectRef& pick : std::exchange(m_replacedGuitarPicks, {}))
        if (pick) EntityFactory::DismissGuitarPick(*pick);
}

// --- the panel of the selected entity, and other signs

void Overlay::addSelectedInfoWin(engine::SceneObject* overlay) {
    if (overlay) HangOverlay(overlay, GetOverlayTopAnchor());
    // Passing null lets go of the panel without destroying it, and the next ShowSelectedInfoWin
    // makes a new one.
    selectedInfoWin = overlay ? overlay->GetComponent<SelectedInfoWinController>() : nullptr;
    UpdateSelectedInfoWinPosition();
}

void Overlay::ShowSelectedInfoWin(EntityController& entity) {
    // Made on first use and then kept; later calls fade the same panel in and give it the entity.
    if (!selectedInfoWin) addSelectedInfoWin(MakeOverlay("selectedInfoWin"));
    if (!selectedInfoWin) return;
    selectedInfoWin->FadeIn();
    selectedInfoWin->SetEntity(entity);
}

void Overlay::HideSelectedInfoWin() {
    if (selectedInfoWin) selectedInfoWin->FadeOut();
}

SelectedInfoWinController* Overlay::GetSelectedInfoWin() const {
    return selectedInfoWin.Get();
}

void Overlay::ShowBuildingSpinner() {
    if (!loadingWin) {
        loadingWin = MakeOverlay("buildingSpinner");
        addOverlay(loadingWin.Get());
    }
    Util::SetActive(loadingWin.Get(), true);
}

void Overlay::HideBuildingSpinner() {
    Util::SetActive(loadingWin.Get(), false);
}

void Overlay::SetRoadBuffIndicatorActive(bool onoff) {
    // Unlike the spinner, this sign is not kept: each call destroys the old one. Its text
    // therefore has to be set again after every switch to on.
    if (m_roadBuffIndicator) m_roadBuffIndicator->Destroy();
    m_roadBuffIndicator = onoff ? MakeOverlay("roadBuffIndicator") : nullptr;
    if (!m_roadBuffIndicator) return;
    addOverlayTopAnchor(m_roadBuffIndicator.Get());
    m_roadBuffIndicator->SetActive(true);
}

void Overlay::SetRoadBuffIndicatorText(std::string_view msg) {
    if (!m_roadBuffIndicator) return;
    if (auto* indicator = m_roadBuffIndicator->GetComponent<RoadBuffIndicatorController>())
        indicator->SetText(std::string(msg));
}

// --- hidden for a while

void Overlay::HideForMovement() {
    // Movement has its own flags, so the two ways of hiding do not undo each other. After
    // HideProgressBar, this call finds the bar off and sets no flag, and ShowForMovement then
    // leaves it hidden.
    HideAndRemember(m_progressBar.Get(), m_progressBarWasEnabled);
    HideAndRemember(m_guitarPick.Get(), m_guitarPickWasEnabled);
}

void Overlay::ShowForMovement() {
    ShowAgain(m_progressBar.Get(), m_progressBarWasEnabled);
    ShowAgain(m_guitarPick.Get(), m_guitarPickWasEnabled);
}

void Overlay::HideProgressBar() {
    HideAndRemember(m_progressBar.Get(), m_progressBarVisibility);
}

void Overlay::ShowProgressBar() {
    ShowAgain(m_progressBar.Get(), m_progressBarVisibility);
}

void Overlay::HideGuitarPick() {
    HideAndRemember(m_guitarPick.Get(), m_guitarPickVisibility);
}

void Overlay::ShowGuitarPick() {
    ShowAgain(m_guitarPick.Get(), m_guitarPickVisibility);
}

void Overlay::Hide() {
    // Acts on the container as a whole and leaves the flags of the single pieces alone. It uses
    // the field instead of GetOverlayContainer, so hiding creates no anchors for an entity that
    // has none.
    Util::SetActive(overlayContainer.Get(), false);
}

void Overlay::Show() {
    Util::SetActive(overlayContainer.Get(), true);
}

}  // namespace game
