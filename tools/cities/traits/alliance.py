"""Alliances."""
from stored_player import on_server

LEADER = 3


@on_server
def invited(player, value):
    """The next start brings the day's invitation into an alliance, which players of scenarios otherwise don't get."""
    player.record("allianceInvitation", 0)


@on_server
def alliance(player, name):
    """A member of the alliance of that name. The first leads it, the others are allies."""
    found = player.run("SELECT id FROM alliances WHERE name = ?", name).fetchone()
    number = found[0] if found else player.run(
        "INSERT INTO alliances (name, crest, motto, description, privacy, rating_requirement, language) "
        "VALUES (?, 3, '', '', 'PUBLIC', 0, 'English')", name).lastrowid
    player.run("INSERT OR REPLACE INTO alliance_standing (player, rank, joined) VALUES (?, ?, ?)",
               player.id, 0 if found else LEADER, player.now)
    player.run("UPDATE players SET alliance = ? WHERE id = ?", number, player.id)
    player.model["attribs"] |= {"clanId": str(number), "allianceDisplayLevel": "1"}  # so that neither is announced
