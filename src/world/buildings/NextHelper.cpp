/*
 * Adds an action icon that moves the selection to the next entity of the same kind, or with the
 * same tag if the config overrides it. The target is chosen when the icon list is filled, not when
 * the icon is pressed.
 */
#include "world/buildings/NextHelper.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {

NextHelperConfig::NextHelperConfig(const BXmlNode& node)
    : tagOverride(Tag::GetTagFromString(Util::BXmlString(node, "tagOverride", "NULL"))),
      minLevel(Util::BXmlInt(node, "minLevel", 0)) {}

// Walks the query result once and returns the first eligible entity after this one, or wraps to
// the first eligible one. With A, B and C, B leads to C and C leads to A; a lone A gives null.
EntityController* NextHelper::FindNext() const {
    const auto hasLevel = [](const EntityController& entity) {
        const NextHelperConfig* config = entity.c->nextHelperConfig.Get();
        // Tag matches can include kinds without this config; they have no minimum level to meet.
        return !config || entity.GetLevel() >= config->minLevel;
    };
    if (!hasLevel(ec)) return nullptr;
    const TagEnum own = ec.c->nextHelperConfig->tagOverride;
    EntityController* first = nullptr;
    bool isBehindSelf = false;
    for (const auto& entity : TagQuery::All(own == TagEnum::NULL_TAG ? ec.entityId : own)) {
        if (!entity || !hasLevel(*entity)) continue;
        if (isBehindSelf) return entity.Get();
        if (!first) first = entity.Get();
        isBehindSelf = entity == &ec;
    }
    return first == &ec ? nullptr : first;
}

void NextHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    EntityController* next = FindNext();
    if (!next) return;
    ActionIconData icon = ActionIconData::Make("action_next", ToText(next->entityId));
    icon.action = [next = engine::Ref(next)] {
        // The target may have gone between filling the list and the press.
        if (!next) return;
        GameInputArbitrator::DoUnselect(false);
        GameInputArbitrator::DoSelect(*next, false);
        if (next->isobody) Util::CenterCameraOnIsoPosition(next->isobody->position());
    };
    list.push_back(std::move(icon));
}

REGISTER_HELPER(NextHelper, NextHelperConfig);

}  // namespace game
