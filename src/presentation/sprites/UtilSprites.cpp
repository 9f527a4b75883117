/*
 * Finds sprite collections by configuration path, and builds, attaches and colours the scene
 * objects that show them. FindSprites leads a unit path through the image table to an atlas, cuts
 * out that unit's clips and keeps the result in a shared table; a path without such an entry is
 * taken as the name of an atlas. CreateSprite and CreateAnimatedSprite build on it and give their
 * objects a SpriteLook. The Change functions store a sprite's colours in that component and call
 * Apply to combine them, whereas the fades work on the sprite directly.
 */
#include "presentation/sprites/UtilSprites.h"

#include <algorithm>
#include <cctype>

#include "core/log/DBG.h"
#include "engine/Assets.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Label.h"
#include "presentation/sprites/ImageConfig.h"

namespace game {

void SpriteLook::Apply() const {
    auto* sprite = GetComponent<engine::Sprite>();
    if (!sprite) return;
    const engine::Color color = tint * overlay;
    const float shade = std::min(brightness, 1.0f);
    // Brightness is split in two parts. At 0.4 the colour is multiplied by 0.4 and the glow is 0;
    // at 1.5 the colour stays as it is and the glow is 0.5. Alpha is left out of both.
    sprite->SetColor({color.r * shade, color.g * shade, color.b * shade, color.a});
    const float shine = std::max(brightness - 1, 0.0f);  // a colour can only darken the picture; the glow brightens it
    sprite->SetGlow({shine, shine, shine, 0});
}

void SpriteLook::Reset() {
    tint = overlay = {};
    brightness = 1;
    Apply();
}

namespace Util {

namespace {

using engine::SpriteCollection;
using engine::SpriteCollectionPtr;

// The figures cut out so far, by unit path. An entry may be null if its atlas wasn't found.
SmallerDictionary<std::string, SpriteCollectionPtr>& FigureSprites() {
    static SmallerDictionary<std::string, SpriteCollectionPtr> figures;
    return figures;
}

SpriteCollectionPtr FindAtlas(const std::string& name) {
    // An atlas that is already loaded needs no look at the files.
    if (const engine::AtlasPtr known = engine::Atlases::Loaded(name)) return known->sprites;
    // Names come from the configuration: only what stands below the asset roots is opened.
    if (engine::Assets::Resolve("pictures/" + name + ".json").empty()) return nullptr;
    const engine::AtlasPtr atlas = engine::Atlases::Find(name);
    return atlas ? atlas->sprites : nullptr;
}

// With a figure, the name must begin with it and an underscore: "horse_walk_se" of "horse" loses 6
// characters and becomes "walk_se".
std::string OwnName(const std::string& name, const std::string& figure) {
    if (!figure.empty()) return name.substr(figure.size() + 1);
    std::string capital = name;
    capital[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(capital[0])));
    return capital;
}

// Returns the clip prefixes of other figures whose names begin with this one's, such as "horse_archer_" for "horse".
std::vector<std::string> LongerFigures(const SpriteCollection& all, const std::string& figure) {
    // The death clip serves as the mark of a figure. For "horse", the clip "horse_archer_die"
    // leaves "archer_die", so "horse_archer_" is another figure's prefix; "horse_die" leaves just
    // "die" and is the figure's own.
    constexpr std::string_view DIE = "die";  // a clip that every figure has
    const std::string beginning = figure + "_";
    std::vector<std::string> longer;
    for (const engine::SpriteClip& clip : all.Clips())
        if (clip.name.starts_with(beginning) && clip.name.ends_with(DIE) && OwnName(clip.name, figure) != DIE)
            longer.push_back(clip.name.substr(0, clip.name.size() - DIE.size()));
    return longer;
}

// Returns the clips of one figure of an atlas, renamed to action and direction only. Without a figure it returns all
// clips, with their full names capitalised: "Deer_walk_se".
SpriteCollectionPtr CutOutFigure(const std::string& name, const SpriteCollectionPtr& all, const std::string& figure) {
    std::vector<engine::TexturePtr> textures;
    std::vector<engine::SpriteFrame> frames;
    std::vector<engine::SpriteClip> clips;
    // From a frame's number in the atlas to its number in the new collection.
    SmallerDictionary<int, int> moved;
    // Copies a frame when it is first needed and returns its new number. If frame 40 comes first
    // it becomes 0, and each later mention of 40 gives 0 again, so clips can share frames without
    // copies.
    const auto moveFrame = [&](int id) {
        if (const int* known = moved.Find(id)) return *known;
        engine::SpriteFrame frame = all->Frame(id);
        // Looked up while the frame still has its old texture number, which is overwritten below.
        const engine::TexturePtr& texture = all->TextureOf(frame);
        const auto found = std::ranges::find(textures, texture);
        // For a texture not yet listed, this is the place that the push below fills: with two
        // textures listed, the third gets 2.
        frame.texture = static_cast<int>(found - textures.begin());
        if (found == textures.end()) textures.push_back(texture);
        frames.push_back(std::move(frame));
        return moved.Add(id, static_cast<int>(frames.size()) - 1);
    };
    const std::string beginning = figure.empty() ? "" : figure + "_";
    const std::vector<std::string> others = LongerFigures(*all, figure);
    for (const engine::SpriteClip& clip : all->Clips()) {
        if (!clip.name.starts_with(beginning)) continue;
        // "horse_archer_walk_se" also begins with "horse_", so the prefix alone would give the
        // horse the archer's clips.
        if (std::ranges::any_of(others, [&](const std::string& other) { return clip.name.starts_with(other); }))
            continue;
        // The atlas is shared with others, so a copy is renamed and renumbered.
        engine::SpriteClip own = clip;
        own.name = OwnName(clip.name, figure);
        for (int& frame : own.frames) frame = moveFrame(frame);
        clips.push_back(std::move(own));
    }
    return std::make_shared<SpriteCollection>(name, std::move(textures), std::move(frames), std::move(clips));
}

// The callers add the sprite component only once they have found something to show. Until then
// SpriteLook::Apply does nothing.
engine::SceneObject* MakeSpriteObject(const std::string& name) {
    engine::SceneObject* object = engine::SceneObject::Create(name);
    object->AddComponent<SpritePoolable>();
    object->AddComponent<SpriteLook>();
    return object;
}

void Fade(engine::SceneObject& object, float from, float to, float seconds, std::function<void()> completion) {
    auto* sprite = object.GetComponent<engine::Sprite>();
    if (!sprite) return;
    // The tween is given only its end value, so the start has to be set first. SpriteLook isn't
    // told about the fade: a later Apply sets the alpha of its own colours again.
    sprite->SetAlpha(from);
    engine::Tween::Fade(&object, to, seconds).OnComplete(std::move(completion));
}

}  // namespace

bool IsUnitPath(const std::string& path) {
    return path.starts_with("Units/");
}

SpriteCollectionPtr FindSprites(const std::string& path) {
    const auto figure = IsUnitPath(path) ? ImageConfig::Get(path) : nullptr;
    if (!figure) return FindAtlas(path);
    // A reference into the table, which is filled in below. If the atlas isn't found the entry
    // stays null, and the next call tries again.
    SpriteCollectionPtr& known = FigureSprites().GetOrAdd(path);
    const SpriteCollectionPtr atlas = known ? nullptr : FindAtlas(figure->collection);
    if (atlas) known = CutOutFigure(path, atlas, figure->collectionId);
    return known;
}

// A count of 1 means that only the table still holds the figure. Null entries count 0 and go too.
// The names are collected first, so that the table doesn't change while it is walked.
void UnloadUnusedSprites() {
    auto& figures = FigureSprites();
    std::vector<std::string> unused;
    for (const auto& [figure, sprites] : figures)
        if (sprites.use_count() <= 1) unused.push_back(figure);
    for (const std::string& figure : unused) figures.Remove(figure);
}

// Unlike UnloadUnusedSprites, this also drops figures in use; whoever shares one keeps it alive.
void ForgetFigures() {
    FigureSprites().Clear();
}

engine::SceneObject* CreateSprite(const std::string& path, const std::string& frame) {
    engine::SceneObject* object = MakeSpriteObject(frame);
    const SpriteCollectionPtr sprites = FindSprites(path);
    const int id = sprites ? sprites->FindFrame(frame) : -1;
    // Covers both a missing collection and a missing frame; the second message tells them apart.
    if (id < 0) {
        DBG::Log("Path: {0}, Identifier: {1}", DBG::SEVERE, DBG::System, path, frame);
        if (!sprites) DBG::Log("Missing collection: {0}", DBG::SEVERE, DBG::System, path);
        return object;
    }
    object->AddComponent<engine::Sprite>()->SetFrame(sprites, id);
    return object;
}

engine::SceneObject* CreateAnimatedSprite(const std::string& path, const std::string& clip) {
    engine::SceneObject* object = MakeSpriteObject(path);
    const SpriteCollectionPtr sprites = FindSprites(path);
    if (!sprites) {
        DBG::LogWithFields("unhandled_exception",
                           {{"CreateAnimatedSprite_error", path + "/" + clip + "\nMissing animation library"}},
                           DBG::ERROR, DBG::System);
        return object;
    }
    // Only the collection has been checked by now, not whether it has the clip.
    auto* sprite = object->AddComponent<engine::AnimatedSprite>();
    sprite->SetCollection(sprites);
    sprite->Play(clip);
    return object;
}

void Parent(engine::SceneObject* child, engine::SceneObject* parent) {
    if (!child || !parent) {
        DBG::Log("tried to set a parent but there was a problem. child: + {0}, parent: {1}", DBG::WARN, DBG::Main,
                 child ? child->Name() : "null", parent ? parent->Name() : "null");
        return;
    }
    // Both are read before the child is attached, because they are written back afterwards as
    // local values.
    const engine::Vector3 position = child->Position();
    const engine::Quaternion rotation = child->Rotation();
    child->SetParent(parent, false);
    child->SetLocalScale(1);
    child->SetLocalRotation(rotation);
    constexpr float STEP = 0.001f;  // different depths for siblings, in the order in which they were added
    child->SetLocalPosition(position);
    // The child itself is already counted, so the third one ends up 0.003 nearer. This must follow
    // SetLocalPosition, which would overwrite the shift.
    child->SetPosition(child->Position() - engine::Vector3{0, 0, STEP * static_cast<float>(parent->ChildCount())});
}

void ChangeBrightness(engine::SceneObject* object, float brightness) {
    if (!object) return;
    if (auto* label = object->GetComponent<engine::Label>()) {
        const engine::Color color = label->GetColor();
        const float most = std::max({color.r, color.g, color.b});
        // Scales the colour so that its strongest channel equals the brightness and the hue stays:
        // (0.5, 0.25, 0) at brightness 1 has factor 2 and becomes (1, 0.5, 0). Black has no hue to
        // scale and becomes a grey of that brightness.
        const float factor = most > 0 ? brightness / most : 0;
        label->SetColor(most > 0 ? engine::Color{color.r * factor, color.g * factor, color.b * factor, color.a}
                                 : engine::Color{brightness, brightness, brightness, color.a});
    }
    if (auto* look = object->GetComponent<SpriteLook>()) {
        look->brightness = brightness;
        // A change of brightness also undoes an earlier ChangeAlpha.
        look->tint.a = 1;
        look->Apply();
    }
}

void ChangeColor(engine::SceneObject* object, engine::Color color) {
    if (!object) return;
    if (auto* label = object->GetComponent<engine::Label>()) label->SetColor(color);
    if (auto* look = object->GetComponent<SpriteLook>()) {
        // Replaces the tint's alpha as well; overlay and brightness stay as they are.
        look->tint = color;
        look->Apply();
    }
}

// Works on sprites only; a label keeps its alpha.
void ChangeAlpha(engine::SceneObject* object, float alpha) {
    auto* look = object ? object->GetComponent<SpriteLook>() : nullptr;
    if (!look) return;
    look->tint.a = alpha;
    look->Apply();
}

void FadeIn(engine::SceneObject& object, float seconds, std::function<void()> completion) {
    Fade(object, 0, 1, seconds, std::move(completion));
}

void FadeOut(engine::SceneObject& object, float seconds, std::function<void()> completion) {
    auto* sprite = object.GetComponent<engine::Sprite>();
    // Starts from the present alpha, so a half-faded sprite doesn't flash up first. The 1 has no
    // effect, since Fade returns early without a sprite.
    Fade(object, sprite ? sprite->GetAlpha() : 1, 0, seconds, std::move(completion));
}

}  // namespace Util
}  // namespace game
