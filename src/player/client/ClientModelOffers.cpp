/*
 * Remembers which deals, merchant offers and treasure passes the player has met, and when a deal
 * ends. Times use the unwarped clock, so warped game time doesn't move them. Some setters save at
 * once, while the others only change the model and leave saving to the caller.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/MerchantSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"

// Deals and the traveling merchant, as far as the player has met them.
namespace game {

// Takes a duration but stores the moment of expiry.
void ClientModel::SetSpecialDealExpireTime(double duration) {
    m_currentSpecialDealExpireTime = Main::getUnwarpedTime() + duration;
}

double ClientModel::GetSpecialDealCooldownTime(int32_t deal) const {
    const double* time = m_specialDealCooldownTimes.Find(deal);
    // A deal without an entry has the cooldown time 0.
    return time ? *time : 0;
}

void ClientModel::LastTravelingMerchantHashSeen(std::string hash) {
    m_lastTravelingMerchantHashSeen = std::move(hash);
    Main::SavePlayerModelImmediate();
}

// Returns nothing if no hash was ever set, which callers can tell apart from an empty one.
std::optional<std::string> ClientModel::GetTravelingMerchantHash() const {
    if (!attribs.Has(ATTRIB_TRAVELING_MERCHANT_HASH)) return std::nullopt;
    return std::string(attribs.Get(ATTRIB_TRAVELING_MERCHANT_HASH));
}

void ClientModel::SetTravelingMerchantHash() {
    attribs.Set(ATTRIB_TRAVELING_MERCHANT_HASH, GlobalVars::TravelingMerchantHash);
}

const std::optional<std::string>& ClientModel::GetLastSeenTravelingMerchantPopup() const {
    return m_lastSeenTravelingMerchantPopup;
}

bool ClientModel::ShouldShowTravelingMerchantWin() const {
    const int32_t every = GlobalVars::TravelingMerchantLoginNumAppear;
    // With a setting of 3, the window is due at 3, 6 and 9 logins. A setting below 1 turns it off
    // and also keeps the remainder from dividing by zero.
    return every >= 1 && travelingMerchantNumLogins % every == 0;
}

bool ClientModel::HasSeenTreasurePassId(const std::string& id) const {
    return std::ranges::find(m_treasurePassIdsSeen, id) != m_treasurePassIdsSeen.end();
}

void ClientModel::AddTreasurePassIdSeen(const std::string& id) {
    if (HasSeenTreasurePassId(id)) return;
    m_treasurePassIdsSeen.push_back(id);
    Main::SavePlayerModelImmediate();
}

// Forgets the passes that the configuration no longer lists, so the list doesn't grow without end.
void ClientModel::CleanUpTreasurePassIds() {
    std::erase_if(m_treasurePassIdsSeen,
                  [](const std::string& id) { return !Main::gameConfig().treasurePassEventConfigs.ContainsKey(id); });
}

void ClientModel::SetLastPurchasedAgeUpDeal(std::string hash) {
    m_lastPurchasedAgeUpDeal = std::move(hash);
    Main::SavePlayerModel();
}

}  // namespace game
