"""The laws of the player's alliance."""
from stored_player import on_server


@on_server
def laws(player, value):
    """laws=SPEEDUPS_BUILDING:300: points that the player's alliance, named before, has contributed."""
    for entry in value.split(","):
        law, points = entry.split(":")
        player.run("INSERT OR REPLACE INTO alliance_laws SELECT alliance, ?, ? FROM players WHERE id = ?", law, int(points), player.id)


@on_server
def contributed(player, points):
    """contributed=12: points that the player gave yesterday to the laws of the alliance, named before."""
    yesterday = player.now // 86400000 - 1
    player.run("INSERT OR REPLACE INTO law_points SELECT alliance, ?, id, ? FROM players WHERE id = ?", yesterday, int(points), player.id)


@on_server
def contributions(player, value):
    """contributions=11 or contributions=0:5489: how often the player has contributed today, and the day's seed."""
    count, _, seed = value.partition(":")
    player.run("INSERT OR REPLACE INTO law_days VALUES (?, ?, ?, ?, 0)", player.id, player.now // 86400000, int(seed or 1), int(count))
