#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/Callback.h"

namespace game {

struct BXmlNode;
struct PromoConfig;

// The season of alliance wars: the promotion that tells of it, and the picture of its button in the HUD. The settings
// name the promotion; the season lasts while the server offers it.
class WarSeasonButtonConfig {
  public:
    explicit WarSeasonButtonConfig(const BXmlNode& node);

    bool enabled = false;
    std::string PopupEventId;    // the promotion's sale; empty: none
    std::string PopupEventHash;  // empty while it isn't offered
    std::string IconSplashUrl;   // empty: the built-in picture
    int64_t IconSplashSize = 0;  // bytes

    void SubscribeToPopupEventChanges();  // of each new player
    void OnPopupEventsAdded(const std::vector<std::string>& hashes);
    void OnPopupEventsRemoved(const std::vector<std::string>& hashes);
    bool ShouldShowButton() const;

  private:
    void ForgetPromotion();

    bool m_hasCustomIconSplash = false;
    std::shared_ptr<const PromoConfig> m_popupEventConfig;
};

}  // namespace game
