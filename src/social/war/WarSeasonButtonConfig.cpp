/*
 * Decides whether the war season button shows and with which picture. The constructor reads the id
 * of a popup event and perhaps a picture of its own; after subscribing, the matching promotion is
 * remembered when it is added and forgotten when it is removed. ShouldShowButton needs that
 * promotion and its dates.
 */
#include "social/war/WarSeasonButtonConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "liveops/offers/PromoConfig.h"
#include "player/session/Player.h"

namespace game {
namespace {

// A missing child and the word "none", in whatever case, both give an empty name.
std::string ReadName(const BXmlNode& node, std::string_view child, std::string_view attribute) {
    const BXmlNode found = node.FindChild(child);
    std::string name = found.IsValid() ? Util::BXmlString(found, attribute, "") : std::string();
    return ToLowerLetters(name) == "none" ? std::string() : name;
}

}  // namespace

WarSeasonButtonConfig::WarSeasonButtonConfig(const BXmlNode& node) : enabled(Util::BXmlBool(node, "value", false)) {
    if (!enabled) {
        DBG::Log("[WarSeasonButtonConfig] War Season button disabled.");
        return;
    }
    PopupEventId = ReadName(node, "popUpEvent", "id");
    if (PopupEventId.empty())
        DBG::Log("[WarSeasonButtonConfig] No popup event specified in configs. Button will not be displayed.",
                 DBG::INFO);
    IconSplashUrl = ReadName(node, "icon", "splashURL");
    m_hasCustomIconSplash = !IconSplashUrl.empty();
    if (m_hasCustomIconSplash) IconSplashSize = Util::BXmlLong(node.FindChild("icon"), "sizeInBytes", 0);
}

void WarSeasonButtonConfig::SubscribeToPopupEventChanges() {
    if (!enabled || PopupEventId.empty()) return;
    // Starts without a promotion, so none from before the subscription lingers.
    ForgetPromotion();
    Main::player()->PopupEventsAdded.AddOnce(engine::Bind<&WarSeasonButtonConfig::OnPopupEventsAdded>(this));
    Main::player()->PopupEventsRemoved.AddOnce(engine::Bind<&WarSeasonButtonConfig::OnPopupEventsRemoved>(this));
}

void WarSeasonButtonConfig::OnPopupEventsAdded(const std::vector<std::string>& hashes) {
    for (const std::string& hash : hashes) {
        const std::shared_ptr<const PromoConfig> promo = PromoConfig::FindOffer(hash);
        if (!promo || promo->saleId != PopupEventId) continue;
        // The hash is kept because a removal is reported by hash, not by sale id. The first match
        // ends the search.
        PopupEventHash = hash;
        m_popupEventConfig = promo;
        if (m_hasCustomIconSplash) return;
        // The promotion's icon stands in if it has no splash picture.
        IconSplashUrl = promo->splashURL.empty() ? promo->iconURL : promo->splashURL;
        IconSplashSize = promo->bundleSize;
        return;
    }
}

void WarSeasonButtonConfig::OnPopupEventsRemoved(const std::vector<std::string>& hashes) {
    if (!m_popupEventConfig || std::ranges::find(hashes, PopupEventHash) == hashes.end()) return;
    ForgetPromotion();
}

void WarSeasonButtonConfig::ForgetPromotion() {
    PopupEventHash.clear();
    m_popupEventConfig = nullptr;
    // A picture from the config stays, since only the constructor reads it.
    if (m_hasCustomIconSplash) return;
    IconSplashUrl.clear();
    IconSplashSize = 0;
}

bool WarSeasonButtonConfig::ShouldShowButton() const {
    if (!enabled || !m_popupEventConfig) return false;
    const DateTime now = Main::GetUnwarpedDateTime();
    // The start belongs to the season, the end doesn't: at exactly endDate the button is gone.
    return m_popupEventConfig->startDate <= now && now < m_popupEventConfig->endDate;
}

}  // namespace game
