#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace game {

enum class TagEnum : uint16_t;

// Markup for interface texts: colours ("[FFFF00]…[-]") and small pictures ("[coin]") as labels read
// them, and times as players read them.
struct UIMarkup {
    // clang-format off
    static constexpr std::string_view
        goldIcon = "[coin]", goldLargeIcon = "[coinlarge]", foodIcon = "[food]", foodLargeIcon = "[foodlarge]",
        oilIcon = "[oil]", oilLargeIcon = "[blueskull]", gemsIcon = "[crown]", gemsLargeIcon = "[crown_big]",
        rubiesIcon = "[ruby]", rubiesLargeIcon = "[rubylarge]", fragmentsIcon = "[fragment]",
        suppliesIcon = "[tools]", unlock1Icon = "[researcher]", unlock2Icon = "[benefactor]",
        levelup1Icon = "[blueprint]", damageDoneIcon = "[boom]", buildersIcon = "[work]", timeIcon = "[time]",
        pyramidIcon = "[wpyr]", colossusIcon = "[wcol]", xpIcon = "[xp]", collectibleIcon = "[chest]",
        videoIcon = "[video]", treasureIcon = "[treasure]", chargeUpIcon = "[chargeup]", manualIcon = "[manual]",
        wallManualIcon = "[wallmanual]", orvaneManualIcon = "[orvanemanual]", speedUpMediumIcon = "[speedup2]",
        eventXPIcon = "[eventxp]", eventRPIcon = "[eventrp]", vipIcon = "[vip]";
    // Of the fourteen trade goods, collectible_type1 first.
    static constexpr std::array<std::string_view, 14> collectibleTypeIcons{
        "[fruit]", "[grain]", "[diamond]", "[metal]", "[leather]", "[fur]", "[tea]",
        "[timber]", "[cheese]", "[salt]", "[scrolls]", "[silk]", "[porcelain]", "[marble]"};

    static constexpr std::string_view
        endMarkup = "[-]", goldColor = "[FFFF00]", foodColor = "[FF00FF]", oilColor = "[7dd5a0]",
        gemsColor = "[00FF00]", baseColor = "[FFFFFF]", white = "[FFFFFF]", errorColor = "[f65940]",
        darkRedColor = "[D05648]", darkGreenColor = "[61B600]", successColor = "[83ff97]", grayColor = "[888888]",
        blueColor = "[3C82BE]", yellowColor = "[FBD35B]", brownColor = "[3E2614]", darkBrownColor = "[5A4231]",
        darkPaleGreenColor = "[4C9430]", beigeBodyColor = "[DAB885]", beigeTitleColor = "[FFFCD5]",
        lightblueColor = "[74D7E1]", lightPurpleColor = "[b387ff]", timedquestblueColor = "[00c0ff]",
        lightgrayColor = "[cccccc]", marketgrayColor = "[666666]", transColor = "[FF00FF]",
        emphasisColor = "[418b0b]", captchaColor = "[ffc000]", upgradeColor = "[5DF75D]", playerColor = "[1AFFFF]",
        goodColor = "[94B2F7]", badColor = "[DE8A8A]", bonusAgainstDarkBrownColor = "[009000]",
        selectedItemNameColor = "[fffcd5]", levelColor = "[ffe114]", titleColor = "[DDDD99]", greenColor = "[83ff97]",
        orangeColor = "[FFCC04]", bonusColor = "[00FF00]", commonColor = "[FFFFFF]", commonColorDead = "[9C9C9C]",
        uncommonColor = "[40ff26]", uncommonColorDead = "[276227]", rareColor = "[09F5FF]",
        rareColorDead = "[205F62]", legendaryColor = "[FFD13A]", legendaryColorDead = "[694D02]",
        discountColor = "[FFCC04]";
    // clang-format on

    // --- resources; what has no such thing gives an empty text
    static std::string GetResourceTextIcon(TagEnum key);
    static std::string GetResourceTextColor(TagEnum key);
    static std::string GetResourceXmlId(TagEnum resourceKey, bool preferSmallIcon = false);  // "xp" if it has none
    static std::string GetResourceTextName(TagEnum key);
    static std::string GetSocialNetworkName(std::string_view name);
    static std::string GetLeagueTextIcon(int32_t league, int32_t division, int32_t season);

    // --- durations, in seconds
    // The two largest units ("2d 3h"), or every one that isn't zero.
    static std::string GetTimeString(double seconds, bool showAll = false);
    static std::string GetRoundedTimeString(double seconds);
    static std::string GetTimeStringSansSeconds(double seconds);  // from weeks down to minutes
    // Whether the text for the new time may differ from that for the old one.
    static bool HasTimeChangedEnoughToUpdateString(int64_t beforeSeconds, int64_t afterSeconds, bool showAll = false);
    static std::string GetAutoOpenTimeString(int32_t seconds);  // days left until then, by the server's clock
    static std::string GetDateStringSansYear(double seconds);   // since 1970

    // Texts of players and servers inside a label that reads markup: brackets stay brackets.
    static std::string Escape(std::string_view text);
    static std::string EscapeName(std::string_view username);  // keeps the league's symbol in front of it
};

}  // namespace game
