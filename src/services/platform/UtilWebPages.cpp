/*
 * Hands an address to the device and, if the device accepts it, shows the same address in a
 * message, escaped because messages are markup.
 */
#include "services/platform/UtilWebPages.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/Device.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

void Util::ShowWebPage(const std::string& url) {
    if (engine::Device::OpenWebPage(url))
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("web_page_opens", UIMarkup::Escape(url)));
}

}  // namespace game
