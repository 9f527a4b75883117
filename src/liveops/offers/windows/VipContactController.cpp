/*
 * Checks a phone number and a mail address, then claims the promotion's reward. Show prepares the
 * form for one promotion and connects the button to OnSubmit, which stops at the first mistake and
 * shows it under its field. The claim carries the promotion's hash, and a good answer removes that
 * promotion and closes the windows.
 */
#include "liveops/offers/windows/VipContactController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/PromoConfig.h"
#include "server/requests/ServerOffers.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"

namespace game {
namespace {

const engine::TemplateComponent<VipContactController> s_vipContact("VipContactController");

void ShowError(engine::Label& label, const char* id) {
    label.SetText(MiscMessageMgr::GetWithLoc(id));
    label.Object().SetActive(true);
}

}  // namespace

// "+1-(555)" gives "1555" without a mistake. "55 5" gives "555" but sets the flag, since a space
// is not among the accepted signs.
std::string VipContactController::RemoveNonNumbers(std::string_view text, bool& hasInvalidChar) {
    std::string digits;
    hasInvalidChar = false;
    for (const char character : text) {
        if (character >= '0' && character <= '9')
            digits += character;
        else
            hasInvalidChar |= std::string_view("()+-").find(character) == std::string_view::npos;
    }
    return digits;
}

bool VipContactController::IsValidEmail(std::string_view email) {
    const size_t at = email.find('@'), dot = email.rfind('.');
    if (at == email.npos || dot == email.npos || at == 0 || email.find('@', at + 1) != email.npos) return false;
    return dot > at + 1 && dot + 1 < email.size() && email[at - 1] != '.' && email[at + 1] != '.';
}

void VipContactController::Show(const std::string& promotionHash) {
    m_promotionHash = promotionHash;
    Object().SetActive(true);
    vipPhoneErrorLabel->Object().SetActive(false);
    vipEmailErrorLabel->Object().SetActive(false);
    vipPhoneTitleLabel->SetText(MiscMessageMgr::GetWithLoc("vip_phone_title"));
    vipEmailTitleLabel->SetText(MiscMessageMgr::GetWithLoc("vip_email_title"));
    vipButtonLabel->SetText(MiscMessageMgr::GetWithLoc("vip_submit"));
    for (const auto& [input, id] : {std::pair(vipAreaCodeInput.Get(), "vip_default_country_code"),
                                    std::pair(vipPhoneInput.Get(), "vip_default_phone_number"),
                                    std::pair(vipEmailInput.Get(), "vip_default_email")}) {
        input->defaultText = MiscMessageMgr::GetWithLoc(id);
        input->SetValue(input->Value());  // shows the new hint
    }
    vipButton->SetOnClick(engine::Bind<&VipContactController::OnSubmit>(this));
}

void VipContactController::OnSubmit() {
    constexpr size_t SHORTEST_NUMBER = 10;
    vipPhoneErrorLabel->Object().SetActive(false);
    vipEmailErrorLabel->Object().SetActive(false);
    bool isBadCode = false, isBadPhone = false;
    // Code and number are measured together: "1" and nine more digits reach the ten. Both may be
    // left blank, but a code alone is too short.
    const std::string number =
        RemoveNonNumbers(vipAreaCodeInput->Value(), isBadCode) + RemoveNonNumbers(vipPhoneInput->Value(), isBadPhone);
    std::string email = vipEmailInput->Value();
    std::erase(email, ' ');
    if (isBadCode) return ShowError(*vipPhoneErrorLabel, "vip_error_country_code");
    if (isBadPhone || (!number.empty() && number.size() < SHORTEST_NUMBER))
        return ShowError(*vipPhoneErrorLabel, "vip_error_phone_number");
    if (email.empty()) return ShowError(*vipEmailErrorLabel, "vip_error_email_required");
    if (!IsValidEmail(email)) return ShowError(*vipEmailErrorLabel, "vip_error_email");
    // Taken after the checks, so a mistake in the form doesn't hold the lock. A second press
    // during a request does nothing.
    if (!m_request.TryHold()) return;
    // The form may be gone when the answer comes, so it is tested before use and the hash is
    // captured by itself. The lock is released before the result is looked at, which lets the
    // player try again after a failure.
    ServerHVMREST::ClaimVIPReward(m_promotionHash, [form = engine::Ref(this), hash = m_promotionHash](bool isGood) {
        if (form) form->m_request.Release();
        if (!isGood) return;
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("vip_info_submitted"));
        // The promotion has to leave the configs before the hash lists are set anew and sorted.
        Main::gameConfig().promoConfigs.Remove(hash);
        PromoConfig::SetHashLists();
        PromoConfig::SortHashes();
        WinMgr::CloseUIs();
    });
}

}  // namespace game
