/*
 * Registers a reader for MAIL that hands the mail changes of a server reply to the player. A reply
 * without "mailbox" changes nothing, and one that isn't a map is logged and dropped.
 */
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "player/session/Player.h"
#include "player/session/SyncReaders.h"

namespace game {
namespace {

void ApplyMailbox(Player& player, const JsonValue& data) {
    const JsonValue& mailbox = data["mailbox"];
    if (!data.Has("mailbox")) return;
    if (!mailbox.IsMap()) {
        DBG::Log("[PlayerSyncCallback] Couldn't convert [{0}] to dictionary.", DBG::WARN, DBG::Player,
                 mailbox.ToText(mailbox.KindName()));
        return;
    }
    // Only a note in the log: the call below is still made, with neither value a list.
    if (!mailbox["mail"].IsList() && !mailbox["deletedMail"].IsList())
        DBG::Log("[PlayerSyncCallback] Mailbox had neither mail nor deletedMail.", DBG::INFO, DBG::Player);
    player.AddPlayerMail(mailbox["mail"], mailbox["deletedMail"]);
}

SYNC_READER(MAIL, [](const SyncReply& reply) { ApplyMailbox(reply.player, reply.data); });

}  // namespace
}  // namespace game
