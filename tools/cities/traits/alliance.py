"""Alliances."""
from stored_player import on_server


@on_server
def invited(player, value):
    """The next start brings the day's invitation into an alliance, which players of scenarios otherwise don't get."""
    player.record("allianceInvitation", 0)
