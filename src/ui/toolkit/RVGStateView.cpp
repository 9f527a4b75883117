/*
 * Turns the "state" lines of a template into a tree of ViewStates and applies them by path.
 * BuildStateLine stores a line's raw attributes on a hidden object. The first Apply, ApplyLeaf or
 * GetState parses them through ReadTemplate and looks up the named targets below the view. Walk
 * then follows a path such as "open/new" from level to level, and ApplyState sets objects, labels
 * and sprites.
 */
#include "ui/toolkit/RVGStateView.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Markup.h"
#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

// A template's line, until the view reads it.
class StateLine : public engine::Component {
  public:
    std::string on, off, colors, sprites;
};

void BuildStateLine(engine::SceneObject& object, const engine::TemplateAttributes& attributes) {
    auto* line = object.AddComponent<StateLine>();
    line->on = attributes.Text("on");
    line->off = attributes.Text("off");
    line->colors = attributes.Text("colors");
    line->sprites = attributes.Text("sprites");
    object.SetActive(false);
}

// The comma expression registers the kind during static initialization; the bool exists only to
// give that call a place.
const bool s_stateLines = (engine::Templates::AddKind("state", BuildStateLine), true);
const engine::TemplateComponent<RVGStateView> s_stateView("RVGStateView");

// The parts are views into the text, which must outlive them. "a,,b" gives "a", "" and "b", while
// "a," gives just "a" and an empty text gives nothing.
std::vector<std::string_view> SplitStateText(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        parts.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

// A missing target is logged once, when the line is parsed. Its null entry stays in the state, and
// ApplyState passes over it.
template <class T>
T* FindForState(const engine::SceneObject& view, std::string_view name) {
    T* found = engine::detail::FindBound<T>(view, name);
    if (!found) DBG::Log("[RVGStateView] {0} has no {1}", DBG::WARN, DBG::Main, view.Name(), name);
    return found;
}

// No value means that the part is missing or isn't a readable colour. The channels are scaled from
// 0..255 to 0..1, so CC, which is 204, becomes 0.8.
std::optional<engine::Color> ReadStateColor(const std::vector<std::string_view>& parts, size_t index) {
    engine::Color32 c;
    if (parts.size() <= index || !engine::ReadHexColor(parts[index], c)) return std::nullopt;
    return engine::Color{static_cast<float>(c.r), static_cast<float>(c.g), static_cast<float>(c.b),
                         static_cast<float>(c.a)} *
           (1 / 255.0f);
}

RVGStateView::ViewState ReadState(const engine::SceneObject& view, const StateLine& line) {
    RVGStateView::ViewState state{line.Name()};
    for (std::string_view name : SplitStateText(line.on, ','))
        state.objects.push_back({FindForState<engine::SceneObject>(view, name), true});
    for (std::string_view name : SplitStateText(line.off, ','))
        state.objects.push_back({FindForState<engine::SceneObject>(view, name), false});
    for (std::string_view setting : SplitStateText(line.colors, ',')) {
        const auto parts = SplitStateText(setting, ':');
        // A colour read at index 1 implies at least two parts, so parts[0] exists. An entry
        // without a readable colour is left out.
        if (const auto color = ReadStateColor(parts, 1))
            state.labels.push_back({FindForState<engine::Label>(view, parts[0]), *color});
    }
    for (std::string_view setting : SplitStateText(line.sprites, ',')) {
        // "back:card:CCCCCC" splits into the target, the sprite's name and a tint.
        // "icon:round_gold" has no third part, so the image keeps its colour.
        const auto parts = SplitStateText(setting, ':');
        if (parts.size() > 1)
            state.sprites.push_back(
                {FindForState<engine::Image>(view, parts[0]), std::string(parts[1]), ReadStateColor(parts, 2)});
    }
    return state;
}

// Collects the state lines at any depth below the view, because parts of templates add levels in between.
void CollectStates(const engine::SceneObject& view, const engine::SceneObject& below,
                   std::vector<RVGStateView::ViewState>& states) {
    for (const engine::SceneObject* child : below.Children()) {
        if (const auto* line = child->GetComponent<StateLine>()) {
            states.push_back(ReadState(view, *line));
            // The recursion adds to the new state's subStates and not to states itself, so the
            // reference from back() stays valid.
            CollectStates(view, *child, states.back().subStates);
        } else if (!child->GetComponent<RVGStateView>()) {
            CollectStates(view, *child, states);
        }
    }
}

}  // namespace

