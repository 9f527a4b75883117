#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/store/windows/RegionNoticesController.h"

namespace game {

struct SpecialDealConfig;
enum class TagEnum : uint16_t;

// One of the things that a deal holds. Its info button turns the card round.
class DealCardController : public engine::Controller {
  public:
    engine::Bound<engine::Label> title{this, "title"}, price{this, "price"};
    engine::Bound<engine::Label> descriptionLabel{this, "descriptionLabel"};
    engine::Bound<engine::Image> picture{this, "picture"};
    engine::Bound<engine::SceneObject> description{this, "description"}, infoButton{this, "infoButton"};

    void Fill(const std::string& name, const std::string& amount, const std::string& sprite, const std::string& text);
    void Flip() { description->SetActive(!description->IsActiveSelf()); }
    void OnDisable() override { description->SetActive(false); }
};

// What a special deal holds, and the button that buys it. The window of offers shows the same panel among its entries;
// its template part is `specialDealPanel` (data/ui/offers/dealParts.ui).
class SpecialDealPanelController : public engine::Controller {
  public:
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"}, buyButtonLabel{this, "buyButtonLabel"};
    engine::Bound<engine::SceneObject> buyButton{this, "buyButton"}, plusSprite{this, "plusSprite"};
    engine::Bound<DealCardController> slotOne{this, "slotOne"}, slotTwo{this, "slotTwo"};
    engine::Bound<DealCardController> slotCenter{this, "slotCenter"};
    engine::Bound<RegionNoticesController> notices{this, "notices"};

    void Init();
    void ShowSpecialDeal(int32_t id);
    void ShowWorkerDeal();  // the one that brings citizens, or else the market's houses
    const SpecialDealConfig* GetDeal() const;
    const std::string& GetTitle() const { return m_title; }

    std::function<void()> onPurchaseBegins;  // the player is asked now

    // A house that who lacks citizens can buy; null: none.
    static const SpecialDealConfig* FindWorkerDeal();
    static bool CanOfferHouse();  // there is such a deal, or one more house may be built

  private:
    void ShowContents(const SpecialDealConfig& deal, const std::string& title, const std::string& body);
    void ShowPlainHouse();
    void OnBuy();

    std::string m_title;
    int32_t m_dealId = 0;
    bool m_directToStoreMode = false;  // the button leads to the market
};

}  // namespace game
