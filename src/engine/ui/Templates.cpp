/*
 * Builds templates from their files once, keeps the results as originals and hands out clones of
 * them. Find looks among the built objects first; on a miss it reads the file of that name with
 * the shared TemplateBuilder and registers what it builds by object name. A template in a file of
 * another name is therefore found only after that file has been built. All state is in one
 * TemplateShelf, where kinds and components must be registered before a template that needs them
 * is built. Draft goes the other way and writes template text from a controller's fields.
 */
#include "engine/ui/Templates.h"

#include <algorithm>
#include <filesystem>

#include "engine/Files.h"
#include "engine/Report.h"
#include "engine/ui/TemplateBuilder.h"

namespace engine {
namespace {

struct TemplateShelf {
    std::string folder = "data/ui";
    std::map<std::string, std::string> files;
    std::function<std::string(std::string_view)> lookup;
    std::map<std::string, Templates::KindBuilder, std::less<>> kinds;
    std::map<std::string, Templates::ComponentAdder, std::less<>> components;
    // By object name. Find treats an entry whose reference has become empty as not built.
    std::map<std::string, Ref<SceneObject>, std::less<>> built;
    std::unique_ptr<TemplateBuilder> builder;
};
// Created on first use, so TemplateComponent objects at file scope can register during static
// initialization, whatever the order of their files. It is never deleted, so it also outlasts all
// other statics at exit.
TemplateShelf& TheTemplates() {
    static auto* shelf = new TemplateShelf;
    return *shelf;
}

// The template files by name. They may stand in any folder below the templates' folder.
std::map<std::string, std::string> ListTemplateFiles() {
    std::map<std::string, std::string> files;
    std::error_code error;
    // With the error code, a missing folder gives an empty listing instead of an exception.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(TheTemplates().folder, error)) {
        if (entry.path().extension() != ".ui") continue;
        // The first file of a name stays. The order of a directory walk is unspecified, so which
        // of two that is can vary.
        const auto [first, isNew] = files.emplace(entry.path().stem(), entry.path());
        if (!isNew) Report(Severity::Error, entry.path().string() + " has the same name as " + first->second);
    }
    return files;
}

// Names come from code and from other templates. They are looked up, and never become part of a path.
bool ReadTemplateFile(const std::string& name, std::string& text, std::string& path) {
    auto& files = TheTemplates().files;
    // An unknown name causes a new walk of the folder, so files added since the last one are
    // found. Known names keep the path they had.
    if (!files.contains(name)) files = ListTemplateFiles();
    const auto found = files.find(name);
    if (found == files.end()) return false;
    path = found->second;
    return ReadFile(path, text);
}

TemplateBuilder& Builder() {
    auto& shelf = TheTemplates();
    if (!shelf.builder) {
        shelf.builder = std::make_unique<TemplateBuilder>();
        // The builder gets the address of the map, not a copy, so it also sees kinds that are
        // added later.
        shelf.builder->extraKinds = &shelf.kinds;
        shelf.builder->readFile = ReadTemplateFile;
        // Happens once for each builder. SetFolder drops the builder, so the styles of a new
        // folder are read at its next use.
        shelf.builder->Read("include styles", "styles");
    }
    return *shelf.builder;
}

// Builds every template of a file. The one named like it is the file's own.
void BuildFile(const std::string& name) {
    std::string text, path;
    if (!ReadTemplateFile(name, text, path)) {
        Report(Severity::Error, "There is no template \"" + name + "\" in " + TheTemplates().folder);
        return;
    }
    for (const TemplateNode& node : Builder().Read(text, path)) {
        SceneObject* object = Builder().Build(node, nullptr);
        TheTemplates().built[object->Name()] = object;
    }
}

}  // namespace

// Destroys the originals, so pointers that Find returned earlier must not be used afterwards. The
// text lookup, kinds and components stay, as they don't come from the folder.
void Templates::SetFolder(std::string path) {
    auto& shelf = TheTemplates();
    for (const auto& [name, object] : shelf.built) {
        if (object) object->DestroyNow();
    }
    shelf.built.clear();
    shelf.builder.reset();
    shelf.files.clear();
    shelf.folder = std::move(path);
}

void Templates::SetTextLookup(std::function<std::string(std::string_view)> lookup) {
    TheTemplates().lookup = std::move(lookup);
}

