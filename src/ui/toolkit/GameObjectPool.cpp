/*
 * Reuses scene objects instead of making and destroying them each time. GetPool finds or creates a
 * ScenePool by category, seed and parent. GetOne takes an idle object, or has AddOne make one
 * through the template, and PutOneBack hides it and stores it again. Pools hold Refs, so an object
 * destroyed elsewhere shows up as an empty Ref and has to be skipped. A reference from GetPool is
 * good only until ResetPools for that category.
 */
#include "ui/toolkit/GameObjectPool.h"

#include <array>
#include <memory>

#include "content/bundles/UIAssetMgr.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "engine/ui/Widget.h"

namespace game {
namespace {

using PoolMap = SmallerDictionary<std::string, std::unique_ptr<ScenePool>>;  // by seed and parent

// MAX_VALUE sizes the array, so it must stay the last enumerator and can't serve as a category.
PoolMap& PoolsOf(GameObjectPool::Category category) {
    static std::array<PoolMap, static_cast<size_t>(GameObjectPool::Category::MAX_VALUE)> pools;
    return pools[static_cast<size_t>(category)];
}

engine::SceneObject& SharedPoolContainer() {
    static engine::Ref<engine::SceneObject> container;
    if (!container) container = engine::SceneObject::Create("GameObjectContainerPool");
    return *container;
}

}  // namespace

ScenePool::Template ScenePool::CustomTemplate(std::string identifier) {
    return {identifier,
            [identifier](Object& parent) { return engine::SceneObject::CreateInactive(identifier, &parent); }};
}

ScenePool::Template ScenePool::UIPrefabTemplate(std::string windowTemplate) {
    return {windowTemplate,
            [windowTemplate](Object& parent) { return UIAssetMgr::Instantiate(windowTemplate, &parent); }};
}

ScenePool::ScenePool(Template from, Object& container, bool reparentOnPutBack)
    : m_template(std::move(from)), m_container(&container), m_reparentOnPutBack(reparentOnPutBack) {}

// The object is switched off even if the template made it active, because whatever lies in
// m_objects counts as hidden.
void ScenePool::AddOne(std::string_view name) {
    if (!m_container) return;
    Object* object = m_template.GetNewObject(*m_container);
    if (!object) {
        DBG::Log("Trying to pool new instance of an unloaded object!", DBG::ERROR);
        object = engine::SceneObject::CreateInactive(std::string(name), m_container.Get());
    }
    object->SetActive(false);
    m_objects.emplace_back(object);
}

void ScenePool::AddMany(int count, std::string_view name) {
    for (int i = 0; i < count; ++i) AddOne(name);
}

ScenePool::Object* ScenePool::TakeIdle() {
    while (!m_objects.empty()) {
        Object* object = m_objects.back().Get();
        m_objects.pop_back();
        // Objects that died while idle are dropped here, and the search goes on with the next.
        if (object && !object->IsDying()) return object;
    }
    return nullptr;
}

ScenePool::Object* ScenePool::GetOne() {
    Object* object = TakeIdle();
    if (object) return object;
    AddOne(m_template.seed);
    return TakeIdle();
}

ScenePool::Object* ScenePool::GetOne(Object& parent) {
    Object* object = GetOne();
    // An object already below the wanted parent keeps its transform and layer. Otherwise it moves,
    // and from then on the whole pool brings objects back to the container.
    if (!object || m_container == &parent) return object;
    object->SetParent(&parent, false);
    object->SetLocalPosition({});
    object->SetLocalScale(1);
    object->SetLayer(parent.Layer());
    m_reparentOnPutBack = true;
    return object;
}

void ScenePool::PutOneBack(Object* object) {
    if (!object || !m_container) return;
    // A second entry for the same object would let two takers share it.
    for (const auto& idle : m_objects)
        if (idle == object) return;
    if (m_reparentOnPutBack) object->SetParent(m_container.Get(), false);
    object->SetActive(false);
    m_objects.emplace_back(object);
}

void ScenePool::Clear() {
    // The list is emptied first, so code that runs during destruction finds no dying objects in
    // it.
    for (const auto& object : std::exchange(m_objects, {}))
        if (object) object->Destroy();
}

ScenePool& GameObjectPool::GetPool(Category category, ScenePool::Template from, engine::SceneObject* parentObject,
                                   bool reparentOnPutBack) {
    const uint64_t parentId = engine::Ref<engine::SceneObject>(parentObject).Id();
    // Seed "spark" under a parent with id 42 gives "spark#42". If that pool exists, the template
    // and reparentOnPutBack passed now are ignored.
    std::unique_ptr<ScenePool>& pool = PoolsOf(category).GetOrAdd(from.seed + '#' + std::to_string(parentId));
    if (!pool) {
        engine::SceneObject& container = parentObject ? *parentObject : SharedPoolContainer();
        pool = std::make_unique<ScenePool>(std::move(from), container, !parentObject || reparentOnPutBack);
    }
    return *pool;
}

void GameObjectPool::ResetPools(Category category) {
    // ScenePool has no destructor that destroys its idle objects, so Clear must run before the
    // pools are dropped.
    for (auto& [seed, pool] : PoolsOf(category)) pool->Clear();
    PoolsOf(category).Clear();
}

}  // namespace game
