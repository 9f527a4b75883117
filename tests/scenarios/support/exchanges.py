#!/usr/bin/env python3
"""Reads what clients and servers have said to each other in the scenarios, and says where the two sides differ.

exchanges.py FOLDER SCENARIO..."""
import collections
import concurrent.futures
import json
import pathlib
import re
import sys

# Keys that the client looks for in answers, and that no scenario's server has sent.
NEVER_SENT = {
    "artTag bannerText charge_up_events dailyMuseum firstVideoTipTimeStamp gifts h#Subtitle h#Title isLarge "
    "lastDailyArt lastDailyCurr link maxRange min minRange moreInfoDescription packageClient secondHighlightedChest "
    "secondHighlightedTag startDate showVIPCollection trackBySession "
    "videoTipSeenCount": "the sample game has no such offers, gifts and hints",
    "connected_networks created createdTimestamp existing_networks lastp ledger p pamt purchases strikeGoogle "
    "strikeITunes strikeProductId tier": "this server knows no payers, no other stores and no networks",
    "disableHermitage enableTOSPrompt forceUpdate mmd prchd splunk_report useWebSocket": "switches of an operator",
    "attacker_name config_id config_version desc fromUsername# motto": "older forms, and what has a default",
    "command_post leaderLeagueMembership masterBattleId travelingMerchantLoginResetTime travelingMerchantNumLogins "
    "warLootRubyBonusPercentage": "the client knows it, or nobody has it",
}
# Keys that the server sends only after a mishap, or when chance has it so: some runs have them, others don't.
SELDOM_SENT = set(
    "alreadyTaken also bonusNatTradeGood given loc_filename orvaneBonusNTGs orvaneNatTradeGood "
    "recovered_from_device_id remove_conditional_sale_hashes remove_popup_hashes remove_sale_hashes "
    "remove_treasure_pass_hashes restored_from_copy saves_outdated saves_overtaken showcase spyData "
    "system_messages".split())
# Keys that the server sends, and that no scenario's client has looked for.
NEVER_READ = {
    "ages any everyHours firstAge forHours fromHours lastAge lootTable minAge originalProduct period saleName-de "
    "saleName-es title-de title-es": "the server's rules for an offer or event go along with it",
    "additionalExpeditionAvailable countryCode nextAvailablePreviousExpeditionTimestampMS rubiesStolen troopSource "
    "worldWarLayout": "the client works it out by itself",
}
# What the server may change in a save before it gives it back.
CHANGED_BY_SERVER = {
    "/components/data/upgradeHelper/m_startTime": "speed-ups and allies shorten jobs",
    "/components/data/expansionHelper/m_startTime": "speed-ups shorten jobs",
    "/components/data/roadManagementHelper/upgradeHelper/m_startTime": "speed-ups shorten jobs",
    "/components/data/upgradeHelper/m_oldStartTime": "a wonder shortens upgrades",
    "/rating": "the player's status has it, and it is the server's own",
    "/components/data/upgradeHelper/m_spedUpAt": "the server notes when",
    "/components/data/expansionHelper/m_spedUpAt": "the server notes when",
    "/components/data/roadManagementHelper/upgradeHelper/m_spedUpAt": "the server notes when",
}
# Refusals that scenarios bring about.
EXPECTED_REFUSALS = {
    "allianceRequest assist: no such request": "the job has ended meanwhile",
    "attackHistoryData update: no such battle": "a practice against the own city leaves no record",
    "cities/{}/look: can't be attacked now": "an opponent has come back meanwhile",
    "emissary/{player}/{}: that age hasn't begun": "a test starts each guide in a city of one age",
    "users/{player}/sync: another device has logged in": "a city moves to another device",
    "/krb/login: this device opens no account": "the server has lost its files",
    "/krb/login: the platform's token isn't that user's": "a player has chosen the city that a code brings",
    "/krb/login: 312": "a player has chosen the city that a code brings, but it belongs to an account by now",
}
SAVES = ("cities/", "login/blobs", "replays/")  # these are the client's own records
# Their keys are items, kinds, stats and the like.
LISTS = {"activeCoalitions", "ages", "allianceSpeedupCooldowns", "archiveMessages", "costs", "inventory",
         "itemQuantities", "loot", "rewards", "tacticsUsedLevels", "user_sale_purchases"}

