#pragma once

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// A small panel beside a button that explains what the button stands for. Activate its object before you set its
// content.
class DetailsWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> detailsLabel{this, "detailsLabel"};

    void SetLabelTag(TagEnum tag);  // XPWin, BuildersWin, InfoWin, a chapter's tag
    void SetCampaign(TagEnum tag) { SetDefaultInfo(tag); }
    void SetDefaultInfo(TagEnum tag);
    void SetObject();
    void SetCitizens();
    void SetPlayer();
    void FixedUpdate() override;

  private:
    TagEnum containerTag{};
    bool shouldUpdate = false;  // the shown times of jobs change
};

}  // namespace game
