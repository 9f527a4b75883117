#!/usr/bin/env python3
"""Writes the sample game's quests, timed quests and achievements: data/config/quests and data/tags/quests.txt.

Goals come from the limits of balance.py, so that each can be reached in the quest's age.
"""
import sys

sys.dont_write_bytecode = True
from balance import KINDS, nice, unit_cost
from xmlwriting import DATA, attributes, text, write

NAMES = {  # plural
    "house": "houses|Häuser|casas", "caravan": "caravans|Karawanen|caravanas", "food_mine": "farms|Bauernhöfe|granjas",
    "tower_troop": "garrison towers|Garnisonstürme|torres de guardia", "wall": "walls|Mauern|murallas",
    "barracks": "barracks|Kasernen|cuarteles",
}
WELL_DONE = "Well done! Your reward is waiting.|Gut gemacht! Deine Belohnung wartet.|¡Bien hecho! Tu recompensa te espera."
TOO_LATE = "Time ran out. Another goal will come.|Die Zeit ist um. Ein neues Ziel folgt.|Se acabó el tiempo. Llegará otro objetivo."


def about(template, kind):
    return "|".join(part.replace("%", name) for part, name in zip(template.split("|"), NAMES[kind].split("|")))


def build(kind, age, quest_type="num_built"):
    goal = about("Have {0} %.|Besitze {0} %.|Ten {0} %.", kind)
    return goal, dict(quest_type=quest_type, tag=kind, amount=KINDS[kind].count(age))


def build_one(kind, goal):
    return goal, dict(quest_type="num_built", tag=kind, amount=1)


def upgrade(kind, age):
    goal = about("Upgrade {0} % to level {1}.|Verbessere {0} % auf Stufe {1}.|Mejora {0} % al nivel {1}.", kind)
    return goal, dict(quest_type="upgrade_count", tag=kind, amount=min(3, KINDS[kind].count(age)), level=KINDS[kind].cap(age))


def stat(name, amount, goal, counted="zeroed"):
    return goal, dict(quest_type=f"lifetime_stat_{counted}", lifetimeStatId=name, amount=amount)


def next_age(age):
    return stat("age_up", age + 1, "Upgrade your town hall to the next age.|Führe dein Rathaus ins nächste Zeitalter.|Lleva tu ayuntamiento a la siguiente edad.", "absolute")


TRAIN = "Train {0} troops.|Bilde {0} Truppen aus.|Entrena {0} tropas."
CAMPAIGN = "Win {0} campaign battles.|Gewinne {0} Schlachten in Feldzügen.|Gana {0} batallas de campaña."
WIN = "Win {0} battles against other players.|Gewinne {0} Schlachten gegen andere Spieler.|Gana {0} batallas contra otros jugadores."
STARS = "Earn {0} stars against other players.|Hole {0} Sterne gegen andere Spieler.|Gana {0} estrellas contra otros jugadores."
LOOT_GOLD = "Loot {0} gold.|Erbeute {0} Gold.|Saquea {0} de oro."
LOOT_FOOD = "Loot {0} food.|Erbeute {0} Nahrung.|Saquea {0} de comida."
TROPHIES = "Gain {0} medals.|Gewinne {0} Medaillen dazu.|Gana {0} medallas."
HALLS = "Destroy {0} town halls.|Zerstöre {0} Rathäuser.|Destruye {0} ayuntamientos."

