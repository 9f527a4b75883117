#pragma once

#include <memory>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"

namespace game {

class BundleJob;
struct PromoConfig;

// What the HUD's button of sales shows: the offer that comes first, by its own picture if it has one. It flashes until
// the player has looked.
class SaleFaceController : public engine::Controller {
  public:
    engine::Bound<engine::Image> saleSprite{this, "saleSprite"}, ageUpDealSprite{this, "ageUpDealSprite"};
    engine::Bound<engine::TextureView> saleTexture{this, "saleTexture"};  // a downloaded picture
    engine::Bound<engine::SceneObject> saleBaseAnim{this, "saleBaseAnim"}, saleFlashAnim{this, "saleFlashAnim"};
    engine::Bound<engine::SceneObject> saleAgeUpAnim{this, "saleAgeUpAnim"};

    void OnEnable() override;
    void Refresh();  // in the next frame
    void OnTapped() { m_tappedSaleButton = true; }
    void SetParticlesActive(bool active);
    void Reset() { m_saleSplunkLogSent = false; }

  private:
    void ShowOffer();
    void ShowAgeUpDeal(const PromoConfig& deal);
    void ShowSprite(const std::string& picture);  // an empty name keeps the one that is there
    void LoadIcon(const std::string& address);
    void LoadDynamicImage(const std::string& address, const std::shared_ptr<BundleJob>& job);

    bool m_tappedSaleButton = false, m_saleSplunkLogSent = false;
    std::string saleSpriteUrl;  // the picture that shows, or is on its way
};

}  // namespace game
