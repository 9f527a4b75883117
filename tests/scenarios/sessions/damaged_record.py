#!/usr/bin/env python3
"""The server holds records of entities that can't be read, and no copy of the city: it comes without them, and they stay as
they are.

damaged_record.py PLAY
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

CITY = "expect entities house = 2\nexpect entities fruit_tree = 3\nexpect entities town_hall = 1\n"
DAMAGES = [
    ("house", lambda record: record.replace('"I2","data":"', '"I2","data":"*')),
    ("fruit_tree", lambda record: record[:40]),
    ("fruit_tree", lambda record: record.replace("fruit_tree", "no_such_kind")),
]

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, START)
    stored_city = Server(folder)
    server = stored_city.database
    damaged = {}
    for kind, damage in DAMAGES:
        records = server.execute("SELECT id, data FROM objects WHERE data LIKE ?", [f'{{"entityId":"{kind}"%'])
        number, record = next(row for row in records.fetchall() if row[0] not in damaged)
        damaged[number] = damage(record)
        server.execute("UPDATE objects SET data = ? WHERE id = ?", [damaged[number], number])

    for copy in folder.glob("server/players-copy*.db"):  # or the server would bring the city back from there
        copy.unlink()
    buy_road = "tap marketButton\nwait 1\ntap MarketWin/road\nwait 2\ntap m_confirmationButton\nwait 1\n"
    play(folder, START + CITY + buy_road + "restart\n" + START + CITY + "expect entities road = 27\n")
    stored = stored_city.records()
    for number, record in damaged.items():
        if stored.get(number) != record:
            sys.exit(f"The record {number} was {record} and is now {stored.get(number)}")
