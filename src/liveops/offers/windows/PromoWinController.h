#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/OfferEntry.h"
#include "liveops/offers/windows/OfferPageController.h"
#include "ui/manager/WindowController.h"

namespace game {

class PopupWinSlotController;

namespace WinMgr {
struct PromoRequest;
}

// The window of everything that is offered now: a list at the left, and the page of the entry that is open. Once a day
// it comes by itself as a popup, which is a single page; closing that leads to the full window.
//
// Entries come and go with each sync and with the time. One that ends while it is open gives way to the next, and with
// the last one the window closes.
class PromoWinController : public WindowController {
  public:
    static constexpr const char *EVENT_PASS_HASH = "eventpass", *TREASURE_PASS_HASH = "treasurePass";
    static inline bool isPurchasingAUD = false;  // the age-up deal: until it is done no sync replaces the deal

    using Part = engine::Bound<engine::SceneObject>;
    Part window{this, "window"}, tray{this, "tray"}, slotGrid{this, "slotGrid"}, slot{this, "entrySlot"};
    engine::Bound<engine::ScrollView> slotScroll{this, "slotScroll"};
    engine::Bound<OfferPageController> page{this, "page"};

    void Init() override;
    void Close() override;
    void OnDisable() override;
    void Update(float seconds) override;

    void SetupWindow(const WinMgr::PromoRequest& request);  // while it shows
    void ActivateSlot(const OfferEntry& entry);             // the player, or a link, has chosen it
    void Reinit();                                          // with the offers that there are now

    bool isOpenAsDailyPopup = false;
    bool OnCloseDailyPopup();    // false: it isn't open as one
    bool IsHeldByGuide() const;  // the player has to follow the guided step first

    const OfferEntry& OpenEntry() const { return m_entry; }
    std::string_view GetCurrentTabGroup() const;
    std::string GetCurrentSplashURL() const;
    std::string GetCurrentPackageId() const;
    void HideAllInfoBubbles() const { page->HideAllInfoBubbles(); }
    static void SendEnterFunnelAnalytics(std::string_view clickAction);  // after it was opened

  private:
    void Buy();
    void Hide();
    void OpenPage(const OfferEntry& entry);
    void FillList();
    void ScrollToOpenEntry();
    void DropEndedRows();
    void OpenNextEntry();  // or none is left: closes
    void TurnIntoFullWindow();
    void ReportViewTime();

    OfferEntry m_entry;
    std::vector<OfferRow> m_rows;
    std::vector<PopupWinSlotController*> m_slots;  // some may be more than the rows need
    std::function<void()> m_closeCallback;
    std::string m_lastDailyPromoHash;
    bool m_turnsIntoFullWindow = false;  // in the next frame, unless something else is opened
    float m_viewSeconds = 0;
};

}  // namespace game
