#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Arrangement;
class Image;
class Label;
class SceneObject;
class TextureView;
}  // namespace engine

// Small operations on widgets and their markup.
namespace game::Extensions {

void TrySetText(engine::Label* label, std::string_view text);                 // if there is one
std::vector<engine::SceneObject*> GetItems(const engine::Arrangement& grid);  // without those that it hides

// The picture of an id of the configuration (UIImageConfig): the way in which windows show icons. False when it can't
// be shown, logged unless squelch says otherwise.
bool SetUISpriteNameUsingXmlId(engine::Image* sprite, const std::string& imageId, bool squelch = false);
void SetUnitPortrait(engine::TextureView& texture, const std::string& imageId);
void SetUnitSpritePortrait(engine::Image& sprite, const std::string& imageId);
void SetArtifactTexture(engine::TextureView& texture, const std::string& imageName);

// With ignoreUiLabelColor the label's own colour doesn't tint the text.
std::string Colorized(std::string_view text, std::string_view colorCode, bool ignoreUiLabelColor = false);
std::string Bolded(std::string_view text);

}  // namespace game::Extensions
