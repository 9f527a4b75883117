#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {
class Image;
class Label;
class SceneObject;
}  // namespace engine

namespace game {

// Named looks of a window or row, one inside the other: "locked", or "open/new". Templates write them as lines whose
// own lines are the states inside:
//
//     state open on=bodyLabel,doButton off=lockIcon colors=titleLabel:FFE9A6 sprites=icon:round_gold,back:card:CCCCCC
//       state new on=newBadge
class RVGStateView : public engine::Component {
  public:
    struct ObjectToggle {
        engine::Ref<engine::SceneObject> target;
        bool enabled = false;
    };
    struct LabelColor {
        engine::Ref<engine::Label> label;
        engine::Color color;
    };
    struct SpriteSetting {
        engine::Ref<engine::Image> sprite;
        std::string spriteName;
        std::optional<engine::Color> color;  // else it keeps its own
    };
    struct StaticLabel {
        engine::Ref<engine::Label> textLabel;
        std::string locId;
    };
    struct ViewState {
        std::string id;
        std::vector<ObjectToggle> objects;
        std::vector<ViewState> subStates;
        std::vector<LabelColor> labels;
        std::vector<SpriteSetting> sprites;
    };
    std::vector<StaticLabel> staticLabels;
    std::vector<ViewState> viewStates;

    void Apply(std::string_view statePath);      // every state on the way, the outer ones first
    void ApplyLeaf(std::string_view statePath);  // only the last
    ViewState GetState(std::string_view stateId);
    static void ApplyState(const ViewState& state);

    void Start() override;
    void OnCloned(const engine::CloneMap& map) override;

  private:
    std::vector<const ViewState*> Walk(std::string_view statePath, const char* operation);
    void ReadTemplate();
    bool m_isRead = false;
};

}  // namespace game
