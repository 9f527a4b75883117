#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/SceneObject.h"

namespace engine {

#define WIDGET(Class, kind) class Class;
#include "engine/ui/WidgetKinds.inc"

enum class Need : uint8_t { Required, Optional };

// A field of a controller that refers to something in its window. See Controller.
class BoundField {
  public:
    virtual ~BoundField() = default;
    const char* Name() const { return m_name; }
    Need GetNeed() const { return m_need; }
    virtual bool Bind(const SceneObject& below) = 0;  // false: nothing of that name and kind
    virtual void Follow(const CloneMap& map) = 0;
    virtual const char* Kind() const = 0;  // as templates call it
    virtual bool IsList() const { return false; }

  protected:
    [[noreturn]] void ThrowMissing() const;  // with the controller's place and the field's name
    BoundField(class Controller* owner, const char* name, Need need);
    BoundField(const BoundField& other);  // as a member of the copied controller, at the same place in it
    BoundField& operator=(const BoundField&) = delete;

  private:
    Controller* m_owner;
    const char* m_name;
    Need m_need;
};

// A component whose fields are bound by name to what stands below its object:
//
//     class ShopWinController : public engine::Controller {
//         engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
//         engine::Bound<engine::SceneObject> saleBadge{this, "saleBadge", engine::Need::Optional};
//         engine::BoundList<engine::Image> stars{this, "star"};  // star1, star2 and so on
//     };
//
// A copy of the window refers to its own widgets.
class Controller : public Component {
  public:
    Controller() = default;
    Controller(const Controller& other) : Component(other), m_bound(other.m_bound) {}

    // Binds what isn't bound yet, once; says in one message what is missing. Done by Templates, and by Awake for
    // controllers that code adds.
    bool BindFields();
    std::vector<std::string> MissingFields() const;  // required ones
    const std::vector<BoundField*>& Fields() const { return m_fields; }

    void Awake() override { BindFields(); }
    void OnCloned(const CloneMap& map) override;

  private:
    friend class BoundField;
    std::vector<BoundField*> m_fields;
    bool m_bound = false;
};

namespace detail {
template <class T>
inline constexpr const char* KIND_OF = "group";
#define WIDGET(Class, kind) \
    template <>             \
    inline constexpr const char* KIND_OF<Class> = kind;
#include "engine/ui/WidgetKinds.inc"

// The nearest one below, level by level, so that a window's own child goes before one deep inside a row.
SceneObject* FindNearest(const SceneObject& below, std::string_view name, bool (*fits)(const SceneObject&));

template <class T>
bool HasKind(const SceneObject& object) {
    if constexpr (std::is_same_v<T, SceneObject>)
        return true;
    else
        return object.GetComponent<T>() != nullptr;
}
template <class T>
T* FindBound(const SceneObject& below, std::string_view name) {
    SceneObject* found = FindNearest(below, name, &HasKind<T>);
    if constexpr (std::is_same_v<T, SceneObject>)
        return found;
    else
        return found ? found->GetComponent<T>() : nullptr;
}
}  // namespace detail

template <class T>
class Bound : public BoundField {
  public:
    Bound(Controller* owner, const char* name, Need need = Need::Required) : BoundField(owner, name, need) {}

    T* Get() const { return m_ref.Get(); }
    T* operator->() const {
        if (T* target = m_ref.Get()) return target;
        ThrowMissing();
    }
    T& operator*() const { return *operator->(); }
    operator T*() const { return m_ref.Get(); }
    Bound& operator=(T* other) {
        m_ref = other;
        return *this;
    }

    bool Bind(const SceneObject& below) override {
        if (!m_ref) m_ref = detail::FindBound<T>(below, Name());
        return static_cast<bool>(m_ref);
    }
    void Follow(const CloneMap& map) override { m_ref = map(m_ref); }
    const char* Kind() const override { return detail::KIND_OF<T>; }

  private:
    Ref<T> m_ref;
};

// The widgets NAME1, NAME2 and so on, up to the first that is missing. The first may also be NAME0.
template <class T>
class BoundList : public BoundField {
  public:
    BoundList(Controller* owner, const char* name, Need need = Need::Required) : BoundField(owner, name, need) {}

    size_t size() const { return m_refs.size(); }
    bool empty() const { return m_refs.empty(); }
    T* operator[](size_t index) const { return index < m_refs.size() ? m_refs[index].Get() : nullptr; }
    auto begin() const { return m_refs.begin(); }  // of Ref<T>
    auto end() const { return m_refs.end(); }

    bool Bind(const SceneObject& below) override {
        if (!m_refs.empty()) return true;
        for (int i = 0;; ++i) {
            T* found = detail::FindBound<T>(below, Name() + std::to_string(i));
            if (found) m_refs.emplace_back(found);
            if (!found && i > 0) return !m_refs.empty();
        }
    }
    void Follow(const CloneMap& map) override {
        for (auto& ref : m_refs) ref = map(ref);
    }
    const char* Kind() const override { return detail::KIND_OF<T>; }
    bool IsList() const override { return true; }

  private:
    std::vector<Ref<T>> m_refs;
};

// Compiled in Bound.cpp, so that a source needs only the widgets that it uses.
#define WIDGET(Class, kind)             \
    extern template class Bound<Class>; \
    extern template class BoundList<Class>;
#include "engine/ui/WidgetKinds.inc"

}  // namespace engine