# By category, each a chain in its order: age, name, title, goal. The first three categories take the three rows;
# the city's chain ends each age with the next one, so that something can always be done.
# fmt: off
QUESTS = {
    "goals_city": [
        (2, "houses_2", "Room to Grow|Platz zum Wachsen|Sitio para crecer", build("house", 2)),
        (2, "farms_2", "Full Bellies|Volle Bäuche|Barrigas llenas", build("food_mine", 2)),
        (2, "caravans_2", "Open for Trade|Der Handel blüht|Abierto al comercio", build("caravan", 2)),
        (2, "roads", "On the Road|Auf guten Wegen|En camino", stat("purchase_road", 10, "Lay {0} roads.|Lege {0} Straßen.|Traza {0} caminos.", "absolute")),
        (2, "forest", "New Land|Neues Land|Tierras nuevas", stat("clear_forest", 1, "Tap a forest and clear it.|Tippe einen Wald an und rode ihn.|Toca un bosque y despéjalo.", "absolute")),
        (2, "farm_levels_2", "Better Harvests|Bessere Ernten|Mejores cosechas", upgrade("food_mine", 2)),
        (2, "temple", "A Quiet Place|Ein stiller Ort|Un lugar tranquilo", build_one("temple", "Build a temple.|Baue einen Tempel.|Construye un templo.")),
        (2, "age_3", "Onward!|Vorwärts!|¡Adelante!", next_age(2)),
        (3, "houses_3", "New Neighbors|Neue Nachbarn|Nuevos vecinos", build("house", 3)),
        (3, "caravan_levels_3", "Heavy Purses|Schwere Beutel|Bolsas llenas", upgrade("caravan", 3)),
        (3, "age_4", "A New Dawn|Ein neuer Morgen|Un nuevo amanecer", next_age(3)),
        (4, "library", "Food for Thought|Futter für den Geist|Alimento para la mente", build_one("library", "Build a library.|Baue eine Bibliothek.|Construye una biblioteca.")),
        (4, "farms_4", "Wide Fields|Weite Felder|Campos anchos", build("food_mine", 4)),
        (4, "age_5", "Rising Star|Im Aufstieg|En ascenso", next_age(4)),
        (5, "embassy", "Friends Abroad|Freunde in der Ferne|Amigos lejanos", build_one("embassy", "Build an embassy.|Baue eine Botschaft.|Construye una embajada.")),
        (5, "caravan_levels_5", "Golden Routes|Goldene Routen|Rutas doradas", upgrade("caravan", 5)),
        (5, "age_6", "Changing Times|Neue Zeiten|Nuevos tiempos", next_age(5)),
        (6, "university", "Bright Minds|Helle Köpfe|Mentes brillantes", build_one("university", "Build a university.|Baue eine Universität.|Construye una universidad.")),
        (6, "age_7", "Into the Future|In die Zukunft|Hacia el futuro", next_age(6)),
    ],
    "goals_army": [
        (2, "soldiers", "Fall In!|Angetreten!|¡A formar!", ("Have {0} soldiers ready.|Halte {0} Soldaten bereit.|Ten {0} soldados listos.", dict(quest_type="unit_count", tag="soldier", amount=8))),
        (2, "towers_2", "Watchful Eyes|Wachsame Augen|Ojos atentos", build("tower_troop", 2)),
        (2, "barracks_2", "More Recruits|Mehr Rekruten|Más reclutas", build("barracks", 2)),
        (2, "walls_2", "Good Fences|Gute Mauern|Buenas murallas", build("wall", 1, "num_placed")),
        (2, "full_army", "Full Strength|Volle Stärke|A plena fuerza", ("Fill your army's camps.|Fülle die Lager deiner Armee.|Llena los campamentos de tu ejército.", dict(quest_type="troop_at_capacity_check", requiresTroopSpace=1))),
        (3, "archers", "Bows and Arrows|Pfeil und Bogen|Arcos y flechas", ("Upgrade the barracks to unlock archers.|Verbessere die Kaserne, um Bogenschützen freizuschalten.|Mejora el cuartel para desbloquear arqueros.", dict(quest_type="unit_unlocked", tag="archer", amount=1))),
        (3, "tower_levels_3", "Taller Towers|Höhere Türme|Torres más altas", upgrade("tower_troop", 3)),
        (4, "army_size", "A Real Army|Eine echte Armee|Un ejército de verdad", ("Have {0} troops ready.|Halte {0} Truppen bereit.|Ten {0} tropas listas.", dict(quest_type="total_unit_count", amount=15))),
        (4, "castle", "Seat of Power|Sitz der Macht|Sede del poder", build_one("fort", "Build a castle.|Baue eine Burg.|Construye un castillo.")),
        (5, "academy", "The Art of War|Die Kriegskunst|El arte de la guerra", build_one("spell_factory", "Build a war academy.|Baue eine Kriegsakademie.|Construye una academia militar.")),
    ],
    "goals_battle": [
        (2, "campaign_1", "First Conquests|Erste Eroberungen|Primeras conquistas", stat("campaign_victory", 2, CAMPAIGN, "delta")),
        (2, "train", "Drill Practice|Drill|Instrucción", stat("train_troops", 20, TRAIN)),
        (3, "campaign_2", "Pressing On|Weiter voran|Seguimos adelante", stat("campaign_victory", 2, CAMPAIGN, "delta")),
        (3, "victories", "Worthy Rivals|Würdige Gegner|Rivales dignos", stat("multiplayer_victory", 2, WIN)),
        (4, "loot", "Spoils of War|Kriegsbeute|Botín de guerra", stat("gold_stolen", 5000, LOOT_GOLD)),
        (5, "stars", "Seeing Stars|Sternstunden|Viendo estrellas", stat("mp_star_count", 15, STARS)),
        (6, "halls", "Straight to the Heart|Mitten ins Herz|Directo al corazón", stat("destroy_townhall", 5, HALLS)),
    ],
    "goals_research": [
        (3, "armory", "Hammer and Anvil|Hammer und Amboss|Martillo y yunque", build_one("armory", "Build an armory.|Baue eine Waffenkammer.|Construye una armería.")),
        (3, "soldier_level", "Sharper Spears|Schärfere Speere|Lanzas más afiladas", ("Research soldiers to level {0}.|Erforsche Soldaten bis Stufe {0}.|Investiga soldados hasta el nivel {0}.", dict(quest_type="unit_upgrade", tag="soldier", amount=2))),
        (4, "technology", "A Bright Idea|Eine gute Idee|Una idea brillante", stat("library_research", 1, "Research a technology.|Erforsche eine Technologie.|Investiga una tecnología.", "absolute")),
        (6, "general_level", "Born to Lead|Zum Führen geboren|Nacido para mandar", ("Bring a general to level {0}.|Bringe einen General auf Stufe {0}.|Lleva un general al nivel {0}.", dict(quest_type="general_level", amount=2))),
        (7, "tactic_level", "Cunning Plans|Listige Pläne|Planes astutos", ("Bring a tactic to level {0}.|Bringe eine Taktik auf Stufe {0}.|Lleva una táctica al nivel {0}.", dict(quest_type="spell_level", tag="spell", amount=2))),
    ],
}

