/*
 * Builds a scene that uses many parts of the engine together: a tiled ground, animated sprites, a
 * frame of controls and a window with a long list. Create puts the world and the interface
 * together and attaches the controller to the window. From then on, clicks and typed text arrive
 * through the handlers set in Awake, which change the label, the progress bar and the sound. The
 * numbers are fixed and nothing is random, so the scene is laid out alike on each start.
 */
#include "engine/DemoScene.h"

#include <fmt/format.h>

#include "engine/Camera.h"
#include "engine/Files.h"
#include "engine/Tween.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Templates.h"

namespace engine {
namespace {

const std::string PICTURES = BUILD_DIR "/data/pictures", INTERFACE = BUILD_DIR "/data/UI/Source/UI_atlases";

// Returns null if the file can't be read. The main canvas becomes the parent, so it must exist by
// then.
SceneObject* BuildDemoTemplate(const char* name) {
    const std::string path = SOURCE_DIR "/tests/engine/ui/" + std::string(name) + ".ui";
    std::string text;
    return ReadFile(path, text) ? Templates::BuildFromText(text, path, &Canvas::Main()->Object()) : nullptr;
}

void AddMeadow() {
    SceneObject* eye = SceneObject::Create("MainCamera");
    auto* camera = eye->AddComponent<Camera>();
    camera->SetClearColor({0.42f, 0.66f, 0.33f, 1});
    // Leaves out the layer of the canvas, so this camera doesn't draw the interface as part of the
    // world.
    camera->SetCullingMask(~(1u << Canvas::LAYER));

    const auto ground = SpriteCollection::Load(PICTURES, "ground_meadow");
    const Vector2 tile = ground->Frame(0).size;
    // Six columns and three rows around the middle: columns run from -2.5 to 2.5 tiles, rows from
    // -1 to 1. The division i / 6 is meant to drop the remainder. If the first frame has no width,
    // no tiles are made, as they would pile up on one spot.
    for (int i = 0; i < 18 && tile.x > 0; ++i) {
        SceneObject* object = SceneObject::Create("ground");
        // Depth 100 keeps the ground well away from the sprites, whose depths lie between -2.9 and
        // 2.98.
        object->SetLocalPosition(
            {(static_cast<float>(i % 6) - 2.5f) * tile.x, (static_cast<float>(i / 6) - 1) * tile.y, 100});
        object->AddComponent<Sprite>()->SetFrame(ground, 0);
    }
}

void AddDemoSprites() {
    const auto land = SpriteCollection::Load(PICTURES, "land");
    const auto effects = SpriteCollection::Load(PICTURES, "effects");
    const struct {
        SpriteCollectionPtr from;
        const char* clip;
    } kinds[] = {{land, "fountain_01_work"}, {effects, "coin"}, {effects, "fire"}, {effects, "smoke"}};
    constexpr int COLUMNS = 15;
    for (int i = 0; i < DemoScene::SPRITES; ++i) {
        const auto& kind = kinds[static_cast<size_t>(i) % std::size(kinds)];
        // A clip that the collection lacks leaves a gap in the grid; the other sprites keep their
        // places.
        if (kind.from->FindClip(kind.clip) < 0) continue;
        // Fifteen columns from -7 to 7 give x from -728 to 728; eight rows give y from -290 to
        // 298.
        const float x = static_cast<float>(i % COLUMNS - COLUMNS / 2) * 104,
                    y = static_cast<float>(i / COLUMNS) * 84 - 290;
        SceneObject* object = SceneObject::Create(kind.clip);
        // The depth follows the height, so where rows overlap, y decides which sprite is in front.
        object->SetLocalPosition({x, y, y * 0.01f});
        auto* sprite = object->AddComponent<AnimatedSprite>();
        sprite->SetCollection(kind.from);
        // Starting at frame i keeps sprites with the same clip out of step; the growing delay
        // below does the same for their movement.
        sprite->PlayFrom(kind.clip, i);
        Tween::Move(object, {x, y + 8, y * 0.01f}, 0.8f).Delay(static_cast<float>(i) * 0.01f).Loop(-1, true);
    }
}

// A short bell, as a WAV file.
std::vector<uint8_t> Bell() {
    // A fifth of a second, which is 4410 samples.
    constexpr uint32_t RATE = 22050, COUNT = RATE / 5;
    std::vector<uint8_t> wav;
    const auto put = [&wav](std::string_view text) { wav.insert(wav.end(), text.begin(), text.end()); };
    // Writes the low bytes of the value, lowest first, as WAV expects.
    const auto number = [&wav](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) wav.push_back(static_cast<uint8_t>(value >> (8 * i)));
    };
    put("RIFF");
    // 36 is the rest of the header after this field: 4 for "WAVE", 8 + 16 for the format and 8 for
    // the head of the data.
    number(36 + COUNT * 2, 4);
    put("WAVEfmt ");
    number(16, 4);
    number(1, 2);
    number(1, 2);
    number(RATE, 4);
    number(RATE * 2, 4);
    number(2, 2);
    number(16, 2);
    put("data");
    number(COUNT * 2, 4);
    for (uint32_t i = 0; i < COUNT; ++i) {
        const float time = static_cast<float>(i) / RATE;
        // A tone of 880 Hz that fades quickly: after 0.2 seconds the factor is e^-3.6, about 0.03,
        // so the bell ends almost in silence and without a click.
        number(static_cast<uint32_t>(RoundHalfAway(std::sin(time * 880 * 2 * PI) * std::exp(-time * 18) * 12000)), 2);
    }
    return wav;
}

}  // namespace

