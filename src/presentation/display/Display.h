/*
 * Keeps the look of one entity: a root with a named child for each kind of state, and separate
 * objects for shadow, dust, fill, glows and badges. InitOnceOnCreateNew comes first, because it
 * sets the controller, the definition, the root and the state helper that the other methods work
 * with. Reset then readies the same object for another entity, and OnRemovedFromSimulation gives
 * its sprites back. A state change runs from changeState through BuildState and ProcessAssetConfig
 * to InitAsset, and leaves its outcome in m_currentState and in the child's own record. The
 * methods are spread over several source files, which share the private fields below.
 */
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "presentation/display/SceneObjectGroup.h"
#include "presentation/effects/BlipScaler.h"

namespace game {

class ChangeDisplayStateHelper;
class DisplayConfig;
class EntityController;
struct DisplayAssetConfig;

// Options of Display::changeState.
struct StateChange {
    // Compared with the child's recorded value, so turning it on or off rebuilds the sprites even
    // if the state is the same.
    bool mirrored = false;
    bool forceRebuild = false;  // also if the state is shown already
    // When false, the group objects of the state shown so far stay. ChangeSecondaryState needs
    // this, as they belong to the main state beneath.
    bool releasePreviousGroup = true;
    // Subtracted from the z of each sprite, so a positive value brings the state nearer. It has no
    // effect if the sprites are not rebuilt.
    float depthOffset = 0;
};

// An entity's visuals. The display root has named children, each with the sprites of the state that was
// built in it last: "default" has the main state, "secondary" what lies over it, such as scaffolding. Units have a body
// instead, chosen by what they do. The root glides between the fixed steps and turns with the unit.
class Display final : public engine::Component {
  public:
    using ObjectRef = engine::Ref<engine::SceneObject>;

    // Matched as text with the layer in an asset's definition. GetLayerDepth needs an entry for a
    // layer to have a depth of its own; FOREST, GRASS, PARTICLES, BUBBLE_TEXT and GLOBAL_MESSAGE
    // have none and get 0.
    static constexpr std::string_view LAYER_BACKGROUND = "BACKGROUND", LAYER_TERRAIN = "TERRAIN",
                                      LAYER_OUTERWORLD = "OUTERWORLD", LAYER_OBJECT_SPLAT = "OBJECT_SPLAT",
                                      LAYER_TOP_SPLAT = "TOP_SPLAT", LAYER_FOREST = "Trees", LAYER_GRASS = "Grass",
                                      LAYER_NO_TROOPS_ZONE = "NO_TROOPS_ZONE", LAYER_SHADOW = "SHADOW",
                                      LAYER_FOOTPRINT = "FOOTPRINT", LAYER_OBJECT = "OBJECT",
                                      LAYER_OBJECT_SUB1 = "OBJECT_SUB1", LAYER_OBJECT_SUB2 = "OBJECT_SUB2",
                                      LAYER_OBJECT_SUB3 = "OBJECT_SUB3", LAYER_DECORATION_SPLAT = "DECORATION_SPLAT",
                                      LAYER_BUILDING_SPLAT = "BUILDING_SPLAT", LAYER_VEHICLE_DUST = "VEHICLE_DUST",
                                      LAYER_OBJECT_OFFSET1 = "OBJECT_OFFSET1", LAYER_OBJECT_OFFSET2 = "OBJECT_OFFSET2",
                                      LAYER_OBJECT_OFFSET3 = "OBJECT_OFFSET3", LAYER_OBJECT_OFFSET4 = "OBJECT_OFFSET4",
                                      LAYER_ADDON01 = "ADDON01", LAYER_ADDON02 = "ADDON02",
                                      LAYER_PROJECTILES = "PROJECTILES", LAYER_PARTICLES = "PARTICLES",
                                      LAYER_AIR_SHADOW = "AIR_SHADOW", LAYER_BUBBLE_TEXT = "BUBBLE_TEXT",
                                      LAYER_GLOBAL_MESSAGE = "GLOBAL_MESSAGE";
    static constexpr engine::Color COLOR_WEAKEN_OVERLAY{0.514f, 0.898f, 0.882f, 1};
    static constexpr float DEFAULT_GENERAL_LEVEL_Y = 180;

    Display();
    Display(const Display&);  // copies nothing, as the factory clones templates
    // Defined in Display.cpp, because deleting the state helper needs its complete type, which is
    // just declared here.
    ~Display() override;

    // --- life
    void InitOnceOnCreateNew(EntityController& entity);
    void InitDisplay();
    void Reset();
    void OnAddedToSimulation();
    // DismissSprites does not itself touch dust, fill or glows. When the entity is added again,
    // OnAddedToSimulation reuses the dust and the general's glow and chooses the fill anew.
    void OnRemovedFromSimulation() { DismissSprites(); }
    void OnDeath();

