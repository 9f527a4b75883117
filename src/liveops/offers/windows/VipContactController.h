#pragma once

#include <string>
#include <string_view>

#include "engine/ui/Bound.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "server/RequestLock.h"

namespace game {

// Asks for a phone number and a mail address. What is typed is only checked; it is neither stored nor sent.
class VipContactController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    using Input = engine::Bound<engine::InputField>;

    Text vipPhoneTitleLabel{this, "vipPhoneTitleLabel"}, vipEmailTitleLabel{this, "vipEmailTitleLabel"};
    Input vipAreaCodeInput{this, "vipAreaCodeInput"}, vipPhoneInput{this, "vipPhoneInput"};
    Input vipEmailInput{this, "vipEmailInput"};
    Text vipPhoneErrorLabel{this, "vipPhoneErrorLabel"}, vipEmailErrorLabel{this, "vipEmailErrorLabel"};
    engine::Bound<engine::Button> vipButton{this, "vipButton"};
    Text vipButtonLabel{this, "vipButtonLabel"};

    void Show(const std::string& promotionHash);
    void Hide() { Object().SetActive(false); }

    // The digits. Brackets, plus signs and hyphens are no mistake.
    static std::string RemoveNonNumbers(std::string_view text, bool& hasInvalidChar);
    static bool IsValidEmail(std::string_view email);

  private:
    void OnSubmit();

    std::string m_promotionHash;
    RequestLock m_request;
};

}  // namespace game
