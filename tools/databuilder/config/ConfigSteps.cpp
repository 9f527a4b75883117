/*
 * Builds the signed configuration as a single build step. BuildConfig assembles the XML, enters
 * the bundle versions and translations, and renders it both as text and in binary form. It then
 * lets the game's own readers loose on the binary document, so that whatever they log as an error
 * or throw becomes a problem of the data. Publish runs only if no problem has been recorded by
 * then, and writes each form compressed beside its signature. The game's log, asset roots and text
 * handoff are global state, so the order of calls in BuildConfig matters.
 */
#include "config/ConfigSteps.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <pugixml.hpp>
#include <regex>
#include <sstream>
#include <vector>

#include "bundles/BundleSteps.h"
#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlStats.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "config/bxml/UtilAssembleXML.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/SettingsList.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/LocStorageFile.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"
#include "texts/Translations.h"

namespace databuilder {
namespace {

namespace fs = std::filesystem;

// Upper bound of the numbers in configuration names: the formula in BuildConfig yields 2 to
// 999,999.
constexpr uint32_t NUMBERS_OF_CONFIGS = 1'000'000;

// As the client checks it: SHA-1 with RSA, PKCS #1 version 1.5.
std::string Sign(const std::string& text, const fs::path& keyFile) {
    // The "e" in the mode closes the file on exec, so a child process doesn't inherit the handle
    // to the private key. A file that can't be opened leaves the key null, which ends in the empty
    // result below.
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(keyFile.c_str(), "re"), std::fclose);
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(
        file ? PEM_read_PrivateKey(file.get(), nullptr, nullptr, nullptr) : nullptr, EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
    size_t size = 0;
    // Without a buffer, EVP_DigestSign only reports the largest size a signature may have. The
    // second call below signs, and sets the size to what it wrote.
    if (!key || EVP_DigestSignInit(context.get(), nullptr, EVP_sha1(), nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), nullptr, &size, bytes, text.size()) != 1)
        return {};
    std::string signature(size, '\0');
    EVP_DigestSign(context.get(), reinterpret_cast<uint8_t*>(signature.data()), &size, bytes, text.size());
    signature.resize(size);
    return signature;
}

// Returns the file and line of the data where a message's subject first occurs: an attribute with its value, the start
// of an element, or else the last word as a value. Returns the folder if it doesn't occur.
std::string FindPlace(const std::string& folder, const std::string& message) {
    // For `unknown troop archer` SUBJECT finds nothing, so LAST_WORD takes archer and the search
    // is for "archer" in its quotes. The quotes keep it from matching inside longer values.
    static const std::regex SUBJECT(R"re([\w-]+="[^"]*"|<\w+)re"), LAST_WORD(R"re(([\w./-]+)[^\w]*$)re");
    std::smatch found;
    std::string subject;
    if (std::regex_search(message, found, SUBJECT))
        subject = found.str();
    else if (std::regex_search(message, found, LAST_WORD))
        subject = '"' + found.str(1) + '"';
    else
        return folder;
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".xml") files.push_back(entry.path());
    // Directory iteration has no fixed order; sorting makes the same message point to the same
    // place on each run.
    std::ranges::sort(files);
    for (const fs::path& file : files) {
        std::ifstream input(file);
        std::string line;
        for (int number = 1; std::getline(input, line); ++number)
            if (line.find(subject) != std::string::npos) return fmt::format("{}:{}", file.string(), number);
    }
    return folder;
}

// While this object exists, errors that the game's code logs are reported as problems of the data.
class LoggedProblems {
  public:
    // The callback copies the folder but holds a reference to the problems, so they must outlive
    // this object.
    LoggedProblems(const std::string& folder, Problems& problems) {
        game::DBG::Reset();
        for (int i = 0; i < static_cast<int>(game::DBG::NumCategories); ++i)
            game::DBG::AddLogSetting(static_cast<game::DBG::Category>(i), {}, {}, {false, true});
        game::DBG::SetConsole([folder, &problems](game::DBG::LogSeverity severity, const std::string& text) {
            if (severity >= game::DBG::ERROR) problems.Add(FindPlace(folder, text), "", text);
        });
    }
    ~LoggedProblems() { game::DBG::Reset(); }
};

// The game's readers take a missing setting for 0, so nobody would notice a misspelt name.
void CheckSettings(const pugi::xml_node& globalVars, const fs::path& file, Problems& problems) {
    // Looks the settings up by key and attribute together, so an entry with the right key but
    // another attribute still counts as missing.
    for (const game::SettingEntry& setting : game::ListSettings())
        if (!globalVars.find_child_by_attribute("globalVar", std::string(setting.attribute).c_str(),
                                                std::string(setting.key).c_str()))
            problems.Add(file, std::string(setting.key),
                         "this setting is missing; `tools/run settings data/config/globalVars.xml` adds it");
}

// Reads it the way the game does, which finds every value that makes no sense.
void Check(const game::BXmlDocument& document) {
    // Without global variables the remaining readers aren't started.
    if (!game::GlobalVars::Init(document.Root().FindChild("globalVars"))) return;
    const auto config = std::make_shared<game::GameConfig>();
    game::GameConfig::Initialize(config, document);
    // Troops are read on first use, and reading their ages reads every level.
    for (const game::TagEnum troop : config->troops->Keys_UNKNOWN_MEMORY_RESIDENCY()) config->troopAges->At(troop);
}

// Texts that the game's readers have found and that have no translation.
void CheckTexts(Translations& translations) {
    // Null if there are no texts from a handoff. BuildConfig starts one before Check, whose
    // readers fill it.
    const game::LocTexts* texts = game::LocMgr::TextsOfHandoff();
    if (!texts) return;
    for (const auto& [id, text] : *texts)
        if (!translations.Has(static_cast<int32_t>(id))) translations.AddMissing(text);
}

// The signature covers the uncompressed text, so it has to be checked after unpacking. Signing
// comes before either file is created: a bad key reports a problem and leaves no unsigned
// configuration behind.
void Publish(const std::string& name, const std::string& text, const fs::path& key, Output& output,
             Problems& problems) {
    const std::string signature = Sign(text, key);
    if (signature.empty()) return problems.Add(key, "", "expected a private RSA key");
    std::ofstream(output.New(name), std::ios::binary) << game::Util::CompressGZIP(text);
    std::ofstream(output.New(name + ".sign"), std::ios::binary) << signature;
}

void BuildConfig(const fs::path& data, const fs::path& built, Output& output, Problems& problems) {
    const std::string folder = data / "config";
    // Has to exist before the game's code runs below, or errors logged there would not become
    // problems.
    const LoggedProblems logged(folder, problems);
    // The game's code finds its files through global roots. With the data folder as the only one,
    // relative paths such as config/xmlAssemblyConfig resolve there.
    engine::Assets::RemoveRoots();
    engine::Assets::AddRoot(data);
    game::BuildVersion::Init();
    std::ostringstream text, binary;
    Translations translations(data, problems);
    translations.WriteEarlyTexts(data / "texts/early.xml", output, problems);
    try {
        const pugi::xml_document assembled = game::Util::assembleXML("config/xmlAssemblyConfig", true);
        // The settings are checked on the assembled XML. Bundle versions and translations go in
        // before it is saved or loaded, so that the text and binary forms both contain them.
        CheckSettings(assembled.document_element().child("globalVars"), data / "config/globalVars.xml", problems);
        AddBundleVersions(assembled.document_element(), built, problems);
        translations.TakeFrom(assembled.document_element(), problems);
        assembled.save(text, "", pugi::format_raw);
        game::BXmlDocument document;
        document.Load(assembled);
        document.Save(binary, true);
        // Must come before Check, since the texts that CheckTexts looks at are gathered while the
        // readers run.
        game::LocMgr::BeginTextHandoff();
        Check(document);
        CheckTexts(translations);
    } catch (const std::exception& error) {
        problems.Add(folder, "", error.what());
    }
    // Logged errors, missing settings and exceptions all end here. Early texts have been handed to
    // the output by now, but no configuration has.
    if (problems.Any()) return;
    // A configuration is known by its number, so another content needs another one. 0 and 1 stand for none.
    uint32_t number = 0;
    // The multiplication binds tighter than the exclusive or, and unsigned overflow simply wraps.
    // For the two characters `<a` the number goes from 60 to 1006657045; modulo 999,998 that is
    // 659,057, so the name ends in 659059. The binary form has the same number, because only the
    // text is hashed.
    for (const char c : text.str()) number = number * 16777619 ^ static_cast<uint8_t>(c);
    const std::string name = fmt::format("configs/{}/{}_{}", game::BuildVersion::AssetBundlesBranch,
                                         game::BuildVersion::VersionMajor, 2 + number % (NUMBERS_OF_CONFIGS - 2));
    const fs::path key = data / "keys/development.pem";
    Publish(name + ".bxml.gz", binary.str(), key, output, problems);
    Publish(name + ".xml.gz", text.str(), key, output, problems);
    translations.Write(game::BuildVersion::AssetBundlesBranch, output);
}

}  // namespace

std::vector<Step> ConfigSteps(const fs::path& data, const fs::path& built) {
    // The bundle versions are among the paths because BuildConfig enters them in the
    // configuration. The lambda copies both folders, as it runs after these references are gone.
    return {{"signed configuration",
             {data / "config", data / "texts", data / "languages.xml", data / "keys", data / "version.xml",
              BundleVersions(built)},
             {"config", "texts", "../../src/config"},
             [=](Output& output, Problems& problems) { BuildConfig(data, built, output, problems); }}};
}

}  // namespace databuilder
