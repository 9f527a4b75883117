/*
 * Turns resource tags, durations, dates and player names into the strings that labels show.
 * Resource lookups test for a trade good first where those have an entry of their own, and
 * otherwise search one table whose null fields lead to a fallback. Durations are cut into units
 * from one list ordered from large to small, and each public method picks the slice of it that it
 * wants. Unit names and resource names come from MiscMessageMgr, the date's form from the current
 * language. Nothing is kept between calls.
 */
#include "ui/toolkit/UIMarkup.h"

#include <chrono>
#include <cmath>

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/CultureInfo.h"
#include "engine/Math.h"
#include "engine/ui/Markup.h"
#include "social/leagues/LeagueMgr.h"

namespace game {
namespace {

// One row for each tag with a symbol of its own. The icon is finished markup, while the name is a
// text id that still has to be looked up.
struct ResourceMarkup {
    TagEnum kind;
    std::string_view icon;
    const char *image, *smallImage, *name;  // if null: "xp", the same as image, none
};

using T = TagEnum;
using M = UIMarkup;
// clang-format off
constexpr ResourceMarkup RESOURCES[] = {
    {T::GOLD,                      M::goldIcon,          "bonuses_Gold",        "gold",  "resource_text_gold"},
    {T::GOLDLARGE,                 M::goldLargeIcon,     nullptr,               nullptr, nullptr},
    {T::FOOD,                      M::foodIcon,          "bonuses_Food",        "food",  "resource_text_food"},
    {T::FOODLARGE,                 M::foodLargeIcon,     nullptr,               nullptr, nullptr},
    {T::OIL,                       M::oilIcon,           "bonuses_Oil",         "oil",   "resource_text_oil"},
    {T::OILLARGE,                  M::oilLargeIcon,      nullptr,               nullptr, nullptr},
    {T::GEMS,                      M::gemsIcon,          "bonuses_Crowns",      "GEMS",  "resource_text_crowns"},
    {T::GEMSLARGE,                 M::gemsLargeIcon,     nullptr,               nullptr, nullptr},
    {T::RUBIES,                    M::rubiesIcon,        "ruby",                nullptr, "resource_text_rubies"},
    {T::vip_points,                M::vipIcon,           "vip_points",          nullptr, "resource_text_vip_points"},
    {T::quest_event_reward_points, M::eventRPIcon,       "event_rp",            nullptr, "resource_text_event_rp"},
    {T::RUBIESLARGE,               M::rubiesLargeIcon,   nullptr,               nullptr, nullptr},
    {T::MYSTERIOUS_FRAGMENT,       M::fragmentsIcon,     "mysterious_fragment", nullptr, "resource_text_mysterious_fragments"},
    {T::MYSTERIOUS_FRAGMENT_LARGE, M::fragmentsIcon,     nullptr,               nullptr, nullptr},
    {T::ARTIFACT_SUPPLIES,         M::suppliesIcon,      "artifact_supplies",   nullptr, "resource_text_artifact_supplies"},
    {T::ARTIFACT_UNLOCK1,          M::unlock1Icon,       "artifact_unlock1",    nullptr, "resource_text_artifact_unlock1"},
    {T::ARTIFACT_UNLOCK2,          M::unlock2Icon,       "artifact_unlock2",    nullptr, "resource_text_artifact_unlock2"},
    {T::ARTIFACT_LEVELUP1,         M::levelup1Icon,      "artifact_levelup1",   nullptr, "resource_text_artifact_levelup1"},
    {T::BUILDERS,                  M::buildersIcon,      nullptr,               nullptr, "resource_text_builders"},
    {T::COLLECTIBLE,               M::collectibleIcon,   "bonuses_Goods",       nullptr, nullptr},
    {T::COALITION,                 M::collectibleIcon,   nullptr,               nullptr, nullptr},
    {T::TREASURE,                  M::treasureIcon,      nullptr,               nullptr, nullptr},
    {T::XP,                        M::xpIcon,            nullptr,               nullptr, nullptr},
    {T::archive_speedup_generic,   M::speedUpMediumIcon, nullptr,               nullptr, nullptr},
    {T::archive_upgrade_wall,      M::wallManualIcon,    nullptr,               nullptr, nullptr},
    {T::archive_upgrade_orvane,    M::orvaneManualIcon,  nullptr,               nullptr, nullptr},
};

// Day and month as the players of each language write them. Other languages use the English form.
struct DatePattern {
    std::string_view culture, pattern;
};
// A doubled letter pads to two digits, a single one doesn't, and everything else is copied as it
// stands. Cultures are compared exactly, so they must be spelled as LocMgr gives them.
constexpr DatePattern DATE_PATTERNS[] = {
    {"de-de", "dd.MM."}, {"es-mx", "d/M"},     {"es-es", "d/M"},      {"fr-fr", "dd/MM"},
    {"it-it", "d/M"},    {"pt-br", "d/M"},     {"ru-ru", "d.M."},     {"tr-tr", "d.M."},
    {"ja-jp", "M月d日"}, {"zh-cn", "M月d日"},  {"zh-tw", "M月d日"},   {"ko-kr", "M월 d일"},
};
// clang-format on

const ResourceMarkup* FindResource(TagEnum kind) {
    // The result points into the constant table and stays valid for the whole run. Trade goods
    // have no row here, so callers that support them must ask TradeGoodOf first.
    for (const ResourceMarkup& resource : RESOURCES)
        if (resource.kind == kind) return &resource;
    return nullptr;
}

// 0 to 13 for the trade goods, else -1.
int TradeGoodOf(TagEnum kind) {
    // This relies on the trade goods having consecutive values in TagEnum, in the order of
    // collectibleTypeIcons. A tag before the first good gives a negative index and is turned away
    // like one past the last.
    const int index = static_cast<int>(kind) - static_cast<int>(TagEnum::collectible_type1);
    return index >= 0 && index < static_cast<int>(M::collectibleTypeIcons.size()) ? index : -1;
}

constexpr double MINUTE = 60, HOUR = 3600, DAY = 86400, WEEK = 604800;

struct TimeUnit {
    double seconds;
    const char* textId;
};
// Keep these from large to small and in these places: callers slice the list by position, with
// days at index 1 and seconds at index 4. Each unit is also a whole multiple of the next, which
// the remainders in AllUnits need.
constexpr TimeUnit UNITS[] = {
    {WEEK, "time_week"}, {DAY, "time_day"}, {HOUR, "time_hour"}, {MINUTE, "time_minute"}, {1, "time_second"}};

int32_t WholeUnits(double seconds, const TimeUnit& unit) {
    return engine::RoundTowardZero(seconds / unit.seconds);
}

std::string UnitText(int32_t count, const TimeUnit& unit) {
    return std::to_string(count) + MiscMessageMgr::GetWithLoc(unit.textId);
}

// The largest unit that isn't zero, and the next one unless that is.
std::string TwoUnits(double seconds, std::span<const TimeUnit> units) {
    // With days first, 93784 seconds give 1 day, then the remainder 7384 gives 2 hours, and the
    // minutes are dropped. For 86700 seconds the hours are zero, so only the day is shown and the
    // 5 minutes are not. If no unit reaches 1, as for zero or a negative time, the text is empty.
    for (size_t i = 0; i < units.size(); ++i) {
        const int32_t count = WholeUnits(seconds, units[i]);
        if (count < 1) continue;
        std::string text = UnitText(count, units[i]);
        // The smallest unit has no next one to read, so this must come before the remainder is
        // taken.
        if (i + 1 == units.size()) return text;
        const int32_t rest = WholeUnits(std::fmod(seconds, units[i].seconds), units[i + 1]);
        return rest < 1 ? text : text + ' ' + UnitText(rest, units[i + 1]);
    }
    return {};
}

std::string AllUnits(double seconds) {
    std::string text;
    double rest = seconds;
    // Weeks are left out, so ten days stay ten days.
    for (const TimeUnit& unit : std::span(UNITS).subspan(1)) {
        const int32_t count = WholeUnits(rest, unit);
        // Taking the remainder of the whole time works because the units divide each other: for
        // 90061 seconds it is 3661 after the days, 61 after the hours and 1 after the minutes.
        rest = std::fmod(seconds, unit.seconds);
        if (count < 1) continue;
        if (unit.seconds < DAY) text += ' ';
        text += UnitText(count, unit);
    }
    return text;
}

}  // namespace

std::string UIMarkup::GetResourceTextIcon(TagEnum key) {
    // A good's icon comes from its place in the array, so it needs no row in RESOURCES.
    if (const int good = TradeGoodOf(key); good >= 0)
        return std::string(collectibleTypeIcons[static_cast<size_t>(good)]);
    const ResourceMarkup* resource = FindResource(key);
    return resource ? std::string(resource->icon) : std::string();
}

// Gives only the opening code of the colour. The caller adds endMarkup after the coloured text.
std::string UIMarkup::GetResourceTextColor(TagEnum key) {
    switch (key) {
        case TagEnum::GOLD:
            return std::string(goldColor);
        case TagEnum::FOOD:
            return std::string(foodColor);
        case TagEnum::OIL:
            return std::string(oilColor);
        case TagEnum::GEMS:
            return std::string(gemsColor);
        default:
            return {};
    }
}

std::string UIMarkup::GetResourceXmlId(TagEnum resourceKey, bool preferSmallIcon) {
    // Ids count from 1 while the index counts from 0, so the first good is "collectible_type1".
    // The wish for a small icon makes no difference to goods.
    if (const int good = TradeGoodOf(resourceKey); good >= 0) return "collectible_type" + std::to_string(good + 1);
    const ResourceMarkup* resource = FindResource(resourceKey);
    if (!resource || !resource->image) return "xp";
    // Gold gives "gold" when small and "bonuses_Gold" otherwise. Rubies have no small image and
    // give "ruby" both times.
    return preferSmallIcon && resource->smallImage ? resource->smallImage : resource->image;
}

std::string UIMarkup::GetResourceTextName(TagEnum key) {
    const ResourceMarkup* resource = FindResource(key);
    return resource && resource->name ? MiscMessageMgr::GetWithLoc(resource->name) : std::string();
}

std::string UIMarkup::GetSocialNetworkName(std::string_view name) {
    // The comparison is exact, upper case included, and an unknown name gives an empty text.
    if (name == "GOOGLEPLAY") return "Google Play";
    if (name == "GAMECENTER") return "Game Center";
    return name == "FACEBOOK" ? "Facebook" : "";
}

std::string UIMarkup::GetLeagueTextIcon(int32_t league, int32_t division, int32_t season) {
    // A place from another season counts as no league. EscapeName recognises both forms returned
    // here, so a change to either must be made there too.
    if (league == -1 || season != LeagueMgr::GetCurrentSeason()) return "[LE_E]";
    return "[L" + std::to_string(league) + "_" + std::to_string(division) + "]";
}

std::string UIMarkup::GetTimeString(double seconds, bool showAll) {
    if (showAll) return AllUnits(seconds);
    const std::string text = TwoUnits(seconds, std::span(UNITS).subspan(1));
    // TwoUnits is empty below one second, and a countdown should still show something: 0.4 becomes
    // a zero with the unit for seconds.
    return text.empty() ? UnitText(WholeUnits(seconds, UNITS[4]), UNITS[4]) : text;
}

std::string UIMarkup::GetRoundedTimeString(double seconds) {
    // Without rounding, 59.7 would be cut to 59 seconds; here it becomes 60 and reads as one
    // minute. Halves go to the even number in the default rounding mode.
    return GetTimeString(std::nearbyint(seconds));
}

std::string UIMarkup::GetTimeStringSansSeconds(double seconds) {
    // Less than a minute gives an empty text, as there is no fallback here. 694800 seconds read as
    // 1 week and 1 day.
    return TwoUnits(seconds, std::span(UNITS).first(4));
}

bool UIMarkup::HasTimeChangedEnoughToUpdateString(int64_t beforeSeconds, int64_t afterSeconds, bool showAll) {
    if (beforeSeconds == afterSeconds) return false;
    if (showAll) return true;
    constexpr int64_t DAY_SECONDS = 86400, HOUR_SECONDS = 3600, MINUTE_SECONDS = 60;
    // Compares whole units, so it notices when a boundary is crossed, not how much time has
    // passed.
    const auto differs = [&](int64_t unit) { return beforeSeconds / unit != afterSeconds / unit; };
    // Above a day the text shows days and hours, so only a new hour matters: 90000 to 89999 goes
    // from 25 hours to 24 and counts.
    if (afterSeconds > DAY_SECONDS) return differs(HOUR_SECONDS);
    // Up to a day, minutes are the smallest unit shown, so 7300 to 7290 changes nothing as both
    // hold 121. Below an hour seconds show, and coming down from more than a day changes the units
    // themselves, so both count at once.
    return beforeSeconds > DAY_SECONDS || afterSeconds < HOUR_SECONDS || differs(MINUTE_SECONDS);
}

std::string UIMarkup::GetAutoOpenTimeString(int32_t seconds) {
    const int32_t left = engine::RoundTowardZero(seconds - Main::getUnwarpedTime());
    // A time that has already passed also ends up here.
    if (left < static_cast<int32_t>(DAY)) return "<1" + MiscMessageMgr::GetWithLoc("time_day");
    return UnitText(left / static_cast<int32_t>(DAY), UNITS[1]);
}

std::string UIMarkup::GetDateStringSansYear(double seconds) {
    using namespace std::chrono;
    // Rounding down rather than toward zero puts times before 1970 on the right day: -1 second is
    // 31 December 1969. No time zone is applied, so the day is that of UTC.
    const year_month_day date(sys_days(days(static_cast<int64_t>(std::floor(seconds / DAY)))));
    std::string culture = LocMgr::GetCurrentLanguage();
    // The patterns have no entry for this code, and without the change it would get the English
    // form.
    if (culture == "es-latm") culture = "es-mx";
    std::string_view pattern = "M/d";
    for (const DatePattern& known : DATE_PATTERNS)
        if (known.culture == culture) pattern = known.pattern;
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char letter = pattern[i];
        // Copying byte by byte keeps the Chinese, Japanese and Korean characters whole, since no
        // byte of a multibyte UTF-8 character equals an ASCII letter.
        if (letter != 'd' && letter != 'M') {
            text += letter;
            continue;
        }
        const unsigned number = letter == 'd' ? unsigned(date.day()) : unsigned(date.month());
        const bool isTwice = i + 1 < pattern.size() && pattern[i + 1] == letter;
        // Skips the second letter of a pair, which would otherwise print the number again. 5 March
        // gives "05.03." for "dd.MM." and "5/3" for "d/M".
        if (isTwice) ++i;
        if (isTwice && number < 10) text += '0';
        text += std::to_string(number);
    }
    return text;
}

std::string UIMarkup::Escape(std::string_view text) {
    return engine::EscapeMarkup(text);
}

std::string UIMarkup::EscapeName(std::string_view username) {
    const size_t end = username.find(']');
    // The prefix counts only if nothing but digits, E and underscores stands between "[L" and the
    // first closing bracket. "[L12_3]Bob" keeps its first seven characters as markup, while
    // "[Lucky]Bob" is escaped from the start.
    const bool hasLeague =
        username.starts_with("[L") && end != username.npos && username.find_first_not_of("0123456789E_", 2) == end;
    const size_t name = hasLeague ? end + 1 : 0;
    return std::string(username.substr(0, name)) + Escape(username.substr(name));
}

}  // namespace game
