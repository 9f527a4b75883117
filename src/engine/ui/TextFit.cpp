/*
 * Walks the active objects below a given one and lists the labels whose text was shrunk too much
 * or sticks out sideways from its container.
 */
#include "engine/ui/TextFit.h"

#include <algorithm>

#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"

namespace engine {
namespace {

bool HasShrunkTooFar(Label& label) {
    constexpr float READABLE_SIZE = 13, LEAST_SHARE = 0.6f;
    const float wanted = label.FontSize();
    // The limit is 60% of the wanted size, but at least 13 and never more than was wanted: 30
    // gives 18, 16 gives 13, and 10 gives 10, so small text may not shrink at all.
    return label.Block().fontSize < std::min(wanted, std::max(READABLE_SIZE, wanted * LEAST_SHARE));
}

// Whether a label that takes its size from its text is wider than its container.
bool ReachesOut(const Label& label) {
    constexpr float LEEWAY = 2;
    const Widget* room = label.ParentWidget();
    // Content directly in a scroll view may be wider than the view, so it doesn't count.
    if (label.GetOverflow() != Label::Overflow::Free || !room || room->GetComponent<ScrollView>()) return false;
    const Rect own = label.WorldRect(), outer = room->WorldRect();
    return own.x < outer.x - LEEWAY || own.XMax() > outer.XMax() + LEEWAY;
}

void CollectCramped(const SceneObject& object, const std::string& path, std::vector<std::string>& found) {
    auto* label = object.GetComponent<Label>();
    if (label && !label->Text().empty() && (HasShrunkTooFar(*label) || ReachesOut(*label)))
        found.push_back(path + ": \"" + label->Text() + "\"");
    // An inactive child is skipped with everything below it.
    for (const SceneObject* child : object.Children())
        if (child->IsActive()) CollectCramped(*child, path + "/" + child->Name(), found);
}

}  // namespace

std::vector<std::string> FindCrampedTexts(const SceneObject& below) {
    std::vector<std::string> found;
    CollectCramped(below, below.Name(), found);
    return found;
}

}  // namespace engine
