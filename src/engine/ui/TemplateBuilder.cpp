/*
 * Turns template text into scene objects in two stages. Read sorts the parsed nodes: styles and
 * parts are stored by name, aliases and symbols are registered at once, and other nodes come back
 * as widgets. Build then takes one such node, lets Expand replace a part by its definition,
 * gathers the attributes from styles and node, creates the object and calls itself for the
 * children. Styles and parts are looked up only during Build, so they may stand anywhere in the
 * files, but those files must have been read before.
 */
#include "engine/ui/TemplateBuilder.h"

#include "engine/Report.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/TemplateKinds.h"

namespace engine {
namespace {

constexpr int DEEPEST = 32;  // of nested parts and styles; more means that one contains itself

using Parameters = std::map<std::string, std::string, std::less<>>;

// $name and ${name}. Longer names go first: $title isn't $t with "itle" behind it.
std::string FillIn(std::string_view text, const Parameters& parameters) {
    std::string result;
    while (!text.empty()) {
        const size_t dollar = text.find('$');
        result += text.substr(0, dollar);
        if (dollar == std::string_view::npos) break;
        text.remove_prefix(dollar + 1);
        const bool braced = text.starts_with('{');
        if (braced) text.remove_prefix(1);
        size_t length = 0;
        // The name is the longest run of letters, digits and underscores, so braces are needed
        // where such a character follows. With size = 12, "${size}px" gives "12px", while
        // "$sizepx" looks for sizepx.
        while (length < text.size() && (std::isalnum(static_cast<unsigned char>(text[length])) || text[length] == '_'))
            ++length;
        const auto found = parameters.find(text.substr(0, length));
        if (found == parameters.end()) {
            // An unknown name stays as it was written, since the loop goes on with the name still
            // in text.
            result += braced ? "${" : "$";
            continue;
        }
        // The inserted value isn't scanned again, so a $ inside it survives this pass.
        result += found->second;
        text.remove_prefix(length);
        if (braced && text.starts_with('}')) text.remove_prefix(1);
    }
    return result;
}

// Works on the whole tree below the node. Kinds and attribute keys are left alone, so a parameter
// can't choose the kind of a widget.
void FillInTree(TemplateNode& node, const Parameters& parameters) {
    node.name = FillIn(node.name, parameters);
    node.text = FillIn(node.text, parameters);
    for (std::string& style : node.styles) style = FillIn(style, parameters);
    std::erase(node.styles, "");
    std::erase_if(node.attributes, [&parameters](auto& attribute) {
        // An empty value without a $ is a bare flag, such as "clip", and has to stay.
        if (attribute.second.find('$') == std::string::npos) return false;
        attribute.second = FillIn(attribute.second, parameters);
        return attribute.second.empty();  // a parameter that isn't given leaves the attribute out
    });
    for (TemplateNode& child : node.children) FillInTree(child, parameters);
}

TemplateNode* FindSlot(TemplateNode& node) {
    for (TemplateNode& child : node.children) {
        if (child.kind == "slot") return &child;
        if (TemplateNode* found = FindSlot(child)) return found;
    }
    return nullptr;
}

// The children go where the part says `slot`, or behind the part's own children.
void FillSlot(TemplateNode& part, std::vector<TemplateNode> children) {
    TemplateNode* slot = FindSlot(part);
    if (!slot) {
        part.children.insert(part.children.end(), std::make_move_iterator(children.begin()),
                             std::make_move_iterator(children.end()));
        return;
    }
    std::vector<TemplateNode> holder;
    const auto replace = [&](auto& self, TemplateNode& node) -> bool {
        for (size_t i = 0; i < node.children.size(); ++i) {
            if (&node.children[i] == slot) {
                // Erasing shifts the later siblings, so slot no longer points to the slot node.
                // Returning true through all levels keeps it from being compared again. If there
                // are no children to insert, the slot just disappears.
                node.children.erase(node.children.begin() + static_cast<long>(i));
                node.children.insert(node.children.begin() + static_cast<long>(i), children.begin(), children.end());
                return true;
            }
            if (self(self, node.children[i])) return true;
        }
        return false;
    };
    replace(replace, part);
}

}  // namespace

std::vector<TemplateNode> TemplateBuilder::Read(std::string_view text, const std::string& file) {
    std::vector<TemplateNode> widgets;
    for (TemplateNode& node : ParseTemplate(text, file)) {
        if (node.kind == "include") {
            std::string included, path;
            // The name is noted before the file is read, so that two files including each other
            // don't go round forever.
            if (!m_included.insert(node.name).second) continue;
            if (readFile && readFile(node.name, included, path)) {
                // Only the definitions of an included file count; the widgets it returns are
                // dropped.
                Read(included, path);
            } else {
                Report(Severity::Error, node.Place() + ": there is no file to include named \"" + node.name + "\"");
            }
        } else if ((node.kind == "alias" || node.kind == "symbol") && !node.attributes.empty()) {
            const std::string& picture = node.attributes.front().first;
            node.kind == "alias" ? Atlases::AddAlias(node.name, picture)
                                 : RegisterTextSymbol(node.name, {nullptr, picture});
        } else if (node.kind == "style") {
            m_styles[node.name] = std::move(node);
        } else if (node.kind == "define") {
            // Expand uses the first child as the part's widget, hence exactly one. As with styles,
            // a later definition of the same name replaces the earlier one.
            if (node.children.size() == 1) {
                m_parts[node.name] = std::move(node);
            } else {
                Report(Severity::Error, node.Place() + ": expected one widget below \"define " + node.name +
                                            "\", found " + std::to_string(node.children.size()));
            }
        } else {
            widgets.push_back(std::move(node));
        }
    }
    return widgets;
}

// Replaces a part by a copy of its widget. The attributes of the definition are parameters with
// default values; what the use sets beyond them goes to the widget itself. With "define chip"
// having size = 20 and an image with w = $size, a chip with size = 30 and x = 5 becomes an image
// with w = 30 and x = 5.
TemplateNode TemplateBuilder::Expand(const TemplateNode& node, int depth) const {
    const auto found = m_parts.find(node.kind);
    if (found == m_parts.end() || depth > DEEPEST) {
        if (depth > DEEPEST) Report(Severity::Error, node.Place() + ": \"" + node.kind + "\" contains itself");
        return node;
    }
    const TemplateNode& definition = found->second;
    Parameters parameters{{"name", node.name}};
    for (const auto& [key, value] : definition.attributes) parameters[key] = value;
    TemplateNode part = definition.children.front();
    const bool takesText = parameters.count("text") > 0;
    if (takesText && !node.text.empty()) parameters["text"] = node.text;
    std::vector<std::pair<std::string, std::string>> own;
    for (const auto& attribute : node.attributes) {
        const auto parameter = parameters.find(attribute.first);
        if (parameter == parameters.end()) {
            own.push_back(attribute);
        } else {
            // A bare attribute counts as "yes". Passed on empty, it would make FillInTree remove
            // the attributes that consist of this parameter.
            parameter->second = attribute.second.empty() ? "yes" : attribute.second;
        }
    }
    // Has to run before the attributes and children of the use are added: a $ in those doesn't
    // refer to the parameters of this part.
    FillInTree(part, parameters);
    if (!node.name.empty()) part.name = node.name;
    if (!takesText && !node.text.empty()) part.text = node.text;
    part.styles.insert(part.styles.end(), node.styles.begin(), node.styles.end());
    part.attributes.insert(part.attributes.end(), own.begin(), own.end());
    FillSlot(part, node.children);
    // Reports then name the place where the part is used, not where it is defined.
    part.file = node.file;
    part.line = node.line;
    // The widget of a part may be another part, so this repeats until the kind isn't a part any
    // more.
    return Expand(part, depth + 1);
}

void TemplateBuilder::ApplyStyle(const std::string& name, const TemplateNode& user, TemplateAttributes& attributes,
                                 int depth) const {
    const auto found = m_styles.find(name);
    if (found == m_styles.end() || depth > DEEPEST) {
        Report(Severity::Error, user.Place() + ": there is no style \"" + name + "\"");
        return;
    }
    // Bases come first, so that the style's own values are set after them. Styles based on each
    // other end at DEEPEST with the report above.
    for (const std::string& base : found->second.styles) ApplyStyle(base, found->second, attributes, depth + 1);
    for (const auto& [key, value] : found->second.attributes) attributes.Set(key, value);
}

SceneObject* TemplateBuilder::Build(const TemplateNode& written, SceneObject* parent) {
    const TemplateNode node = Expand(written, 0);
    const Kind* kind = nullptr;
    const Templates::KindBuilder* extra = nullptr;
    if (const auto found = Kinds().find(node.kind); found != Kinds().end()) kind = &found->second;
    if (extraKinds && !kind) {
        if (const auto found = extraKinds->find(node.kind); found != extraKinds->end()) extra = &found->second;
    }
    // The report doesn't end the build: the object gets a plain Widget below, so that its children
    // are still made.
    if (!kind && !extra) {
        Report(Severity::Error,
               node.Place() + ": expected a kind of widget, a part or an extension, found \"" + node.kind + "\"");
    }

    TemplateAttributes attributes(node);
    // A style named like the kind applies without being asked for. Most general comes first: this
    // style, then the listed ones, then the node's own attributes.
    if (m_styles.count(node.kind)) ApplyStyle(node.kind, node, attributes, 0);
    for (const std::string& style : node.styles) ApplyStyle(style, node, attributes, 0);
    for (const auto& [key, value] : node.attributes) attributes.Set(key, value);

    // Unnamed objects must not be found by name.
    const std::string name = node.name.empty() ? "(" + node.kind + ")" : node.name;
    SceneObject* object = parent ? SceneObject::Create(name, parent) : SceneObject::CreateInactive(name);
    object->SetLayer(TemplateKinds::LAYER);
    if (kind) {
        kind->make(*object, attributes);
    } else {
        object->AddComponent<Widget>();
    }
    TemplateKinds::Place(*object, attributes);
    if (kind && kind->finish) kind->finish(*object, attributes);
    if (extra) (*extra)(*object, attributes);
    AddParts(*object, node, attributes);
    for (const TemplateNode& child : node.children) Build(child, object);
    // Linking looks for children by name, so both the default parts and the written children have
    // to exist by now.
    if (kind && kind->link) kind->link(*object, attributes);
    TemplateKinds::AddComponents(*object, attributes);
    // An object without a parent was already created inactive.
    if (attributes.Flag("hidden") && parent) object->SetActive(false);
    if (kind || extra) attributes.ReportUnused();
    return object;
}

void TemplateBuilder::AddPart(SceneObject& object, const TemplateNode& from, const char* kind, const char* name,
                              std::string text, std::vector<std::pair<std::string, std::string>> attributes,
                              std::vector<std::string> styles) {
    TemplateNode part;
    part.kind = kind;
    part.name = name;
    part.text = std::move(text);
    part.attributes = std::move(attributes);
    part.file = from.file;
    part.line = from.line;
    for (std::string& style : styles) {
        // These styles are optional. Passing on one that isn't defined would make ApplyStyle
        // report an error.
        if (m_styles.count(style)) part.styles.push_back(std::move(style));
    }
    if (const auto* widget = object.GetComponent<Widget>(); widget && widget->Depth() != 0)
        part.attributes.emplace_back("depth", std::to_string(widget->Depth()));  // or it would lie below the widget
    Build(part, &object);
}

// Default children of some kinds, so that a template needn't spell them out.
void TemplateBuilder::AddParts(SceneObject& object, const TemplateNode& node, const TemplateAttributes& attributes) {
    const std::string& kind = node.kind;
    // Hands an attribute of the widget to a part under another name, or nothing if it isn't set:
    // icon = "star" on a button becomes sprite = "star" on its image.
    const auto own = [&](const char* key, const char* as) {
        std::vector<std::pair<std::string, std::string>> list;
        if (attributes.Has(key)) list.emplace_back(as, attributes.Text(key));
        return list;
    };
    const auto with = [](std::vector<std::pair<std::string, std::string>> list,
                         std::initializer_list<std::pair<std::string, std::string>> more) {
        list.insert(list.begin(), more.begin(), more.end());
        return list;
    };
    if (kind == "button") {
        const bool hasIcon = attributes.Has("icon");
        // An icon alone sits in the center. With a text it moves to the top, 9 units inwards, and
        // the label takes the style iconButtonLabel instead of buttonLabel.
        const std::string place = attributes.Text("icon-at", node.text.empty() ? "center" : "top");
        if (hasIcon)
            AddPart(object, node, "image", "icon", "",
                    with(own("icon", "sprite"), {{"at", place}, {"y", place == "top" ? "9" : "0"}}), {"buttonIcon"});
        if (!node.text.empty()) {
            AddPart(object, node, "label", "label", node.text, with(own("font", "font"), {{"fill", "8"}}),
                    {hasIcon && place == "top" ? "iconButtonLabel" : "buttonLabel"});
        }
    } else if (kind == "toggle") {
        AddPart(object, node, "image", "mark", "", with(own("mark", "sprite"), {{"fill", "4"}}), {"toggleMark"});
    } else if (kind == "progress" || kind == "slider" || kind == "scrollbar") {
        // LinkBar finds these children by the names "bar" and "thumb". The style is made from the
        // kind, such as sliderBar for a slider.
        AddPart(object, node, "image", "bar", "", own("bar", "sprite"), {kind + "Bar"});
        if (kind == "slider") AddPart(object, node, "image", "thumb", "", own("thumb", "sprite"), {"sliderThumb"});
    } else if (kind == "input") {
        AddPart(object, node, "panel", "clip", "", {{"fill", "10"}, {"clip", ""}});
        // The label goes below "clip" so that this panel cuts off its text. AddPart therefore
        // takes the depth from "clip", which got it from the input.
        AddPart(*object.FindChild("clip"), node, "label", "text", "", with(own("font", "font"), {{"fill", "0"}}),
                {"inputText"});
    }
}

}  // namespace engine
