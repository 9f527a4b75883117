"""Who is in the sample game's army, which tactics there are and what the library teaches. army.py makes the numbers.

A text is "English|German|Spanish". A picture is one of data/art/portraits.xml.
"""
from dataclasses import dataclass, field


@dataclass
class Role:
    """What a troop is good at."""
    target: str  # the tag that it goes for first
    bonus: dict  # damage, by what the target carries
    favourite: str
    strength: str
    weakness: str


@dataclass
class Troop:
    home: str  # the building that it comes from
    category: str
    role: Role
    room: int
    health: float  # compared with a soldier, for each place that it takes
    damage: float  # in a second, likewise
    reach: float  # cells; 1: hand to hand
    interval: float  # seconds between attacks
    speed: float
    description: str
    lore: str
    levels: list  # age, picture, name
    tags: str = ""
    more: dict = field(default_factory=dict)  # further attributes of every level


@dataclass
class Tactic:
    age: int
    room: int
    radius: int
    name: str
    description: str
    strength: str
    weakness: str
    effect: object  # its attributes, from the level and from a soldier's health in that level's age
    more: dict = field(default_factory=dict)


@dataclass
class Tech:
    library: int  # the level that teaches its first chapter
    after: str  # the technology that it builds on
    stat: str
    amount: int  # of each chapter
    pays: str
    name: str
    description: str
    lore: str
    troop: str = ""


# fmt: off
ANY, TOWERS, WALLS = "Any|Alle|Cualquiera", "Towers|Türme|Torres", "Walls|Mauern|Murallas"
STORES, DEFENDERS = "Storages|Lager|Almacenes", "Defenders|Verteidiger|Defensores"
FLAK, BLASTS = "Anti-air towers|Flugabwehrtürme|Torres antiaéreas", "Area damage|Flächenschaden|Daño de área"
LINE = Role("", {}, ANY, "Numbers|Überzahl|Superioridad numérica", BLASTS)
SHOOTER = Role("", {}, ANY, "Shoots over walls|Schießt über Mauern|Dispara sobre murallas", TOWERS)
SHOCK = Role("defensive", {}, TOWERS, "Takes many hits|Hält viel aus|Resiste mucho", DEFENDERS)
RAIDER = Role("resource", {"resource": 3}, STORES, STORES, TOWERS)
BREAKER = Role("wall", {"wall": 20}, WALLS, WALLS, DEFENDERS)
SIEGE = Role("defensive", {}, TOWERS, "Long range|Große Reichweite|Gran alcance", DEFENDERS)
HELPER = Role("", {"receives_extra_healing": 1.5}, "Your wounded|Deine Verwundeten|Tus heridos", "Heals|Heilt|Cura", "Can't fight|Kämpft nicht|No combate")
HUNTER = Role("defender", {"defender_infantry": 4}, DEFENDERS, "Infantry|Infanterie|Infantería", TOWERS)
WRECKER = Role("defensive", {"building": 2}, TOWERS, "Buildings|Gebäude|Edificios", DEFENDERS)
STRAFER = Role("defender", {"defender_infantry": 3}, DEFENDERS, "Infantry|Infanterie|Infantería", FLAK)
BOMBER = Role("building", {"wall": 2}, "Buildings|Gebäude|Edificios", WALLS, FLAK)
LEADER = Role("", {}, ANY, "Takes many hits|Hält viel aus|Resiste mucho", TOWERS)


def every_age(first, picture, name):
    return [(age, picture, name) for age in range(first, 17)]


