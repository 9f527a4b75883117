/*
 * Connects the fields of a controller with the objects and widgets below it. Each field enters
 * itself in its controller's list when it is constructed; BindFields then goes through that list
 * and looks up every field by name and kind. After cloning, OnCloned sends the copied references
 * through the clone map.
 */
#include "engine/ui/Bound.h"

#include <deque>
#include <stdexcept>

#include "engine/Report.h"
#include "engine/ui/Widgets.h"

namespace engine {

BoundField::BoundField(Controller* owner, const char* name, Need need) : m_owner(owner), m_name(name), m_need(need) {
    owner->m_fields.push_back(this);
}

// The copied controller has this field at the same offset as the original one, which tells the field's new owner.
BoundField::BoundField(const BoundField& other) : m_name(other.m_name), m_need(other.m_need) {
    const auto distance = reinterpret_cast<const char*>(&other) - reinterpret_cast<const char*>(other.m_owner);
    m_owner = reinterpret_cast<Controller*>(reinterpret_cast<char*>(this) - distance);
    // The controller's copy constructor leaves the list empty, so the copied fields fill it with
    // themselves, in the order of their declaration.
    m_owner->m_fields.push_back(this);
}

void BoundField::ThrowMissing() const {
    throw std::logic_error(m_owner->Place() + ": " + m_name + " is missing");
}

bool Controller::BindFields() {
    if (m_bound) return true;
    // Set before the search, so missing fields are reported once and later calls return true
    // straight away.
    m_bound = true;
    std::string missing;
    for (BoundField* field : m_fields) {
        // Bind comes first, so that optional fields are bound too when their target exists.
        if (field->Bind(Object()) || field->GetNeed() == Need::Optional) continue;
        missing += (missing.empty() ? "" : ", ") + std::string(field->Kind()) + " " + field->Name();
    }
    if (missing.empty()) return true;
    Report(Severity::Error, Place() + " lacks: " + missing);
    return false;
}

std::vector<std::string> Controller::MissingFields() const {
    std::vector<std::string> missing;
    for (BoundField* field : m_fields) {
        // This binds as well as checks: a field that is found here keeps its target.
        if (field->GetNeed() == Need::Required && !field->Bind(Object())) missing.emplace_back(field->Name());
    }
    return missing;
}

void Controller::OnCloned(const CloneMap& map) {
    for (BoundField* field : m_fields) field->Follow(map);
}

SceneObject* detail::FindNearest(const SceneObject& below, std::string_view name, bool (*fits)(const SceneObject&)) {
    // A queue gives the search level by level. The starting object itself isn't a candidate, and
    // among equals on one level the earlier one wins.
    std::deque<const SceneObject*> open{&below};
    while (!open.empty()) {
        const SceneObject* object = open.front();
        open.pop_front();
        for (SceneObject* child : object->Children()) {
            if (child->Name() == name && fits(*child)) return child;
            open.push_back(child);
        }
    }
    return nullptr;
}

#define WIDGET(Class, kind)      \
    template class Bound<Class>; \
    template class BoundList<Class>;
#include "engine/ui/WidgetKinds.inc"

}  // namespace engine
