"""collection=weapon:1,war-armor:3: artifacts that the player owns, by kind and quality, each with the same bonuses."""
import json

from stored_player import on_server

# Kind: its number and its first piece, as in data/config/museum/artifacts.xml.
KINDS = {"weapon": (0, 1), "armor": (1, 5), "jewelry": (2, 9), "pottery": (5, 13), "statue": (6, 17), "legendary": (4, 101)}
PEACE, WAR = (1, 2, 13, 15, 9), (201, 202, 205, 207, 213)
PLACES = 20


@on_server
def collection(player, artifacts):
    pieces = []
    for number, entry in enumerate(artifacts.split(",")):
        kind, _, quality = entry.partition(":")
        is_peace = not kind.startswith("war-")
        category, piece = KINDS[kind.removeprefix("war-")]
        a, b, c, d, e = PEACE if is_peace else WAR
        levels = sum(1 << 6 * index for index in range(5))
        pieces.append({"packed": [number | category << 8 | int(quality) << 24, levels, piece | is_peace << 16,
                                  player.now // 1000 - 86400, 0, a | b << 16, c | d << 16, e]})
    record = {"places": PLACES, "lastHarvest": player.now // 1000, "pieces": pieces}
    player.run("DELETE FROM records WHERE player = ? AND kind = 'museum'", player.id)
    player.run("INSERT INTO records (player, kind, key, data) VALUES (?, 'museum', '', ?)", player.id, json.dumps(record))
