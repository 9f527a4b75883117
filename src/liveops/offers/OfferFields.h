#pragma once

#include <span>
#include <string>
#include <variant>

#include "core/DateTime.h"

namespace game {

class JsonValue;

// A field of an offer, by the key of the server's record.
template <class T>
struct OfferField {
    const char* key;
    std::variant<std::string T::*, int32_t T::*, int64_t T::*, bool T::*, DateTime T::*> place;
};

// Read one value. False: it makes no sense. Texts come as one text, or as a map by language.
bool ReadOfferValue(const JsonValue& value, std::string& field);
bool ReadOfferValue(const JsonValue& value, int32_t& field);
bool ReadOfferValue(const JsonValue& value, int64_t& field);
bool ReadOfferValue(const JsonValue& value, bool& field);
bool ReadOfferValue(const JsonValue& value, DateTime& field);  // milliseconds since 1970
const JsonValue* FindOfferValue(const JsonValue& record, const char* key);

// Sets the fields that the record has. If two keys set the same field, the later one wins. Returns the key of an
// invalid value, or null; the caller then rejects the whole offer.
template <class T>
const char* ReadOfferFields(const JsonValue& record, std::span<const OfferField<T>> fields, T& offer) {
    for (const OfferField<T>& field : fields) {
        const JsonValue* value = FindOfferValue(record, field.key);
        if (value && !std::visit([&](auto place) { return ReadOfferValue(*value, offer.*place); }, field.place))
            return field.key;
    }
    return nullptr;
}

// Logs why an offer is left out.
void LogBadOffer(const JsonValue& record, const char* key);

}  // namespace game
