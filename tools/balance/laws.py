"""The alliance's laws, what contributing to them costs, how their trees lie, and the parliament. balance.py calls it; the
files go to data/config/laws."""
from army import element

ROW, COLUMN = 176, 430  # from one law to the next, in units of the interface
CARD = (350, 156)
AGES = ("ANCIENT STONE BRONZE IRON CLASSICAL MEDIEVAL GUNPOWDER ENLIGHTENMENT INDUSTRIAL GLOBAL ATOMIC COLDWAR SPACE DIGITAL "
        "INFORMATION DRONE").split()
OIL_AGE = 9
SHARE_OF_UPGRADE = 4  # the reference amount is the price of so many average upgrades
# The share of it, in percent, that a day's contributions cost from that number on; the last ones are paid with crowns.
PRICES = [(1, 2.5), (3, 5), (5, 10)]
CROWNS = (8, 10)
# What a contribution can be worth, with the chances at each level of the parliament.
POINTS = [1, 2, 3, 10, 20]
CHANCES = [[60, 20, 10, 7, 3], [50, 25, 13, 8, 4], [40, 28, 17, 10, 5]]
HELP_PRICES = {"FOOD": 60, "GOLD": 60, "OIL": 10}  # for each five minutes of help, and food and gold for each age
REPORTED_PLAYERS = 10

