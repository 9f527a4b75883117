"""Membership in an alliance, and its laws."""
from stored_player import on_server

LEADER, ALLY = 3, 0


@on_server
def alliance(player, name):
    """alliance=Sunrise: a member of the alliance of that name; the first one founds it and leads it."""
    row = player.run("SELECT id FROM alliances WHERE name = ?", name).fetchone()
    number = row[0] if row else player.run(
        "INSERT INTO alliances (name, crest, motto, description, privacy, rating_requirement, language) "
        "VALUES (?, 1, '', '', 'PUBLIC', 0, 'English')", name).lastrowid
    player.run("UPDATE players SET alliance = ? WHERE id = ?", number, player.id)
    player.run("INSERT OR REPLACE INTO alliance_standing (player, rank, joined) VALUES (?, ?, ?)", player.id, ALLY if row else LEADER, player.now)
    player.model["attribs"]["clanId"] = str(number)


@on_server
def laws(player, value):
    """laws=SPEEDUPS_BUILDING:300: points that the player's alliance, named before, has contributed."""
    for entry in value.split(","):
        law, points = entry.split(":")
        player.run("INSERT OR REPLACE INTO alliance_laws SELECT alliance, ?, ? FROM players WHERE id = ?", law, int(points), player.id)
