/*
 * Finds the newest config and text files in the served folder and tells clients their versions.
 * Versions exist only in the file names, so each request lists the folder anew and keeps no state.
 * Folder names come from the request and go through ResolveServedFile before anything is listed. A
 * version of -1 means that no file was found.
 */
#include "features/Content.h"

#include <charconv>
#include <filesystem>
#include <optional>

namespace gameserver {
namespace {

namespace fs = std::filesystem;

struct VersionedFile {
    int32_t version = -1;
    std::string path;  // below the served folder
    int64_t size = 0;
};

// The newest file whose name is the prefix, a number, and the ending.
VersionedFile FindNewest(const std::string& root, const std::string& folder, const std::string& prefix,
                         std::string_view ending) {
    VersionedFile newest;
    // The folder comes from a request.
    const std::string place = ResolveServedFile(root, folder);
    // If the folder can't be resolved or opened, the iterator reports it in `error` and is at its
    // end at once, so the result keeps version -1.
    std::error_code error;
    for (const fs::directory_entry& entry :
         fs::directory_iterator(place.empty() ? fs::path() : fs::path(place), error)) {
        const std::string name = entry.path().filename();
        if (!name.starts_with(prefix) || !name.ends_with(ending)) continue;
        int32_t version = -1;
        const char* end = name.data() + name.size() - ending.size();
        // The whole text between prefix and ending must be a number: "en_12.csv.gz" gives 12,
        // "en_12b.csv.gz" is skipped. Numbers are compared, so 10 beats 9.
        const auto [stop, problem] = std::from_chars(name.data() + prefix.size(), end, version);
        if (problem != std::errc() || stop != end || version <= newest.version) continue;
        newest = {version, folder + '/' + name, static_cast<int64_t>(entry.file_size(error))};
    }
    return newest;
}

VersionedFile FindTexts(const Call& call, const std::string& pool, const std::string& language) {
    return FindNewest(call.filesFolder, "Loc/" + pool + '/' + language, language + '_', ".csv.gz");
}

void AddTexts(JsonValue& reply, const std::string& language, const VersionedFile& texts) {
    reply.Set("loc_filename", language + '_' + std::to_string(texts.version));
    reply.Set("loc_filesize", texts.size);
}

}  // namespace

std::string ResolveServedFile(const std::string& folder, const std::string& path) {
    std::error_code error;
    const fs::path root = fs::canonical(folder, error);
    if (error || path.find('\0') != path.npos) return {};
    // relative_path drops a leading slash, which would otherwise replace the root. canonical
    // resolves links and "..", and fails if nothing exists there.
    const fs::path place = fs::canonical(root / fs::path(path).relative_path(), error);
    if (error) return {};
    const fs::path below = place.lexically_relative(root);
    // Compares whole path components, so a sibling folder whose name merely begins like the root's
    // counts as outside.
    return below.empty() || *below.begin() == ".." ? std::string() : place.string();
}

Reply GetTextFileInfo(Call& call) {
    const std::string language = call.body["language"].ToText();
    const VersionedFile texts = FindTexts(call, call.body["asset_pool"].ToText(), language);
    if (texts.version == -1) return Reply::Decline("no such language");
    Reply reply{.data = JsonValue::MakeMap()};
    AddTexts(reply.data, language, texts);
    return reply;
}

void AddContentVersions(Call& call, JsonValue& reply) {
    const JsonValue& login = call.body;
    const VersionedFile config = FindNewest(call.filesFolder, "configs/" + login["assetPool"].ToText(),
                                            std::to_string(login["majorVersion"].ToInt()) + '_', ".bxml.gz");
    // Any difference is reported, so a client with a higher number is told as well.
    if (config.version != -1 && config.version != login["minorVersion"].ToInt(-1)) {
        reply.Set("minor_version", config.version);
    }
    const std::string language = login["language"].ToText();
    const VersionedFile texts = FindTexts(call, login["assetPool"].ToText(), language);
    if (texts.version != -1 && texts.version != login["locVersion"].ToInt(-1)) AddTexts(reply, language, texts);
}

static const RouteTable CONTENT_ROUTES = {
    {"POST", "loc_filesize", GetTextFileInfo},
};

}  // namespace gameserver