# fmt: off
BRANCHES = {
    "ALLY_RELATIONS":          ("round_alliance", "Ally Relations|Bündnisse|Relaciones aliadas"),
    "EDUCATION":               ("round_university", "Education|Bildung|Educación"),
    "TREASURY":                ("round_coins", "Treasury|Schatzamt|Hacienda"),
    "TOWN_INFRASTRUCTURE_1":   ("round_build", "Town Works|Stadtbau|Obras urbanas"),
    "SPEEDUPS":                ("round_speed_up", "Mutual Help|Gegenseitige Hilfe|Ayuda mutua"),
    "WAR_EFFORTS":             ("round_attack", "War Efforts|Kriegsanstrengungen|Esfuerzo de guerra"),
    "MILITARY_INFRASTRUCTURE": ("round_military", "Armed Forces|Streitkräfte|Fuerzas armadas"),
}
SPEED = "Up to {allies} allies can help, each with {speedup_amount} minutes.|Bis zu {allies} Verbündete können helfen, jeder mit {speedup_amount} Minuten.|Hasta {allies} aliados pueden ayudar, cada uno con {speedup_amount} minutos."
# id: (branch, resource, picture, points of each level, {stat: amounts}, name, description, text of a level, what it needs, column, row)
LAWS = {
    "AR_LEGAL_COSTS":             ("ALLY_RELATIONS", "GOLD", "round_coins", [8, 40, 120], {"legal_cost_reduction": [5, 10, 15]},
                                   "Lean Administration|Schlanke Verwaltung|Administración ágil", "Contributions to laws cost less.|Beiträge zu Gesetzen kosten weniger.|Las contribuciones a leyes cuestan menos.",
                                   "Contributions cost {amount}% less.|Beiträge kosten {amount} % weniger.|Las contribuciones cuestan un {amount}% menos.", [], 0, 0),
    "AR_LEGAL_CONTRIBUTIONS":     ("ALLY_RELATIONS", "FOOD", "round_goals", [30, 90, 240], {"increase_legal_contribution_2nd": [3, 3, 4], "increase_legal_contribution_3rd": [4, 5, 6], "increase_legal_contribution_crown": [1, 2, 3]},
                                   "Eloquent Speakers|Gewandte Redner|Oradores elocuentes", "Small multipliers become larger, and crowns buy more.|Kleine Multiplikatoren werden größer, und Kronen bewirken mehr.|Los multiplicadores pequeños crecen y las coronas rinden más.",
                                   "×2 becomes ×{2nd}, ×3 becomes ×{3rd}, and crowns bring {crown} more.|Aus ×2 wird ×{2nd}, aus ×3 wird ×{3rd}, und Kronen bringen {crown} mehr.|×2 pasa a ×{2nd}, ×3 a ×{3rd}, y las coronas dan {crown} más.", [("AR_LEGAL_COSTS", 1)], 1, 0),
    "AR_ALLY_RELATIONS":          ("ALLY_RELATIONS", "GOLD", "round_full", [10, 40, 100], {"alliance_gate_cost_reduction": [5, 10, 15], "alliance_gate_time_reduction": [5, 10, 15]},
                                   "Open Gates|Offene Tore|Puertas abiertas", "The alliance gate is built faster and for less.|Das Allianztor entsteht schneller und günstiger.|La puerta aliada se construye antes y por menos.",
                                   "The gate costs {amount}% less gold and time.|Das Tor kostet {amount} % weniger Gold und Zeit.|La puerta cuesta un {amount}% menos de oro y tiempo.", [], 0, 1),
    "AR_ALLIED_FORCES":           ("ALLY_RELATIONS", "GOLD", "round_troops", [60, 150, 300], {"allied_forces_donation": [2, 4, 6]},
                                   "Allied Forces|Verbündete Truppen|Fuerzas aliadas", "The alliance gate holds more donated troops.|Das Allianztor fasst mehr gespendete Truppen.|La puerta aliada acoge más tropas donadas.",
                                   "Room for {amount} more troops from allies.|Platz für {amount} weitere Truppen von Verbündeten.|Espacio para {amount} tropas aliadas más.", [("AR_LEGAL_CONTRIBUTIONS", 1), ("AR_ALLY_RELATIONS", 1)], 2, 0),
    "EDUCATION_FOOD_BUDGET":      ("EDUCATION", "FOOD", "round_food", [10, 40, 120], {"food_budget_reduction": [2, 4, 6]},
                                   "School Meals|Schulspeisung|Comedores escolares", "University skills that are paid with food cost less.|Fähigkeiten der Universität, die Nahrung kosten, werden günstiger.|Las habilidades universitarias que se pagan con comida cuestan menos.",
                                   "{amount}% less food for university skills.|{amount} % weniger Nahrung für Fähigkeiten.|Un {amount}% menos de comida para habilidades.", [], 0, 0),
    "EDUCATION_GOLD_BUDGET":      ("EDUCATION", "GOLD", "round_gold", [10, 40, 120], {"gold_budget_reduction": [2, 4, 6]},
                                   "Endowments|Stiftungen|Dotaciones", "University skills that are paid with gold cost less.|Fähigkeiten der Universität, die Gold kosten, werden günstiger.|Las habilidades universitarias que se pagan con oro cuestan menos.",
                                   "{amount}% less gold for university skills.|{amount} % weniger Gold für Fähigkeiten.|Un {amount}% menos de oro para habilidades.", [("EDUCATION_FOOD_BUDGET", 1)], 1, 0),
    "TREASURY_FOOD_PRODUCTION":   ("TREASURY", "FOOD", "round_food", [8, 30, 80, 180], {"food_production_increase": [2, 4, 6, 8]},
                                   "Better Seeds|Besseres Saatgut|Mejores semillas", "Farms make more food.|Bauernhöfe erzeugen mehr Nahrung.|Las granjas producen más comida.",
                                   "{amount}% more food.|{amount} % mehr Nahrung.|Un {amount}% más de comida.", [], 0, 0),
    "TREASURY_GOLD_PRODUCTION":   ("TREASURY", "GOLD", "round_gold", [8, 30, 80, 180], {"gold_production_increase": [2, 4, 6, 8]},
                                   "Fair Markets|Faire Märkte|Mercados justos", "Caravans bring more gold.|Karawanen bringen mehr Gold.|Las caravanas traen más oro.",
                                   "{amount}% more gold.|{amount} % mehr Gold.|Un {amount}% más de oro.", [], 0, 1),
    "TREASURY_FOOD_STORAGE":      ("TREASURY", "FOOD", "round_economy", [40, 100, 200], {"food_storage_increase": [5, 10, 15], "gold_storage_increase": [5, 10, 15]},
                                   "Full Barns|Volle Scheunen|Graneros llenos", "Farms and caravans hold more until you collect.|Bauernhöfe und Karawanen fassen mehr, bis du erntest.|Granjas y caravanas guardan más hasta que recojas.",
                                   "They hold {amount}% more.|Sie fassen {amount} % mehr.|Guardan un {amount}% más.", [("TREASURY_FOOD_PRODUCTION", 2), ("TREASURY_GOLD_PRODUCTION", 2)], 1, 0),
    "TREASURY_OIL_PRODUCTION":    ("TREASURY", "OIL", "round_oil", [60, 140, 300], {"oil_production_increase": [3, 6, 9]},
                                   "Deep Drilling|Tiefbohrung|Perforación profunda", "Wells pump more oil.|Ölquellen fördern mehr Öl.|Los pozos extraen más petróleo.",
                                   "{amount}% more oil.|{amount} % mehr Öl.|Un {amount}% más de petróleo.", [("TREASURY_GOLD_PRODUCTION", 2)], 1, 1),
    "TI1_TOWN_FINANCE_ECONOMIC":  ("TOWN_INFRASTRUCTURE_1", "GOLD", "round_economy", [10, 50, 150], {"TECH_UPGRADE_COST_REDUCTION": [1, 2, 3]},
                                   "Building Grants|Bauzuschüsse|Ayudas a la obra", "All upgrades but the town hall's cost less.|Jede Verbesserung außer der des Rathauses kostet weniger.|Todas las mejoras salvo la del ayuntamiento cuestan menos.",
                                   "Upgrades cost {amount}% less.|Verbesserungen kosten {amount} % weniger.|Las mejoras cuestan un {amount}% menos.", [], 0, 0),
    "TI1_CITY_CENTER_FINANCE":    ("TOWN_INFRASTRUCTURE_1", "GOLD", "round_home", [40, 120, 300], {"TECH_TOWNCENTER_UPGRADE_COST": [2, 4, 6]},
                                   "Heart of the City|Herz der Stadt|Corazón de la ciudad", "The {town_hall} costs less to upgrade.|Die Verbesserung kostet weniger: {town_hall}.|Mejorar cuesta menos: {town_hall}.",
                                   "{town_hall}: {amount}% less.|{town_hall}: {amount} % weniger.|{town_hall}: un {amount}% menos.", [("TI1_TOWN_FINANCE_ECONOMIC", 1)], 1, 0),
    "TI1_PARLIAMENTARY_DEFENSES": ("TOWN_INFRASTRUCTURE_1", "GOLD", "round_shield", [30, 90, 200], {"BUILDING_HEALTH_BONUS": [1, 2, 3]},
                                   "Strong House|Festes Haus|Casa fuerte", "All buildings withstand more.|Alle Gebäude halten mehr aus.|Todos los edificios resisten más.",
                                   "{amount}% more hitpoints for all buildings.|{amount} % mehr Trefferpunkte für alle Gebäude.|Un {amount}% más de puntos de vida para todos los edificios.", [("TI1_TOWN_FINANCE_ECONOMIC", 1)], 1, 1),
    "SPEEDUPS_BUILDING":          ("SPEEDUPS", "FOOD", "round_build", [5, 30, 90, 200], {"alliance_speedup_level_building": [1, 2, 3, 4], "alliance_speedup_assist_count_building": [3, 4, 5, 6], "alliance_speedup_cooldown_building": [8, 7, 6, 5]},
                                   "Neighborly Help|Nachbarschaftshilfe|Ayuda vecinal", "Ask your allies to shorten the work on a building.|Bitte deine Verbündeten, die Arbeit an einem Gebäude zu verkürzen.|Pide a tus aliados que acorten una obra.", SPEED, [], 0, 0),
    "SPEEDUPS_LIBRARY":           ("SPEEDUPS", "GOLD", "round_library", [30, 90, 200], {"alliance_speedup_level_library": [1, 2, 3], "alliance_speedup_assist_count_library": [3, 4, 5], "alliance_speedup_cooldown_library": [12, 10, 8]},
                                   "Study Circles|Lesekreise|Círculos de estudio", "Ask your allies to shorten a research in the library.|Bitte deine Verbündeten, eine Forschung der Bibliothek zu verkürzen.|Pide a tus aliados que acorten una investigación de la biblioteca.", SPEED, [("SPEEDUPS_BUILDING", 1)], 1, 0),
    "SPEEDUPS_UNIVERSITY":        ("SPEEDUPS", "GOLD", "round_university", [40, 120, 250], {"alliance_speedup_level_university": [1, 2, 3], "alliance_speedup_assist_count_university": [3, 4, 5], "alliance_speedup_cooldown_university": [12, 10, 8]},
                                   "Visiting Scholars|Gastgelehrte|Profesores invitados", "Ask your allies to shorten a study at the university.|Bitte deine Verbündeten, ein Studium der Universität zu verkürzen.|Pide a tus aliados que acorten un estudio de la universidad.", SPEED, [("SPEEDUPS_BUILDING", 1)], 1, 1),
    "WE_WAR_PROFITS":             ("WAR_EFFORTS", "GOLD", "round_chest", [10, 50, 150], {"war_profits_food_bonus": [2, 4, 6], "war_profits_gold_bonus": [2, 4, 6]},
                                   "War Profits|Kriegsgewinne|Lucro de guerra", "Attacks in alliance wars bring more food and gold.|Angriffe in Allianzkriegen bringen mehr Nahrung und Gold.|Los ataques en guerras de alianzas dan más comida y oro.",
                                   "{amount}% more loot in alliance wars.|{amount} % mehr Beute in Allianzkriegen.|Un {amount}% más de botín en guerras de alianzas.", [], 0, 0),
    "WE_COMMAND_FOUNDATIONS":     ("WAR_EFFORTS", "FOOD", "round_flag", [40, 120, 260], {"command_foundations_food": [5, 10, 15], "command_foundations_gold": [5, 10, 15]},
                                   "Deep Cellars|Tiefe Keller|Sótanos profundos", "The command post holds more food and gold.|Der Kommandoposten fasst mehr Nahrung und Gold.|El puesto de mando guarda más comida y oro.",
                                   "It holds {amount}% more.|Er fasst {amount} % mehr.|Guarda un {amount}% más.", [("WE_WAR_PROFITS", 1)], 1, 0),
    "MI_FUNDING_BARRACKS":        ("MILITARY_INFRASTRUCTURE", "FOOD", "round_infantry", [10, 40, 110], {"UNIT_UPGRADE_DISCOUNT": [1, 2, 3]},
                                   "Army Reform|Heeresreform|Reforma del ejército", "Upgrading troops costs less.|Truppen zu verbessern kostet weniger.|Mejorar tropas cuesta menos.",
                                   "Each upgrade costs {amount}% less.|Jede Verbesserung kostet {amount} % weniger.|Cada mejora cuesta un {amount}% menos.", [], 0, 0),
    "MI_FUNDING_GENERALS":        ("MILITARY_INFRASTRUCTURE", "FOOD", "round_general", [40, 100, 220], {"TECH_GENERAL_UPGRADE_COST": [2, 4, 6]},
                                   "Staff College|Generalstabsschule|Escuela de mando", "Upgrading generals costs less.|Generäle zu verbessern kostet weniger.|Mejorar generales cuesta menos.",
                                   "Each upgrade of a general costs {amount}% less.|Jede Verbesserung eines Generals kostet {amount} % weniger.|Cada mejora de un general cuesta un {amount}% menos.", [("MI_FUNDING_BARRACKS", 1)], 1, 0),
    "MI_FUNDING_TACTICS":         ("MILITARY_INFRASTRUCTURE", "GOLD", "round_target", [40, 100, 220], {"TECH_TACTICS_UPGRADE_COST": [2, 4, 6]},
                                   "Map Room|Kartenraum|Sala de mapas", "Upgrading tactics costs less.|Taktiken zu verbessern kostet weniger.|Mejorar tácticas cuesta menos.",
                                   "Each upgrade of a tactic costs {amount}% less.|Jede Verbesserung einer Taktik kostet {amount} % weniger.|Cada mejora de una táctica cuesta un {amount}% menos.", [("MI_FUNDING_BARRACKS", 1)], 1, 1),
}
COMING_SOON = {"WAR_EFFORTS": [(1, 1)]}  # places without a law yet
# fmt: on