    // --- states (Display.cpp)
    void changeState(std::string_view childName, const std::string& state, const StateChange& change);
    // The short form for the main child. By default it also releases the group objects of the
    // previous state.
    void changeState(const std::string& state, const StateChange& change = {}) {
        changeState("default", state, change);
    }
    void ChangeSecondaryState(const std::string& state);
    void RemoveCurrentState(std::string_view childName = "default");
    void DismissSprites();
    // Even a mere question creates the child. The result is null if the root is missing or a null
    // child was met in the search.
    engine::SceneObject* GetDisplayChild(std::string_view name);  // made on first use
    bool HasState(std::string_view state) const;
    // Main and secondary states come from the same map of the definition, so one test serves both.
    bool HasSecondaryState(std::string_view state) const { return HasState(state); }
    const std::string& GetState() const { return m_currentState; }  // the one built last, in any child
    // The reference points into the definition or to a shared empty list, so it must not be kept
    // longer than config.
    const std::vector<std::shared_ptr<DisplayAssetConfig>>& GetStateAssets(std::string_view state) const;
    void ProcessAssetConfig(const DisplayAssetConfig& asset, engine::SceneObject& child, float depthOffset);
    void InitAsset(const DisplayAssetConfig& asset, engine::SceneObject& sprite, float depthOffset);
    static float GetZFromConfig(const DisplayAssetConfig& asset);
    static float GetLayerDepth(std::string_view layer);

    // --- shown, hidden, moved (DisplayModes.cpp)
    void Show();
    void Hide();
    void TryShow();
    void HideForMapEditor();
    void ShowForMapEditor();
    bool IsHidden() const;
    void FullFrontal();  // before everything else, while it is dragged
    void EndFullFrontal();
    float GetZDepthOffset() const { return zDepthOffset; }
    void OnMoveStart();
    void OnMoveComplete();
    void OnMoving(engine::Vector3) {}
    void HideTerrain() { m_allTerrain.Hide(); }
    void ShowTerrain() { m_allTerrain.Show(); }
    void SetMoveMode(bool on);  // the footprint's cells
    bool isInMoveMode() const { return m_moveMode; }
    void SetFootprintColor(engine::Color color);
    void DebugPlayAreaShow();
    void DebugPlayAreaHide();
    void PlayAnimations();
    void StopAnimations();
    void OnCheckDown();

    // --- motion (DisplayMotion.cpp)
    void DoUpdate2();  // once per frame
    engine::Vector3 interpolatedPosition() const { return m_localPosition; }
    void interpolatedPosition(engine::Vector3 screenPosition);
    engine::Vector3 interpolatedDirection() const { return m_localDirection; }
    void interpolatedDirection(engine::Vector3 facing);
    TagEnum DetermineDirectionName() const;
    TagEnum GetCurrentDirectionName() const { return m_currentDirectionName; }
    // Afterwards the two names agree, so comparing them shows no turn.
    void ForceLastDirectionNameToCurrent() { m_lastDirectionName = m_currentDirectionName; }
    void MarkDirectionDirty() { m_turnTimeDelta = 0; }
    static TagEnum GetSmoothedDirectionName(TagEnum from, TagEnum to);  // one step of sixteen
    void DoBankDirectionUpdate();
    void ForcePosition(engine::Vector3 isoPosition);
    void DoWarpInTween(float duration = 0.5f);
    void DoWarpOutTween(float duration = 0.5f);
    void FadeIn(std::function<void()> completion = {}, float time = 1);
    void FadeOut(std::function<void()> completion);

    // --- selection, tints (DisplayEffects.cpp)
    void SetSelectMode(bool selected);
    bool ShouldShowSelectionCircle() const;
    void ShowSelectionCircle();
    void HideSelectionCircle();
    void Blip();
    void AddBlippers(SceneObjectGroup& group);
    void SetCombatBlinking(bool on);
    void SetAlphaMode(bool on);
    void StartTintMode(engine::Color color);
    void EndTintMode();
    engine::Color EntityColor() const { return entityColor; }
    void EntityColor(engine::Color color);  // of the side that it fights for
    // Passes the stored colour through the setter again, so that its effects are repeated without
    // a new colour.
    void UpdateEntityColor() { EntityColor(entityColor); }
    void SetOverlayColor(engine::Color color);
    // White stands for no overlay, so there is no separate flag for it.
    void ClearOverlayColor() { SetOverlayColor({1, 1, 1, 1}); }

    // --- attachments (DisplayAttachments.cpp)
    bool HasShadow() const;
    bool HasVehicleDust() const;
    void ShowShadow();
    void HideShadow();
    void UpdateShadowPosition();
    // Takes a position in the iso world and converts it to the screen itself. The form without an
    // argument uses the entity's body.
    void UpdateShadowPosition(engine::Vector3 isoPosition);
    void InvalidateDisplay();  // the level has changed
    void InvalidateShadow();
    void InvalidateVehicleDust();
    void ShowVehicleDust();
    void HideVehicleDust();
    void UpdateVehicleDustPosition();
    void SetShowFill(bool on);
    void UpdateFillPosition(engine::SceneObject* fillObject, const DisplayAssetConfig* asset);
    void ShowOrManuallySetupAuraGlow(const std::string& imageId);
    void HideAuraGlow();
    void ShowGeneralGlow();
    void HideGeneralGlow();
    void InitGeneralsDisplay();
    void ShowGeneralLevel(int level);
    void HideGeneralLevel();

