#!/usr/bin/env python3
"""Players enter the code that Ada's device shows, and the connection fails or the game ends: nobody loses a city.

lost_choices.py PLAY
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import play

CODE = """
as ada
tap settingsButton
tap kiteLink
tap activeConfirmButton
wait 2
note OkConfirmWin/bodyLabel
tap OkConfirmWin/doButton
key escape
as {}
tap settingsButton
tap kiteLink
tap activeDenyButton
tap OkCancelInputWin/inputArea
type-note
"""
KEEP = """
tap landingOverwriteButton
tap confirmLoadButton
wait 2
"""
LOGIN = """
tap kiteLogin
tap nameInput
type an-account
tap passwordInput
type "correct horse"
tap AccountLoginWin/okButton
"""
CREATE = """
type "correct horse"
tap AccountLoginWin/createButton
"""
ASKED = "wait-for window AccountSyncWin open 30"
# What goes wrong before the code is sent, and what follows until Bob is asked.
CUTS = [
    ("lose answer platform/restore 2", ""),
    ("lose answer platform/restore", "wait 10\nrestart"),
    ("lose answer platform/user", "wait 10\nconnection good\ntap kiteLogin\ntap nameInput\nkey escape\nrestart"),
    ("lose request network/login", "wait 10\nkill"),
    ("", f"{ASKED}\nlose request network/login{KEEP}wait 10\nconnection good{LOGIN}{CREATE}"),
]
CITIES = """
as bob
restart
wait 2
expect total GEMS = 20
expect window AccountSyncWin closed
as ada
restart
wait 2
expect total GEMS = 700
"""

script = """players ada bob eve
ada: start villager GEMS=700 name=Ada
bob: start villager GEMS=20 name=Bob
eve: start villager GEMS=300 name=Eve
"""
for before, after in CUTS:
    script += f"{CODE.format('bob')}{before}\ntap doButton\n{after}\n{ASKED}{KEEP}{CITIES}"
# Bob has logged out. The answer about his new account is lost, and he can log in again at once.
script += f"""
as bob
tap settingsButton
tap kiteLogin
tap doButton
wait 2
wait-for window LoadingWin closed 30
wait 2
tap settingsButton
lose answer platform/user
{LOGIN.replace("an-account", "another")}{CREATE}
wait-for text GlobalMessageLabel has "can't be reached" 20
connection good
{LOGIN.replace("an-account", "another")}
expect text kiteLoginLabel "Log out"
"""
# The server has given Eve's device the other city, but the answer to her login is lost.
script += CODE.format("eve") + f"""
tap doButton
{ASKED}
tap landingLoadButton
lose answer SingleLogin 2
tap confirmLoadButton
wait 12
wait-for window LoadingWin closed 60
wait 2
expect total GEMS = 700
restart
wait 2
expect total GEMS = 700
expect log error none
"""
# Bob's account takes that city over, and the answer is lost.
script += "ada: restart" + CODE.partition("as {}")[0] + """
as bob
tap linkDeviceButton
tap inputInput
type-note
tap inputConfirmButton
expect text OkCancelWin/bodyLabel has "Ada"
lose answer NetworkLoginPlayer
tap OkCancelWin/doButton
wait 10
wait-for window LoadingWin closed 60
wait 2
expect total GEMS = 700
expect window AccountSyncWin closed
"""
with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), script)
