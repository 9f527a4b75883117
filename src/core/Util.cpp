/*
 * Helpers that empty a string, draw a random float and take a player's id from a JSON reply. The
 * last calls back only with an id it could read.
 */
#include "core/Util.h"

#include <random>

#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"

namespace game::Util {

void ClearStringBuilder(std::string& builder) {
    builder.clear();
    if (builder.capacity() <= MAX_STRING_BUILDER_CAPACITY) return;
    // clear() keeps the memory, so an outsized block is swapped away and freed with smaller.
    std::string smaller;
    smaller.reserve(MAX_STRING_BUILDER_CAPACITY);
    builder.swap(smaller);
}

float UnseededRandomFloat() {
    static std::minstd_rand source{std::random_device()()};
    return std::uniform_real_distribution<float>(0, 1)(source);
}

void GetIDFromCreatePlayerCall(std::string_view replyText, const std::function<void(int32_t)>& callback) {
    const JsonValue reply = JsonDeserialize(replyText);
    const JsonValue& user = reply["data"]["user"];
    if (!user.IsMap()) return;
    // Going through text accepts both 12 and "12"; -1 counts as unreadable.
    const int32_t id = ParseNumber<int32_t>(user["id"].ToText()).value_or(-1);
    if (id == -1) {
        DBG::Log("Error in user data returned from server", DBG::ERROR, DBG::Server);
        return;
    }
    callback(id);
}

}  // namespace game::Util
