"""A damaged file on the player's machine never costs the city without a word, and a second copy of the game stays out."""
import fcntl
import pathlib
import sys
import tempfile

from stored import START, play

OWN_CITY = START + "expect total GEMS = 77\n"

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start settler GEMS=77\n")
    for file, content in (("preferences", ""), ("preferences", "installation\tgarbled\n"), ("installation", "garbled")):
        (folder / "client" / file).write_text(content)
        play(folder, OWN_CITY)

    (folder / "server/players.db").write_text("")
    play(folder, "wait-for alert open 30\nanswer first\n" + OWN_CITY)

    with open(folder / "lock") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)
        second = play(folder, OWN_CITY, check=False, capture_output=True, text=True)
        if second.returncode == 0 or "running already" not in second.stderr:
            sys.exit(f"A second copy wasn't refused: {second}")

    for file in ("preferences", "installation", "platform"):  # any of them leads back to the city
        (folder / "client" / file).unlink()
    # The new city is saved like any other.
    play(folder, "wait-for alert open 30\nanswer second\n" + START + "expect total GEMS = 100\n"
         "expect window OkConfirmWin closed\ntap marketButton\nwait 1\ntap MarketWin/house\nwait 2\n"
         "tap m_confirmationButton\nwait 2\nexpect entities house = 4\nwait 10\n")
    play(folder, START + "expect total GEMS = 100\nexpect entities house = 4\n")
