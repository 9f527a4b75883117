/*
 * Holds the language, the texts and the stage of loading in one state that is made when first
 * asked for. BeginTextHandoff opens a map, HandoffText fills it while a configuration is read, and
 * EndTextHandoff saves it to the handoff file. Load reads that map back, lays the language file
 * over it and stores the result, from which Get answers by id. SetLanguage has to come before
 * Load, because Load picks the file by the current language; while that is still "default", the
 * texts stay as the configuration gave them.
 */
#include "content/texts/LocMgr.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <memory>
#include <optional>
#include <pugixml.hpp>
#include <utility>

#include "config/bxml/UtilBXml.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/texts/LocLines.h"
#include "content/texts/LocSerializer.h"
#include "content/texts/LocStorageFile.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/IOUtil.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "core/text/CultureInfo.h"
#include "core/text/TextNumbers.h"
#include "engine/Assets.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "services/platform/KiteHelper.h"

namespace game {
namespace {

struct LocLanguages {
    std::vector<std::string> m_languageKeys;
    SmallerDictionary<std::string, std::string> m_languages;  // names by code

    // Without a readable list both members stay empty. SetLanguage then finds no code on offer and
    // falls back to the build's language. The order of the keys is that of the file, and it gives
    // the index that GetLanguageById takes.
    LocLanguages() {
        const auto text = engine::Assets::Load<std::string>("languages");
        pugi::xml_document document;
        if (!text || !document.load_string(text->c_str())) {
            DBG::Log("[Localization] There is no list of languages", DBG::ERROR, DBG::Localization);
            return;
        }
        for (const pugi::xml_node& language : document.child("languages").children("language")) {
            m_languageKeys.emplace_back(language.attribute("id").value());
            m_languages.Set(m_languageKeys.back(), std::string(language.attribute("displayName").value()));
        }
    }
};

// The flags change apart from each other: a finished handoff sets hasBeenHandedOff and
// isOutOfDate, Load clears only the latter, and ForgetTexts clears loaded while the stored texts
// remain.
struct LocState {
    std::optional<LocLanguages> languages;  // read when first asked for
    std::string m_language = "default";
    bool loaded = false, hasBeenHandedOff = false, isOutOfDate = false;
    std::optional<LocTexts> m_tempHandoffs;   // while a configuration is read
    std::optional<LocTexts> unsavedHandoffs;  // in place of the handoff file, when that couldn't be written
    // Numbers of the language files are positive, so a new text never takes one of theirs.
    int32_t m_nextUniqueLocID = -1;
    std::unique_ptr<LocStorageFile> m_locs;
};

// Gives the pointer itself, so that HasInstance can look and Reset can clear without creating a
// state.
std::unique_ptr<LocState>& LocInstance() {
    static std::unique_ptr<LocState> instance;
    return instance;
}

LocState& Loc() {
    std::unique_ptr<LocState>& instance = LocInstance();
    if (!instance) instance = std::make_unique<LocState>();
    return *instance;
}

// The reference holds until Reset, which drops the list together with the state; the next call
// reads it anew.
const LocLanguages& Offered() {
    std::optional<LocLanguages>& languages = Loc().languages;
    return languages ? *languages : languages.emplace();
}

struct LocLanguageTraits {
    std::string_view device, code, xcodeTitle;
    bool isAsian;
};
// Maps device languages to the game's. Every Chinese device gets simplified characters.
constexpr std::array<LocLanguageTraits, 12> LOC_LANGUAGES{{{"", "en-us", "en", false},
                                                           {"fr", "fr-fr", "fr", false},
                                                           {"de", "de-de", "de", false},
                                                           {"it", "it-it", "it", false},
                                                           {"pt", "pt-br", "pt-BR", false},
                                                           {"ru", "ru-ru", "ru", false},
                                                           {"es", "es-latm", "es", false},
                                                           {"tr", "tr-tr", "tr", false},
                                                           {"ja", "ja-jp", "ja", true},
                                                           {"ko", "ko-kr", "ko", true},
                                                           {"zh", "zh-cn", "zh-Hant", true},
                                                           {"", "zh-tw", "", true}}};

std::string HandoffFile() {
    return IOUtil::GetLocalFilePath(LocMgr::FILENAME_TEMP_HANDOFFS, LocMgr::LOCALIZATION_FOLDER);
}

// During a handoff texts go into the temporary map, at other times into the cache of the stored
// texts. Outside a handoff there is no target before the first Load.
LocTexts* HandoffTarget(LocState& loc) {
    if (loc.m_tempHandoffs) return &*loc.m_tempHandoffs;
    return loc.m_locs ? loc.m_locs->GetCacheDictionary() : nullptr;
}

// Counts down: -1, then -2, and so on. A number is used up even if the text is then not added.
LocID TakeUniqueLocID(LocState& loc) {
    return LocID{loc.m_nextUniqueLocID--};
}

}  // namespace

bool LocMgr::HasInstance() {
    return LocInstance() != nullptr;
}
// The culture and WITH_ID live outside the state, so dropping it wouldn't put them back.
void LocMgr::Reset() {
    LocInstance().reset();
    CultureInfo::SetCurrent({});
    WITH_ID = false;
}

std::string LocMgr::GetCurrentLanguage() {
    return Loc().m_language;
}
const std::vector<std::string>& LocMgr::Languages() {
    return Offered().m_languageKeys;
}
// An index outside the list throws std::out_of_range. A negative one does too, as the cast makes
// it a huge number.
std::string LocMgr::GetLanguageById(int32_t index) {
    return Languages().at(static_cast<size_t>(index));
}
std::string LocMgr::GetLanguageDisplayName(std::string_view code) {
    const std::string* name = Offered().m_languages.Find(std::string(code));
    return name ? *name : std::string(code);
}

const CultureInfo& LocMgr::cultureInfo() {
    return CultureInfo::Current();
}
void LocMgr::cultureInfo(const CultureInfo& culture) {
    CultureInfo::SetCurrent(culture);
}
// For es-latm this gives the default culture without a lookup, whereas SetLanguage looks up a
// culture for that code as well.
CultureInfo LocMgr::GetCultureInfo() {
    const std::string& language = Loc().m_language;
    return language == "es-latm" ? CultureInfo() : CultureInfo::ForLanguage(language);
}

bool LocMgr::IsAsianLanguage(std::string_view code) {
    return std::ranges::any_of(LOC_LANGUAGES, [code](const auto& known) {
        return known.isAsian && RVGUtil::EqualsIgnoringCase(known.code, code);
    });
}
bool LocMgr::IsKorean(std::string_view code) {
    return RVGUtil::EqualsIgnoringCase(code, "ko-kr");
}
// Compares the code exactly, unlike IsAsianLanguage, which ignores case. An unknown code gives an
// empty title.
std::string LocMgr::GetXcodeLocalizationTitle(std::string_view code) {
    const auto found = std::ranges::find(LOC_LANGUAGES, code, &LocLanguageTraits::code);
    return std::string(found == LOC_LANGUAGES.end() ? "" : found->xcodeTitle);
}

// Only the part before the hyphen counts: "de-AT" becomes "de" and gives de-de. A language that
// isn't in the table gives the build's own, and so does a known one while UnlockLanguages is off.
// Asian languages need both switches.
std::string LocMgr::GetDeviceLanguage() {
    const std::string device = engine::Device::SystemLanguage();
    const auto found = std::ranges::find(LOC_LANGUAGES, device.substr(0, device.find('-')), &LocLanguageTraits::device);
    const bool isUnlocked = found != LOC_LANGUAGES.end() && GlobalVars::UnlockLanguages &&
                            (!found->isAsian || GlobalVars::UnlockAsianLanguages);
    return isUnlocked ? std::string(found->code) : BuildVersion::Language;
}

// Changes the language, the locale of KiteHelper and the culture together, but loads no texts:
// until the next Load, Get still answers with those stored before.
void LocMgr::SetLanguage(std::string_view code) {
    // It comes from a file that anyone can edit, and becomes part of file names.
    const bool isOffered = std::ranges::find(Languages(), code) != Languages().end();
    if (!isOffered) DBG::Log("[Localization] There is no language {0}", DBG::WARN, DBG::Localization, code);
    std::string& language = Loc().m_language;
    language = isOffered ? std::string(code) : BuildVersion::Language;
    DBG::Log("[Localization] Set Language: {0}", language);
    KiteHelper::setLocale(language);
    CultureInfo culture = CultureInfo::ForLanguage(language);
    // A culture with the name of the default one counts as not found. This only logs; the culture
    // is set either way.
    if (culture.Name == CultureInfo().Name)
        DBG::Log("[Localization] Culture info {0} not found, defaulting to english", DBG::WARN, DBG::Localization,
                 language);
    CultureInfo::SetCurrent(std::move(culture));
}

// If id 12 has the text "Play", the result is "Play", or "(12)Play" with WITH_ID; without a text
// it is "<12>". NONE gives an empty text and no such mark. Before loading it warns but still
// looks, so after ForgetTexts the earlier texts can be found.
std::string LocMgr::Get(LocID id) {
    LocState& loc = Loc();
    const auto number = static_cast<int32_t>(id);
    if (!loc.loaded)
        DBG::Log("[Localization] Trying to get LOC for '{0}' before LOC has been loaded!", DBG::WARN, DBG::Localization,
                 number);
    if (id == LocID::NONE) return {};
    std::string text;
    if (loc.m_locs && loc.m_locs->TryGetValue(id, text))
        return WITH_ID ? "(" + std::to_string(number) + ")" + text : text;
    DBG::Log("[Localization] Could not find LOC for '{0}'", DBG::WARN, DBG::Localization, number);
    return "<" + std::to_string(number) + ">";
}

// Asks for the instance first, so that the question alone doesn't create one.
bool LocMgr::IsLoaded() {
    return HasInstance() && Loc().loaded;
}

bool LocMgr::IsOutOfDate() {
    return Loc().isOutOfDate;
}

// Starting again before EndTextHandoff discards what was handed over so far. IsReadyToBeLoaded is
// false until the handoff ends.
void LocMgr::BeginTextHandoff() {
    LocState& loc = Loc();
    loc.m_tempHandoffs.emplace(1000);
    loc.hasBeenHandedOff = false;
}

// Stores a text and leaves in id the number under which it can be found. An empty text is not
// stored and gets NONE. Without a target the id stays as it was.
void LocMgr::HandoffText(std::string_view text, LocID& id) {
    if (text.empty()) {
        id = LocID::NONE;
        return;
    }
    LocState& loc = Loc();
    LocTexts* target = HandoffTarget(loc);
    if (!target) return;
    if (id == LocID::NONE) id = TakeUniqueLocID(loc);
    std::string stored(text);
    // Has to precede the comparison below, because the stored texts have had their line breaks
    // replaced too.
    for (size_t at = 0; (at = stored.find("\\n", at)) != stored.npos; ++at) stored.replace(at, 2, "\n");
    if (const std::string* known = target->Find(id)) {
        if (*known == stored) return;
        // The id belongs to another text already. If 7 holds "Yes", a second "Yes" keeps 7, but
        // "No" with 7 gets a new number such as -1, and the first text stays.
        id = TakeUniqueLocID(loc);
        // The new number can be taken as well if a configuration uses negative ids itself. The
        // text is then given up.
        if (target->ContainsKey(id)) {
            DBG::Log("[Localization] Error handing off text ({0}) with id ({1})", DBG::WARN, DBG::Localization, text,
                     static_cast<int32_t>(id));
            id = LocID::NONE;
            return;
        }
    }
    target->Add(id, std::move(stored));
}

// Takes the map out of the state, so TextsOfHandoff gives null from here on and later texts go to
// the stored ones. Without a BeginTextHandoff an empty map is saved.
void LocMgr::EndTextHandoff() {
    LocState& loc = Loc();
    LocTexts texts = std::exchange(loc.m_tempHandoffs, std::nullopt).value_or(LocTexts());
    // Load prefers this map to the file, so one left from an earlier failure would hide the texts
    // saved now.
    loc.unsavedHandoffs.reset();
    if (!LocSerializer::SaveDictionary(HandoffFile(), texts)) loc.unsavedHandoffs = std::move(texts);
    loc.hasBeenHandedOff = loc.isOutOfDate = true;
}

bool LocMgr::IsReadyToBeLoaded() {
    return Loc().hasBeenHandedOff;
}

const LocTexts* LocMgr::TextsOfHandoff() {
    const auto& texts = Loc().m_tempHandoffs;
    return texts ? &*texts : nullptr;
}

std::string LocMgr::LanguageFile(std::string_view code) {
    return IOUtil::GetLocalFilePath(std::string(code) + ".csv", LOCALIZATION_FOLDER);
}

// Can be repeated, for instance after a change of language. The result is false only if the
// language file exists but couldn't be taken in whole; a missing one leaves the English texts and
// counts as success.
bool LocMgr::Load(bool defaultWithID) {
    LocState& loc = Loc();
    WITH_ID = Util::ParseBool(IOUtil::ReadValueFromLocalProfile("locWithID", defaultWithID ? "True" : "False"), false);
    bool isWhole = true;
    // Copied rather than moved: the next Load, perhaps for another language, has to start from the
    // English texts again.
    LocTexts texts = loc.unsavedHandoffs ? *loc.unsavedHandoffs : LocSerializer::LoadDictionary(HandoffFile());
    if (loc.m_language != "default") {
        const std::string path = LanguageFile(loc.m_language);
        if (std::error_code ignored; std::filesystem::exists(path, ignored)) {
            DBG::Log("[Localization] Language csv found!", DBG::INFO, DBG::Localization);
            // After a failure the texts replaced up to that point stay in the map and are stored
            // below with the rest in English.
            isWhole = LocSerializer::LoadCSVIntoEnglish(path, texts);
            if (!isWhole) engine::KeepFileAside(path);  // the next login fetches it again
        } else {
            DBG::Log("[Localization] Could not find localization file " + path + ". Will use in xml values.", DBG::INFO,
                     DBG::Localization);
        }
    }
    if (!loc.m_locs)
        loc.m_locs =
            std::make_unique<LocStorageFile>(IOUtil::GetLocalFilePath(FILENAME_TEMP_LOCS, LOCALIZATION_FOLDER));
    loc.m_locs->StoreDictionary(texts);
    MiscMessageMgr::ForgetInterned();
    loc.isOutOfDate = false;
    loc.loaded = true;
    return isWhole;
}

void LocMgr::ForgetTexts() {
    Loc().loaded = false;
}

int32_t LocMgr::GetLocVersion() {
    return GetLocVersion(Loc().m_language);
}

// The version is the first line of the file: "42" gives 42. A line that is no number gives 0, just
// as a missing file does.
int32_t LocMgr::GetLocVersion(std::string_view code) {
    const std::string path = LanguageFile(code);
    if (std::error_code ignored; !std::filesystem::exists(path, ignored)) {
        DBG::Log("[Localization] Could not find localization file " + path + ". Passing up 0 as loc version", DBG::INFO,
                 DBG::Localization);
        return 0;
    }
    DBG::Log("[Localization] Language csv found!");
    const std::string text = IOUtil::ReadTextFile(path).value_or(std::string());
    std::string_view line;
    LocLines(text).Next(line);
    const auto version = ParseNumber<int32_t>(line);
    if (!version) DBG::Log("[Localization] Invalid loc version", DBG::WARN, DBG::Localization);
    return version.value_or(0);
}

// Checks for an instance first, or closing would create a state just to find it empty.
void LocMgr::Close() {
    if (HasInstance() && Loc().m_locs) Loc().m_locs->Dispose();
}

// Installed at once: tools read configurations without an application.
[[maybe_unused]] static const bool takesConfigTexts = (Util::HandoffConfigText = &LocMgr::HandoffText, true);

}  // namespace game