def level(number, points, effects, words):
    lists = [element("effect", {"type": stat, "amount": amounts[number], "isPercent": 0}) for stat, amounts in effects.items()]
    for stat, amounts in effects.items():  # a text names further amounts by the end of their stat
        words = words.replace("{allies}" if "assist_count" in stat else "{" + stat.rpartition("_")[2] + "}", str(amounts[number]))
    return element("level", {"pointCostDelta": points}, lists, description=words)


def law(name, entry):
    _, resource, picture, points, effects, title, description, words, needs, *_ = entry
    levels = element("levels", {}, [level(number, cost, effects, words) for number, cost in enumerate(points)])
    prereqs = [element("prereq", {"id": needed, "level": height}) for needed, height in needs]
    return element("law", {"id": name, "resource": resource, "sprite": "law_" + name.lower()},
                   ([element("prereqs", {}, prereqs)] if prereqs else []) + [levels], displayName=title, description=description)


def laws():
    for branch, (_, title) in BRANCHES.items():
        own = [law(name, entry) for name, entry in LAWS.items() if entry[0] == branch]
        yield element("branch", {"id": branch, "sprite": "branch_" + branch.lower()}, [element("laws", {}, own)], displayName=title)


def constants(economy):
    costs = [element("cost", {"contributionNum": number, "isPercentage": 1, "amount": share}) for number, share in PRICES]
    costs.append(element("cost", {"contributionNum": CROWNS[0], "type": "GEMS", "amount": CROWNS[1]}))
    levels = [element("parliamentLevel", {}, [element("multiplier", {"amount": points, "percentChance": chance})
                                              for points, chance in zip(POINTS, chances)]) for chances in CHANCES]
    references = []
    for age, name in enumerate(AGES, 1):
        amount = economy.nice(economy.unit_cost(age) * SHARE_OF_UPGRADE)
        oil = economy.nice(amount / economy.OIL_WORTH) if age >= OIL_AGE else 0
        references.append(element("maxContribution", {"age": name, "food": amount, "gold": amount, "oil": oil}))
    helps = [element("cost", {"resource": resource, "amount": amount}) for resource, amount in HELP_PRICES.items()]
    return [element("dailyContributionCosts", {}, costs), element("contributionMultipliers", {}, levels),
            element("dailyReport", {"numPlayers": REPORTED_PLAYERS}), element("maxContributions", {}, references),
            element("speedupAssistCost", {}, helps)]


