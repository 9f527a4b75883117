/*
 * Builds a list of languages on each call of Choose, hands the chosen name to the caller's
 * callback and hides itself. Closing the list hides it without calling back.
 */
#include "social/alliance/windows/LanguageList.h"

#include "config/settings/PlatformSettings.h"
#include "content/texts/LocMgr.h"
#include "core/UtilPlatform.h"
#include "engine/ui/Templates.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<LanguageList> s_languageList("LanguageList");

// Asian languages need their global switch, and the 1337 one is left out of ship builds.
bool IsOffered(const std::string& code) {
    return (GlobalVars::UnlockAsianLanguages || !LocMgr::IsAsianLanguage(code)) &&
           !(LocMgr::Is1337(code) && Util::IsShipBuild());
}

}  // namespace

void LanguageList::Choose(const std::string& anyText, std::function<void(const std::string&)> onChosen) {
    m_onChosen = std::move(onChosen);
    Util::DestroyChildren(*languageGrid, true);
    if (!anyText.empty()) AddEntry(anyText, {});
    for (const std::string& code : LocMgr::Languages()) {
        const std::string name = LocMgr::GetLanguageDisplayName(code);
        if (IsOffered(code)) AddEntry(name, name);
    }
    Util::OnTap(closeList, "alliance_language_close", [this] { Object().SetActive(false); });
    Object().SetActive(true);
}

void LanguageList::AddEntry(const std::string& text, const std::string& name) {
    engine::SceneObject& entry = Util::AddCopy(*languageEntry, *languageGrid).Object();
    entry.SetActive(true);
    entry.GetComponentInChildren<engine::Label>(true)->SetText(text);
    // The name is captured by value, since the reference ends with this call while the tap comes
    // later. The callback is read from m_onChosen at the tap, so it is that of the latest Choose.
    Util::OnTap(&entry, "alliance_language_click", [this, name] {
        Object().SetActive(false);
        m_onChosen(name);
    });
}

}  // namespace game
