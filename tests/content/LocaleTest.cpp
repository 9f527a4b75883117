/*
 * Checks which culture name belongs to a country or currency, and how the address of a splash
 * picture is turned into the one for the device; whatever is unknown gives an empty text.
 */
#include <gtest/gtest.h>

#include "content/texts/UtilLocale.h"

namespace game {
namespace {

TEST(Locale, CulturesByCountryAndCurrency) {
    EXPECT_EQ(Util::GetCultureNameFromISO3166("CA"), "en-CA");
    EXPECT_EQ(Util::GetCultureNameFromISO3166("DE"), "de-DE") << "each question has its own answer";
    EXPECT_EQ(Util::GetCultureNameFromISO3166("TW"), "zh-TW");
    EXPECT_EQ(Util::GetCultureNameFromISO3166("??"), "");
    EXPECT_EQ(Util::GetCultureNameFromCurrencyCode("TRY"), "tr-TR");
    EXPECT_EQ(Util::GetCultureNameFromCurrencyCode("USD"), "en-US");
    // A currency sign is accepted as well as a three-letter code.
    EXPECT_EQ(Util::GetCultureNameFromCurrencyCode("£"), "cy-GB");
    EXPECT_EQ(Util::GetCultureNameFromCurrencyCode("JPY"), "ja-JP");
    EXPECT_EQ(Util::GetCultureNameFromCurrencyCode("XXQ"), "");
}

TEST(Locale, SplashPicturesOfTheDevice) {  // whose abilities nobody has looked at yet
    // The suffix goes before the extension. An http address is cut down to the part from Bundles
    // or EventSystem on, while an https address stays whole. Without such a folder, or without an
    // extension, the result is empty.
    const std::pair<const char*, const char*> cases[] = {
        {"http://x.example/a.b/Bundles/promo.png", "Bundles/promo_ETC_HD.png"},
        {"http://x.example/EventSystem/promo.png", "EventSystem/promo_ETC_HD.png"},
        {"https://x.example/Bundles/promo.png", "https://x.example/Bundles/promo_ETC_HD.png"},
        {"http://x.example/promo.png", ""},
        {"Bundles/promo", ""},
        {"", ""},
    };
    for (const auto& [url, specific] : cases) EXPECT_EQ(Util::GetSpecificSplashUrl(url), specific) << url;
}

}  // namespace
}  // namespace game
