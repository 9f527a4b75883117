#pragma once

#include <cstdint>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/speedups/JobIcon.h"

namespace game {

enum class SuggestedType : int32_t;

// A tile of what a promotion suggests to do next. A tap leads there.
class RecommendationSlotController : public engine::Controller {
  public:
    engine::Bound<JobIcon> recommendationsIcon{this, "recommendationsIcon"};
    engine::Bound<engine::Label> recommendationsLabel{this, "recommendationsLabel"}, levelLabel{this, "levelLabel"};
    engine::Bound<engine::SceneObject> goButton{this, "goButton"};

    void Init(const std::string& key, SuggestedType type);
    void UpdateUI();  // the player may have gone a step further meanwhile

  private:
    void ShowUpgrade(TagEnum kind);
    void Show(const std::string& name, const std::string& picture, const std::string& level = {});

    std::string m_tag;
    SuggestedType m_suggestType{};
    int32_t m_level = 0;  // that it leads to; 0 without any
};

}  // namespace game