TROOPS = {
    "soldier": Troop("barracks", "type_infantry", LINE, 1, 1, 1, 1, 1, 1,
        "Cheap and quickly trained: attacks whatever is nearest.|Billig und schnell ausgebildet: greift an, was am nächsten ist.|Barato y rápido de entrenar: ataca lo más cercano.",
        "Every age has had its wonder weapons, and every war was ended by people on foot.|Jedes Zeitalter hatte seine Wunderwaffen, und jeden Krieg beendeten Menschen zu Fuß.|Cada era tuvo sus armas prodigiosas, y cada guerra la terminó gente a pie.",
        [(1, "warrior", "Warrior|Krieger|Guerrero"), (3, "spearman", "Spearman|Speerträger|Lancero"),
         (4, "soldier", "Swordsman|Schwertkämpfer|Espadachín"), (6, "knight", "Man-at-Arms|Waffenknecht|Hombre de armas"),
         (7, "musketeer", "Musketeer|Musketier|Mosquetero"), (9, "rifleman", "Rifleman|Schütze|Fusilero"),
         (12, "commando", "Ranger|Jäger|Comando"), (15, "trooper", "Shock Trooper|Stoßtruppler|Soldado de choque")]),
    "archer": Troop("barracks", "type_infantry", SHOOTER, 1, .5, 1.1, 3.5, 1.2, 1,
        "Shoots from behind the front, also over walls.|Schießt aus der zweiten Reihe, auch über Mauern.|Dispara desde la retaguardia, también sobre las murallas.",
        "It takes a day to make a bow, and ten years to make an archer.|Einen Bogen baut man an einem Tag, einen Schützen in zehn Jahren.|Un arco se hace en un día; un arquero, en diez años.",
        [(1, "archer", "Archer|Bogenschütze|Arquero"), (6, "longbow", "Longbowman|Langbogenschütze|Arquero largo"),
         (8, "musketeer_green", "Skirmisher|Plänkler|Hostigador"), (10, "rifleman_green", "Marksman|Scharfschütze|Tirador"),
         (13, "commando_green", "Sniper|Präzisionsschütze|Francotirador"), (16, "trooper_green", "Beam Gunner|Strahlenschütze|Tirador de rayos")]),
    "batteringram": Troop("barracks", "type_siege", BREAKER, 2, .9, .6, 1, 2, .9,
        "Opens a way through walls for the others.|Öffnet den anderen einen Weg durch die Mauern.|Abre paso a los demás a través de las murallas.",
        "A wall is only as strong as the spot that somebody keeps knocking on.|Eine Mauer ist nur so stark wie die Stelle, an die jemand immer wieder klopft.|Una muralla es tan fuerte como el punto donde alguien no deja de golpear.",
        [(3, "ram", "Battering Ram|Rammbock|Ariete"), (7, "sapper", "Sapper|Sappeur|Zapador"),
         (11, "engineer", "Combat Engineer|Pionier|Ingeniero"), (15, "trooper_brown", "Breacher|Mauerbrecher|Demoledor")]),
    "cavalry": Troop("barracks", "type_cavalry", SHOCK, 5, 1.5, .5, 1, 1.5, 1.3,
        "Rides ahead and draws the fire of the towers.|Stürmt voraus und zieht das Feuer der Türme auf sich.|Se adelanta y atrae el fuego de las torres.",
        "The horses were retired long ago. The name stayed, and so did the pride.|Die Pferde sind längst im Ruhestand. Der Name blieb, und der Stolz auch.|Los caballos se jubilaron hace mucho. Quedaron el nombre y el orgullo.",
        [(4, "horseman", "Horseman|Reiter|Jinete"), (6, "cavalry", "Knight|Ritter|Caballero"), (8, "dragoon", "Dragoon|Dragoner|Dragón"),
         (10, "early_tank", "Light Tank|Leichter Panzer|Tanque ligero"), (13, "tank", "Cruiser Tank|Kreuzerpanzer|Tanque de crucero"),
         (16, "hover_tank", "Hover Tank|Schwebepanzer|Aerotanque")], "receives_extra_healing"),
    "rangedcav": Troop("barracks", "type_cavalry", RAIDER, 3, .7, .8, 2.5, 1, 1.8,
        "Fast, and only after the loot.|Schnell, und nur auf Beute aus.|Veloz, y solo busca el botín.",
        "They are gone before the alarm bell has stopped swinging.|Sie sind fort, ehe die Sturmglocke ausgeschwungen hat.|Se van antes de que la campana de alarma deje de oscilar.",
        [(4, "horse_archer", "Horse Archer|Berittener Schütze|Arquero a caballo"), (7, "camel_rider", "Camel Raider|Kamelreiter|Saqueador en camello"),
         (9, "dragoon_green", "Hussar|Husar|Húsar"), (11, "truck_green", "Raiding Truck|Beutewagen|Camión de saqueo"),
         (14, "helicopter_green", "Air Raider|Lufträuber|Saqueador aéreo")], "receives_extra_healing"),
    "rangedsiege": Troop("barracks", "type_siege", SIEGE, 8, .25, 1.3, 7, 4, .6,
        "Hits towers from further away than they can answer.|Trifft Türme aus größerer Entfernung, als sie antworten können.|Alcanza las torres desde donde no pueden responder.",
        "Half of the crew loads. The other half does the sums.|Die eine Hälfte der Mannschaft lädt. Die andere rechnet.|La mitad de la dotación carga. La otra mitad hace las cuentas.",
        [(5, "catapult", "Catapult|Katapult|Catapulta"), (8, "cannon", "Cannon|Kanone|Cañón"),
         (11, "early_tank_brown", "Assault Gun|Sturmgeschütz|Cañón de asalto"), (14, "tank_brown", "Howitzer|Haubitze|Obús"),
         (16, "hover_tank_brown", "Rail Gun|Schienenkanone|Cañón de riel")], more={"splashRadius": 1}),
    "supplywagon": Troop("barracks", "healer", HELPER, 10, .5, .4, 3, 1, .9,
        "Follows your troops and heals them.|Folgt deinen Truppen und heilt sie.|Sigue a tus tropas y las cura.",
        "Songs are made about the charge, but battles are won by dry socks and hot soup.|Besungen wird der Angriff, gewonnen wird mit trockenen Socken und heißer Suppe.|Se canta la carga, pero se gana con calcetines secos y sopa caliente.",
        [(7, "wagon", "Supply Wagon|Trosswagen|Carro de suministros"), (10, "truck", "Supply Truck|Nachschublaster|Camión de suministros"),
         (13, "helicopter", "Rescue Helicopter|Rettungshubschrauber|Helicóptero de rescate")], "healer"),

    "machinegun": Troop("oil_barracks", "type_infantry", HUNTER, 4, .8, .7, 3, .3, .9,
        "Keeps defenders away from your other troops.|Hält Verteidiger von deinen anderen Truppen fern.|Mantiene a los defensores lejos de tus otras tropas.",
        "One carries the gun. Everybody else carries its dinner.|Einer trägt die Waffe. Alle anderen tragen ihr Futter.|Uno lleva el arma. Los demás llevan su comida.",
        [(9, "rifleman_steel", "Machine Gunner|MG-Schütze|Ametrallador"), (12, "commando_steel", "Heavy Gunner|Schwerer Schütze|Ametrallador pesado"),
         (15, "trooper_steel", "Pulse Gunner|Impulsschütze|Tirador de pulsos")]),
    "heavytank": Troop("oil_barracks", "type_cavalry", WRECKER, 16, 1.6, .5, 3, 2.5, .7,
        "Slow, and very hard to stop.|Langsam, und sehr schwer aufzuhalten.|Lento y muy difícil de detener.",
        "It has right of way.|Er hat Vorfahrt.|Tiene preferencia de paso.",
        [(10, "early_tank_steel", "Landship|Landschiff|Acorazado terrestre"), (12, "tank_steel", "Heavy Tank|Schwerer Panzer|Tanque pesado"),
         (16, "hover_tank_steel", "Siege Tank|Belagerungspanzer|Tanque de asedio")]),
    "bazooka": Troop("oil_barracks", "type_infantry", WRECKER, 5, .4, 1.4, 4.5, 3, .9,
        "Cracks buildings from a safe distance.|Knackt Gebäude aus sicherer Entfernung.|Derriba edificios desde una distancia segura.",
        "The first lesson: never stand behind it.|Die erste Lektion: Stell dich nie dahinter.|Primera lección: nunca te pongas detrás.",
        [(11, "bazooka", "Rocketeer|Raketenschütze|Lanzacohetes"), (14, "bazooka", "Missile Team|Lenkwaffentrupp|Equipo de misiles"),
         (16, "bazooka", "Plasma Lancer|Plasmawerfer|Lanzaplasma")]),

    "fighter": Troop("air_barracks", "type_air", STRAFER, 1, 9, 14, 4, .5, 4,
        "Flies over the city and fires at its defenders.|Überfliegt die Stadt und beschießt ihre Verteidiger.|Sobrevuela la ciudad y dispara a sus defensores.",
        "The first pilots waved to each other. It didn't last.|Die ersten Piloten winkten einander zu. Das blieb nicht so.|Los primeros pilotos se saludaban. No duró.",
        [(10, "biplane", "Biplane|Doppeldecker|Biplano"), (12, "jet", "Jet Fighter|Düsenjäger|Caza a reacción"),
         (15, "jet", "Stealth Fighter|Tarnkappenjäger|Caza furtivo")], more={"strafingRuns": 3, "strafingDistance": 6}),
    "bomber": Troop("air_barracks", "type_air", BOMBER, 2, 10, 9, 1, 1, 3,
        "Lays a line of bombs across buildings and walls.|Legt eine Reihe Bomben über Gebäude und Mauern.|Suelta una hilera de bombas sobre edificios y murallas.",
        "From up there, every city looks like its own map.|Von dort oben sieht jede Stadt aus wie ihr eigener Plan.|Desde allí arriba, toda ciudad parece su propio plano.",
        [(11, "bomber", "Bomber|Bomber|Bombardero"), (14, "bomber", "Heavy Bomber|Schwerer Bomber|Bombardero pesado"),
         (16, "bomber", "Orbital Bomber|Orbitalbomber|Bombardero orbital")], more={"bombingRuns": 1, "bombingDistance": 8, "splashRadius": 1.5}),

    "merc_bronze_soldier": Troop("mercenary_camp", "type_infantry", LINE, 1, 2, 2, 1, 1, 1.1,
        "A seasoned fighter, hired for one battle.|Ein erfahrener Kämpfer, angeheuert für eine Schlacht.|Un luchador curtido, contratado para una batalla.",
        "Loyal to the last coin.|Treu bis zur letzten Münze.|Leal hasta la última moneda.",
        [(3, "mercenary", "Sellsword|Mietschwert|Espada a sueldo")]),
    "merc_classical_warelephant": Troop("mercenary_camp", "type_cavalry", SHOCK, 6, 2.5, 1, 1, 2, .8,
        "Tramples towers, for one battle.|Trampelt Türme nieder, eine Schlacht lang.|Arrolla torres, durante una batalla.",
        "Paid in hay, by the cartload.|Bezahlt wird in Heu, fuderweise.|Cobra en heno, por carretadas.",
        [(5, "elephant", "War Elephant|Kriegselefant|Elefante de guerra")]),

    "general_torvald": Troop("fort", "type_infantry", LEADER, 0, 22, 9, 1, 1.2, 1,
        "Leads from the front, and defends the city when he is at home.|Führt von vorn und verteidigt die Stadt, wenn er daheim ist.|Dirige desde el frente y defiende la ciudad cuando está en casa.",
        "He has never ordered anyone to go where he hadn't been first.|Er hat noch niemanden dorthin befohlen, wo er nicht zuerst war.|Nunca ha mandado a nadie adonde él no hubiera ido antes.",
        every_age(4, "torvald", "Torvald|Torvald|Torvald")),
    "general_petra": Troop("fort", "type_cavalry", LEADER, 0, 16, 12, 3, 1, 1.5,
        "Strikes fast and from a distance.|Schlägt schnell und aus der Ferne zu.|Golpea rápido y a distancia.",
        "She reads a battlefield as others read a letter from home.|Sie liest ein Schlachtfeld wie andere einen Brief von daheim.|Lee un campo de batalla como otros una carta de casa.",
        every_age(7, "petra", "Petra|Petra|Petra")),
}

