/*
 * Converts single values of a server record into the typed fields of an offer. ReadOfferFields in
 * the header picks the overload by the type of the member, and stops at the first one that returns
 * false.
 */
#include "liveops/offers/OfferFields.h"

#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/inbox/MysteryBox.h"

namespace game {
namespace {

template <class T>
bool TakeNumber(const JsonValue& value, T& field) {
    // The field is written only on success, so an unusable value leaves the earlier one in place.
    const auto number = value.To<T>();
    if (number) field = *number;
    return number.has_value();
}

}  // namespace

const JsonValue* FindOfferValue(const JsonValue& record, const char* key) {
    return record.Find(key);
}

bool ReadOfferValue(const JsonValue& value, std::string& field) {
    // A text is never rejected: a value of another type empties the field, even if an earlier key
    // had filled it.
    field = value.IsText() || value.IsMap() ? TextInLanguage(value) : std::string();
    return true;
}

bool ReadOfferValue(const JsonValue& value, int32_t& field) {
    return TakeNumber(value, field);
}

bool ReadOfferValue(const JsonValue& value, int64_t& field) {
    return TakeNumber(value, field);
}

bool ReadOfferValue(const JsonValue& value, bool& field) {
    // Numbers serve as flags too: 0 is false, while 1 and 0.5 are true.
    if (!value.IsBool() && !value.IsNumber()) return false;
    field = value.IsBool() ? value.ToBool() : value.ToDouble() != 0;
    return true;
}

bool ReadOfferValue(const JsonValue& value, DateTime& field) {
    if (!value.IsInteger()) return false;
    field = FromEpochMilliseconds(value.ToLong());
    return true;
}

void LogBadOffer(const JsonValue& record, const char* key) {
    DBG::Log("[Offers] An offer is left out: '{0}' makes no sense. id={1} hash={2}", DBG::ERROR, DBG::Player, key,
             record["id"].ToText(record["saleId"].ToText()), record["dataHash"].ToText());
}

}  // namespace game