    // --- what a unit does, each sort in its own way (DisplayUnits.cpp)
#define UNIT_DISPLAY_STATE(operation) void operation(TagEnum action);
#include "presentation/display/UnitDisplayStates.inc"
#undef UNIT_DISPLAY_STATE
    void ChangeCrownDockDisplayState(TagEnum action);
    void ChangeRotatingShooterDisplayState(TagEnum action, TagEnum rotation);
    void DoInteruptingAnimation(TagEnum action, float time);
    void DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time);
    void CancelInterruptingAnimation_EndWithCurrentAction();
    TagEnum GetLastAction() const;
    void DoFighterFlippedSpriteWorkAround();
    void ClearCachedAnimation();

    // Not owned, and null until InitOnceOnCreateNew. changeState copes with null, while Reset and
    // most of the attachment code do not.
    EntityController* ec = nullptr;
    // Shared with the entity's configuration, hence const. It can be null, in which case HasState,
    // HasShadow and HasVehicleDust answer false.
    std::shared_ptr<const DisplayConfig> config;
    ObjectRef display;  // the root
    // shadow is a lasting holder and shadowSprite the exchangeable sprite in it. The holder and
    // vehicleDust hang on the entity's object rather than the root, so scaling the root does not
    // reach them; they are placed from the body instead. Fill and glows are under the root and
    // follow it.
    ObjectRef shadow, shadowSprite, vehicleDust, fill, fillBack, generalGlow, auraGlow;
    // generalLevel is no third badge: it refers to whichever of the other two InitGeneralsDisplay
    // chose last for town or combat.
    ObjectRef generalLevel, generalLevel_InTown, generalLevel_Combat;
    // Made by InitDisplay with a reference to this object, so it must not outlive it. Reset and
    // DismissSprites use it without a null check.
    std::unique_ptr<ChangeDisplayStateHelper> displayStateHelper;
    float zDepthOffset = 0;
    TagEnum displayMode = TagEnum::display_mode_a;
    TagEnum bankDirection = TagEnum::BANK_NONE;

  private:
    friend class ChangeDisplayStateHelper;
    // The record by which changeState decides whether sprites can stay. Whoever removes the
    // sprites must also clear the state, or the next request for it is taken as already fulfilled.
    struct Child {
        ObjectRef object;
        std::string state;  // built in it
        bool mirrored = false;
    };

    // The pointer leads into m_displayChildren, so creating another child may make it invalid.
    // Look the child up again after any call that could add one.
    Child* FindChild(std::string_view name);
    // The child must be empty, as this adds the new sprites to whatever is there.
    void BuildState(std::string_view childName, const std::string& state, float depthOffset);
    engine::SceneObject* MakeFootprintGrid(const DisplayAssetConfig& asset) const;
    void KeepBlinking();
    bool BrightnessResetsWhole() const;  // a troop's or a tower's own sprite too
    void Glide();
    void Turn(float seconds);
    void Bank();
    std::string ShadowImage() const;
    float ShadowDepth() const;
    void ShowSideMark();
    void HideSideMark();
    float GeneralLevelHeight() const;
    // Returns null for an empty id or a sprite that cannot be made. The sprite starts at the
    // parent's origin, so the caller still has to set its depth.
    engine::SceneObject* Attach(const std::string& imageId, engine::SceneObject& parent, bool active);
    void AttachFill();

    engine::Color entityColor, overlayColor;
    // While set, changeState colours the entity again after each build, with the defender's
    // colour.
    bool usingEntityColor = false;
    // m_currentState is the last state asked for in any child, so after a secondary change it no
    // longer names the main one. m_shadowImage is the image behind shadowSprite, which lets
    // InvalidateShadow skip a needless exchange.
    std::string m_currentState, m_currentSecondaryState, m_shadowImage;
    // Hands the mirroring from changeState to the methods that build the sprites. It belongs to
    // the latest build; what a certain child shows is in Child::mirrored.
    bool m_horizontallyFlipped = false;
    std::vector<Child> m_displayChildren;
    ObjectRef m_footprint;
    // m_allTerrain lists sprites that live under the children, for hiding and showing them
    // together. RemoveCurrentState takes each one out before dismissing it.
    SceneObjectGroup m_footprintCells, m_allTerrain;
    BlipScaler m_blipScaler;
    // m_isSelected is also read during a build, so that children made while the entity is selected
    // blink too.
    bool m_moveMode = false, m_isSelected = false, m_hiddenForMapEditor = false;
    ObjectRef m_selectionCircle, m_sideMark;

    engine::Vector3 m_localPosition, m_localDirection;
    TagEnum m_currentDirectionName = TagEnum::se, m_lastDirectionName = TagEnum::se;
    TagEnum m_lastBankDirection = TagEnum::BANK_NONE;
    float m_bankingAngle = 0, m_turnTimeDelta = 0, m_turnRefresh = 0;
    bool m_refreshDisplay = false;
    static bool m_hasLoggedError;
};

}  // namespace game