GROUPS, SPREAD = "Troops that stand close|Dicht stehende Truppen|Tropas agrupadas", "Scattered troops|Verstreute Truppen|Tropas dispersas"
TACTICS = {
    "trade_heal": Tactic(5, 1, 4, "Field Hospital|Feldlazarett|Hospital de campaña",
        "Heals your troops in an area.|Heilt deine Truppen in einem Gebiet.|Cura a tus tropas en una zona.", GROUPS, SPREAD,
        lambda level, health: {"type": "heal", "amount": health}),
    "trade_sabotage": Tactic(6, 1, 2, "Barrage|Sperrfeuer|Bombardeo",
        "Damages everything in a small area, walls most of all.|Beschädigt alles in einem kleinen Gebiet, vor allem Mauern.|Daña todo en una zona pequeña, sobre todo las murallas.",
        WALLS, "Moving targets|Bewegliche Ziele|Blancos móviles",
        lambda level, health: {"type": "damage", "amount": 6 * health, "damageMultiplier": 2, "damageMultiplierTarget": "wall"}),
    "trade_lockdown": Tactic(7, 1, 1, "Saboteur|Saboteur|Saboteador",
        "Silences one tower for a while.|Legt einen Turm für eine Weile lahm.|Inutiliza una torre durante un rato.", TOWERS, DEFENDERS,
        lambda level, health: {"type": "lockdown", "amount": 10 + 2 * level}, {"targetType": "defensive"}),
    "trade_protection": Tactic(8, 2, 4, "Take Cover|In Deckung|A cubierto",
        "Your troops in an area take less damage.|Deine Truppen in einem Gebiet nehmen weniger Schaden.|Tus tropas en una zona reciben menos daño.", GROUPS, SPREAD,
        lambda level, health: {"type": "protection", "targetType": "troop", "radius": 4, "amount": 8 + level, "damageBonus": (25 + 5 * level) / 100}),
    "trade_radial_rally": Tactic(9, 1, 5, "Forced March|Eilmarsch|Marcha forzada",
        "Your troops in an area move faster.|Deine Truppen in einem Gebiet bewegen sich schneller.|Tus tropas en una zona avanzan más rápido.",
        "Slow troops|Langsame Truppen|Tropas lentas", WALLS,
        lambda level, health: {"type": "speed_boost", "targetType": "troop", "radius": 5, "amount": 6 + level, "speedBonus": 1.25 + level / 4}),
    "trade_invulnerable_self": Tactic(10, 2, 3, "Battle Cry|Schlachtruf|Grito de guerra",
        "Your troops in an area hit harder.|Deine Truppen in einem Gebiet schlagen härter zu.|Tus tropas en una zona golpean más fuerte.", GROUPS, SPREAD,
        lambda level, health: {"type": "empower", "targetType": "troop", "radius": 3, "amount": 8 + level, "damageBonus": level / 4}),
}