# A quest that also waits for one of another chain: soldiers of the first level lose to most players.
WAITS_FOR = {"victories": "soldier_level"}

# By difficulty: hours allowed, crowns; then name, title, stat, goal, amount in the second age, its growth with each age.
TIMED = {
    "easy": (12, 3, [
        ("recruits", "Fresh Recruits|Frische Rekruten|Reclutas nuevos", "train_troops", TRAIN, 15, 1.15),
        ("skirmish", "Skirmish|Scharmützel|Escaramuza", "campaign_victory", CAMPAIGN, 2, 1),
        ("pockets", "Deep Pockets|Tiefe Taschen|Bolsillos hondos", "gold_stolen", LOOT_GOLD, 500, 1.6),
        ("pantry", "Raid the Pantry|Ran an die Vorräte|Asalto a la despensa", "food_stolen", LOOT_FOOD, 500, 1.6)]),
    "medium": (18, 6, [
        ("muster", "The Great Muster|Die große Musterung|La gran leva", "train_troops", TRAIN, 50, 1.15),
        ("winning", "Winning Ways|Auf der Siegerstraße|Racha ganadora", "multiplayer_victory", WIN, 3, 1.05),
        ("stars", "Starry Night|Sternennacht|Noche estrellada", "mp_star_count", STARS, 10, 1.05),
        ("treasure", "Treasure Hunt|Schatzjagd|Caza del tesoro", "gold_stolen", LOOT_GOLD, 2000, 1.6)]),
    "hard": (22, 10, [
        ("glory", "For Glory|Für den Ruhm|Por la gloria", "tq_trophy_gain", TROPHIES, 60, 1.05),
        ("halls", "Hall Breaker|Rathausstürmer|Rompeayuntamientos", "destroy_townhall", HALLS, 5, 1.05),
        ("unstoppable", "Unstoppable|Unaufhaltsam|Imparable", "multiplayer_victory", WIN, 8, 1.05),
        ("feast", "A King's Feast|Ein Königsmahl|Festín real", "food_stolen", LOOT_FOOD, 6000, 1.6)]),
}

