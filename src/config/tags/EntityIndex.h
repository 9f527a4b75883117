#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <vector>

#include "config/tags/Tag.h"
#include "config/tags/TagWhiteList.h"
#include "core/log/Errors.h"
#include "engine/Ref.h"

namespace game {

// A list of entities with a counter of its changes, by which a walk detects them.
template <class Entity>
struct EntityList {
    std::vector<engine::Ref<Entity>> list;
    uint32_t changes = 0;
};

// A live view of a list: it shows every later change, but changing the list during a walk is an error.
template <class Entity>
class EntityView {
  public:
    class Iterator {
      public:
        using value_type = engine::Ref<Entity>;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        explicit Iterator(const EntityList<Entity>* list) : m_list(list), m_changes(list ? list->changes : 0) {}
        engine::Ref<Entity> operator*() const {
            Check();
            return m_list->list[m_place];
        }
        Iterator& operator++() {
            ++m_place;
            return *this;
        }
        void operator++(int) { ++m_place; }
        bool operator==(std::default_sentinel_t) const {
            if (!m_list) return true;
            Check();
            return m_place == m_list->list.size();
        }

      private:
        void Check() const {
            if (m_changes != m_list->changes) [[unlikely]]
                ThrowInvalidOperation("The list of entities changed while it was walked.");
        }
        const EntityList<Entity>* m_list = nullptr;
        size_t m_place = 0;
        uint32_t m_changes = 0;
    };

    EntityView() = default;
    explicit EntityView(std::shared_ptr<const EntityList<Entity>> list) : m_list(std::move(list)) {}

    int32_t Count() const { return m_list ? static_cast<int32_t>(m_list->list.size()) : 0; }
    bool IsEmpty() const { return Count() == 0; }
    engine::Ref<Entity> operator[](int32_t place) const {
        if (static_cast<uint32_t>(place) >= static_cast<uint32_t>(Count())) ThrowArgumentOutOfRange("place");
        return m_list->list[static_cast<size_t>(place)];
    }
    Iterator begin() const { return Iterator(m_list.get()); }
    std::default_sentinel_t end() const { return {}; }

  private:
    std::shared_ptr<const EntityList<Entity>> m_list;
};

// Lists the entities in the simulation by tag. Tags that aren't on the white list have empty lists. An entity that has
// a tag twice, or was added twice, is listed twice.
template <class Entity>
class EntityIndex {
  public:
    using Ref = engine::Ref<Entity>;

    EntityIndex() : m_tagListings(TagWhiteList::COUNT + 1) {}

    // `component` is the entity's Tag component.
    template <class Component>
    void AddTag(const Component& component) {
        for (TagEnum tag : component.GetTags()) {
            const uint32_t place = TagWhiteList::PlaceOf(tag);
            if (place == 0) continue;
            auto& listing = m_tagListings[place];
            if (!listing) listing = std::make_shared<EntityList<Entity>>();
            listing->list.push_back(component.GetEntity());
            ++listing->changes;
        }
    }
    template <class Component>
    void RemoveTag(const Component& component) {
        const uint64_t id = component.GetEntity().Id();
        for (TagEnum tag : component.GetTags()) {
            const auto& listing = m_tagListings[TagWhiteList::PlaceOf(tag)];
            if (!listing) continue;
            auto& list = listing->list;
            // Compared by id, because the entity may be destroyed already.
            const auto found = std::find_if(list.begin(), list.end(), [id](const Ref& e) { return e.Id() == id; });
            if (found == list.end()) continue;
            list.erase(found);
            ++listing->changes;
        }
    }
    // Views handed out before keep what they show.
    void Clear() { m_tagListings.assign(m_tagListings.size(), nullptr); }

    static bool TagIsOnWhiteListHashSet(TagEnum tag) { return TagWhiteList::PlaceOf(tag) != 0; }

    EntityView<Entity> Get(TagEnum tagValue) const {
        return EntityView<Entity>(m_tagListings[TagWhiteList::PlaceOf(tagValue)]);
    }
    Ref GetOne(TagEnum tagValue) const {
        return FirstOf(tagValue, [](const Ref&) { return true; });
    }
    EntityView<Entity> GetByString(std::string_view tagValue) const { return Get(Tag::GetTagFromString(tagValue)); }
    std::vector<Ref> GetAlive(TagEnum tagValue) const {
        return Filter(tagValue, [](const Ref& entity) { return !entity->IsDead(); });
    }
    // Only entities of this kind, not all that carry the tag.
    std::vector<Ref> GetByEntityId(TagEnum tagValue) const { return Filter(tagValue, IsOfKind{tagValue}); }
    Ref GetOneByEntityId(TagEnum tagValue) const { return FirstOf(tagValue, IsOfKind{tagValue}); }

  private:
    struct IsOfKind {
        TagEnum kind;
        bool operator()(const Ref& entity) const { return entity->entityId == kind; }
    };
    template <class Condition>
    std::vector<Ref> Filter(TagEnum tagValue, const Condition& condition) const {
        std::vector<Ref> found;
        for (const Ref& entity : Get(tagValue))
            if (condition(entity)) found.push_back(entity);
        return found;
    }
    template <class Condition>
    Ref FirstOf(TagEnum tagValue, const Condition& condition) const {
        for (const Ref& entity : Get(tagValue))
            if (condition(entity)) return entity;
        return nullptr;
    }

    std::vector<std::shared_ptr<EntityList<Entity>>> m_tagListings;  // by place on the white list; 0 stays empty
};

}  // namespace game
