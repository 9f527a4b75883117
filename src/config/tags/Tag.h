#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "config/tags/TagList.h"
#include "core/collections/KeyComparer.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class TagConfig;

// Another name for the comparer that maps use for tags by default.
using TagEnumComparer = KeyComparer<TagEnum>;

// The tags that one entity carries, and static functions that convert between tags and names. An entity shares the list
// of its definition until its tags change for the first time.
class Tag {
  public:
    // `ec` is the EntityController that this component belongs to.
    Tag(const engine::Referable& ec, std::shared_ptr<const TagConfig> config);

    static void StaticInit();
    // NULL_TAG for a name that no tag has, which is logged unless squelchErrors.
    static TagEnum GetTagFromString(std::string_view strtag, bool squelchErrors = false);
    // Returns the tag whose name is these parts joined, or NULL_TAG. Doesn't allocate, so it can be called in every
    // step.
    static TagEnum FindByParts(std::initializer_list<std::string_view> parts);
    static const std::string& GetStringFromTag(TagEnum tag) { return ToText(tag); }
    static std::string GetTagDescription(TagEnum tag);
    static TagEnum BuildExpertiseDamageTag(TagEnum unitType, TagEnum nation);
    static TagEnum BuildExpertiseHPTag(TagEnum unitType, TagEnum nation);

    // False for an entity without a tag component.
    template <class Entity>
    static bool HasTag(const Entity& go, TagEnum tag) {
        const Tag* component = go->GetTagComponent();
        return component && component->HasTag(tag);
    }

    engine::Ref<EntityController> GetEntity() const { return engine::Ref<EntityController>::FromBase(ec); }
    const TagConfig& Config() const { return *m_config; }
    const TagList& GetTags() const { return *tags; }
    bool HasTag(TagEnum tag) const { return tags->Contains(tag); }
    bool HasTagByString(std::string_view tag) const { return HasTag(GetTagFromString(tag)); }
    // Doesn't update the tag index: remove an entity in the simulation from the index before the change, and add it
    // again after.
    void AddTag(TagEnum tagValue);
    void RemoveTag(TagEnum tagValue);  // fails when the entity doesn't carry the tag
    void Reset();

    void OnAddedToSimulation() const;
    void OnRemovedFromSimulation() const;

    friend std::string ToText(const Tag& component);

  private:
    void OnBeforeChangeTag();

    const engine::Referable& ec;
    std::shared_ptr<const TagConfig> m_config;
    std::unique_ptr<TagList> m_modifiedTags;  // none until the first change
    const TagList* tags;
};

}  // namespace game
