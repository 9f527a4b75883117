/*
 * Fills the help window: a line with the player's id and the version, buttons to web pages and to
 * the support mail, and a scrolling list of questions with their answers. Init builds the list by
 * copying a pattern slot for each question; the texts come from numbered ids, and counts in
 * GlobalVars say how many to read. OnEnable only brings the list back to its start.
 */
#include "services/settings/windows/CustomerSupportWinController.h"

#include "app/Main.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "server/ServerHVMREST.h"
#include "services/platform/NativeServices.h"
#include "services/platform/UtilWebPages.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

namespace {

const engine::TemplateComponent<CustomerSupportSlotController> s_supportSlot("CustomerSupportSlotController");

// A page of the configured server: the text holds its path.
void OpenSupportPage(const char* textId) {
    Util::ShowWebPage(ServerHVMREST::GetBaseURL() + MiscMessageMgr::GetWithLoc(textId));
}

}  // namespace

void CustomerSupportSlotController::Show(const std::string& question, const std::string& answer) {
    questionLabel->SetText(question);
    answerLabel->SetText(answer);
    Object().SetActive(true);
}

void CustomerSupportWinController::Init() {
    WindowController::Init();
    descriptionLabel->SetText(MiscMessageMgr::GetWithLoc("customer_support_sub_label", Main::GetUserId(),
                                                         BuildVersion::MasterVersionString()));
    Util::OnTap(latestUpdatesButton, "support_updates", [] { OpenSupportPage("url_updates"); });
    Util::OnTap(forumsButton, "support_forums", [] { OpenSupportPage("url_forums"); });
    Util::OnTap(reportProblemButton, "support_report", [this] {
        // The window is closed before the mail is begun, so the player doesn't come back to it
        // afterwards.
        Close();
        NativeServices::InitiateCSEmail();
    });
    const auto addQuestions = [this](int32_t count, const std::string& prefix) {
        // Numbers begin at 0: a count of 3 reads faq_question_0 to faq_question_2, and with the
        // prefix faq_question_android_0 and so on. Raising a count needs a question and an answer
        // text for the new number.
        for (int32_t i = 0; i < count; ++i) {
            const std::string number = prefix + std::to_string(i);
            Util::AddCopy(*FAQSlot, *FAQGrid)
                .Show(MiscMessageMgr::GetWithLoc("faq_question_" + number),
                      MiscMessageMgr::GetWithLoc("faq_answer_" + number));
        }
    };
    addQuestions(GlobalVars::FAQCount, {});
    addQuestions(GlobalVars::FAQDeviceCount, "android_");
    // Added after both groups of questions, so the notice closes the list.
    Util::AddCopy(*CopyrightSlot, *FAQGrid)
        .Show(MiscMessageMgr::GetWithLoc("faq_copyright_title"), MiscMessageMgr::GetWithLoc("faq_copyright_notice"));
}

void CustomerSupportWinController::OnEnable() {
    WindowController::OnEnable();
    scrollView->ResetPosition();
}

[[maybe_unused]] static const bool s_isSupportWinRegistered =
    (WindowTypes::AddAs<CustomerSupportWinController>(WindowId::customerSupportWin), true);

}  // namespace game
