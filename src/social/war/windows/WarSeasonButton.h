#pragma once

#include <memory>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"

namespace game {

class BundleJob;

// The HUD's button that opens the promotion of the season of wars. Now and then it flashes, until the player has opened
// that one.
class WarSeasonButton : public engine::Controller {
  public:
    engine::Bound<engine::TextureView> iconTexture{this, "seasonTexture"};  // a downloaded picture
    engine::Bound<engine::Image> icon{this, "seasonIcon"}, pingAnim{this, "seasonPing"};

    void SetActive(bool active);
    void PlayPingAnim();  // once per frame
    void OnClick();

  private:
    void InitializeIcon();
    void LoadIconFromSplashBundle(const std::string& address, const std::shared_ptr<BundleJob>& job);
    void LoadDefaultIconSprite();

    std::string m_currentIconSplashUrl;  // the picture that shows, or is on its way
    bool m_hasIcon = false;
    double m_lastPingTime = 0;
};

}  // namespace game