std::string Templates::LookUpText(std::string_view id) {
    // Without a lookup, the id itself serves as the text.
    return TheTemplates().lookup ? TheTemplates().lookup(id) : std::string(id);
}

SceneObject* Templates::Find(std::string_view name) {
    auto& built = TheTemplates().built;
    const auto found = built.find(name);
    if (found != built.end() && found->second) return found->second.Get();
    BuildFile(std::string(name));
    // Looked up again because a file may exist without holding a template of its own name, which
    // gives null here.
    const auto now = built.find(name);
    return now == built.end() ? nullptr : now->second.Get();
}

SceneObject* Templates::Instantiate(std::string_view name, SceneObject* parent) {
    const SceneObject* original = Find(name);
    if (!original) return nullptr;
    SceneObject* copy = original->Clone(parent);
    std::vector<Controller*> controllers;
    copy->GetComponentsInChildren(controllers, true);
    for (Controller* controller : controllers) controller->BindFields();
    return copy;
}

std::vector<std::string> Templates::Names() {
    std::vector<std::string> names;
    // Walks the folder afresh instead of using the stored list. Style, symbol and parts files are
    // left out: ShopParts, for example, isn't listed.
    for (const auto& [name, path] : ListTemplateFiles())
        if (name != "styles" && name != "symbols" && !name.ends_with("Parts")) names.push_back(name);
    return names;
}

SceneObject* Templates::BuildFromText(std::string_view text, const std::string& source, SceneObject* parent) {
    const auto nodes = Builder().Read(text, source);
    if (nodes.empty()) return nullptr;
    // Only the first node is built, and further ones are ignored. The object isn't registered, so
    // Find doesn't know it.
    SceneObject* object = Builder().Build(nodes.front(), nullptr);  // complete before any of it wakes
    object->SetParent(parent, false);
    // Comes last, once the object stands below its parent. Without a parent it is left inactive.
    object->SetActive(parent != nullptr);
    return object;
}

void Templates::AddKind(std::string kind, KindBuilder builder) {
    TheTemplates().kinds[std::move(kind)] = std::move(builder);
}

void Templates::AddComponentKind(std::string name, ComponentAdder adder) {
    TheTemplates().components[std::move(name)] = std::move(adder);
}

// Reports nothing for an unknown name; the caller has to check for null.
Component* Templates::AddComponentByName(SceneObject& object, std::string_view name) {
    const auto& components = TheTemplates().components;
    const auto found = components.find(name);
    return found == components.end() ? nullptr : found->second(object);
}

std::vector<std::string> Templates::ComponentNames() {
    std::vector<std::string> names;
    for (const auto& [name, adder] : TheTemplates().components) names.push_back(name);
    return names;
}

// --- drafts

namespace {

// A line that shows something sensible for a kind.
std::string DraftLine(const std::string& kind, const std::string& name) {
    const std::string caption = " \"" + name + "\"";
    // The name directly follows the kind, where the template reader expects it. A label named
    // price gives: label price .dark "price" 600x32.
    if (kind == "label") return "label " + name + " .dark" + caption + " 600x32";
    if (kind == "button") return "button " + name + caption;
    if (kind == "image") return "image " + name + " .placeholder 64x64";
    if (kind == "texture") return "texture " + name + " 96x96";
    if (kind == "input") return "input " + name;
    if (kind == "scroll") return "scroll " + name + " 800x200";
    if (kind == "grid") return "grid " + name + " cell=160x160 w=800 per-line=fit";
    return kind + " " + name + " 400x40";
}

}  // namespace

std::string Templates::Draft(const Controller& controller, std::string_view window) {
    // The indentation makes the nesting: the scroll view has two spaces, the column four, and the
    // fields below get six to land in the column.
    std::string text = "frame " + std::string(window) + " 900x620 title=\"" + std::string(window) +
                       "\"\n  scroll - left=24 right=24 top=56 bottom=24\n"
                       "    column - left=0 right=0 top=0 spacing=8 fit=height align=center\n";
    for (const BoundField* field : controller.Fields()) {
        const std::string name = field->Name();
        if (name == "closeButton" || name == "titleLabel") continue;  // the frame has them
        // A list field gets three numbered samples: row becomes row1, row2 and row3.
        for (int i = 1; i <= (field->IsList() ? 3 : 1); ++i) {
            text += "      " + DraftLine(field->Kind(), field->IsList() ? name + std::to_string(i) : name) + "\n";
        }
    }
    return text;
}

}  // namespace engine
