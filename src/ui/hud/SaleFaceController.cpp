/*
 * Chooses the picture and the moving sign on the HUD's sale button. Refresh waits a frame and then
 * ShowOffer picks one offer: the age-up deal first, then a sale or an event's supply drop, then a
 * general picture. Built-in pictures go to a sprite and downloaded ones to a texture, and showing
 * one hides the other. The address of the wanted download is remembered, so that it isn't loaded
 * twice and a late result for an earlier offer is dropped.
 */
#include "ui/hud/SaleFaceController.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "content/bundles/BundleDownloader.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/UtilLocale.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/toolkit/ExtensionsWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<SaleFaceController> s_saleFace("SaleFaceController");

constexpr const char* FALLBACK_ICON = "crown_promo";

// An event's supply drop is shown instead of a sale, unless the sale is more urgent.
bool ComesFirst(const PromoConfig& drop, const PromoConfig& sale) {
    // The smaller value comes first, and the category outweighs the priority. A drop of category 1
    // beats any sale of category 2; in the same category, priorities of 3 and 3 go to the drop.
    return drop.category != sale.category ? drop.category < sale.category : drop.priority <= sale.priority;
}

}  // namespace

void SaleFaceController::OnEnable() {
    // Enabling can happen many times. Old tweens are stopped and the scale reset, so that pulses
    // don't pile up or start from a half-grown sign.
    for (engine::SceneObject* sign : {saleFlashAnim.Get(), saleAgeUpAnim.Get()}) {
        engine::Tween::StopAll(sign);
        sign->SetLocalScale(1);
        engine::Tween::Scale(sign, {1.2f, 1.2f, 1}, 0.6f).Loop(-1, true);
    }
}

void SaleFaceController::Refresh() {
    if (!Main::pm()) return;
    // Both the face and the player are tested again, since either may be gone by the next frame.
    Util::WaitForNextFrame([face = engine::Ref(this)] {
        if (face && Main::pm()) face->ShowOffer();
    });
}

void SaleFaceController::ShowOffer() {
    // While the promo window is open none of the three signs moves. Otherwise exactly one is
    // shown: the deal's, the plain one after a tap, or the flashing one before it.
    const bool isCalm = !WinMgr::IsPromoWinActive(), isDeal = PromoConfig::IsAgeUpDealActive();
    ageUpDealSprite->Object().SetActive(isDeal);
    saleAgeUpAnim->SetActive(isDeal && isCalm);
    saleBaseAnim->SetActive(!isDeal && isCalm && m_tappedSaleButton);
    saleFlashAnim->SetActive(!isDeal && isCalm && !m_tappedSaleButton);
    if (isDeal) return ShowAgeUpDeal(*Main::gameConfig().ageUpDealConfig);

    auto sale = PromoConfig::GetHiPriSaleConfig();
    const auto& drop = Main::gameConfig().supplyDropEventPromoConfig;
    const bool isDrop = drop && (!sale || ComesFirst(*drop, *sale));
    // Dropping the sale here lets the branches below treat the two as exclusive.
    if (isDrop) sale = nullptr;
    const bool isCharged = sale && sale->IsChargeUpEvent();
    const std::string address = sale && !isCharged ? sale->iconURL : std::string();
    // The new address is stored before loading starts, because LoadDynamicImage compares against
    // it. An unchanged address keeps the picture already there, and an offer without one clears
    // the memory.
    const bool isNew = std::exchange(saleSpriteUrl, address) != address;
    if (!address.empty()) return isNew ? LoadIcon(address) : void();
    if (isCharged) return ShowSprite(sale->IsChargeUpSaleLocked() ? "chargeup_hud_locked" : "chargeup_hud_unlocked");
    if (sale) return ShowSprite(FALLBACK_ICON);
    // A winning drop with an icon comes first, then a general picture if there is any promo. The
    // empty name leaves the sprite's last picture in place.
    ShowSprite(isDrop && !drop->iconURL.empty()            ? drop->iconURL
               : !PromoConfig::GetFirstPromoHash().empty() ? "popup_action"
                                                           : "");
}

void SaleFaceController::ShowAgeUpDeal(const PromoConfig& deal) {
    constexpr int32_t FIRST_AGE = 2;
    // Forgetting the address makes late downloads miss their match, and makes the sale's icon load
    // again once the deal is over.
    saleSpriteUrl.clear();
    saleSprite->Object().SetActive(false);
    saleTexture->Object().SetActive(false);
    // The player's age is capped by the deal's icon age and raised to at least 2. With an icon age
    // of 5, players of ages 1, 3 and 8 get "age2", "age3" and "age5".
    const int32_t age = std::max(FIRST_AGE, std::min(deal.iconAge, Main::pm()->GetAge()));
    Extensions::SetUISpriteNameUsingXmlId(ageUpDealSprite, "age" + std::to_string(age));
}

void SaleFaceController::ShowSprite(const std::string& picture) {
    saleTexture->Object().SetActive(false);
    saleSprite->Object().SetActive(true);
    if (!picture.empty()) Extensions::SetUISpriteNameUsingXmlId(saleSprite, picture);
}

// While the picture is downloaded, a built-in one is shown.
void SaleFaceController::LoadIcon(const std::string& address) {
    const std::string specific = Util::GetSpecificSplashUrl(address);
    // The address travels with the callback, so the result can be matched to what is wanted when
    // it arrives.
    const auto onLoaded = [face = engine::Ref(this), address](const std::string&, const auto& job) {
        if (face) face->LoadDynamicImage(address, job);
    };
    const auto job = specific.empty() ? nullptr : Main::Context().promoSplashManager.GetJob(specific, this, onLoaded);
    // Without a job yet, the fallback fills the button until the callback replaces it.
    job ? LoadDynamicImage(address, job) : ShowSprite(FALLBACK_ICON);
}

void SaleFaceController::LoadDynamicImage(const std::string& address, const std::shared_ptr<BundleJob>& job) {
    // If the offer changed from A to B during the download, A's picture arrives with the wrong
    // address and is ignored.
    if (address != saleSpriteUrl) return;
    engine::TexturePtr picture;
    try {
        picture = job->LoadDetachedAsset<engine::Texture>("hud_icon");
    } catch (const std::exception& error) {
        // An exception leaves the picture null and ends in the fallback below, just like a missing
        // asset. The log entry is written once per face, however often loading fails.
        if (!std::exchange(m_saleSplunkLogSent, true))
            DBG::Log("Error loading sale icon from: {0} due to {1}", DBG::ERROR, DBG::Main, job->LocalPath,
                     error.what());
    }
    if (!picture) return ShowSprite(FALLBACK_ICON);
    saleTexture->SetTexture(std::move(picture));
    saleTexture->Object().SetActive(true);
    saleSprite->Object().SetActive(false);
}

void SaleFaceController::SetParticlesActive(bool active) {
    // Resuming chooses the signs afresh, as the offer may have changed during the pause.
    if (active) return Refresh();
    for (engine::SceneObject* part : {saleBaseAnim.Get(), saleFlashAnim.Get(), saleAgeUpAnim.Get()})
        part->SetActive(false);
}

}  // namespace game
