#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "engine/Ref.h"
#include "engine/SceneObject.h"
#include "world/entity/EntityHelper.h"
#include "world/land/ExpansionDisplayQuadrant.h"

namespace game {

class ExpansionDisplayHelperConfig {};  // a marker

// The look of a plot of forest: trees in four quadrants. Those that face open land show low growth instead, and count
// as the rim of the forest on the grid. The quadrants are plain pictures below the plot's own display.
class ExpansionDisplayHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void OnNewWorldWakeup() override;

    void HideOuterLayer();   // opens the trees towards open land
    void ShowOuterLayer();   // trees everywhere
    bool IsBlocked() const;  // no side borders open land; a corner isn't enough
    void Select() override;
    void Unselect() override;

  private:
    static constexpr size_t QUADRANTS = 4;
    struct Layer {
        std::string_view name;  // of its collection of pictures
        float depth;
        engine::Ref<engine::SceneObject> node{};
        std::array<engine::Ref<engine::SceneObject>, QUADRANTS> quadrants{};
    };

    engine::SceneObject* GetQuadrant(Layer& layer, size_t quadrant);  // made when it is first shown
    void ShowQuadrant(Layer& layer, size_t quadrant, bool isShown);
    std::array<bool, QUADRANTS> FindOpenQuadrants() const;

    Layer m_grass{"Grass", 760}, m_trees{"Trees", 400};
};

}  // namespace game
