/*
 * Keeps one country code in memory, filled from the preferences on first use, and writes each
 * change back to them.
 */
#include "services/platform/CountryMgr.h"

#include "core/io/RVGUtil.h"
#include "engine/Preferences.h"

namespace game {

namespace {

constexpr const char* COUNTRY_KEY = "user_country";

std::string& OwnCountry() {
    static std::string country = engine::Preferences::GetText(COUNTRY_KEY);
    return country;
}

}  // namespace

const std::string& CountryMgr::Country() {
    return OwnCountry();
}

bool CountryMgr::IsJapan() {
    return RVGUtil::EqualsIgnoringCase(Country(), "jp");
}

bool CountryMgr::IsKorea() {
    return RVGUtil::EqualsIgnoringCase(Country(), "kr");
}

void CountryMgr::SetCountry(const std::string& code) {
    // The same code again costs no write. This comparison is exact, so "JP" after "jp" is saved,
    // though IsJapan accepts both.
    if (OwnCountry() == code) return;
    OwnCountry() = code;
    engine::Preferences::SetText(COUNTRY_KEY, code);
    engine::Preferences::Save();
}

}  // namespace game