TECHS = {
    "ep_crops_a": Tech(1, "", "HARVEST_FOOD_BONUS", 3, "GOLD", "Crop Rotation|Fruchtfolge|Rotación de cultivos",
        "Farms make {0}% more food.|Höfe erzeugen {0} % mehr Nahrung.|Las granjas producen un {0} % más de comida.",
        "A field that rests for a year pays for it twice.|Ein Feld, das ein Jahr ruht, zahlt es doppelt zurück.|Un campo que descansa un año lo devuelve con creces."),
    "ep_coinage_b": Tech(3, "ep_crops_a", "HARVEST_GOLD_BONUS", 3, "FOOD", "Coinage|Münzwesen|Acuñación",
        "Caravans bring {0}% more gold.|Karawanen bringen {0} % mehr Gold.|Las caravanas traen un {0} % más de oro.",
        "Nobody has ever had the right change for a cow.|Auf eine Kuh konnte noch nie jemand herausgeben.|Nadie tuvo nunca cambio para una vaca."),
    "ep_printing_c": Tech(5, "ep_coinage_b", "TECH_TIME_DISCOUNT", 3, "GOLD", "Printing|Buchdruck|Imprenta",
        "The library researches {0}% faster.|Die Bibliothek forscht {0} % schneller.|La biblioteca investiga un {0} % más rápido.",
        "At last a mistake could be made a thousand times a day.|Endlich ließ sich ein Fehler tausendmal am Tag machen.|Por fin un error podía repetirse mil veces al día."),
    "dp_masonry_a": Tech(2, "", "TECH_WALL_HITPOINT_BONUS", 4, "GOLD", "Masonry|Mauerwerk|Albañilería",
        "Walls have {0}% more health.|Mauern halten {0} % mehr aus.|Las murallas resisten un {0} % más.",
        "The secret lies in the joints.|Das Geheimnis liegt in den Fugen.|El secreto está en las juntas."),
    "dp_ballistics_b": Tech(4, "dp_masonry_a", "TECH_TOWER_ATTACK_BONUS", 4, "FOOD", "Ballistics|Ballistik|Balística",
        "Towers do {0}% more damage.|Türme verursachen {0} % mehr Schaden.|Las torres causan un {0} % más de daño.",
        "What goes up comes down, and now we know where.|Was hinauffliegt, kommt herunter, und jetzt wissen wir, wo.|Lo que sube baja, y ahora sabemos dónde."),
    "dp_concrete_c": Tech(7, "dp_ballistics_b", "TECH_TOWER_HITPOINT_BONUS", 4, "GOLD", "Concrete|Beton|Hormigón",
        "Towers have {0}% more health.|Türme halten {0} % mehr aus.|Las torres resisten un {0} % más.",
        "Stone that can be poured.|Stein, den man gießen kann.|Piedra que se puede verter."),
    "mp_drill_a": Tech(2, "", "TECH_SOLDIER_ATTACK_BONUS", 4, "FOOD", "Drill|Drill|Instrucción",
        "{1}: {0}% more damage.|{1}: {0} % mehr Schaden.|{1}: un {0} % más de daño.",
        "Sweat in the yard saves blood in the field.|Schweiß auf dem Hof spart Blut im Feld.|El sudor en el patio ahorra sangre en el campo.", "soldier"),
    "mp_armor_b": Tech(6, "mp_drill_a", "TECH_CAVALRY_HITPOINT_BONUS", 4, "GOLD", "Armor Plate|Panzerung|Blindaje",
        "{1}: {0}% more health.|{1}: {0} % mehr Lebenspunkte.|{1}: un {0} % más de salud.",
        "Heavy to wear, and heavier to do without.|Schwer zu tragen, und schwerer zu entbehren.|Pesa llevarlo, y pesa más no tenerlo.", "cavalry"),
    "mp_strategy_c": Tech(8, "mp_armor_b", "TECH_TACTIC_DURATION", 5, "FOOD", "Strategy|Strategie|Estrategia",
        "Tactics last {0}% longer.|Taktiken wirken {0} % länger.|Las tácticas duran un {0} % más.",
        "The art of having thought of it yesterday.|Die Kunst, gestern schon daran gedacht zu haben.|El arte de haberlo pensado ayer."),
}
# fmt: on
