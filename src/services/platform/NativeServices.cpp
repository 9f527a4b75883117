/*
 * Composes mails to the support from the state of game and device, and shows a system dialog that
 * leads to a web page. Both mails go through WriteMail and differ in address, title and category.
 * The dialog returns at once; its work is done in the callback when the player answers.
 */
#include "services/platform/NativeServices.h"

#include <fmt/format.h>

#include <chrono>
#include <ctime>

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PlatformSettings.h"
#include "content/bundles/BundleMgr.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Device.h"
#include "engine/LocalNotifications.h"
#include "engine/NativeAlert.h"
#include "services/platform/UtilWebPages.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

namespace {

// UTC from the game's unwarped clock. The cast is needed because to_time_t takes only the system
// clock's own duration. If the conversion fails, the text stays empty; otherwise it has 19
// characters, well within the buffer.
std::string TimeOfMail() {
    const std::time_t now = std::chrono::system_clock::to_time_t(
        std::chrono::time_point_cast<std::chrono::system_clock::duration>(Main::GetUnwarpedDateTime()));
    std::tm utc{};
    char text[32] = "";
    if (::gmtime_r(&now, &utc)) std::strftime(text, sizeof text, "%m/%d/%Y %H:%M:%S", &utc);
    return text;
}

// The player writes above the technical details for the support.
std::string SupportMail(const char* category) {
    // The ten values below fill the braces in order, so a new line in the text needs its value at
    // the same position.
    const auto variant = BundleMgr::GetDeviceVariant();
    return fmt::format(
        "<Please enter request here>\n\n\n -- SUPPORT INFORMATION, DO NOT DELETE BELOW THIS LINE --\ntime={} "
        "\ngame={} \nversion={} \nplayerid={} \ncategory={} \nlanguage={} \ndevice type={} \nOS version={} "
        "\nQuality={}/{}",
        TimeOfMail(), GlobalVars::Gamename, BuildVersion::MasterVersionString(), Main::GetUserId(), category,
        LocMgr::GetCurrentLanguage(), engine::Device::Model(), engine::Device::OperatingSystem(),
        ToText(variant.Quality), ToText(variant.Compression));
}

// Whoever has no mail program still needs the address.
void WriteMail(const std::string& address, const char* titleId, const char* category) {
    // The title is translated for the player, while the category stays the same in every language.
    engine::Device::ComposeMail(address, MiscMessageMgr::GetWithLoc(titleId, GlobalVars::Gamename),
                                SupportMail(category));
    // The message is markup, so the address is escaped to appear literally.
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("mail_opens", UIMarkup::Escape(address)));
}

}  // namespace

void NativeServices::InitiateCSEmail() {
    WriteMail(GlobalVars::CSEmail, "popup_csemail_title", "Support Request");
}

void NativeServices::InitiateFeedbackEmail() {
    WriteMail(GlobalVars::FeedbackEmail, "popup_feedbackemail_title", "Feedback");
}

bool NativeServices::AllowedLocalNotifications() {
    return engine::LocalNotifications::AreAllowed();
}

void NativeServices::ShowNativeLinkDialog(const std::string& title, const std::string& text, const std::string& button,
                                          const std::string& link, bool restarts) {
    // Link and flag are captured by value, as the answer may come after this method has returned.
    const int alert =
        engine::NativeAlert::Show(title, text, {button}, [link, restarts](engine::NativeAlert::Answer answer) {
            // The page opens before the restart begins. An answer other than the first button
            // skips the page, but with `restarts` the game still starts again.
            if (answer == engine::NativeAlert::Answer::First) Util::ShowWebPage(link);
            if (!restarts) return;
            Main::AbandonLoading();
            Main::SoftReset();
        });
    // Only a dialog that restarts the game is registered with Main; for a plain one the number
    // isn't needed.
    if (restarts) Main::CloseAtRestart(alert);
}

}  // namespace game
