#pragma once

#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// The legal notice under the picture with which the game opens.
class SplashScreenController : public engine::Controller {
  public:
    engine::Bound<engine::Label> noticeLabel{this, "noticeLabel"};

    void Start() override { noticeLabel->SetText(MiscMessageMgr::GetWithLoc("legal_notice")); }
};

}  // namespace game
