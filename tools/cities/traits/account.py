"""Crowns and rating."""
from stored_player import on_server


@on_server
def GEMS(player, amount):
    player.model["stats"]["GEMS"] = int(amount)


@on_server
def rating(player, points):
    player.run("UPDATE players SET rating = ? WHERE id = ?", int(points), player.id)
