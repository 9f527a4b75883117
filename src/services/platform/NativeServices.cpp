#include "services/platform/NativeServices.h"

#include "engine/Device.h"
#include "engine/NativeAlert.h"

namespace game {

void NativeServices::ShowNativeLinkDialog(const std::string& title, const std::string& text, const std::string& button,
                                          const std::string& link) {
    engine::NativeAlert::Show(title, text, {button}, [link](engine::NativeAlert::Answer answer) {
        if (answer == engine::NativeAlert::Answer::First) engine::Device::OpenWebPage(link);
    });
}

}  // namespace game
