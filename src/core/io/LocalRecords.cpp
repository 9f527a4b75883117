/*
 * Turns the records of LocalData into JSON maps and back. Each FromJson passes its keys to
 * ReadRecordField, and they are the same keys that its ToJson writes, so a key has to change in
 * both places at once.
 */
#include "core/io/LocalRecords.h"

#include "core/io/UtilJson.h"

namespace game {
namespace {

// A missing key leaves the field as it is.
template <class T>
bool ReadRecordField(const JsonValue& saved, std::string_view key, T& field) {
    // A value that is no map fails outright, even though its keys would all be missing.
    return saved.IsMap() && (!saved.Has(key) || detail::CoerceJson(saved[key], field));
}

}  // namespace

bool LastKnownAllianceLawData::FromJson(const JsonValue& saved) {
    const bool fits = ReadRecordField(saved, "LastKnownAllianceId", LastKnownAllianceId) &&
                      ReadRecordField(saved, "LastKnownHighlightedLaw", LastKnownHighlightedLaw) &&
                      ReadRecordField(saved, "LastKnownLaws", LastKnownLaws) &&
                      ReadRecordField(saved, "NoKnownData", NoKnownData);
    // Runs even when the chain above stopped at a misfit, so the list has LAWS entries either way:
    // 30 stored laws gain 7 default ones, and 40 lose the last 3.
    LastKnownLaws.resize(LAWS);
    return fits;
}

JsonValue LastKnownAllianceLawData::ToJson() const {
    JsonValue laws = JsonValue::MakeList();
    for (const JsonValue& law : LastKnownLaws) laws.Append(law);
    return JsonValue::MakeMap({{"LastKnownAllianceId", LastKnownAllianceId},
                               {"LastKnownHighlightedLaw", int32_t{LastKnownHighlightedLaw}},
                               {"LastKnownLaws", std::move(laws)},
                               {"NoKnownData", NoKnownData}});
}

bool LastKnownRecruitFriendData::FromJson(const JsonValue& saved) {
    return ReadRecordField(saved, "LastSeenRecruitTab", LastSeenRecruitTab);
}

JsonValue LastKnownRecruitFriendData::ToJson() const {
    return JsonValue::MakeMap({{"LastSeenRecruitTab", LastSeenRecruitTab}});
}

}  // namespace game
