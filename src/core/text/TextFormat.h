#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace game {

// One value of a message. Types of the game take part by an overload of ToText(value) in their own namespace.
class FormatArg {
  public:
    using Value = std::variant<std::string_view, std::string, bool, int64_t, uint64_t, float, double>;

    FormatArg(std::string_view text) : m_value(text) {}
    FormatArg(const std::string& text) : m_value(std::string_view(text)) {}
    FormatArg(const char* text) : m_value(text ? std::string_view(text) : std::string_view()) {}
    FormatArg(char character) : m_value(std::string(1, character)) {}
    FormatArg(std::same_as<bool> auto value) : m_value(value) {}
    FormatArg(float value) : m_value(value) {}
    FormatArg(double value) : m_value(value) {}
    template <std::signed_integral T>
    FormatArg(T value) : m_value(int64_t{value}) {}
    template <std::unsigned_integral T>
        requires(!std::same_as<T, bool>)
    FormatArg(T value) : m_value(uint64_t{value}) {}
    template <class T>
        requires requires(const T& value) { std::string(ToText(value)); }
    FormatArg(const T& value) : m_value(std::string(ToText(value))) {}

    const Value& Get() const { return m_value; }

  private:
    Value m_value;
};

namespace TextFormat {

// Fills numbered placeholders: "{0}", "{1:N0}", "{0:D2}", "{2,6:N3}". A placeholder without a value, and every other
// brace, stays in the text as it stands: messages come from translators and servers, and must never fail.
// Numbers look the same in every language ("1,234.5"); what players read in theirs comes from NumericFormatter.
std::string Format(std::string_view format, std::span<const FormatArg> args);
inline std::string Format(std::string_view format, std::initializer_list<FormatArg> args) {
    return Format(format, std::span<const FormatArg>(args.begin(), args.size()));
}
template <class... Args>
std::string Format(std::string_view format, const Args&... args) {
    return Format(format, {FormatArg(args)...});
}

// One value alone, in a standard form ("N2", "D3", "X2", "C") or a pattern of digits ("00", "0.##").
std::string FormatValue(const FormatArg& value, std::string_view form = {});

}  // namespace TextFormat
}  // namespace game