def line(start, end):
    """A straight piece, with its middle and its length. Vertical pieces are turned."""
    (x1, y1), (x2, y2) = start, end
    turn = {"rw": 0.7071, "rz": 0.7071} if x1 == x2 else {"rw": 1}
    return element("line", {"x": (x1 + x2) / 2, "y": (y1 + y2) / 2, **turn, "s": int(abs(x2 - x1) + abs(y2 - y1)) + 8})


def path(name, needed_by):
    """From the right edge of a law to the left edge of one that needs it, around a corner if they aren't in one row."""
    (x1, y1), (x2, y2) = place(*LAWS[name][-2:]), place(*LAWS[needed_by][-2:])
    x1, x2 = x1 + CARD[0] // 2, x2 - CARD[0] // 2
    middle = x2 - (COLUMN - CARD[0]) // 2
    pieces = [((x1, y1), (middle, y1)), ((middle, y1), (middle, y2)), ((middle, y2), (x2, y2))] if y1 != y2 else [((x1, y1), (x2, y2))]
    return element("path", {"toLawId": needed_by, "rw": 1}, [line(*piece) for piece in pieces])


def place(column, row):
    return column * COLUMN, -row * ROW


def layouts():
    for branch in BRANCHES:
        slots = []
        for name, entry in LAWS.items():
            if entry[0] != branch:
                continue
            x, y = place(*entry[-2:])
            paths = [path(name, other) for other, its in LAWS.items() if name in dict(its[-3])]
            slots.append(element("lawSlot", {"id": name, "posX": x, "posY": y}, paths))
        slots += [element("lawSlot", dict(zip(("posX", "posY"), place(*at)))) for at in COMING_SOON.get(branch, [])]
        yield element("branch", {"id": branch}, slots)


