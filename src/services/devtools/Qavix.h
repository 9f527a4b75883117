#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The studio's diagnostics and test automation, which is off in this game: every operation of the facade does nothing
// and gives a neutral answer. Its records and its byte stream work.
namespace game {

class JsonValue;

struct Qavix {
    struct ActionId {
        std::string Name, SourceId;
        int32_t Id = 0;
        int64_t ResponseId = 0;
    };
    using ActionHandler = std::function<void(const ActionId& action, const JsonValue& arguments)>;
    using TextHandler = std::function<void(const std::string& text)>;

    static void Connect(std::string_view, int32_t) {}
    static void Disconnect() {}
    static bool IsConnected() { return false; }
    static void Flush() {}
    static void FlushEventsAndStats() {}
    static void Update(int32_t) {}
    static void UpdatePrimary(double) {}
    static void UpdateSecondary(double) {}
    static void AddSessionTag(std::string_view) {}
    static void RemoveSessionTag(std::string_view) {}
    static void SetSessionTimeToLive(int32_t) {}
    static std::string GetSessionID() { return {}; }
    static double GetTimeSinceInit() { return 0; }
    static void LogEvent(std::string_view, const JsonValue&) {}
    static void LogStat(std::string_view, double) {}
    static void SetFilterOutStatEnabled(std::string_view, bool) {}
    static void SetFilterOutEventEnabled(std::string_view, bool) {}
    static bool IsStatFilteredOut(std::string_view) { return false; }
    static bool IsEventFilteredOut(std::string_view) { return false; }
    static void SendActionResponse(const ActionId&, const JsonValue&) {}
    static void RegisterActionHandler(std::string_view, const ActionHandler&) {}
    static void SendDynamicContentUpdate(std::string_view, std::string_view, std::string_view) {}
    static void RegisterDynamicContentHandler(std::string_view, const TextHandler&) {}
    static void RegisterSessionUpdateCallback(const TextHandler&) {}
};

// Reports how long a scope has taken.
class QavixLogStatDurationOfScope {
  public:
    explicit QavixLogStatDurationOfScope(std::string name, double itsScalar = 1)
        : statName(std::move(name)), before(Qavix::GetTimeSinceInit()), scalar(itsScalar) {}
    ~QavixLogStatDurationOfScope() { Qavix::LogStat(statName, (Qavix::GetTimeSinceInit() - before) * scalar); }
    QavixLogStatDurationOfScope(const QavixLogStatDurationOfScope&) = delete;

  private:
    std::string statName;
    double before, scalar;
};

// --- the tests that the automation is told to run

enum class TestCaseParamType : int32_t { Number, String, Bool, File };

struct TestCaseParamSpec {
    int32_t fieldId = -1, fieldType = -1;  // a TestCaseParamType
    std::string fieldName, fieldDesc, fieldDefault, fieldRequired = "true";

    bool FromJson(const JsonValue& json);
    JsonValue ToJson() const;
};

struct TestCaseSpec {
    int64_t id = 0;
    std::string name, desc;
    std::vector<std::string> tags;
    std::vector<TestCaseParamSpec> params;

    bool FromJson(const JsonValue& json);
    JsonValue ToJson() const;
};

struct TestCaseListSpec {
    std::vector<TestCaseSpec> TestCases;

    static std::optional<TestCaseListSpec> FromJson(std::string_view text);  // none unless all of it is readable
    std::string ToJsonString() const;
};

// A stream of bytes in memory. One that begins over given bytes can't grow beyond them.
class QavixMemoryStream {
  public:
    enum class SeekOrigin { Begin, Current, End };

    explicit QavixMemoryStream(int32_t capacity = 0);
    explicit QavixMemoryStream(std::vector<uint8_t> bytes, bool isWritable = true);

    int32_t Length() const { return m_length; }
    int32_t Capacity() const { return static_cast<int32_t>(m_buffer.size()); }
    int32_t Position() const { return m_position; }
    std::vector<uint8_t> ToArray() const { return {m_buffer.begin(), m_buffer.begin() + m_length}; }

    int64_t Seek(int64_t offset, SeekOrigin origin);  // the new position; it may lie beyond the end
    void SetLength(int64_t length);                   // new bytes are zeros
    int32_t Read(uint8_t* bytes, int32_t count);      // how many there were
    int32_t ReadByte();                               // -1 at the end
    void Write(const uint8_t* bytes, int32_t count);
    void WriteByte(uint8_t byte) { Write(&byte, 1); }

  private:
    void Expand(int64_t size);

    std::vector<uint8_t> m_buffer;  // zeros behind the length
    int32_t m_length = 0, m_position = 0;
    bool m_isWritable = true, m_isExpandable = true;
};

}  // namespace game
