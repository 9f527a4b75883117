/*
 * Finds a culture for a country or a currency among the locales of ICU, and builds the address of
 * a picture that suits the device. The list of cultures is made once and sorted by
 * NumberOfCulture; both searches take the first match, so this order decides which language stands
 * for a country. RememberCulture keeps what was found, in a separate map for countries and for
 * currencies. GetSpecificSplashUrl uses none of this and works on the text of the address alone.
 */
#include "content/texts/UtilLocale.h"

#include <unicode/locid.h>
#include <unicode/ucurr.h>
#include <unicode/uloc.h>
#include <unicode/ustring.h>

#include <algorithm>
#include <map>
#include <vector>

#include "content/bundles/BundleMgr.h"
#include "content/bundles/BundleUtil.h"
#include "core/log/DBG.h"
#include "core/text/Utf8.h"

namespace game::Util {
namespace {

struct SpecificCulture {
    uint32_t order;
    std::string name;  // "sr-Latn-RS"
    // ICU's own spelling, such as "sr_Latn_RS", which the currency functions get.
    std::string locale;
};

// Languages without a number for this very country come last.
uint32_t NumberOfCulture(const icu::Locale& locale) {
    const uint32_t number = locale.getLCID();
    UErrorCode error = U_ZERO_ERROR;
    char owner[ULOC_FULLNAME_CAPACITY] = {};
    uloc_getLocaleForLCID(number, owner, ULOC_FULLNAME_CAPACITY, &error);
    return U_SUCCESS(error) && std::string_view(owner) == locale.getName() ? number : UINT32_MAX;
}

// Every language with a country, in the order of the numbers that the common cultures have had for ages: the main
// language of a country comes before the others.
std::vector<SpecificCulture> ReadSpecificCultures() {
    int32_t count = 0;
    const icu::Locale* locales = icu::Locale::getAvailableLocales(count);
    std::vector<SpecificCulture> cultures;
    for (int32_t i = 0; i < count; ++i) {
        const icu::Locale& locale = locales[i];
        // A bare language such as "en" says nothing about a country.
        if (!*locale.getCountry() || *locale.getVariant()) continue;
        const std::string language = locale.getLanguage(), script = locale.getScript();
        std::string name = language;
        // Chinese goes without its script: zh_Hans_CN becomes "zh-CN", whereas sr_Latn_RS keeps
        // it.
        if (!script.empty() && language != "zh") name += "-" + script;
        name += std::string("-") + locale.getCountry();
        const uint32_t number = NumberOfCulture(locale);
        cultures.push_back({number, std::move(name), locale.getName()});
    }
    // Many cultures can share UINT32_MAX; the stable sort leaves those in the order of ICU.
    std::stable_sort(cultures.begin(), cultures.end(), [](const auto& a, const auto& b) { return a.order < b.order; });
    return cultures;
}

const std::vector<SpecificCulture>& SpecificCultures() {
    static const std::vector<SpecificCulture> cultures = ReadSpecificCultures();
    return cultures;
}

std::string FindCultureOfCountry(const std::string& countryCode) {
    // By number, fr-CA (3084) would come before en-CA (4105).
    if (countryCode == "CA") return "en-CA";
    for (const SpecificCulture& culture : SpecificCultures()) {
        // The code must be in capitals. Languages are in small letters and scripts have one
        // capital, so two capitals can match only the country.
        if (culture.name.find(countryCode) != std::string::npos) return culture.name;
    }
    return {};
}

std::string FindCultureOfCurrency(const std::string& code) {
    if (code == "TRY") return "tr-TR";
    const std::u16string wanted = ToUtf16(code);
    for (const SpecificCulture& culture : SpecificCultures()) {
        UErrorCode error = U_ZERO_ERROR;
        char16_t iso[4] = {};
        // Room for the three letters of a currency code and the final zero.
        ucurr_forLocale(culture.locale.c_str(), iso, 4, &error);
        if (U_FAILURE(error) || !*iso) continue;  // a region without money of its own
        int32_t length = 0;
        const char16_t* symbol =
            ucurr_getName(iso, culture.locale.c_str(), UCURR_SYMBOL_NAME, nullptr, &length, &error);
        if (U_FAILURE(error)) {
            DBG::Log("[AUD] Error getting the currency symbol for {0} due to: {1}", DBG::WARN, DBG::Main, code,
                     u_errorName(error));
            return {};
        }
        const std::u16string_view own(symbol, static_cast<size_t>(length));
        // A symbol as long as the wanted text is compared with it; otherwise the ISO code is. "€"
        // meets the symbol "€" directly, while "EUR" has three characters against one and is
        // compared with the code EUR.
        if (own.size() == wanted.size() ? own == wanted : std::u16string_view(iso) == wanted) return culture.name;
    }
    return {};
}

// Caches the culture of each code.
template <class Find>
std::string RememberCulture(std::map<std::string, std::string, std::less<>>& known, std::string_view code, Find find) {
    if (code.empty()) return {};
    const auto found = known.find(code);
    if (found != known.end()) return found->second;
    std::string name = find(std::string(code));
    // A code without a culture isn't kept, so it is searched for again at each call.
    if (!name.empty()) known.emplace(code, name);
    return name;
}

}  // namespace

std::string GetCultureNameFromISO3166(std::string_view countryCode) {
    static std::map<std::string, std::string, std::less<>> known;
    return RememberCulture(known, countryCode, FindCultureOfCountry);
}

std::string GetCultureNameFromCurrencyCode(std::string_view code) {
    static std::map<std::string, std::string, std::less<>> known;
    return RememberCulture(known, code, FindCultureOfCurrency);
}

std::string GetSpecificSplashUrl(std::string_view url) {
    // Refused first, so that no result contains a step up to a parent folder.
    if (url.find("..") != std::string_view::npos || url.find('\\') != std::string_view::npos) return {};
    constexpr std::string_view FOLDERS[] = {"Bundles/", "EventSystem/"};
    const auto findFolder = [&url, &FOLDERS] {
        // "Bundles/" wins wherever it stands, even behind "EventSystem/".
        const size_t bundles = url.find(FOLDERS[0]);
        return bundles != std::string_view::npos ? bundles : url.find(FOLDERS[1]);
    };
    const size_t folder = findFolder();
    if (folder == std::string_view::npos) return {};
    if (url.find("http://") != std::string_view::npos) url.remove_prefix(folder);
    // Searched after the cut above, so that the position fits the shortened address. In
    // "Bundles/promo.png" it is 13, and the variant goes between "promo" and ".png".
    const size_t dot = url.rfind('.');
    if (dot == std::string_view::npos) return {};
    const BundleUtil::Variant variant = BundleMgr::GetDeviceVariant();
    std::string specific(url.substr(0, dot));
    specific += '_' + ToText(variant.Compression) + '_' + ToText(variant.Quality);
    specific += url.substr(dot);
    return specific;
}

}  // namespace game::Util