ID_KEYS = ("dataHash", "hash", "id")
END_KEY = re.compile(r"^(end|ends|endDate|endTime|expirationTime|expireTime|\w+EndTime(MS)?)$")


def unfold(value):
    """JSON that is held as text counts as JSON."""
    if isinstance(value, str) and value[:1] in ("{", "["):
        try:
            return unfold(json.loads(value))
        except ValueError:
            return value
    if isinstance(value, dict):
        return {key: unfold(entry) for key, entry in value.items()}
    return [unfold(item) for item in value] if isinstance(value, list) else value


def maps_in(value, name):
    """With the names of the keys that lead there."""
    waiting = [(name, value)]
    while waiting:
        name, value = waiting.pop()
        if isinstance(value, dict):
            yield name, value
            waiting += [(f"{name}/{key}", entry) for key, entry in value.items()]
        elif isinstance(value, list):
            waiting += [(name, item) for item in value]


def differences(before, now, name=""):
    if isinstance(before, dict) and isinstance(now, dict):
        for key in before.keys() | now.keys():
            yield from differences(before.get(key), now.get(key), f"{name}/{key}")
    elif isinstance(before, list) and isinstance(now, list) and len(before) == len(now):
        for one, other in zip(before, now):
            yield from differences(one, other, name)
    elif before != now and str(before) != str(now):
        yield name, before, now


def numberless(name):
    return re.sub(r"\d+", "#", name)


class Run:
    """Of a scenario; some have several."""
    def __init__(self, file):
        self.name, self.problems, self.sent, self.read = file.stem, collections.Counter(), set(), set()
        self.answered, self.saves, self.ends, self.logins = set(), {}, {}, collections.Counter()
        for line in file.open():
            try:
                exchange = json.loads(line)
            except ValueError:
                continue  # a killed server leaves half a line
            self.take(exchange)
        self.saves.clear()
        if (client := file.with_suffix(".client")).exists():
            self.read = set(client.read_text().splitlines())

    def take(self, exchange):
        answer, route, player = exchange["answer"], exchange["route"], exchange["player"]
        request = player, exchange["request"]
        if exchange["request"] and request in self.answered:
            return
        self.answered.add(request)
        if answer["status_code"] != 200:
            return self.refuse(route, answer)
        data, body = answer.get("data") or {}, exchange["body"] or {}
        if route == "users/{player}/batch":
            for action, result in zip(body["actions"], data["results"]):
                self.save(player, action, result)
        elif "blobData" in body:  # a purchase that brings the player's record along
            self.saves.setdefault(player, {})["model", ""] = body["blobData"]
        elif route == "attacked/{}/batch":
            for other in self.saves.keys() - {player}:
                self.saves[other].clear()
        elif route == "cities/{}/look":  # the city's status names who looks
            for other in self.saves.keys() - {player}:
                self.saves[other].pop(("playerStatusModel", ""), None)
        elif route == "/krb/login":
            self.check_login(body, data)
            data = {key: value for key, value in data.items() if key != "blobs"}
        if route.startswith(SAVES):
            return
        for name, part in maps_in(unfold(data), route.removeprefix("/krb/")):
            self.sent |= {numberless(f"{name}/{key}") for key in part}
            self.check_ends(player, name, part)

    def refuse(self, what, answer):
        refusal = f"{what}: {answer.get('error', answer['status_code'])}"
        if refusal not in EXPECTED_REFUSALS and answer.get("error") != "a scenario wants it":
            self.problems[f"refused {refusal}"] += 1

    def save(self, player, action, result):
        kind, verb, data = action["type"], action["action"], action.get("data") or {}
        if result["status_code"] != 200:
            return self.refuse(f"{kind} {verb}", result)
        saves = self.saves.setdefault(player, {})
        key = kind, str(action["key"]) if kind == "genericObject" else ""
        if verb == "deleteAll":
            for saved in [saved for saved in saves if (saved[0] == "genericObject") == (kind == "genericObject")]:
                del saves[saved]
        elif verb == "delete":
            saves.pop(key, None)
        elif "blobData" in data:
            saves[key] = data["blobData"]

    def check_login(self, body, data):
        player, given = data["userId"], dict(data["blobs"])
        self.logins[player] += 1
        # The second login of a stored player meets a city that has been put in the place of the first one.
        if self.logins[player] == 2 or any((player, save["request"]) not in self.answered
                                           for save in body.get("saves", [])):
            self.saves.pop(player, None)
        given = {(kind, ""): text for kind, text in given.items()} | {
            ("genericObject", key): text for key, text in json.loads(given.pop("objects", "{}")).items()}
        for (kind, key), text in self.saves.get(player, {}).items():
            if given.get((kind, key)) == text:
                continue
            for name, saved, now in differences(unfold(text), unfold(given.get((kind, key)))):
                if name not in CHANGED_BY_SERVER:
                    self.problems[f"{kind} {key}{name} was saved as {saved!r:.60}, and came back as {now!r:.60}"] += 1

    def check_ends(self, player, name, part):
        """What is told of one and the same thing ends once."""
        thing = next((str(part[key]) for key in ID_KEYS if key in part), None)
        for key, end in part.items():
            if thing and END_KEY.match(key) and isinstance(end, (int, float)) and end > 0:
                before = self.ends.setdefault((player, name, thing, key), end)
                if before != end:
                    self.problems[f"{name}/{key} of {thing} was {before}, and then {end}"] += 1
                self.ends[player, name, thing, key] = end


