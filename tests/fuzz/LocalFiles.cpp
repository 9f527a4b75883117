// Files that the game finds in its folder, whoever has written them, and links from outside. The first byte chooses.
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "content/texts/LocSerializer.h"
#include "engine/LocalNotifications.h"
#include "engine/Preferences.h"
#include "fuzz/ScratchFolder.h"
#include "server/ServerSaves.h"
#include "services/platform/DeepLinkHandler.h"

namespace {

using namespace game;

// Reading repairs the file, so that a second reading gives the same saves.
void ReadSaves(const std::string& path) {
    ServerSaves::Open(path);
    // Both start as the same empty map, so a difference can come only from what the two calls of
    // AddToLogin put in.
    JsonValue login = JsonValue::MakeMap(), again = login;
    ServerSaves::AddToLogin(login);
    ServerSaves::Open(path);
    ServerSaves::AddToLogin(again);
    if (!(again == login)) std::abort();
    ServerSaves::Open("");
}

void ReadPreferences(const std::string& path) {
    engine::Preferences::Open(path);
    // Tab, line break and backslash would break a format of plain lines unless they are escaped,
    // and they must come back whatever the file held before.
    engine::Preferences::SetText("name", "\t\n\\");
    if (!engine::Preferences::Save()) std::abort();
    engine::Preferences::Open(path);
    if (engine::Preferences::GetText("name") != "\t\n\\") std::abort();
}

void ReadTexts(const std::string& path) {
    LocTexts texts = LocSerializer::LoadDictionary(path);
    // The CSV reader then meets a table that already has an entry, besides whatever the dictionary
    // reader took from the same file.
    texts.Set(LocID{1}, "one");
    LocSerializer::LoadCSVIntoEnglish(path, texts);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const std::string& folder = ScratchFolder();
    const std::string path = folder + "/file";
    const char* text = reinterpret_cast<const char*>(data + 1);
    // The stream is a temporary, so it is flushed and closed at the end of this statement, before
    // a reader opens the path.
    std::ofstream(path, std::ios::binary | std::ios::trunc).write(text, static_cast<std::streamsize>(size - 1));
    switch (data[0] % 5) {
        case 0:
            ReadSaves(path);
            break;
        case 1:
            ReadPreferences(path);
            break;
        case 2:
            engine::LocalNotifications::Open(path);
            engine::LocalNotifications::Update();
            break;
        case 3:
            ReadTexts(path);
            break;
        default:
            DeepLinkHandler::GetParams({text, size - 1});
            break;
    }
    // Readers may leave other files beside the input. The folder is emptied, so that the next
    // input doesn't find them.
    for (const auto& file : std::filesystem::directory_iterator(folder)) std::filesystem::remove_all(file.path());
    return 0;
}
