#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Bound.h"

namespace engine {

class TemplateAttributes;

// Windows and rows written as text: docs/ui-templates.md tells the format. A file NAME.ui holds the template NAME and
// may hold others; styles.ui is read first. Each is built once and copied from then on.
namespace Templates {

void SetFolder(std::string path);  // forgets what was read
// Gives the text for an id, written as @id in templates.
void SetTextLookup(std::function<std::string(std::string_view id)> lookup);
std::string LookUpText(std::string_view id);

// The template itself, an inactive object; none, with an error, when there is no such template.
SceneObject* Find(std::string_view name);
// An inactive copy below the parent, with its controllers bound.
SceneObject* Instantiate(std::string_view name, SceneObject* parent = nullptr);
// The same with this controller on it, which is added when the template doesn't name it.
template <class T>
T* Instantiate(std::string_view name, SceneObject* parent = nullptr) {
    SceneObject* object = Instantiate(name, parent);
    if (!object) return nullptr;
    T* controller = object->GetOrAddComponent<T>();
    controller->BindFields();
    return controller;
}
std::vector<std::string> Names();  // of all templates in the folder

// Widgets from a text, for tests and tools; `source` names it in messages. None when nothing in it can be built.
SceneObject* BuildFromText(std::string_view text, const std::string& source, SceneObject* parent = nullptr);

// Kinds of lines beyond the engine's. The builder finds a widget of the line's size on the object and adds to it.
using KindBuilder = std::function<void(SceneObject& object, const TemplateAttributes& attributes)>;
void AddKind(std::string kind, KindBuilder builder);
// Components that lines name as with=NAME.
using ComponentAdder = std::function<Component*(SceneObject& object)>;
void AddComponentKind(std::string name, ComponentAdder adder);
Component* AddComponentByName(SceneObject& object, std::string_view name);  // none when unknown
std::vector<std::string> ComponentNames();

// A plain first template for a controller, from the fields that it declares.
std::string Draft(const Controller& controller, std::string_view window);

}  // namespace Templates

// At file scope beside a controller:  const engine::TemplateComponent<ShopWinController> s_shop("ShopWinController");
template <class T>
struct TemplateComponent {
    explicit TemplateComponent(const char* name) {
        Templates::AddComponentKind(name,
                                    [](SceneObject& object) -> Component* { return object.GetOrAddComponent<T>(); });
    }
};

}  // namespace engine
