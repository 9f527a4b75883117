#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Ref.h"

namespace engine {
class SceneObject;
}

namespace game {

// Scene objects of one kind that come and go often. Idle ones wait, inactive, in a container.
class ScenePool {
  public:
    using Object = engine::SceneObject;

    // How new ones are made. Two with the same seed are the same.
    struct Template {
        std::string seed;
        std::function<Object*(Object& parent)> GetNewObject;
    };
    static Template CustomTemplate(std::string identifier);        // an empty object of that name
    static Template UIPrefabTemplate(std::string windowTemplate);  // a window's template

    ScenePool(Template from, Object& container, bool reparentOnPutBack);

    void AddOne(std::string_view name = {});  // the name is for an empty one, when the template gives none
    void AddMany(int count, std::string_view name = {});
    Object* GetOne();  // inactive: who takes it shows it
    Object* GetOne(Object& parent);
    void PutOneBack(Object* object);  // putting the same object back twice has no effect
    void Clear();                     // idle ones are destroyed, those handed out live on

  private:
    Object* TakeIdle();

    Template m_template;
    engine::Ref<Object> m_container;
    bool m_reparentOnPutBack;
    std::vector<engine::Ref<Object>> m_objects;  // the last one put back is taken first
};

// Effects and other small things of the interface, pooled by kind, and by their parent where one is given.
struct GameObjectPool {
    enum class Category : uint8_t { UI_FX, MAX_VALUE };

    static ScenePool& GetPool(Category category, ScenePool::Template from, engine::SceneObject* parentObject = nullptr,
                              bool reparentOnPutBack = false);
    static void ResetPools(Category category);
};

}  // namespace game
