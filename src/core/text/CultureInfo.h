#pragma once

#include <string>
#include <string_view>

namespace game {

// How the players of one language and country write numbers and order names. Digits are always 0 to 9.
struct CultureInfo {
    std::string Name = "en-US";
    std::string GroupSeparator = ",";
    std::string DecimalSeparator = ".";
    std::string NegativeSign = "-";
    std::string PercentSign = "%";  // behind a number, with the space that some languages put before it
    int GroupSize = 3;              // of the last group of the whole part
    int SecondaryGroupSize = 3;     // of all groups before it

    // The culture of a language code of the game: "es-latm" is served by es-MX, an unknown code by en-US.
    static CultureInfo ForLanguage(std::string_view code);

    // The culture of the player's language. Set whenever the language is.
    static const CultureInfo& Current();
    static void SetCurrent(CultureInfo culture);

    // A number in the neutral form ("-1234567.50", with or without group separators) as this culture writes it.
    std::string Localize(std::string_view number) const;
    // Bytes that compare as the texts are ordered in a list: "Ähre" and "apple" come before "Zebra".
    std::string SortKey(std::string_view text) const;
};

}  // namespace game