# Name, title, stat, goal, the tiers' amounts. A streak has two stats; a tier may be (amount, its own stat, its goal).
ACHIEVEMENTS = [
    ("ages", "Through the Ages|Durch die Zeitalter|A través de las edades", "age_up", "Reach the Bronze Age.|Erreiche die Bronzezeit.|Alcanza la Edad del Bronce.",
     [3, (6, "age_up", "Reach the Medieval Age.|Erreiche das Mittelalter.|Alcanza la Edad Media."), (10, "age_up", "Reach the Global Age.|Erreiche das Globale Zeitalter.|Alcanza la Edad Global.")]),
    ("roads", "Road Builder|Straßenbauer|Constructor de caminos", "purchase_road", "Lay {0} roads.|Lege {0} Straßen.|Traza {0} caminos.", [10, 50, 100]),
    ("orchard", "Green Thumb|Grüner Daumen|Buena mano", "place_fruit_tree", "Plant {0} fruit trees.|Pflanze {0} Obstbäume.|Planta {0} frutales.", [2, 4, 6]),
    ("trainer", "Drill Master|Ausbilder|Instructor", "train_troops", TRAIN, [50, 500, 5000]),
    ("conqueror", "Conqueror|Eroberer|Conquistador", "campaign_victory", CAMPAIGN, [3, 10, 25]),
    ("champion", "Champion|Champion|Campeón", "multiplayer_victory", WIN, [5, 50, 500]),
    ("streak", "On a Roll|Siegesserie|En racha", ("current_mp_win_streak", "best_mp_win_streak"), "Win {0} battles in a row.|Gewinne {0} Schlachten in Folge.|Gana {0} batallas seguidas.", [3, 5, 10]),
    ("raider", "Raider|Plünderer|Saqueador", "gold_stolen", LOOT_GOLD, [10000, 500000, (50000, "oil_stolen", "Loot {0} oil.|Erbeute {0} Öl.|Saquea {0} de petróleo.")]),
    ("defender", "Unbreakable|Unbezwingbar|Inquebrantable", "win_multiplayer_defense", "Win {0} defenses.|Wehre {0} Angriffe ab.|Rechaza {0} ataques.", [3, 25, 200]),
    ("medals", "Highly Decorated|Hochdekoriert|Muy condecorado", "trophy_count", "Hold {0} medals.|Besitze {0} Medaillen.|Ten {0} medallas.", [200, 1000, 2500]),
    ("friend", "A Friend in Need|Freund in der Not|Amigo fiel", "donate_troop", "Donate {0} troops.|Spende {0} Truppen.|Dona {0} tropas.", [10, 200, 2000]),
    ("punctual", "Right on Time|Pünktlich|Justo a tiempo", "timed_quests_completed", "Complete {0} timed goals.|Erfülle {0} Ziele auf Zeit.|Cumple {0} objetivos con tiempo.", [3, 20, 100]),
]
TIER_REWARDS = [dict(GEMS=5, XP=10), dict(GEMS=20, XP=100), dict(GEMS=100, XP=1000)]
# fmt: on


