/*
 * Sets up a world, camera, canvas and input arbitrator for tests that drive the game with injected
 * touches. A test places entities, turns their iso positions into pixels and sends touch phases,
 * and the helpers run frames that carry these through input, scene and arbitrator. The clock moves
 * by explicit amounts, so delays and speeds are exact. Much of this state is static, which is why
 * the constructor resets it and the destructor clears it again.
 */
#pragma once

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Camera.h"
#include "engine/InputState.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/Touches.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/GameInputState.h"
#include "presentation/input/InputObservers.h"
#include "world/EntityFixture.h"
#include "world/grid/WorldGrid.h"

namespace game {

// The kinds differ in what the tests need: the house can be moved, the market is a building of the
// same size without the moveable tag, and the deer covers a single cell and is no building.
inline constexpr const char* TOUCHED_KINDS = R"(
<config>
  <entity id="house"><components>
    <component type="I2" x="2" y="2" z="1"/>
    <component type="Tag"><tags><tag value="building"/><tag value="selectable"/><tag value="moveable"/>
      <tag value="path_blocker"/></tags></component>
    <component type="Display"/>
    <component type="EntityController"><buildingHelper/></component>
  </components></entity>
  <entity id="market"><components>
    <component type="I2" x="2" y="2" z="1"/>
    <component type="Tag"><tags><tag value="building"/><tag value="selectable"/><tag value="path_blocker"/></tags>
    </component>
    <component type="Display"/>
    <component type="EntityController"><buildingHelper/></component>
  </components></entity>
  <entity id="deer"><components>
    <component type="I2" x="1" y="1" z="1"/>
    <component type="Tag"><tags><tag value="huntable"/><tag value="selectable"/></tags></component>
    <component type="Display"/>
    <component type="EntityController"><buildingHelper/></component>
  </components></entity>
</config>)";

// A city that fingers touch: 1280 x 720 pixels, no picture.
struct TouchFixture : EntityFixture {
    PlayerModel player;
    // Tests hang their HUD widgets below this canvas.
    engine::Canvas* canvas = nullptr;

    TouchFixture() : EntityFixture(TOUCHED_KINDS) {
        engine::Renderer::Start({engine::RenderMode::None, 1280, 720});
        engine::Canvas::SetScreenSize({1280, 720});
        engine::Input::Reset();
        canvas = engine::Canvas::Create();
        player.SetObjectBlobVersion(570);
        Main::SetCurrentPlayState(GamePlayState::Home);
        GlobalVars::isWorldFinishedPopulating = true;
        GlobalVars::restartPhase = RestartPhase::None;
        GlobalVars::isLoadingPlayer = false;
        World::Init(60, 60);
        World::Reset();
        // Pixel and the camera helpers work on the main camera, so it has to exist before the
        // first touch.
        engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
        InputObserver::Reset();
        GameInputArbitrator::Init();
        // Moves the clock far from zero, so a stored time of zero lies long in the past.
        engine::Clock::Advance(1000);
        Frame();
    }
    ~TouchFixture() override {
        GameInputArbitrator::DisableInput();
        GameInputArbitrator::ResetEverything();
        InputObserver::Reset();
        // Filter, gate and click listeners are static and may hold lambdas of the finished test,
        // so they are dropped before another test begins.
        engine::Touches::SetHitFilter(nullptr);
        engine::Touches::SetClickGate(nullptr);
        engine::Touches::OnClickTaken().Clear();
        EntityFactory::Reset();
        engine::Scene::Clear();
        Main::ResetContext();
        GlobalVars::isWorldFinishedPopulating = false;
        engine::Canvas::SetScreenSize({});
        engine::Renderer::Stop();
    }
    // Puts an entity into the city as a finished building. The position is set before building
    // starts, so the world gets it with its place already known.
    EntityController& Place(TagEnum kind, engine::Vector3 position) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, player);
        EXPECT_NE(entity, nullptr);
        entity->Object().SetActive(true);
        entity->isobody->position(position);
        entity->GetTagComponent()->OnAddedToSimulation();
        World::StartObjectBuilding(*entity);
        World::CompleteObjectBuilding(*entity);
        return *entity;
    }
    // Uses the camera as it is now. After a pan or zoom the same iso position gives another pixel,
    // so compute it again.
    static engine::Vector2 Pixel(engine::Vector3 iso) {
        return engine::Camera::Main()->WorldToScreen(IsoTransform::iso2Screen(iso));
    }
    // The order matters: input is read at the time just set, the scene runs next and the
    // arbitrator closes the frame. With zero seconds, input is handled while no time passes.
    static void Frame(double seconds = 0.05) {
        engine::Clock::Advance(seconds);
        engine::Input::Update(engine::Clock::RealTime());
        engine::Scene::RunFrame();
        GameInputArbitrator::EndOfFrameUpdate(static_cast<float>(seconds));
    }
    // Takes a whole frame per event. Tests that need several events within one frame call
    // InjectTouch themselves.
    static void Finger(engine::TouchPhase phase, engine::Vector2 pixel, int id = 1) {
        engine::Input::InjectTouch(id, phase, pixel);
        Frame();
    }
    // The long last frame keeps two taps in a row well apart in time.
    static void Tap(engine::Vector2 pixel) {
        Finger(engine::TouchPhase::Began, pixel);
        Finger(engine::TouchPhase::Ended, pixel);
        Frame(1);
    }
    // Moves in four equal steps, so a drag from x 640 to 700 passes 655, 670 and 685. With both
    // ends it takes six frames, or 0.3 s.
    static void Drag(engine::Vector2 from, engine::Vector2 to) {
        Finger(engine::TouchPhase::Began, from);
        for (int i = 1; i <= 4; ++i)
            Finger(engine::TouchPhase::Moved, from + (to - from) * (static_cast<float>(i) / 4));
        Finger(engine::TouchPhase::Ended, to);
    }
};

}  // namespace game
