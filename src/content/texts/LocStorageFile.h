#pragma once

#include <cstdint>
#include <fstream>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

using LocTexts = SmallerDictionary<LocID, std::string>;

// Keeps the texts of a language on disk: memory holds where each lies, and those that were asked for. When the disk
// fails, memory holds them all.
class LocStorageFile {
  public:
    explicit LocStorageFile(std::string path);  // clears the file

    // Replaces everything. A failure is also reported to the player.
    void StoreDictionary(const LocTexts& texts);
    // After Dispose, returns true and an empty text for every id.
    bool TryGetValue(LocID id, std::string& text);
    LocTexts* GetCacheDictionary() { return m_isOpen ? &cache : nullptr; }
    void Dispose();

  private:
    struct Place {
        LocID id;
        int32_t offset;
    };
    bool WriteTexts(const LocTexts& texts);
    bool ReadTextAt(int32_t offset, std::string& text);

    std::string m_path;
    std::fstream fileStream;
    bool m_isOpen = true;
    LocTexts cache;
    std::vector<Place> fileOffsets;  // by id
};

}  // namespace game