def group(name, children):
    return [f"  <{name}>{''.join(children)}</{name}>"] if children else []


def deltas(rewards):
    return group("persistentPlayerDeltas", [f"<delta{attributes(name=name, amount=amount)} />" for name, amount in rewards.items()])


def quest(name, title, goal, fields, children):
    texts = text("displayName", title) + text("description", goal) + text("summary", WELL_DONE)
    failed = text("failed", TOO_LATE) if "availableTime" in fields else ""
    return [f"<quest{attributes(name=name, **fields)}{texts}{failed}>", *children, "</quest>"]


def standard_quests():
    for category, chain in QUESTS.items():
        before = None
        for place, (age, name, title, (goal, fields)) in enumerate(chain):
            is_new_age = fields.get("lifetimeStatId") == "age_up"
            prize = {"GEMS": 10} if is_new_age else {("GOLD", "FOOD")[place % 2]: nice(unit_cost(age) * 0.6)}
            after = ([before] if before else []) + ([f"quest_{WAITS_FOR[name]}"] if name in WAITS_FOR else [])
            prereqs = [f'<prereq type="quest" value="{other}" />' for other in after]
            yield f"quest_{name}", title, goal, dict(category=category, age=age, **fields), group("prereqs", prereqs) + deltas(prize | {"XP": 5 * age})
            # Players who have a full army never get the quest for one, so no other quest may depend on it.
            before = before if "requiresTroopSpace" in fields else f"quest_{name}"


def timed_quests():
    for difficulty, (hours, crowns, quests) in TIMED.items():
        for name, title, counter, goal, amount, growth in quests:
            objectives = [f"<objective{attributes(age=age, amount=nice(amount * growth ** (age - 2)))} />" for age in range(2, 17)]
            fields = dict(category="timed_quest", quest_type="lifetime_stat_zeroed", lifetimeStatId=counter, amount=amount,
                          age=3, difficulty=f"{difficulty}_quest", availableTime=hours * 3600)
            yield f"timed_{difficulty}_{name}", title, goal, fields, group("objectives", objectives) + deltas({"GEMS": crowns})


def achievement(name, title, counter, goal, tiers):
    stats = dict(tempCounter=counter[0], permanentCounter=counter[1]) if isinstance(counter, tuple) else dict(lifetimeStat=counter)
    yield f"<achievement{attributes(name=f'achievement_{name}', count_type='total', **stats)}{text('displayName', title)}>"
    for number, (tier, rewards) in enumerate(zip(tiers, TIER_REWARDS), 1):
        amount, own_stat, own_goal = tier if isinstance(tier, tuple) else (tier, None, goal)
        yield f"  <tier{attributes(number=number, amount=amount, alternateStat=own_stat)}{text('description', own_goal)}>"
        yield from (f"  {line}" for line in deltas(rewards))
        yield "  </tier>"
    yield "</achievement>"


def main():
    tags = [*QUESTS, "best_mp_win_streak", *(f"achievement_{row[0]}" for row in ACHIEVEMENTS)]
    for root, rows in (("quests", list(standard_quests())), ("timedQuests", list(timed_quests()))):
        write(f"config/quests/{root}.xml", root, [line for row in rows for line in quest(*row)], "quests.py")
        tags += [row[0] for row in rows]
    write("config/quests/achievements.xml", "achievements", [line for row in ACHIEVEMENTS for line in achievement(*row)], "quests.py")
    (DATA / "tags/quests.txt").write_text("# Written by tools/balance/quests.py.\n" + "\n".join(tags) + "\n")


if __name__ == "__main__":
    main()