void RVGStateView::ReadTemplate() {
    // States that are already there take precedence over the template's lines. The flag is set
    // either way, so the search runs at most once until OnCloned resets it.
    if (std::exchange(m_isRead, true) || !viewStates.empty()) return;
    CollectStates(Object(), Object(), viewStates);
}

// The objects found so far belong to the original; the copy parses its own lines.
void RVGStateView::OnCloned(const engine::CloneMap&) {
    if (!m_isRead) return;
    m_isRead = false;
    viewStates.clear();
}

void RVGStateView::Start() {
    for (const StaticLabel& entry : staticLabels) {
        if (entry.textLabel)
            entry.textLabel->SetText(MiscMessageMgr::GetWithLoc(entry.locId));
        else
            DBG::Log("[RVGStateView] There is no label for {0}", DBG::WARN, DBG::Main, entry.locId);
    }
}

// A state changes only what it lists and undoes nothing that another state has set. To switch
// cleanly between two looks, each must name what the other changes.
void RVGStateView::ApplyState(const ViewState& state) {
    for (const ObjectToggle& toggle : state.objects)
        if (toggle.target) toggle.target->SetActive(toggle.enabled);
    for (const LabelColor& setting : state.labels)
        if (setting.label) setting.label->SetColor(setting.color);
    for (const SpriteSetting& setting : state.sprites) {
        if (!setting.sprite) continue;
        setting.sprite->SetSpriteName(setting.spriteName);
        if (setting.color) setting.sprite->SetColor(*setting.color);
    }
}

// The states on the path, as far as they exist.
std::vector<const RVGStateView::ViewState*> RVGStateView::Walk(std::string_view statePath, const char* operation) {
    ReadTemplate();
    std::vector<const ViewState*> found;
    const std::vector<ViewState>* level = &viewStates;
    for (std::string_view step : SplitStateText(statePath, '/')) {
        // When two states on a level share an id, the first one wins.
        const auto state = std::find_if(level->begin(), level->end(), [&](const auto& s) { return s.id == step; });
        if (state == level->end()) {
            DBG::Log("[RVGStateView] {0}: there is no state {1}", DBG::WARN, DBG::Main, operation, statePath);
            // The null marks a step that wasn't found. Apply still applies the states before it,
            // whereas ApplyLeaf sees the null at the end and does nothing.
            found.push_back(nullptr);
            break;
        }
        found.push_back(&*state);
        level = &state->subStates;
    }
    return found;
}

void RVGStateView::Apply(std::string_view statePath) {
    for (const ViewState* state : Walk(statePath, "Apply"))
        if (state) ApplyState(*state);
}

void RVGStateView::ApplyLeaf(std::string_view statePath) {
    const auto states = Walk(statePath, "ApplyLeaf");
    // An empty path gives an empty list, on which back() would be undefined.
    if (!states.empty() && states.back()) ApplyState(*states.back());
}

// Looks only at the outermost level, so "open/new" isn't found here. The result is a copy with its
// inner states, or an empty state, without a log entry, when the id is unknown.
RVGStateView::ViewState RVGStateView::GetState(std::string_view stateId) {
    ReadTemplate();
    const auto state =
        std::find_if(viewStates.begin(), viewStates.end(), [&](const auto& s) { return s.id == stateId; });
    return state == viewStates.end() ? ViewState() : *state;
}

}  // namespace game
