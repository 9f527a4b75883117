#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>

#include "core/collections/SmallerDictionary.h"
#include "core/text/TextFormat.h"

namespace game {

// A cache of the texts of values. Entries are never removed, and any thread may use it.
template <class T>
class StringCache {
  public:
    static const std::string& Get(const T& value) {
        static std::mutex lock;
        static SmallerDictionary<T, std::unique_ptr<const std::string>> gCache;
        const std::lock_guard guard(lock);
        auto& text = gCache.GetOrAdd(value);
        if (!text) text = std::make_unique<const std::string>(TextFormat::FormatValue(value));
        return *text;
    }
};

// Texts and shared objects of small values, made once, for what is drawn anew in every frame.
struct RVGStringUtil {
    template <class T>
    using ValueObject = std::shared_ptr<const T>;

    static std::string ToStringCached(int32_t value);  // kept for 0 to 999
    static const std::string& ToStringCached(std::same_as<bool> auto value) { return BoolText(value); }
    template <class T>
        requires(!std::same_as<T, bool> && !std::same_as<T, int32_t>)
    static const std::string& ToStringCached(const T& value) {
        return StringCache<T>::Get(value);
    }
    static const std::string& ToHexStringCached(uint8_t value);  // "0a"
    static ValueObject<int32_t> ToObjectCached(int32_t value);   // shared for 0 to 999
    static ValueObject<bool> ToObjectCached(std::same_as<bool> auto value) { return BoolObject(value); }

  private:
    static const std::string& BoolText(bool value);
    static ValueObject<bool> BoolObject(bool value);
};

}  // namespace game
