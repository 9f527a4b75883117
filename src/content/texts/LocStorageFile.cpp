/*
 * Puts the texts of a language into one file and reads single ones back when they are asked for.
 * StoreDictionary empties memory and has WriteTexts fill the file and the index of offsets.
 * TryGetValue then asks the cache, next the index, and only then the file by way of ReadTextAt,
 * whose result it adds to the cache. Writing and reading share one stream, so both clear its error
 * state and seek before they use it. Dispose is final: nothing sets m_isOpen again.
 */
#include "content/texts/LocStorageFile.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <limits>
#include <sstream>
#include <string_view>
#include <unordered_map>

#include "app/Main.h"
#include "app/loading/MainContent.h"
#include "config/bxml/BXmlBinary.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBG.h"

namespace game {

LocStorageFile::LocStorageFile(std::string path) : m_path(std::move(path)) {
    errno = 0;
    fileStream.open(m_path, std::ios::in | std::ios::out | std::ios::trunc | std::ios::binary);
    if (!fileStream.is_open())
        DBG::Log("[Localization] Error creating storage file {0}: {1}", DBG::ERROR, DBG::Localization, m_path,
                 std::strerror(errno));
}

// Each distinct text once, as its length and its bytes.
bool LocStorageFile::WriteTexts(const LocTexts& texts) {
    std::ostringstream content;
    BXmlBinaryWriter writer(content);
    // The keys are views of the strings in texts, which must stay unchanged while this runs.
    std::unordered_map<std::string_view, int32_t> offsets(static_cast<size_t>(texts.Count()) / 2);
    fileOffsets.reserve(static_cast<size_t>(texts.Count()));
    for (const auto& [id, text] : texts) {
        // Ids with equal texts share one offset. If "Play" is the first text, it takes 5 bytes
        // (length 4, then 4 letters), so the next distinct text starts at 5.
        const auto [place, isNew] = offsets.try_emplace(text, 0);
        if (isNew) {
            const std::streamoff offset = content.tellp();
            if (offset > std::numeric_limits<int32_t>::max()) {
                // StoreDictionary passes errno on, so this refusal needs an error number of its
                // own.
                errno = EFBIG;
                return false;
            }
            place->second = static_cast<int32_t>(offset);
            writer.WriteText(text);
        }
        fileOffsets.push_back({id, place->second});
    }
    // TryGetValue finds an id by binary search, which needs this order.
    std::ranges::sort(fileOffsets, {}, &Place::id);
    const std::string_view bytes = content.view();
    fileStream.clear();
    fileStream.seekp(0);
    fileStream.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    fileStream.flush();
    return fileStream.good();
}

void LocStorageFile::StoreDictionary(const LocTexts& texts) {
    if (!m_isOpen) return;
    cache.Clear();
    fileOffsets.clear();
    if (!fileStream.is_open()) {  // logged by the constructor; with all texts here the player need not know
        cache = texts;
        return;
    }
    errno = 0;
    if (WriteTexts(texts)) return;
    // Taken at once, because later calls may change errno, and the queued lambda runs after this
    // method has moved on.
    const int error = errno;
    fileOffsets.clear();
    cache = texts;
    MainThreadQueue::Enqueue([error] { Main::OnLocLoadFailed(error); });
}

bool LocStorageFile::ReadTextAt(int32_t offset, std::string& text) {
    constexpr int MOST_LENGTH_BYTES = 5;
    fileStream.clear();
    fileStream.seekg(offset);
    uint64_t length = 0;
    for (int i = 0;; ++i) {
        const int byte = fileStream.get();
        if (byte < 0 || i == MOST_LENGTH_BYTES) return false;
        // Each byte carries 7 bits, the lowest first, and its top bit says that another follows.
        // AC 02 gives 0x2C + (2 << 7) = 44 + 256 = 300.
        length |= static_cast<uint64_t>(byte & 0x7F) << (7 * i);
        if (!(byte & 0x80)) break;
    }
    // Five bytes can carry 35 bits, so a damaged length is refused here before it becomes a huge
    // allocation.
    if (length > static_cast<uint64_t>(std::numeric_limits<int32_t>::max())) return false;
    text.resize(length);
    fileStream.read(text.data(), static_cast<std::streamsize>(length));
    return fileStream.good();
}

bool LocStorageFile::TryGetValue(LocID id, std::string& text) {
    text.clear();
    if (!m_isOpen) return true;
    if (const std::string* known = cache.Find(id)) {
        text = *known;
        return true;
    }
    const auto place = std::ranges::lower_bound(fileOffsets, id, {}, &Place::id);
    if (place == fileOffsets.end() || place->id != id) return false;
    if (ReadTextAt(place->offset, text)) {
        cache.Add(id, text);
    } else {
        // A failed read may leave a part of the text. The id is known nevertheless, so the answer
        // stays true; nothing is cached, and the next call tries the file again.
        text.clear();
        DBG::Log("[Localization] Error reading storage file: {0}", DBG::ERROR, DBG::Localization, m_path);
    }
    return true;
}

void LocStorageFile::Dispose() {
    if (!m_isOpen) return;
    m_isOpen = false;
    fileStream.close();
    cache.Clear();
    fileOffsets.clear();
}

}  // namespace game
