#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace game {

class JsonValue;
struct SaleConfig;

// The player's standing as a VIP, as the server holds it: the points, and the VIP store's offers for this age and for
// the next one.
class VipData {
  public:
    struct Offer {
        std::shared_ptr<const SaleConfig> package;
        int32_t bought = 0;  // since the last refresh
        int32_t GetRemaining() const;
    };

    // A map of "points", "refreshTime", "currentSets" and "nextAgeSets".
    void LoadObject(const JsonValue& record);

    int32_t GetPoints() const { return m_points; }
    void AddPoints(int32_t points) { m_points += points; }  // until the server's number comes
    const std::vector<Offer>& GetOffers() const { return m_offers; }
    double GetRefreshTime() const { return m_refreshTime; }  // when the offers start anew
    bool IsRefreshing() const { return m_isRefreshing; }
    void Refresh();  // asks the server

    // --- the home player's
    static void Update();                                 // asks for new offers when they are due
    static void OnAgeUp();                                // the store goes on to the offers of the new age
    static std::string GetCrownPurchaseVipTooltipText();  // the points that each package of crowns brings
    static bool HasSeenVipStoreSinceLastRefresh();
    static void SetVipStoreSeen();

  private:
    int32_t m_points = 0;
    std::vector<Offer> m_offers, m_nextAgeOffers;
    double m_refreshTime = 0;  // seconds since 1970
    bool m_isRefreshing = false;
};

}  // namespace game