def last_parts(names):
    parts = (name.split("/") for name in names if not name.startswith(SAVES))
    return {part[-1] for part in parts if part[-2] not in LISTS and part[-1] != "#"}


def check_keys(runs):
    """Only the names count: features share records, and read them at several places."""
    sent = set().union(*(run.sent for run in runs))
    read = set().union(*(run.read for run in runs))
    walked = {name.removesuffix("/*") for name in read if name.endswith("/*")}  # all keys of these
    sent_names, read_names = last_parts(sent), last_parts(read) - {"*"}
    unread = last_parts(name for name in sent if name.rsplit("/", 1)[0] not in walked) - read_names
    for what, found, known in (("looked for, but never sent", read_names - sent_names - SELDOM_SENT, NEVER_SENT),
                               ("sent, but never looked for", unread, NEVER_READ)):
        names = set(" ".join(known).split())
        yield from (f'"{name}" is {what}' for name in sorted(found - names))
        yield from (f'"{name}" is no longer {what}: take it off the list' for name in sorted(names - found))


folder, names = pathlib.Path(sys.argv[1]), sys.argv[2:]
files = {name: sorted([*folder.glob(f"{name}.server"), *folder.glob(f"{name}-[0-9]*.server")]) for name in names}
if not any(files.values()):
    print("No scenario has run, so there is nothing to compare.")
    sys.exit(77)  # ctest reports the test as skipped
with concurrent.futures.ProcessPoolExecutor() as pool:
    runs = list(pool.map(Run, [file for name in names for file in files[name]]))
problems = [f"{run.name}: {problem}" for run in runs for problem in run.problems]
if all(files.values()):
    problems += check_keys(runs)
else:
    missing = [name for name in names if not files[name]]
    print(f"{len(missing)} scenarios haven't run, so keys aren't compared: {' '.join(missing)}")
print("\n".join(problems))
sys.exit(bool(problems))
