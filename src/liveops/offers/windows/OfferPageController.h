/*
 * Declares the page that presents one offer entry at a time. The bound members are the widgets of
 * its layout, and the private methods each fill one area of it from m_entry and m_offer. Init has
 * to run once before the first Show; after that, UpdateTime keeps the shown entry current and
 * HasChanged tells when Show is due again. Special deals use dealPanel, other entries offerPanel.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/graphics/Texture.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/OfferEntry.h"
#include "liveops/offers/windows/AdvancementRewardsController.h"
#include "liveops/offers/windows/EventPassOfferController.h"
#include "liveops/offers/windows/FeaturedItemWinController.h"
#include "liveops/offers/windows/OfferPriceController.h"
#include "liveops/offers/windows/SpecialDealPanelController.h"
#include "liveops/offers/windows/VipContactController.h"
#include "liveops/store/windows/RegionNoticesController.h"

namespace game {

class BundleJob;
class StepUpSaleSlotController;
// The fixed underlying type makes the enum usable by value from this declaration alone, as the
// signature of onRecommendation needs.
enum class SuggestedType : int32_t;

// The open entry of the window of offers: its picture, its texts, what it holds, and the button that buys it or leads
// to what it is about. Each entry sets everything anew, so nothing of another one can stay.
class OfferPageController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    // Show activates exactly one of the two.
    Part offerPanel{this, "offerPanel"}, dealPanel{this, "dealPanel"};
    engine::Bound<SpecialDealPanelController> specialDeal{this, "specialDeal"};
    Text vipBannerLabel{this, "vipBannerLabel"}, dealChargeUpLabel{this, "dealChargeUpLabel"};

    engine::Bound<engine::TextureView> splashImage{this, "splashImage"};
    // The placeholder is visible whenever splashImage has no picture, during a download as well as
    // after a failed one.
    Part placeholderImage{this, "placeholderImage"}, timePanel{this, "timePanel"};
    Text timeLabel{this, "timeLabel"};
    Part saleInfoButton{this, "saleInfoButton"};
    Part battleTipsWin{this, "battleTipsWin"};
    Text battleTipsTitleLabel{this, "battleTipsTitleLabel"}, battleTipsInfoLabel{this, "battleTipsInfoLabel"};

    engine::Bound<engine::ScrollView> contentScroll{this, "contentScroll"};
    Text descriptionTitleLabel{this, "descriptionTitleLabel"},
        descriptionSubtitleLabel{this, "descriptionSubtitleLabel"};
    Text descriptionTimeLabel{this, "descriptionTimeLabel"}, descriptionLabel{this, "descriptionLabel"};
    engine::Bound<FeaturedItemWinController> firstFeaturedItem{this, "firstFeaturedItem"};
    engine::Bound<FeaturedItemWinController> secondFeaturedItem{this, "secondFeaturedItem"};
    Text featuredItemAndLabel{this, "featuredItemAndLabel"}, tapForMoreInfoLabel{this, "tapForMoreInfoLabel"};
    // The slot is the pattern for a tile, and the grid holds the tiles. Rows of the step-up table
    // get the same itemSlot for their own items.
    Part itemGrid{this, "itemGrid"}, itemSlot{this, "itemSlot"};
    Part recommendationsGrid{this, "recommendationsGrid"}, recommendationsSlot{this, "recommendationsSlot"};
    // Rows stand in the order of the remaining packages, which is how prices find their row.
    Part stepUpTable{this, "stepUpTable"}, stepUpSlot{this, "stepUpSlot"};
    engine::Bound<AdvancementRewardsController> advancementRewards{this, "advancementRewards"};
    engine::Bound<EventPassOfferController> eventPass{this, "eventPass"};
    engine::Bound<VipContactController> vipContact{this, "vipContact"};
    engine::Bound<RegionNoticesController> regionNotices{this, "regionNotices"};

    engine::Bound<OfferPriceController> price{this, "price"};
    engine::Bound<engine::Button> linkButton{this, "linkButton"};
    Text linkLabel{this, "linkLabel"};
    Part moreInfoWin{this, "moreInfoWin"}, moreInfoClose{this, "moreInfoClose"};
    Text moreInfoTitle{this, "moreInfoTitle"}, moreInfoBody{this, "moreInfoBody"};

    std::function<void(const std::string& key, SuggestedType type)> onRecommendation;  // a tap on one

    void Init();
    void Show(const OfferEntry& entry);
    bool HasChanged() const;  // the offer isn't as it was when it was shown
    void UpdateTime();        // each frame
    void UpdateRecommendations();
    // Closes moreInfoWin too.
    void HideAllInfoBubbles();
    std::string GetTitle() const;

  private:
    void ShowDeal();
    void ShowTexts();
    void ShowGoods();
    void ShowRecommendations();
    void ShowSteps();
    void ShowFeatured();
    void ShowStepPrices();
    void ShowLink();
    bool HasCountdown() const;
    void TryFirstTimeGuides() const;

    // An empty address leaves the placeholder and requests nothing.
    void LoadSplash(const std::string& address);
    void ShowSplash(engine::TexturePtr picture);
    void ShowDownloadedSplash(BundleJob& job);

    OfferEntry m_entry;
    // Shared ownership keeps the shown config alive even if the entry meanwhile finds another one,
    // so HasChanged can compare the two pointers.
    std::shared_ptr<const PromoConfig> m_offer;  // null for the deal and the merchant
    int32_t m_step = 0, m_remaining = 0;         // as they were shown
    // Seconds last written to timeLabel, -1 while nothing has been written for this entry.
    int64_t m_shownSeconds = -1;
    // Address of the picture wanted now; downloads that arrive for another address are ignored.
    std::string m_splashUrl;
    bool m_hasLoggedSplash = false;
};

}  // namespace game
