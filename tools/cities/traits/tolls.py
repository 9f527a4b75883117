"""toll_hours=N: the roads' toll was last collected so many hours ago."""
from stored_player import on_server


@on_server
def toll_hours(player, hours):
    player.model["m_tollCollectTimes"] = player.now // 1000 - round(float(hours) * 3600) + 0.0001
