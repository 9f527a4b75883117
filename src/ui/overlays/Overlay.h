#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

namespace engine {
class Image;
class Label;
}  // namespace engine

namespace game {

class EntityController;
class ProgressBarController;
class SelectedInfoWinController;

// The overlays above an entity: the bar of its timed job, the icon to tap, the panel with its name. It hangs on the
// entity's display, so it follows without being moved.
//
//     overlay->SetProgressBarActive(true);
//     overlay->SetProgressBarIcon("hammer", "isSpriteSmall");
//     overlay->UpdateProgressBarSlider(elapsed / total);
//     overlay->UpdateProgressBarText(UIMarkup::GetTimeString(left));
class Overlay final : public engine::Component {
  public:
    static constexpr engine::Vector3 PROGRESS_BAR_DEFAULT_GP_POS{0, 80, 0}, PROGRESS_BAR_SPECIALIZED_GP_POS{0, 60, 0};

    Overlay() = default;
    Overlay(const Overlay& other) : Component(other) {}  // a fresh one: the factory copies a template

    // --- life
    void InitOnceOnCreateNew(EntityController& entity) { ec = &entity; }
    void Reset();
    void OnRemovedFromSimulation();

    // --- places to hang things on; made when first needed
    engine::SceneObject* GetOverlayContainer();
    engine::SceneObject* GetOverlayTopAnchor();              // at the upper end of the entity's box
    void addOverlay(engine::SceneObject* overlay);           // at the entity's foot: range circles
    void addOverlayTopAnchor(engine::SceneObject* overlay);  // health bars, the buttons of a placement
    void addOverlayTopAnchorAmmo(engine::SceneObject* overlay);
    static void removeOverlay(engine::SceneObject* overlay);

    // --- the progress bar. Its kind is one of progress_bar_… or deploy_timer.
    // A hidden bar can be asked for, too: its slider is then there before it shows.
    void SetProgressBarActive(bool onoff, TagEnum type = TagEnum::progress_bar_default);
    void ChangeProgressBars(TagEnum type);
    engine::SceneObject* progressBar() const { return m_progressBar.Get(); }  // may be missing
    bool IsProgressBarActive() const { return m_activeProgressBar && m_progressBar; }
    TagEnum GetProgressBarType() const { return m_currentProgressBarType; }
    void UpdateProgressBarText(std::string_view txt);
    void UpdateProgressBarSlider(float val);  // 0 to 1
    // iconType: isSpriteSmall, isSpriteMedium, isSpriteLarge, isSpriteSpell, isSpriteBook. Anything else only shows the
    // icon that is there.
    void SetProgressBarIcon(const std::string& iconName, std::string_view iconType);
    void SetProgressBarIcon(TagEnum iconName, std::string_view iconType);
    void SetProgressBarWorkers(const EntityController& job);
    bool ProgressBarHasWorkers() const;
    void ToggleWorkers(bool onoff);

    // --- the icon to tap
    void addGuitarPick(engine::SceneObject* guitarPick);
    engine::SceneObject* GetGuitarPick() const { return m_guitarPick.Get(); }

    // --- the panel of the selected entity, and other signs
    void addSelectedInfoWin(engine::SceneObject* overlay);
    void ShowSelectedInfoWin(EntityController& entity);
    void HideSelectedInfoWin();
    SelectedInfoWinController* GetSelectedInfoWin() const;
    void ShowBuildingSpinner();
    void HideBuildingSpinner();
    void SetRoadBuffIndicatorActive(bool onoff);
    void SetRoadBuffIndicatorText(std::string_view msg);

    // --- hidden for a while
    bool IsShown() const { return Object().IsActive(); }
    void HideForMovement();
    void ShowForMovement();
    void HideProgressBar();
    void ShowProgressBar();
    void HideGuitarPick();
    void ShowGuitarPick();
    void Hide();
    void Show();

  private:
    using ObjectRef = engine::Ref<engine::SceneObject>;

    void InitAnchors();
    bool TakeProgressBar(TagEnum type);
    void DismissProgressBar();
    void DismissGuitarPicks();
    void PlaceAll();
    void UpdateProgressBarPosition();
    void UpdateSelectedInfoWinPosition();
    void UpdateGuitarPickPosition();
    engine::Vector3 SelectedInfoPlaceOverBar() const;
    engine::Vector3 SelectedInfoPlace() const;

    EntityController* ec = nullptr;
    ObjectRef overlayContainer, overlayTopAnchor;
    engine::Ref<SelectedInfoWinController> selectedInfoWin;
    ObjectRef m_progressBar;
    engine::Ref<engine::Label> m_label;
    engine::Ref<engine::Image> m_slider;
    engine::Ref<ProgressBarController> m_progressBarController;
    ObjectRef loadingWin, m_guitarPick, m_roadBuffIndicator;
    std::vector<ObjectRef> m_replacedGuitarPicks;  // hidden below the anchor until the entity is reset
    bool m_activeProgressBar = false;
    bool m_progressBarWasEnabled = false, m_guitarPickWasEnabled = false;  // before a move
    bool m_guitarPickVisibility = false, m_progressBarVisibility = false;  // before the editor hid all
    TagEnum m_currentProgressBarType{};
};

}  // namespace game
