/*
 * Loads and saves text files below the data folder, and computes digests that tell whether data
 * has changed. Names pass through GetDataFilePath, which builds the path or refuses, and an empty
 * path stops the caller before it touches a file. Digests come in two kinds: a plain SHA-1 of a
 * file or text, and a salted MD5 stored next to the data with the seed needed to compute it again.
 * AddMapDigests and CheckMapDigests apply the salted kind to parts of a battle's map.
 */
#include "core/io/UtilFiles.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <random>

#include "core/UtilPlatform.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "core/text/Utf8.h"
#include "engine/Assets.h"
#include "engine/Files.h"
#include "engine/graphics/Picture.h"

namespace game::Util {

namespace {

// The names of a map's member, of its digest and of its seed. Maps that were stored under other
// names fail the check, so a change here needs a plan for them.
struct MapDigest {
    const char *part, *digest, *seed;
};
constexpr MapDigest MAP_DIGESTS[] = {{"entities", "a", "b"}, {"player", "c", "d"}};

constexpr uint32_t SAVE_HASH_MASK = 0x5A3C96E1;

// Serves for one digest: any number of Add calls, then a single Finish, after which the OpenSSL
// context takes no more data.
class Digest {
  public:
    explicit Digest(const EVP_MD* kind) : m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
        EVP_DigestInit_ex(m_context.get(), kind, nullptr);
    }
    void Add(std::string_view bytes) { EVP_DigestUpdate(m_context.get(), bytes.data(), bytes.size()); }
    std::vector<uint8_t> Finish() {
        std::vector<uint8_t> bytes(EVP_MAX_MD_SIZE);
        unsigned length = 0;
        EVP_DigestFinal_ex(m_context.get(), bytes.data(), &length);
        bytes.resize(length);
        return bytes;
    }

  private:
    std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> m_context;
};

std::string ToUpperHex(const std::vector<uint8_t>& bytes) {
    std::string text;
    for (const uint8_t byte : bytes) text += fmt::format("{:02X}", byte);
    return text;
}

// Each UTF-16 unit beyond ASCII counts as "?", so "é" gives one and a character made of two units
// gives two.
std::string AsciiOf(std::string_view text) {
    std::string ascii;
    for (const char16_t unit : ToUtf16(text)) ascii += unit < 128 ? static_cast<char>(unit) : '?';
    return ascii;
}

std::string SaltedHash(std::string_view fileData, int32_t random, int32_t seed) {
    Digest md5(EVP_md5());
    md5.Add(std::to_string(random));
    md5.Add(AsciiOf(fileData));
    md5.Add(std::to_string(seed));
    std::string hash;
    // The bytes are written as decimal numbers without padding or separator: 7 and 255 give
    // "7255". Stored hashes are compared as text, so this form has to stay.
    for (const uint8_t byte : md5.Finish()) hash += std::to_string(byte);
    return hash;
}

// XOR is its own inverse, so the same call makes the stored seed from the random number and finds
// the number again: 1 gives 0x5A3C96E0, and that gives 1.
int32_t MaskSaveSeed(int32_t value) {
    return static_cast<int32_t>(static_cast<uint32_t>(value) ^ SAVE_HASH_MASK);
}

// A file in the folder of the data folder, or nothing when a name would lead out of it.
std::string GetDataFilePath(std::string_view folder, std::string_view fileName) {
    const std::string_view parent = "..";
    // Refuses ".." anywhere in the folder, even inside a longer name, and a NUL, at which the
    // system would end the path.
    if (!IOUtil::IsPlainFileName(fileName) || folder.starts_with('/') || folder.find('\0') != std::string_view::npos ||
        folder.find(parent) != std::string_view::npos) {
        DBG::Log("Not the name of a local file: \"{0}\" in \"{1}\"", DBG::ERROR, DBG::Player, fileName, folder);
        return {};
    }
    // Nothing is put between folder and name, so a folder that isn't empty must end with a slash.
    // Names come without the ".txt".
    return fmt::format("{}{}{}.txt", IOUtil::PersistentDataPath(), folder, fileName);
}

}  // namespace

std::optional<std::string> loadFromFile(std::string_view fileName, std::string_view) {
    const std::string resource = GetDataFilePath(RESOURCES_PATH, fileName);
    if (resource.empty()) return IsMobileDevice() ? std::nullopt : std::optional<std::string>("");
    // A file in the data folder wins over a built-in text of the same name. The save path is tried
    // last, and on mobile devices only.
    if (auto text = IOUtil::ReadTextFile(resource)) return text;
    if (const auto builtIn = engine::Assets::Load<std::string>("maps/" + std::string(fileName))) return *builtIn;
    if (IsMobileDevice()) return IOUtil::ReadTextFile(IOUtil::GetSavePath(fileName));
    return "";
}

