/*
 * Finds out what a running step points at and whether a touched object is that target. A step
 * names its target through attributes: a direct path, an entry of the table of known windows, or a
 * plain object name. The lookup starts from the open windows on each call and keeps nothing, so
 * the answer follows windows that open, close or change their rows. Names and tags of the target
 * are derived from the control that was found, with OBJECT_NAME as the fallback.
 */
#include "liveops/rails/RailStep.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/io/RVGUtil.h"
#include "engine/SceneObject.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/Touches.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace RailTargets {
namespace {

using engine::SceneObject;

// Ignores letter case. A shown object goes before a hidden one.
SceneObject* FindBelow(const SceneObject& parent, std::string_view name) {
    // The search goes depth first and stops at the first shown match. The first hidden match is
    // kept as a fallback, so callers have to check IsActive themselves. Below a child whose own
    // name matches, the search doesn't go deeper.
    SceneObject* hidden = nullptr;
    for (SceneObject* child : parent.Children()) {
        SceneObject* found = RVGUtil::EqualsIgnoringCase(child->Name(), name) ? child : FindBelow(*child, name);
        if (found && found->IsActive()) return found;
        if (!hidden) hidden = found;
    }
    return hidden;
}

// Rows count from 1; row 0 doesn't exist.
std::string QuestRow(bool (Quest::*isWanted)() const) {
    const QuestMgr::Quests& quests = QuestMgr::GetCurrentQuests();
    const auto found = std::ranges::find_if(quests, isWanted);
    // If the third quest is the first that fits, the result is "3", which makes "ClaimButton03".
    // Without a fitting quest the name ends in 00, so no control is found.
    return std::to_string(found == quests.end() ? 0 : found - quests.begin() + 1);
}

std::string UniqueUnitOfNation() {
    const NationConfig* nation = NationConfig::Get(Main::pm()->GetNation());
    return ToText(nation ? nation->uniqueUnit : TagEnum::NULL_TAG);
}

struct Place {
    std::string_view attribute;
    WindowId window;
    std::string_view container{};        // empty: anywhere in the window
    std::string (*control)() = nullptr;  // null: the attribute's value names it
};

// The first attribute that a step has decides.
constexpr Place PLACES[] = {
    {"ACTION_BUTTON", WindowId::hudWin, "actionWin"},
    {"HUD_BUTTON", WindowId::hudWin},
    {"MARKET_CATEGORY", WindowId::marketWin, "categoriesWin"},
    {"MARKET_ITEM", WindowId::marketWin, "slotsBack"},
    {"CLAIM_BUTTON", WindowId::achieveGoalsWin, {}, [] { return "ClaimButton0" + QuestRow(&Quest::IsComplete); }},
    {"QUEST_TIMER", WindowId::achieveGoalsWin, {}, [] { return "TimeLabel0" + QuestRow(&Quest::IsTimedQuest); }},
    {"BLACKSMITH_BUTTON", WindowId::researchWin, {}, UniqueUnitOfNation},
    {"CONTINUE_BUTTON", WindowId::talkingHeadsWin},
    {"CONTINUE_BUTTON_FLIP", WindowId::talkingHeadsFlipWin},
};

// A speaker in a helmet has a window of his own.
WindowId WindowOf(const Place& place, const RailStep& step) {
    // The two window kinds have separate helmet tags: talking_helmet has no effect on the flipped
    // window, nor talking_helmet_flip on the normal one.
    if (place.window == WindowId::talkingHeadsWin && step.HasTags(TagEnum::talking_helmet))
        return WindowId::talkingHeadsHelmetWin;
    if (place.window == WindowId::talkingHeadsFlipWin && step.HasTags(TagEnum::talking_helmet_flip))
        return WindowId::talkingHeadsHelmetFlipWin;
    return place.window;
}

}  // namespace
}  // namespace RailTargets

TagEnum RailStep::ActionTag() {
    return Tag::GetTagFromString("action");
}

TagEnum RailStep::GetAttribTag(std::string_view name) const {
    const std::string_view value = GetAttribValue(name);
    return value.empty() ? TagEnum::NULL_TAG : Tag::GetTagFromString(value);
}

engine::SceneObject* RailStep::TryGetUITarget() const {
    using namespace RailTargets;
    // A path wins over the table, even if no widget is found at it.
    if (const std::string_view path = GetAttribValue("UI_PATH"); !path.empty()) return engine::FindWidget(path);
    for (const Place& place : PLACES) {
        const std::string_view value = GetAttribValue(place.attribute);
        if (value.empty()) continue;
        const SceneObject* parent = WinMgr::GetWindow(WindowOf(place, *this));
        if (parent && !place.container.empty()) parent = FindBelow(*parent, place.container);
        // The first attribute present settles the result: if its window, container or control is
        // missing, the answer is null and later entries aren't tried. Where a control function
        // exists, the attribute's value only has to be non-empty.
        return parent ? FindBelow(*parent, place.control ? place.control() : std::string(value)) : nullptr;
    }
    return nullptr;
}

std::string RailStep::GetTargetName() const {
    const engine::SceneObject* control = TryGetUITarget();
    return control ? control->Name() : std::string(GetAttribValue("OBJECT_NAME"));
}

// A control's name need not be a tag, for instance when it is a numbered button. OBJECT_NAME then
// tells the kind, so a step can point at a button and still count purchases of an item.
TagEnum RailStep::GetTargetTag() const {
    const TagEnum named = Tag::GetTagFromString(GetTargetName(), true);
    return named != TagEnum::NULL_TAG ? named : GetAttribTag("OBJECT_NAME");
}

bool RailStep::IsTarget(const engine::SceneObject& touched) const {
    const engine::SceneObject* control = TryGetUITarget();
    if (!control) {
        const std::string_view name = GetAttribValue("OBJECT_NAME");
        return !name.empty() && RVGUtil::EqualsIgnoringCase(touched.Name(), name);
    }
    // Touches arrive at the object that carries the TouchArea, which may be a child of the named
    // control, so that object is compared by identity. A control without such an area matches no
    // touch.
    const auto* area = control->GetComponentInChildren<engine::TouchArea>();
    return area && &area->Object() == &touched;
}

}  // namespace game
