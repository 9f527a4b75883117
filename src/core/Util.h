#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Shared declarations of Util. Its operations are declared in one header per topic (UtilWaits.h, UtilScene.h).
namespace game {

enum class TagEnum : uint16_t;
class JsonValue;

namespace Util {

inline constexpr int32_t MAX_QUERIES_PER_SEARCH = 4;
inline constexpr int32_t MAX_STRING_BUILDER_CAPACITY = 512;
inline constexpr char InventorySeparator = '!';
inline constexpr float KIT2D_MAX_FOOTPRINT_X = 3.0f;
inline constexpr float PARTIAL_GRID_OFFSET = 0.4f;  // of positions on partly blocked cells

// Rounded as the game's rules have them.
inline constexpr float sin11_25 = 0.195f;
inline constexpr float sin22_5 = 0.38f;
inline constexpr float sin33_75 = 0.555f;
inline constexpr float sin45 = 0.707f;
inline constexpr float sin56_25 = 0.831f;
inline constexpr float sin67_5 = 0.92f;
inline constexpr float sin78_75 = 0.981f;

extern const std::array<TagEnum, 2> m_allBoosterTypes;

// A walk along a straight line, step by step.
struct LineWalkInfo {
    float curX, curY;
    float x0, x1, y0, y1;
    float dx, dy;
    float curError;
    float sx, sy;
};

// Clears a buffer for reuse, and frees its memory if it has grown large.
void ClearStringBuilder(std::string& builder);

float UnseededRandomFloat();  // 0 to 1, from none of the game's streams

// For visuals only: battles must not use it, because it isn't repeatable.
template <class T>
void ShuffleList(std::vector<T>& list) {
    const size_t count = list.size();
    for (size_t i = 0; i < count; ++i) {
        const size_t j = i + static_cast<size_t>(UnseededRandomFloat() * static_cast<float>(count - i));
        std::swap(list[i], list[std::min(j, count - 1)]);
    }
}

std::vector<TagEnum> GetNationKeys();
void InitPlayer();
// Reads the new player's id from the server's reply. Without a valid one it logs and doesn't call back.
void GetIDFromCreatePlayerCall(std::string_view replyText, const std::function<void(int32_t)>& callback);
inline void SendWelcomeInboxMail() {}

// Maps of raids are written by developers only: a release client refuses.
void LoadMasterRaidMapData(const std::string& name, std::function<void(const JsonValue&)> onComplete);
void UpdateMasterRaidMapData(const std::string& name, const JsonValue& data);
void InsertMasterRaidMapData(const std::string& name, const JsonValue& data);

// An alert of the system with one button. Gives its id.
int32_t ShowNativeAlertWithMsgAndBtn(const std::string& title, const std::string& message, const std::string& button,
                                     std::function<void()> callback);

}  // namespace Util
}  // namespace game
