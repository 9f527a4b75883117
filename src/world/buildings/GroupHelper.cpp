/*
 * Creates, shows, moves and releases the parts of an entity that is drawn as several objects.
 * Showing a group creates its parts on the first call and reactivates them on later ones; hiding
 * only deactivates them. Parts of different groups share one list, and a second list pairs them
 * with their offsets, which are applied again when the owner is redrawn or moved. Releasing clears
 * both lists, the record of created groups and the gate state together, so a reused helper starts
 * from nothing.
 */
#include "world/buildings/GroupHelper.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

constexpr float GATE_DEPTH_SORT_SHIFT = 3;  // who walks through an open gate is seen before its road

bool IsGateRoad(const EntityController& part) {
    return part.Name() == "ne_road" || part.Name() == "nw_road";
}

}  // namespace

GroupChildConfig GroupChildConfig::GetByXml(const BXmlNode& node) {
    GroupChildConfig child;
    child.entityId = Util::BXmlTagEnum(node, "id", TagEnum::NULL_TAG);
    child.position = {Util::BXmlFloat(node, "positionX", 0), Util::BXmlFloat(node, "positionY", 0)};
    child.groupId = Util::BXmlString(node, "groupId", "");
    return child;
}

GroupHelperConfig::GroupHelperConfig(const BXmlNode& node)
    : globalSelection(Util::BXmlBool(node, "globalSelection", false)) {
    for (const BXmlNode& entry : node.FindChildren("entity")) allChildren.push_back(GroupChildConfig::GetByXml(entry));
    // Entries without a groupId are collected under the empty string, so they form a group like
    // the named ones.
    for (const GroupChildConfig& child : allChildren) groups.GetOrAdd(child.groupId).push_back(child);
}

const GroupHelperConfig& GroupHelper::Config() const {
    return *ec.c->groupHelperConfig;
}

bool GroupHelper::HasGroupId(std::string_view groupId) const {
    return Config().groups.ContainsKey(std::string(groupId));
}

// --- parts

EntityController* GroupHelper::CreatePart(EntityController& owner, TagEnum kind, std::string_view groupId) {
    // An owner without a player model gets no parts, since a part is registered with that model
    // before it is set up.
    EntityController* part = owner.pm ? EntityFactory::GetOrCreateFromEntityPool(kind) : nullptr;
    if (!part) return nullptr;
    owner.pm->RegisterObject(*part);
    part->Reset(true);
    part->GetGroupChild() = {&owner, true, std::string(groupId)};  // before the ids are given out
    part->FinalFactoryCall();
    return part;
}

void GroupHelper::DismissPart(EntityController& part) {
    if (part.display) part.display->OnRemovedFromSimulation();  // a part has no other hooks to undo
    part.Object().SetParent(nullptr);                           // its next owner may be another one
    part.GetGroupChild() = {};
    EntityFactory::DismissObject(part);
}

void GroupHelper::ShowGroupObjects(std::string_view groupId) {
    const auto* group = Config().groups.Find(std::string(groupId));
    if (!group) return DBG::Log("{0} has no group \"{1}\"", DBG::ERROR, DBG::Main, ec.Name(), groupId);
    // A group counts as added even if one of its kinds gave no part, so a missing part is not
    // tried again until ReleaseChildren has run.
    if (std::ranges::find(addedGroups, groupId) == addedGroups.end()) {
        for (const GroupChildConfig& config : *group) {
            EntityController* part = CreatePart(ec, config.entityId, groupId);
            if (!part) continue;
            children.emplace_back(part);
            m_childPositions.emplace_back(part, config.position);
        }
        addedGroups.emplace_back(groupId);
    }
    for (const auto& part : children) {
        if (!part || part->GetGroupChild().groupId != groupId) continue;
        part->Object().SetActive(true);
        Util::Parent(&part->Object(), ec.display ? ec.display->display.Get() : nullptr);
        // The parent has just changed, so the old local position means nothing; PlaceChildren then
        // sets the real offset.
        part->Object().SetLocalPosition({});
    }
    PlaceChildren();
}

void GroupHelper::HideGroupObjects(std::string_view groupId) {
    for (const auto& part : children)
        if (part && part->GetGroupChild().groupId == groupId) part->Object().SetActive(false);
}

void GroupHelper::ReleaseChildren() {
    // The members are emptied before the first part is dismissed, so code reached from a dismissal
    // finds no half-released list. Parts go in reverse order, the last one made first.
    const Parts released = std::exchange(children, {});
    addedGroups.clear();
    m_childPositions.clear();
    // Newly made parts have not been shifted, so the flag must go back to closed with them.
    m_isOpen = false;
    for (auto part = released.rbegin(); part != released.rend(); ++part)
        if (*part) DismissPart(**part);
}

// --- display

void GroupHelper::PlaceChildren() {
    for (const auto& [part, offset] : m_childPositions)
        if (part) part->ForcePosition(offset);
}

void GroupHelper::UpdateDisplay(bool) {
    PlaceChildren();
    for (const auto& part : children)
        if (part) part->UpdateDisplay(false);
}

void GroupHelper::ForcedUpdateDisplay(bool) {
    PlaceChildren();
    for (const auto& part : children)
        if (part) part->ForcedUpdateDisplay();
}

void GroupHelper::ChangeGateDisplays(bool toOpen) {
    // Level 0 uses the pictures of level 1: opening gives "level_1_open", as it does at level 1.
    const std::string state = "level_" + std::to_string(std::max(ec.GetLevel(), 1)) + (toOpen ? "_open" : "_default");
    // True only when the gate really changes. Opening twice shifts a road by 3 once, and closing
    // takes the 3 off again; without this test repeated calls would add up.
    const bool flips = std::exchange(m_isOpen, toOpen) != toOpen;
    for (const auto& part : children) {
        if (!part || !part->display) continue;
        if (flips && part->Object().IsActive() && IsGateRoad(*part) && part->display->display) {
            engine::SceneObject& shown = *part->display->display;
            const float shift = toOpen ? GATE_DEPTH_SORT_SHIFT : -GATE_DEPTH_SORT_SHIFT;
            shown.SetLocalPosition(shown.LocalPosition() + engine::Vector3(0, 0, shift));
        }
        part->display->changeState(state);
    }
}

void GroupHelper::AddBlips(SceneObjectGroup& group) {
    for (const auto& part : children)
        if (part && part->display) part->display->AddBlippers(group);
}

// The wall pieces of a bastion are redrawn by their own steps.
void GroupHelper::SimTick() {
    if (children.empty() || !ec.HasTag(TagEnum::bastion)) return;
    // The index is checked against the current size on each turn, so the loop stays valid if a
    // part's tick changes the list.
    for (size_t i = 0; i < children.size(); ++i)
        if (children[i]) children[i]->SimTick(true);
}

REGISTER_HELPER(GroupHelper, GroupHelperConfig);

}  // namespace game
