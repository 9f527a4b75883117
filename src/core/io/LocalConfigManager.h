/*
 * Lets one list of fields, the sync callback, serve for defaults, loading and storing, so that the
 * three can't drift apart. SyncVar is where they part: it branches on the mode that Run has set
 * and converts through ToStored and FromStored, which choose the stored form by the field's type
 * at compile time. Those two mirror each other, so a change to the form that one writes needs the
 * same change in what the other reads.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"

namespace game {

// The first half holds only for std::optional itself, so a std::vector of records, which has a
// value_type too, doesn't match.
template <class T>
concept OptionalJsonRecord =
    std::same_as<T, std::optional<typename T::value_type>> && JsonRecord<typename T::value_type>;

// The fields of a settings object. Its sync callback calls SyncVar once for every field, with key and default.
// Depending on the current mode, SyncVar sets the default, reads the field from a map, or writes it into one.
class LocalConfigManager {
  public:
    enum class SyncMode { NONE = 0, RESET_VARS = 1, READ_VARS = 2, WRITE_VARS = 3 };
    using SyncCallback = std::function<void(LocalConfigManager&)>;
    using SaveAllCallback = std::function<void()>;

    LocalConfigManager() = default;
    LocalConfigManager(SyncCallback syncCallback, SaveAllCallback saveAllCallback) {
        Init(std::move(syncCallback), std::move(saveAllCallback));
    }
    void Init(SyncCallback syncCallback, SaveAllCallback saveAllCallback);
    // Empty callbacks make each later run return at once and SaveAll return false.
    void Uninit() { Init({}, {}); }

    void ResetVars() { Run(SyncMode::RESET_VARS); }
    void ReadVars(const JsonValue& readDict);  // anything but a map gives every field its default
    void WriteVars(JsonValue& writeDict);
    bool SaveAll();

    // Booleans, numbers, texts, enumerations with ToText and FromText, and records. A record is stored as the text of
    // its own JSON, and an optional record that is missing as "null".
    template <class T>
    void SyncVar(T& field, std::string_view varName, const std::type_identity_t<T>& varDefaultValue);
    // Raises the count on a reset, where the comparison gives 1, and otherwise adds 0. No field is
    // touched.
    void SyncVarBreak(std::string_view) { mNumItems += mSyncMode == SyncMode::RESET_VARS; }

    int32_t GetNumItems() const { return mNumItems; }
    SyncMode GetSyncMode() const { return mSyncMode; }
    const SyncCallback& GetSyncCallback() const { return mSyncCallback; }
    const SaveAllCallback& GetSaveAllCallback() const { return mSaveAllCallback; }

  private:
    template <class T>
    static JsonValue ToStored(const T& field);
    template <class T>
    static bool FromStored(const JsonValue& stored, T& field, const T& defaultValue);
    static bool ReadClassOrStructFromString(const JsonValue& stored, JsonValue& value);
    static void LogMissing(std::string_view key, std::string_view defaultText);
    static void LogMisfit(std::string_view key, const char* type, std::string_view defaultText);
    void Run(SyncMode mode);

    SyncCallback mSyncCallback;
    SaveAllCallback mSaveAllCallback;
    SyncMode mSyncMode = SyncMode::NONE;
    int32_t mNumItems = 0;
    const JsonValue* mReadDict = nullptr;
    JsonValue* mWriteDict = nullptr;
};

// type_identity_t keeps the default out of the deduction of T, which then comes from the field
// alone. That lets a call pass "" as the default of a std::string.
template <class T>
void LocalConfigManager::SyncVar(T& field, std::string_view varName, const std::type_identity_t<T>& varDefaultValue) {
    switch (mSyncMode) {
        case SyncMode::NONE:
            return;
        case SyncMode::RESET_VARS:
            field = varDefaultValue;
            ++mNumItems;
            return;
        case SyncMode::WRITE_VARS:
            if (mWriteDict) mWriteDict->Set(varName, ToStored(field));
            return;
        case SyncMode::READ_VARS:
            break;
    }
    // The default goes in before the lookup, so the early returns below leave a usable field.
    // Without a dictionary that happens silently.
    field = varDefaultValue;
    if (!mReadDict) return;
    // A lambda, so that the default is turned into text only when a message needs it.
    const auto defaultText = [&] { return ToStored(varDefaultValue).ToText(); };
    const JsonValue* stored = mReadDict->Find(varName);
    if (!stored) return LogMissing(varName, defaultText());
    if (FromStored<T>(*stored, field, varDefaultValue)) return;
    // A failed conversion may have changed part of the field, so the default is set once more.
    field = varDefaultValue;
    LogMisfit(varName, detail::JsonTypeName<T>(), defaultText());
}

template <class T>
JsonValue LocalConfigManager::ToStored(const T& field) {
    if constexpr (std::is_enum_v<T>) {
        return std::string(ToText(field));
    } else if constexpr (OptionalJsonRecord<T>) {
        // This is a text holding the word null. FromStored parses it back into a null value, which
        // leaves the optional empty.
        return field ? ToStored(*field) : JsonValue("null");
    } else if constexpr (JsonRecord<T>) {
        return Util::JsonSerialize(field.ToJson());
    } else {
        return field;
    }
}

template <class T>
bool LocalConfigManager::FromStored(const JsonValue& stored, T& field, const T& defaultValue) {
    if constexpr (std::is_enum_v<T>) {
        // Text that names no value yields the default and still counts as read, so no misfit is
        // logged for an enumeration.
        field = RVGUtil::ParseEnumDefault(stored.ToText(), defaultValue);
        return true;
    } else if constexpr (OptionalJsonRecord<T>) {
        JsonValue value;
        // SyncVar has already put the default in, which may hold a record. Emptying the field
        // first makes a stored "null" come back as an empty optional.
        field.reset();
        return ReadClassOrStructFromString(stored, value) && (value.IsNull() || field.emplace().FromJson(value));
    } else if constexpr (JsonRecord<T>) {
        JsonValue value;
        return ReadClassOrStructFromString(stored, value) && detail::CoerceJson(value, field);
    } else {
        return detail::CoerceJson(stored, field);
    }
}

}  // namespace game
