/*
 * Forwards static tag lookups, and the adding and removing of tags, to the one index that
 * TagQuery::simulation points to. Without an index, lookups return an empty view, an empty list or
 * null, and a tag's registration is skipped silently.
 */
#include "world/entity/TagQuery.h"

#include "world/entity/EntityController.h"

namespace game {

EntityView<EntityController> TagQuery::All(TagEnum tag) {
    return simulation ? simulation->Get(tag) : EntityView<EntityController>();
}

std::vector<TagQuery::Ref> TagQuery::AllAlive(TagEnum tag) {
    return simulation ? simulation->GetAlive(tag) : std::vector<Ref>();
}

TagQuery::Ref TagQuery::First(TagEnum tag) {
    return simulation ? simulation->GetOne(tag) : nullptr;
}

TagQuery::Ref TagQuery::FirstOfKind(TagEnum kind) {
    return simulation ? simulation->GetOneByEntityId(kind) : nullptr;
}

void Tag::OnAddedToSimulation() const {
    if (TagQuery::simulation) TagQuery::simulation->AddTag(*this);
}

void Tag::OnRemovedFromSimulation() const {
    if (TagQuery::simulation) TagQuery::simulation->RemoveTag(*this);
}

}  // namespace game
