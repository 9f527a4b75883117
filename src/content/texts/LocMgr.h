#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "config/bxml/LocID.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct CultureInfo;

// The player's language, and every text in it.
//
// Texts come in English with the configuration: while it is read, each is handed over here and gets its LocID. Load
// then lays the language's own file over them. What the game shows it asks for by id (Get), or by name
// (MiscMessageMgr). docs/texts.md tells where texts are written.
struct LocMgr {
    static constexpr const char* LOCALIZATION_FOLDER = "Loc";
    static constexpr const char* FILENAME_TEMP_HANDOFFS = "TempHandoffs.tmp";
    static constexpr const char* FILENAME_TEMP_LOCS = "TempLocs.tmp";

    static inline bool WITH_ID = false;  // shows every text with its id in front

    static std::string Get(LocID id);  // an unknown id gives "<id>"
    static bool IsLoaded();
    static bool IsOutOfDate();  // a configuration was read since the texts were loaded

    // --- languages, by code ("de-de"), or by their place in the list
    static bool HasInstance();
    static std::string GetCurrentLanguage();
    static const std::vector<std::string>& Languages();
    static std::string GetLanguageById(int32_t index);
    static std::string GetLanguageDisplayName(std::string_view code);
    static std::string GetDeviceLanguage();
    static void SetLanguage(std::string_view code);  // one that isn't offered gives the build's own
    static const CultureInfo& cultureInfo();
    static void cultureInfo(const CultureInfo& culture);
    static CultureInfo GetCultureInfo();  // named exactly like the language, else English
    static bool IsAsianLanguage(std::string_view code);
    static bool IsKorean(std::string_view code);
    static bool Is1337(std::string_view code) { return code == "1337"; }
    static std::string GetXcodeLocalizationTitle(std::string_view code);

    // --- the English texts, while a configuration is read
    static void BeginTextHandoff();
    static void HandoffText(std::string_view text, LocID& id);  // id: as configured, 0 for a new one
    static void EndTextHandoff();
    static bool IsReadyToBeLoaded();
    static const SmallerDictionary<LocID, std::string>* TextsOfHandoff();  // none while no configuration is read

    // --- the texts of the language
    static bool Load(bool defaultWithID);
    static int32_t GetLocVersion();  // of the file on this device, 0 without one
    static int32_t GetLocVersion(std::string_view code);
    static std::string LanguageFile(std::string_view code);
    static void ForgetTexts();  // IsLoaded is false until the next Load
    static void Close();
    static void Reset();  // as before the first use, for tests

    // --- changing it (LocMgrChange.cpp)
    static void ChangeLanguage(int32_t languageId);  // asks first
    static void LoadNewLanguage(int32_t languageId);
    static void ShowNonDownloadPrompt(int32_t languageId);
    static void OnGetLocSizeSuccess(int32_t languageId, const std::string& code, int64_t size, int32_t version);
    static void OnGetLocSizeFailure();
    static void OnConfirmLocDownload(int32_t languageId, bool isChecked);
    static void OnDenyLocDownload(bool isChecked);
    static void ClearSettingsLoadingWin();
};

}  // namespace game