// The order counts: the atlas is registered before the templates are built, and a canvas has to
// exist to hold them. The result is null if the window can't be built; a missing frame of controls
// is passed over.
DemoScene* DemoScene::Create() {
    const char* atlas = "HUD_Atlas_HD";
    Atlases::Add(std::make_shared<Atlas>(Atlas{atlas, SpriteCollection::Load(INTERFACE, atlas)}));
    AddMeadow();
    AddDemoSprites();
    if (!Canvas::Main()) Canvas::Create();
    BuildDemoTemplate("DemoHud");
    SceneObject* window = BuildDemoTemplate("DemoWin");
    return window ? window->AddComponent<DemoScene>() : nullptr;
}

void DemoScene::Awake() {
    // Runs first, as the bound fields are used right below.
    Controller::Awake();
    sound.SetClip(AudioClip::Decode(Bell(), "bell"));
    buildButton->SetOnClick(engine::Bind<&DemoScene::OnBuild>(this));
    closeButton->SetOnClick({this, [this](SceneObject*) { ShowWindow(false); }});
    nameInput->OnSubmitted().Add(engine::Bind<&DemoScene::OnName>(this));
    FillList();
}

// Makes the rows as copies of one template row. Icons and names repeat after six, so row 7 is
// Wheat again, with the number 7 behind it.
void DemoScene::FillList() {
    const char* icons[] = {"round_food", "round_gold", "round_oil", "round_crowns", "round_citizens", "round_troops"};
    const char* names[] = {"Wheat", "Gold", "Oil", "Crowns", "Citizens", "Troops"};
    for (size_t i = 0; i < ROWS; ++i) {
        SceneObject* copy = AddChild(rows->Object(), *row);
        copy->SetName(fmt::format("row{}", i + 1));
        copy->FindDescendant("icon")->GetComponent<Image>()->SetSpriteName(icons[i % std::size(icons)]);
        copy->FindDescendant("nameLabel")
            ->GetComponent<Label>()
            ->SetText(fmt::format("{} {}", names[i % std::size(names)], i + 1));
        // Looks mixed but is the same on each start: 0, 919, 838 and so on.
        copy->FindDescendant("amountLabel")->GetComponent<Label>()->SetText(fmt::format("{}", (i * 7919) % 1000));
        // Switched on last, when its texts and icon are in place.
        copy->SetActive(true);
    }
    // The new rows must be laid out before the list goes back to its start, since its extent
    // depends on them.
    Canvas::LayoutAll();
    list->ResetPosition();
}

void DemoScene::OnBuild() {
    ++built;
    sound.Play();
    infoLabel->SetText(fmt::format("Built [b]{}[/b] for [c][b5342f]250[-][/c] [coin]", built));
    // The bar starts from 0 with each click and is full after one second.
    Tween::Value<float>(buildProgress.Get(), "value", 0, 1, 1.0f,
                        [this](float value) { buildProgress->SetValue(value); });
}

void DemoScene::OnName(InputField* field) {
    // Without escaping, a typed "[b]" would be taken as markup and vanish from the greeting.
    infoLabel->SetText("Welcome, " + EscapeMarkup(field->Value()) + "!");
}

void DemoScene::ShowWindow(bool shown) {
    // Switches the window as a whole, since this component sits on its root object.
    Object().SetActive(shown);
}

}  // namespace engine
