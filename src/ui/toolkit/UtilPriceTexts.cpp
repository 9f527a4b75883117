/*
 * Turns amounts into label text, with delimiters, a currency icon and, where needed, the error
 * colour or a cap.
 */
#include "ui/toolkit/UtilPriceTexts.h"

#include "config/settings/MuseumSettings.h"
#include "core/text/NumericFormatter.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

std::string Util::FormatPrice(int32_t amount, TagEnum currency) {
    // Passing the amount as held keeps the price out of the error colour.
    return FormatPrice(amount, currency, amount);
}

std::string Util::FormatPrice(int32_t amount, TagEnum currency, int32_t held) {
    const std::string number = NumericFormatter::ToDelimitedString(amount);
    return (held < amount ? Extensions::Colorized(number, UIMarkup::errorColor) : number) +
           UIMarkup::GetResourceTextIcon(currency);
}

std::string Util::FormatItemCount(int32_t count) {
    const int32_t limit = GlobalVars::CurrencyOverflowLimit;
    // With a limit of 999, 999 stays and 1000 becomes "999+". A limit of zero or less disables the
    // cap.
    if (limit > 0 && count > limit) return NumericFormatter::ToDelimitedString(limit) + "+";
    return NumericFormatter::ToDelimitedString(count);
}

}  // namespace game
