#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
class SceneObjectGroup;

struct GroupChildConfig {
    static GroupChildConfig GetByXml(const BXmlNode& node);

    TagEnum entityId{};
    engine::Vector3 position;  // from the owner
    std::string groupId;
};

class GroupHelperConfig {
  public:
    explicit GroupHelperConfig(const BXmlNode& node);

    bool globalSelection = false;
    std::vector<GroupChildConfig> allChildren;
    SmallerDictionary<std::string, std::vector<GroupChildConfig>> groups;
};

// The parts of an entity that is drawn as several: the wings of a gate, the walls of a bastion. A group of parts is
// made when it is first shown. Parts are never in the simulation; they follow their owner and go back to the pool with
// it.
class GroupHelper final : public EntityHelper {
  public:
    using Parts = std::vector<engine::Ref<EntityController>>;
    using PartPositions = std::vector<std::pair<engine::Ref<EntityController>, engine::Vector3>>;

    using EntityHelper::EntityHelper;

    // Returns null for a kind without a definition. Parts get no unique id, because they aren't saved.
    static EntityController* CreatePart(EntityController& owner, TagEnum kind, std::string_view groupId);
    static void DismissPart(EntityController& part);

    const GroupHelperConfig& Config() const;
    bool HasGroupId(std::string_view groupId) const;
    void ShowGroupObjects(std::string_view groupId);  // an unknown id shows nothing
    void HideGroupObjects(std::string_view groupId);
    void ReleaseChildren();
    const Parts& GetGroupObjects() const { return children; }
    const PartPositions& GetGroupPositions() const { return m_childPositions; }

    // Switch a gate's parts between their open and closed display states.
    void ChangeGateDisplaysToOpen() { ChangeGateDisplays(true); }
    void ChangeGateDisplaysToClose() { ChangeGateDisplays(false); }

    void AddBlips(SceneObjectGroup& group);

    void OnRemovedFromSimulation() override { ReleaseChildren(); }
    void SimTick() override;
    void UpdateDisplay(bool forceSimulation) override;
    void ForcedUpdateDisplay(bool alsoAdjacent) override;
    void OnMoveStart(bool) override { UpdateDisplay(false); }
    void OnMoving(engine::Vector3) override { UpdateDisplay(false); }
    void OnMoveComplete(const MoveEnd&) override { UpdateDisplay(false); }

  private:
    void ChangeGateDisplays(bool toOpen);
    void PlaceChildren();

    Parts children;
    PartPositions m_childPositions;  // in the same order
    std::vector<std::string> addedGroups;
    bool m_isOpen = false;
};

}  // namespace game
