#pragma once

#include <cstdint>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

// Videos that bring a reward, and the wall of offers.
class FyberEvent : public AnalyticsEventOf<"om_fyber"> {
  public:
    enum class Place : uint8_t { Daily, Retrain, Speedup, Artifact, Merchant };

    void OfferWallClick() { Finish({{"action", "offer_wall_click"}}); }
    void OfferWallNotAvailable() { Finish({{"action", "offer_wall_not_available"}}); }
    void VideoClick(Place place);
    void MerchantVideoClick(std::string_view item);
    void VideoNotAvailable(Place place) { SendVideo("video_not_available", place); }
    void VideoFinished(Place place) { SendVideo("video_finished", place); }
    void VideoAborted(Place place);
    void RewardReceived(std::string_view item, int32_t quantity, bool isFromOfferWall);
    void VideoRewardReceived(Place place) { SendVideo("reward_received", place); }  // not for the daily video

  private:
    void SendVideo(std::string_view action, Place place);
};

// The consent to be tracked. This platform doesn't record it.
class AdTrackingTransparencyEvent : public AnalyticsEventOf<"ad_track_transp"> {
  public:
    void TrackPromptResponse(std::string_view /*location*/, int32_t /*status*/, std::string_view /*textId*/) {}
};

}  // namespace game