bool saveToFile(std::string_view data, std::string_view fileName, std::string_view path) {
    const std::string folder = path.empty() ? std::string(RESOURCES_PATH) : EnsureSubdirFormat(path);
    const std::string file = GetDataFilePath(folder, fileName);
    if (file.empty()) return false;
    DBG::Log("Writing file to: {0}", DBG::INFO, DBG::Player, file);
    return engine::WriteFileAtomically(file, data);
}

std::string EnsureSubdirFormat(std::string_view subdir) {
    std::string folder(subdir);
    for (char& c : folder) {
        if (c == '\\') c = '/';
    }
    // The closing slash is added before a leading one is removed, so both "" and "/" end up empty,
    // which means the data folder itself. "\saves\old" becomes "saves/old/". Only one leading
    // slash goes: "//a" keeps one, and GetDataFilePath refuses it.
    if (!folder.ends_with('/')) folder += '/';
    if (folder.starts_with('/')) folder.erase(0, 1);
    return folder == "/" ? std::string() : folder;
}

void GetHashForFile(std::string_view fileData, std::string& hash, int32_t& seedhash) {
    std::random_device device;
    const int32_t random = std::uniform_int_distribution<int32_t>(1, 0x7FFFFFFE)(device);
    seedhash = MaskSaveSeed(random);
    hash = SaltedHash(fileData, random, seedhash);
}

bool CheckHashForFile(std::string_view fileData, std::string_view hash, int32_t seed) {
    return SaltedHash(fileData, MaskSaveSeed(seed), seed) == hash;
}

void AddMapDigests(JsonValue& map) {
    for (const MapDigest& one : MAP_DIGESTS) {
        std::string digest;
        int32_t seed = 0;
        // Each part is hashed by its serialized text, so JsonSerialize must write equal values
        // alike, or CheckMapDigests would reject an unchanged map.
        GetHashForFile(JsonSerialize(map[one.part]), digest, seed);
        map.Set(one.digest, digest);
        map.Set(one.seed, seed);
    }
}

bool CheckMapDigests(const JsonValue& map) {
    return std::ranges::all_of(MAP_DIGESTS, [&map](const MapDigest& one) {
        const std::optional<int32_t> seed = map[one.seed].To<int32_t>();
        // A missing part fails, as does a seed that is missing or doesn't fit 32 bits.
        return !map[one.part].IsNull() && seed &&
               CheckHashForFile(JsonSerialize(map[one.part]), map[one.digest].ToText(), *seed);
    });
}

std::string CalculateFileSHA1(const std::string& path) {
    std::ifstream file = IOUtil::OpenRead(path);
    Digest sha1(EVP_sha1());
    std::array<char, 65536> chunk;
    // The last, shorter chunk makes the read fail but still counts, hence the look at gcount.
    while (file.read(chunk.data(), chunk.size()) || file.gcount() > 0) {
        sha1.Add({chunk.data(), static_cast<size_t>(file.gcount())});
    }
    // A file that couldn't be opened never reaches its end, which sets it apart from an empty
    // file, whose digest is valid.
    if (file.eof() && !file.bad()) return ToUpperHex(sha1.Finish());
    DBG::Log("Can't read the file {0}", DBG::ERROR, DBG::Main, path);
    return {};
}

std::string CalculateStringSHA1(std::string_view value) {
    Digest sha1(EVP_sha1());
    sha1.Add(value);
    return ToUpperHex(sha1.Finish());
}

std::istringstream GenerateStreamFromString(std::string_view s) {
    return std::istringstream(std::string(s));
}

// Reads from the current position. The stream is left in its failed state at the end, so it needs
// clear() before further use. A read error ends the loop just as the end does.
std::vector<uint8_t> ReadAllBytesFromStream(std::istream& stream) {
    std::vector<uint8_t> bytes;
    std::array<char, 4096> chunk;
    while (stream.read(chunk.data(), chunk.size()) || stream.gcount() > 0) {
        bytes.insert(bytes.end(), chunk.data(), chunk.data() + stream.gcount());
    }
    return bytes;
}

std::string FormatBytes(int64_t numBytes) {
    static constexpr const char* UNITS[] = {"B", "KB", "MB", "GB"};
    auto value = static_cast<double>(numBytes);
    int unit = 0;
    // Moves on at 512, not at 1024, so 600 bytes show as "0.59KB". GB is the last unit, however
    // large the number.
    for (; std::abs(value) >= 512 && unit < 3; ++unit) value *= 1.0 / 1024;
    return TextFormat::Format(std::abs(value) < 9.99 ? "{0:N2}{1}" : "{0:N1}{1}", value, UNITS[unit]);
}

bool IsTextureReadable(const engine::Picture& texture) {
    return !texture.IsEmpty();
}

}  // namespace game::Util