def pictures():
    icons = {"law_" + name.lower(): entry[2] for name, entry in LAWS.items()}
    icons |= {"alliance_laws_action": "icon_law", "alliance_laws_pick": "round_law"} | {"branch_" + name.lower(): picture for name, (picture, _) in BRANCHES.items()}
    return [element("image", {"id": key, "spriteName": sprite}) for key, sprite in icons.items()]


def add_levels(economy, all_levels):
    """The parliament is an extra: what it costs doesn't change the prices of other kinds."""
    kind = economy.Kind(4, [1], 1.2, 1, 1, citizens=2, level_ages=(4, 7, 11))
    levels = all_levels["parliament"] = economy.levels_of("parliament", kind)
    levels[1].player["STAT_HAS_ACTIVE_PARLIAMENT"] = 1
    hall = all_levels["town_hall"]
    hall[kind.age].player["MAX_parliament"] = 1
    for age in range(kind.age, economy.AGES + 1):
        hall[age].player["MAX_LEVEL_PARLIAMENT"] = kind.cap(age) - kind.cap(age - 1)


def write(economy):
    folder = economy.ENTITIES.parent / "laws"
    files = {"laws": ("allianceLaws", laws()), "constants": ("allianceLawConstants", constants(economy)),
             "layout": ("allianceLawLayout", layouts()), "pictures": ("parentContainer", pictures())}
    for name, (root, entries) in files.items():
        text = "<!-- Written by tools/balance/balance.py: change laws.py there. -->\n" + element(root, {}, list(entries))
        (folder / f"{name}.xml").write_text(text + "\n")
