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

    void Refresh();  // in the next frame
    void OnTapped() { m_tappedSaleButton = true; }
    void SetParticlesActive(bool active);  // brings back those that showed when they were switched off
    void Reset() { m_saleSplunkLogSent = false; }

  private:
    void ShowOffer();
    void ShowAgeUpDeal(const PromoConfig& deal);
    void ShowSale(const PromoConfig& sale);
    void ShowSprite(const std::string& picture, float scale = 1);  // an empty name keeps the picture
    void LoadIcon(const std::string& address);
    void LoadDynamicImage(const std::string& address, const std::shared_ptr<BundleJob>& job);

    bool m_tappedSaleButton = false, m_saleSplunkLogSent = false;
    bool m_hadBaseAnim = false, m_hadFlashAnim = false, m_hadAgeUpAnim = false;
    std::string saleSpriteUrl;  // the picture that shows, or is on its way
};

}  // namespace game
