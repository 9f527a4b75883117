/*
 * Turns a raw mailbox record into a Mail and carries out what the player does with it. Of fills
 * the fields and matches the record's type to a row of MAIL_FORMS, whose index becomes the enum
 * value that Picture later uses to find the same row. ActionLabel and Act test the same fields, so
 * a new kind of action has to be added to both. Delete works by id alone and also serves as the
 * last step of an accepted invitation.
 */
#include "liveops/inbox/Mail.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "engine/ui/Markup.h"
#include "liveops/events/passes/WinMgrPasses.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/session/Player.h"
#include "server/requests/ServerRewards.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "services/platform/NativeServices.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/popups/WinMgrPopups.h"

namespace game {
namespace {

struct MailForm {
    std::string_view type;
    std::string_view text;  // of the client's own title and body, "mail_…_title"; empty: the message brings them
    std::string_view picture;
};

// In the order of Mail::Type.
constexpr MailForm MAIL_FORMS[] = {
    {"ALLIANCE_LEADER", "leader", "round_leader"},
    {"ALLIANCE_KICKED", "kicked", "round_alliance"},
    {"ALLIANCE_REJECTED", "rejected", "round_alliance"},
    {"ALLIANCE_INVITE", "invite", "round_alliance"},
    {"SYSTEM", "", "round_mail"},
    {"INVENTORY", "", "round_chest"},
    {"SALE", "", "round_gift"},
};

constexpr std::string_view WEB_LINK = "https://", GAME_LINK = "game://";

}  // namespace

Mail Mail::Of(const JsonValue& record) {
    Mail mail;
    mail.id = record["id"].ToText();
    mail.time = record["time"].ToDouble();
    mail.allianceId = record["allianceId"].ToInt(-1);
    mail.passId = record["passId"].ToText();
    if (const std::string link = record["link"].ToText(); link.starts_with(WEB_LINK) || link.starts_with(GAME_LINK))
        mail.link = link;
    mail.sender = Util::RetrieveUserGeneratedData(record, "fromUsername64", "fromUsername");
    mail.title = TextInLanguage(record["title"]);
    mail.body = TextInLanguage(record["message"]);
    // A type without a row leaves the mail as SYSTEM, with the title and body from the record.
    const auto form = std::ranges::find(MAIL_FORMS, record["type"].ToText(), &MailForm::type);
    if (form == std::end(MAIL_FORMS)) return mail;
    mail.type = static_cast<Type>(form - std::begin(MAIL_FORMS));
    if (form->text.empty()) return mail;
    const std::string alliance = Util::RetrieveAllianceText(record, "allianceName64", "allianceName");
    // For "kicked" this gives the message ids "mail_kicked_title" and "mail_kicked_body". The
    // title from the record is replaced in any case, its body only when empty.
    const std::string name = "mail_" + std::string(form->text);
    mail.title = MiscMessageMgr::GetWithLoc(name + "_title", mail.sender, alliance);
    if (mail.body.empty()) mail.body = MiscMessageMgr::GetWithLoc(name + "_body", mail.sender, alliance);
    return mail;
}

std::string Mail::Picture() const {
    return std::string(MAIL_FORMS[static_cast<size_t>(type)].picture);
}

std::string Mail::ActionLabel() const {
    if (type == Type::ALLIANCE_INVITE) return "mail_accept";
    return type == Type::SALE || !passId.empty() || !link.empty() ? "mail_show" : "";
}

void Mail::Act() const {
    // An invitation goes before a pass or a link. The callback holds its own copy of the mail, so
    // it doesn't depend on this one still existing.
    if (type == Type::ALLIANCE_INVITE)
        return WinMgr::AcceptAllianceInvite(allianceId, [mail = *this] { mail.Delete(); });
    if (!passId.empty()) return WinMgr::ShowTreasurePassOffer(passId);
    // Reported before the link is followed, since both branches below return. A mail without a
    // sender is reported under its title.
    if (!link.empty()) Analytics::GetEvent<NotificationClickEvent>().ClickInbox(sender.empty() ? title : sender, link);
    if (link.starts_with(GAME_LINK)) return DeepLinkHandler::Open(link);
    // Of keeps just two kinds of link, so what arrives here begins with https.
    if (!link.empty())
        return NativeServices::ShowNativeLinkDialog(title, link, MiscMessageMgr::GetWithLoc("mail_show"), link);
    if (type == Type::SALE) WinMgr::ShowPromoWin({});
}

void Mail::Read() const {
    WinMgr::ShowConfirmPopup(engine::EscapeMarkup(title), engine::EscapeMarkup(body), {},
                             MiscMessageMgr::GetWithLoc("popup_ok"));
}

void Mail::Delete() const {
    Main::player()->DeleteMail(id);
    ServerHVMREST::DeleteMail(id);
    AttackHistoryWinController::SetInboxDirty();
}

}  // namespace game
