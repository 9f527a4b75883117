"""Who is in the sample game's army, which tactics there are and what the library teaches. army.py makes the numbers.

A text is "English|German|Spanish". A picture is a portrait of data/art/portraits.xml and the figure of units.xml with
the same id; looks.py says what it shoots.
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
    home: str  # the building that it comes from, or a word of army.py's HOMES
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
    more: dict = field(default_factory=dict)  # further attributes of every level; a function gets the Rank
    parts: list = field(default_factory=list)  # further elements of every level
    resists: tuple = ()  # percent less damage, and from which kinds
    ability: str = ""  # of a general: the tactic that the player can call once


@dataclass
class Rank:
    """A level of a troop or a tactic, and a soldier of its age to measure it by."""
    level: int
    age: int
    health: int
    damage: int  # in a second


@dataclass
class Tactic:
    age: int
    room: int
    radius: int
    name: str
    description: str
    strength: str
    weakness: str
    effects: object  # the attributes of each, from the Rank
    more: dict = field(default_factory=dict)
    display: dict = field(default_factory=dict)
    ages_per_level: int = 2


@dataclass
class TroopTactic:
    """Brings a band of troops. Each level of its first kind is a tactic of its own."""
    band: dict  # how many of each kind
    name: str
    description: str


@dataclass
class Tech:
    library: int  # the level that teaches its first chapter
    after: str  # the technologies of the column to the left of which one has to be known
    stat: str
    amount: int  # of each chapter
    pays: str
    name: str
    description: str
    lore: str
    troop: str = ""
    also: tuple = ()  # further stats, one for each chapter
    then: str = ""  # the description of the chapters that have none of them
    more: dict = field(default_factory=dict)  # amounts of further stats, by chapter


@dataclass
class Bookcase:
    name: str
    description: str
    picture: str  # the technology that stands for it
    columns: list  # from left to right: the names of four technologies each
    capstone: str = ""
    building: str = ""  # that has to stand before the first column can be researched


# fmt: off
ANY, TOWERS, WALLS = "Any|Alle|Cualquiera", "Towers|Türme|Torres", "Walls|Mauern|Murallas"
STORES, DEFENDERS = "Storages|Lager|Almacenes", "Defenders|Verteidiger|Defensores"
FLAK, BLASTS = "Anti-air towers|Flugabwehrtürme|Torres antiaéreas", "Area damage|Flächenschaden|Daño de área"
LINE = Role("", {}, ANY, "Numbers|Überzahl|Superioridad numérica", BLASTS)
SHOOTER = Role("", {}, ANY, "Shoots over walls|Schießt über Mauern|Dispara sobre murallas", TOWERS)
SHOCK = Role("defensive", {}, TOWERS, "Takes many hits|Hält viel aus|Resiste mucho", DEFENDERS)
RAIDER = Role("resource", {"resource": 3}, STORES, STORES, TOWERS)
BREAKER = Role("building", {"wall": 20}, WALLS, WALLS, DEFENDERS)
SIEGE = Role("defensive", {}, TOWERS, "Long range|Große Reichweite|Gran alcance", DEFENDERS)
HELPER = Role("", {"receives_extra_healing": 1.5}, "Your wounded|Deine Verwundeten|Tus heridos", "Heals|Heilt|Cura", "Can't fight|Kämpft nicht|No combate")
HUNTER = Role("defender", {"defender_infantry": 4}, DEFENDERS, "Infantry|Infanterie|Infantería", TOWERS)
WRECKER = Role("defensive", {"building": 2}, TOWERS, "Buildings|Gebäude|Edificios", DEFENDERS)
STRAFER = Role("defender", {"defender_infantry": 3}, DEFENDERS, "Infantry|Infanterie|Infantería", FLAK)
BOMBER = Role("building", {"wall": 2}, "Buildings|Gebäude|Edificios", WALLS, FLAK)
LEADER = Role("", {}, ANY, "Takes many hits|Hält viel aus|Resiste mucho", TOWERS)
SHELLER = Role("", {"defender_infantry": 2}, ANY, "Groups|Gruppen|Grupos", DEFENDERS)
INTRUDER = Role("defensive", {"building": 6}, TOWERS, "Buildings|Gebäude|Edificios", BLASTS)
GUNSHIP = Role("defensive", {}, TOWERS, "Flies over walls|Fliegt über Mauern|Vuela sobre las murallas", FLAK)
CARRIER = Role("", {}, ANY, "Brings troops|Bringt Truppen|Lleva tropas", FLAK)
WATCHER = Role("", {}, "Traps|Fallen|Trampas", "Finds traps|Findet Fallen|Descubre trampas", FLAK)
SPY = Role("defensive", {}, TOWERS, "Disarms traps|Entschärft Fallen|Desactiva trampas", DEFENDERS)

HOVER = {"turningSpeed": 220, "minHeight": 2, "maxHeight": 2}
FLIGHT = {"turningSpeed": 100, "minHeight": 3, "maxHeight": 3}
BOMBS = FLIGHT | {"bombingRuns": 1, "bombingDistance": 3, "splashRadius": 1.5, "damageDelay": .4,
                  "projectileHitAnimation": "attack_bomber", "projectileHitAnimSize": 2}


def aura(effect, glow, attacking, defending, **values):
    return {"auraEffectType": "troop_aura_type_" + effect, "auraParticleType": glow, "auraRadius": 3, "auraDelay": .5,
            "troopAuraTargetsOnOffense": attacking, "troopAuraTargetsOnDefense": defending} | values


def network(partner, effect):
    """Each of these units gives its partners 10%; a unit takes 20% at most of what it gets itself."""
    gets = "tne_damage_reduce" if effect == "tne_attack_boost" else "tne_attack_boost"
    return [f'<troopNetworkEffectAmounts><troopNetworkEffectAmount group="{partner}" effectType="{effect}" percentAmount="10" /></troopNetworkEffectAmounts>',
            f'<troopNetworkEffectCaps><troopNetworkEffectCap effectType="{gets}" percentAmount="20" /></troopNetworkEffectCaps>']


NETWORKED = {"afv", "armoredcar"}  # they glow while they strengthen each other


def level_in(kind, age):
    return max(1, sum(first <= age for first, *_ in (TROOPS | GUESTS)[kind].levels))


def every_age(first, picture, name):
    return [(age, picture, name) for age in range(first, 17)]


TROOPS = {
    "soldier": Troop("barracks", "type_infantry", LINE, 1, 1, 1, 1, 1, 1,
        "Cheap and quickly trained: attacks whatever is nearest.|Billig und schnell ausgebildet: greift an, was am nächsten ist.|Barato y rápido de entrenar: ataca lo más cercano.",
        "Every age has had its wonder weapons, and every war was ended by people on foot.|Jedes Zeitalter hatte seine Wunderwaffen, und jeden Krieg beendeten Menschen zu Fuß.|Cada edad tuvo sus armas prodigiosas, y cada guerra la terminó gente a pie.",
        [(1, "warrior", "Warrior|Krieger|Guerrero"), (3, "spearman", "Spearman|Speerträger|Lancero"),
         (4, "soldier", "Swordsman|Schwertkämpfer|Espadachín"), (6, "knight", "Man-at-Arms|Waffenknecht|Hombre de armas"),
         (7, "musketeer", "Musketeer|Musketier|Mosquetero"), (9, "rifleman", "Rifleman|Schütze|Fusilero"),
         (12, "commando", "Ranger|Ranger|Comando"), (15, "trooper", "Shock Trooper|Stoßtruppler|Soldado de choque")]),
    "archer": Troop("barracks", "type_infantry", SHOOTER, 1, .5, 1, 3.5, 1.2, 1,
        "Shoots from behind the front, also over walls.|Schießt aus der zweiten Reihe, auch über Mauern.|Dispara desde la retaguardia, también sobre las murallas.",
        "It takes a day to make a bow, and ten years to make an archer.|Einen Bogen baut man an einem Tag, einen Schützen in zehn Jahren.|Un arco se hace en un día; un arquero, en diez años.",
        [(1, "archer", "Archer|Bogenschütze|Arquero"), (5, "longbow", "Longbowman|Langbogenschütze|Arquero de arco largo"),
         (7, "musketeer_green", "Skirmisher|Plänkler|Hostigador"), (10, "rifleman_green", "Marksman|Scharfschütze|Tirador"),
         (13, "commando_green", "Sniper|Präzisionsschütze|Francotirador"), (16, "trooper_green", "Beam Gunner|Strahlenschütze|Tirador de rayos")]),
    "batteringram": Troop("barracks", "type_siege", BREAKER, 2, .9, .6, 1, 2, .9,
        "Opens a way through walls for the others.|Öffnet den anderen einen Weg durch die Mauern.|Abre paso a los demás a través de las murallas.",
        "A wall is only as strong as the spot that somebody keeps knocking on.|Eine Mauer ist nur so stark wie die Stelle, an die jemand immer wieder klopft.|Una muralla es tan fuerte como el punto donde alguien no deja de golpear.",
        [(3, "ram", "Battering Ram|Rammbock|Ariete"), (7, "sapper", "Sapper|Sappeur|Zapador"),
         (11, "engineer", "Combat Engineer|Pionier|Ingeniero"), (15, "trooper_brown", "Breacher|Mauerbrecher|Demoledor")],
        "can_sap", {"splashRadius": 1.5}),
    "cavalry": Troop("barracks", "type_cavalry", SHOCK, 5, 1.25, .45, 1, 1.5, 1.3,
        "Rides ahead and draws the fire of the towers.|Stürmt voraus und zieht das Feuer der Türme auf sich.|Se adelanta y atrae el fuego de las torres.",
        "The horses were retired long ago. The name stayed, and so did the pride.|Die Pferde sind längst im Ruhestand. Der Name blieb, und der Stolz auch.|Los caballos se jubilaron hace mucho. Quedaron el nombre y el orgullo.",
        [(4, "horseman", "Horseman|Reiter|Jinete"), (6, "cavalry", "Knight|Ritter|Caballero"), (8, "dragoon", "Dragoon|Dragoner|Dragón"),
         (10, "early_tank", "Light Tank|Leichter Panzer|Tanque ligero"), (13, "tank", "Cruiser Tank|Kreuzerpanzer|Tanque de crucero"),
         (16, "hover_tank", "Hover Tank|Schwebepanzer|Aerotanque")], "receives_extra_healing"),
    "rangedcav": Troop("barracks", "type_cavalry", RAIDER, 3, .6, .6, 2.5, 1, 1.8,
        "Fast, and only after the loot.|Schnell, und nur auf Beute aus.|Veloz, y solo busca el botín.",
        "They are gone before the alarm bell has stopped swinging.|Sie sind fort, ehe die Sturmglocke ausgeschwungen hat.|Se van antes de que la campana de alarma deje de oscilar.",
        [(4, "horse_archer", "Horse Archer|Berittener Schütze|Arquero a caballo"), (7, "camel_rider", "Camel Raider|Kamelreiter|Saqueador en camello"),
         (9, "dragoon_green", "Hussar|Husar|Húsar"), (11, "truck_green", "Raiding Truck|Beutewagen|Camión de saqueo"),
         (14, "hover_tank_green", "Skimmer|Gleiter|Deslizador")], "receives_extra_healing"),
    "rangedsiege": Troop("barracks", "type_siege", SIEGE, 8, .25, .85, 7, 4, .6,
        "Hits towers from further away than they can answer.|Trifft Türme aus größerer Entfernung, als sie antworten können.|Alcanza las torres desde donde no pueden responder.",
        "Half of the crew loads. The other half does the sums.|Die eine Hälfte der Mannschaft lädt. Die andere rechnet.|La mitad de la dotación carga. La otra mitad hace las cuentas.",
        [(5, "catapult", "Catapult|Katapult|Catapulta"), (8, "cannon", "Cannon|Kanone|Cañón"),
         (12, "early_tank_brown", "Assault Gun|Sturmgeschütz|Cañón de asalto"), (14, "tank_brown", "Howitzer|Haubitze|Obús"),
         (16, "hover_tank_brown", "Rail Gun|Schienenkanone|Cañón de riel")], more={"splashRadius": 1}),
    "supplywagon": Troop("barracks", "healer", HELPER, 10, .5, .25, 3, 1, .9,
        "Follows your troops and heals them.|Folgt deinen Truppen und heilt sie.|Sigue a tus tropas y las cura.",
        "Songs are made about the charge, but battles are won by dry socks and hot soup.|Besungen wird der Angriff, gewonnen wird mit trockenen Socken und heißer Suppe.|Se canta la carga, pero se gana con calcetines secos y sopa caliente.",
        [(7, "wagon", "Supply Wagon|Trosswagen|Carro de suministros"), (10, "truck", "Supply Truck|Nachschublaster|Camión de suministros"),
         (13, "ambulance", "Field Ambulance|Feldambulanz|Ambulancia de campaña")], "healer ignores_attackers", {"splashRadius": 2}),
    "lightsiege": Troop("barracks", "type_siege", SHELLER, 4, .35, .9, 5, 3.5, .8,
        "Lobs shells that scatter groups of defenders.|Wirft Granaten, die Gruppen von Verteidigern auseinandertreiben.|Lanza granadas que dispersan a los grupos de defensores.",
        "It has never seen anything that it has hit.|Er hat noch nie gesehen, was er getroffen hat.|Nunca ha visto nada de lo que ha alcanzado.",
        [(7, "mortar", "Mortar|Mörser|Mortero"), (11, "mortar_steel", "Field Mortar|Granatwerfer|Mortero de campaña"),
         (15, "mortar_white", "Plasma Mortar|Plasmamörser|Mortero de plasma")],
        more={"splashRadius": 1.5, "minRange": 1, "doesKnockback": 1}),
    "attack_heli": Troop("barracks", "type_cavalry", GUNSHIP, 10, .55, .8, 3.5, 1.5, 1.6,
        "Crosses walls and attacks towers from above.|Überfliegt Mauern und greift Türme von oben an.|Cruza las murallas y ataca las torres desde arriba.",
        "It doesn't fly. It beats the air until the air gives in.|Er fliegt nicht. Er schlägt die Luft, bis sie nachgibt.|No vuela. Golpea el aire hasta que el aire se rinde.",
        [(12, "helicopter_green", "Attack Helicopter|Kampfhubschrauber|Helicóptero de ataque"),
         (15, "helicopter_steel", "Stealth Helicopter|Tarnhubschrauber|Helicóptero furtivo")], "heli", HOVER),
    "afv": Troop("barracks", "type_cavalry", LINE, 8, .8, .5, 3.5, 2, 1.1,
        "A cannon for buildings, a machine gun for defenders. Makes scout cars hit harder.|Eine Kanone für Gebäude, ein MG für Verteidiger. Lässt Spähwagen härter zuschlagen.|Un cañón para edificios y una ametralladora para defensores. Refuerza a los blindados de exploración.",
        "It has an answer to everything, and the answer is loud.|Er hat auf alles eine Antwort, und die ist laut.|Tiene respuesta para todo, y la respuesta es ruidosa.",
        [(13, "fighting_car", "Fighting Vehicle|Schützenpanzer|Vehículo de combate"),
         (16, "fighting_car_white", "Hover Fighter|Kampfgleiter|Aerodeslizador de combate")],
        "uses_extended_soldier_ai dual_attack", {"durationProtectOnRally": 3, "percentProtectOnRally": .3},
        parts=[lambda rank: "\n  ".join([  # the network of a unit with two weapons belongs to the second
            f'<dualAttack dualTargetOnly="defender" damage="{4 * rank.damage}" attackSpeed="0.4" attackRadius="3" projectileAnimation="Ammo_Bullet" troopNetworkTargetTagGroupOther="armoredcar">',
            *network("armoredcar", "tne_attack_boost")]) + "\n</dualAttack>"]),

    "machinegun": Troop("oil_barracks", "type_infantry", HUNTER, 4, .7, .5, 3, .3, .9,
        "Keeps defenders away from your other troops.|Hält Verteidiger von deinen anderen Truppen fern.|Mantiene a los defensores lejos de tus otras tropas.",
        "One carries the gun. Everybody else carries its dinner.|Einer trägt die Waffe. Alle anderen tragen ihr Futter.|Uno lleva el arma. Los demás llevan su comida.",
        [(9, "rifleman_steel", "Machine Gunner|MG-Schütze|Ametrallador"), (12, "commando_steel", "Heavy Gunner|Schwerer Schütze|Ametrallador pesado"),
         (15, "trooper_steel", "Pulse Gunner|Impulsschütze|Tirador de pulsos")],
        more={"suppressionDamage": .8, "suppressionSpeed": .6, "suppressionDuration": 2}),
    "heavytank": Troop("oil_barracks", "type_cavalry", WRECKER, 16, 1, .3, 3, 2.5, .7,
        "Slow, and very hard to stop.|Langsam, und sehr schwer aufzuhalten.|Lento y muy difícil de detener.",
        "It has right of way.|Er hat Vorfahrt.|Tiene preferencia de paso.",
        [(10, "early_tank_steel", "Landship|Landschiff|Acorazado terrestre"), (12, "tank_steel", "Heavy Tank|Schwerer Panzer|Tanque pesado"),
         (16, "hover_tank_steel", "Siege Tank|Belagerungspanzer|Tanque de asedio")],
        "knockback_immune", resists=(30, "defender_soldier", "defender_machinegun")),
    "bazooka": Troop("oil_barracks", "type_infantry", WRECKER, 5, .4, .9, 4.5, 3, .9,
        "Cracks buildings from a safe distance.|Knackt Gebäude aus sicherer Entfernung.|Derriba edificios desde una distancia segura.",
        "The first lesson: never stand behind it.|Die erste Lektion: Stell dich nie dahinter.|Primera lección: nunca te pongas detrás.",
        [(11, "bazooka", "Rocketeer|Raketenschütze|Lanzacohetes"), (14, "bazooka_steel", "Missile Team|Lenkwaffentrupp|Equipo de misiles"),
         (16, "bazooka_white", "Plasma Lancer|Plasmawerfer|Lanzaplasma")]),
    "commando": Troop("oil_barracks", "type_infantry", INTRUDER, 5, .7, .4, 1, 3, 1.5,
        "Runs up to a tower and plants a charge.|Läuft zu einem Turm und legt eine Sprengladung.|Corre hasta una torre y coloca una carga.",
        "If you have heard of their work, it went wrong.|Wer von ihrer Arbeit gehört hat, weiß: Sie ging schief.|Si has oído hablar de su trabajo, salió mal.",
        [(10, "commando_black", "Demolitionist|Sprengmeister|Dinamitero"), (14, "trooper_black", "Infiltrator|Infiltrator|Infiltrado")],
        "uses_commando_AI sneaks_through_gates", {"meleeAttackSpeed": 3, "meleeAttackRadius": 1}),
    "armoredcar": Troop("oil_barracks", "type_cavalry", LINE, 6, .8, .65, 3, 1.2, 1.6,
        "Fires two shots, then a burst of three. Shields fighting vehicles.|Feuert zwei Schüsse, dann eine Salve von dreien. Schützt Schützenpanzer.|Dispara dos veces y luego una ráfaga de tres. Protege a los vehículos de combate.",
        "Fast enough to find trouble, and just armored enough to report it.|Schnell genug, um Ärger zu finden, und gerade genug gepanzert, um ihn zu melden.|Rápido para encontrar problemas, y con el blindaje justo para contarlo.",
        [(11, "scout_car", "Scout Car|Spähwagen|Blindado de exploración"), (14, "scout_car_steel", "Recon Car|Aufklärungswagen|Blindado de reconocimiento")],
        "uses_extended_soldier_ai has_burst_attack",
        {"burstOnAttackCount": 2, "numberOfBurstAttacks": 3, "burstAttackCooldown": .25, "troopNetworkTargetTagGroupOther": "afv"},
        network("afv", "tne_damage_reduce")),
    "apc": Troop("oil_barracks", "type_cavalry", LINE, 12, .7, .15, 3, 1, 1,
        "Unloads soldiers, and more when they fall.|Setzt Soldaten ab, und weitere, wenn sie fallen.|Desembarca soldados, y más cuando caen.",
        "Seats for eight, and nobody has ever counted who gets out.|Acht Sitze, und niemand hat je gezählt, wer aussteigt.|Ocho asientos, y nadie ha contado nunca cuántos bajan.",
        [(12, "carrier", "Troop Carrier|Mannschaftswagen|Transporte de tropas"), (15, "carrier_white", "Assault Carrier|Sturmtransporter|Transporte de asalto")],
        "has_apc directs_minions",
        {"firstDeployInSeconds": 5, "deployCooldownInSeconds": 20, "numUnitsDeployedPerUse": 4, "maxNumUnitsDeployed": 6,
         "deployedUnitName": "soldier", "deployedUnitLevel": lambda rank: level_in("soldier", rank.age)}),
    "mrl": Troop("oil_barracks", "type_siege", SIEGE, 12, .25, .3, 7, 6, .8,
        "Covers an area with a volley of six rockets.|Belegt eine Fläche mit einer Salve von sechs Raketen.|Cubre una zona con una salva de seis cohetes.",
        "Addressed to whom it may concern.|Adressiert an alle, die es angeht.|Dirigido a quien corresponda.",
        [(12, "rocket_truck", "Rocket Truck|Raketenwerfer|Camión lanzacohetes"), (15, "rocket_truck_white", "Swarm Launcher|Schwarmwerfer|Lanzaenjambres")],
        "uses_extended_soldier_ai multi_attack",
        {"multiAttackCount": 6, "multiAttackDelay": .25, "multiAttackRadius": 1, "splashRadius": 1.5, "minRange": 1}),
    "support_heli": Troop("oil_barracks", "healer", HELPER, 12, .5, .35, 3, 1, 1.8,
        "Flies troops over the walls, then stays and heals them.|Fliegt Truppen über die Mauern, bleibt dann und heilt sie.|Lleva tropas sobre las murallas, y luego se queda a curarlas.",
        "The most beautiful noise in the world, if you are lying below it.|Der schönste Lärm der Welt, wenn man darunter liegt.|El ruido más hermoso del mundo, si estás tendido debajo.",
        [(13, "helicopter_white", "Rescue Helicopter|Rettungshubschrauber|Helicóptero de rescate")],
        "heli healer", HOVER | {"splashRadius": 2, "numUnitsDeployedPerUse": 12, "deployScanRadius": 3}),

    "fighter": Troop("air_barracks", "type_air", STRAFER, 1, 7, 7, 6, .25, 6,
        "Flies over the city and fires at its defenders.|Überfliegt die Stadt und beschießt ihre Verteidiger.|Sobrevuela la ciudad y dispara a sus defensores.",
        "The first pilots waved to each other. It didn't last.|Die ersten Piloten winkten einander zu. Das blieb nicht so.|Los primeros pilotos se saludaban. No duró.",
        [(10, "biplane", "Biplane|Doppeldecker|Biplano"), (12, "jet", "Jet Fighter|Düsenjäger|Caza a reacción"),
         (15, "jet_black", "Stealth Fighter|Tarnkappenjäger|Caza furtivo")],
        "fighter_type", FLIGHT | {"strafingRuns": 6, "strafingDistance": 4, "forwardAttackParticle": "strafing_fire"}),
    "bomber": Troop("air_barracks", "type_air", BOMBER, 2, 8, 18, 1, .25, 4.5,
        "Lays a line of bombs across buildings and walls.|Legt eine Reihe Bomben über Gebäude und Mauern.|Suelta una hilera de bombas sobre edificios y murallas.",
        "From up there, every city looks like its own map.|Von dort oben sieht jede Stadt aus wie ihr eigener Plan.|Desde allí arriba, toda ciudad parece su propio plano.",
        [(11, "bomber", "Bomber|Bomber|Bombardero"), (14, "bomber_black", "Heavy Bomber|Schwerer Bomber|Bombardero pesado"),
         (16, "bomber_white", "Orbital Bomber|Orbitalbomber|Bombardero orbital")], "bomber_type", BOMBS),
    "transport": Troop("air_barracks", "type_air", CARRIER, 2, 8, 0, 1.5, 1, 4.5,
        "Drops paratroopers anywhere in the city.|Setzt Fallschirmjäger irgendwo in der Stadt ab.|Lanza paracaidistas en cualquier punto de la ciudad.",
        "It always lands with fewer people than it took off with.|Es landet immer mit weniger Leuten, als es gestartet ist.|Siempre aterriza con menos gente de la que despegó.",
        [(11, "cargo_plane", "Transport Plane|Transportflugzeug|Avión de transporte"), (14, "cargo_plane_steel", "Heavy Transport|Großtransporter|Transporte pesado")],
        more=FLIGHT | {"deployedUnitName": "paratrooper", "deployedUnitLevel": lambda rank: rank.level,
                       "numUnitsDeployedPerUse": 4, "deployCooldownInSeconds": 45}),
    "scout": Troop("air_barracks", "type_air", WATCHER, 1, 6, 0, 2, 1, 7,
        "Flies to a place and disarms the traps around it.|Fliegt zu einem Ort und entschärft die Fallen ringsum.|Vuela a un lugar y desactiva las trampas de alrededor.",
        "Armed with a camera and a very good memory.|Bewaffnet mit einer Kamera und einem sehr guten Gedächtnis.|Armado con una cámara y muy buena memoria.",
        [(12, "biplane_yellow", "Spotter Plane|Aufklärer|Avión de observación"), (15, "jet_yellow", "Spy Plane|Spionageflugzeug|Avión espía")],
        "transport cannot_attack", FLIGHT | {"castSpell": "trade_reveal", "spellLevel": 1, "deployCooldownInSeconds": 30}),

    "merc_bronze_soldier": Troop("mercenary_camp", "type_infantry", LINE, 1, 2, 2, 1, 1, 1.1,
        "A seasoned fighter, hired for one battle.|Ein erfahrener Kämpfer, angeheuert für eine Schlacht.|Un luchador curtido, contratado para una batalla.",
        "Loyal to the last coin.|Treu bis zur letzten Münze.|Leal hasta la última moneda.",
        [(3, "mercenary", "Sellsword|Mietschwert|Espada a sueldo")]),
    "merc_classical_warelephant": Troop("mercenary_camp", "type_cavalry", SHOCK, 6, 2.5, 1, 1, 2, .8,
        "Tramples towers, for one battle.|Trampelt Türme nieder, eine Schlacht lang.|Arrolla torres, durante una batalla.",
        "Paid in hay, by the cartload.|Bezahlt wird in Heu, fuderweise.|Cobra en heno, por carretadas.",
        [(5, "elephant", "War Elephant|Kriegselefant|Elefante de guerra")]),
    "merc_gunpowder_soldier": Troop("mercenary_camp", "type_infantry", LINE, 1, 1.3, 1, 1, 1, 1.3,
        "Carries a keg of powder that blows up when he falls.|Trägt ein Pulverfass, das hochgeht, wenn er fällt.|Lleva un barril de pólvora que estalla cuando cae.",
        "He insists on being paid in advance.|Er besteht auf Vorkasse.|Insiste en cobrar por adelantado.",
        [(7, "grenadier", "Powder Runner|Pulverläufer|Polvorero")], more={"castOnDeathSpell": "powder_keg"}),
    "merc_industrial_heavytank": Troop("mercenary_camp", "type_cavalry", HUNTER, 6, 2, 1.2, 2, .6, .8,
        "Burns all defenders in front of it.|Verbrennt alle Verteidiger vor sich.|Abrasa a todos los defensores que tiene delante.",
        "The crew is never cold.|Die Besatzung friert nie.|La tripulación nunca pasa frío.",
        [(10, "early_tank_red", "Flame Tank|Flammpanzer|Tanque lanzallamas")],
        more={"isConeAttack": 1, "forwardAttackParticle": "flame_cone", "forwardAttackParticleHeightOffset": 0}),

    "general_torvald": Troop("fort", "type_infantry", LEADER, 0, 22, 9, 1, 1.2, 1,
        "Leads from the front, and flies into a rage when he is badly hurt.|Führt von vorn und gerät in Wut, wenn er schwer verwundet ist.|Dirige desde el frente y se enfurece cuando está malherido.",
        "He has never ordered anyone to go where he hadn't been first.|Er hat noch niemanden dorthin befohlen, wo er nicht zuerst war.|Nunca ha mandado a nadie adonde él no hubiera ido antes.",
        every_age(4, "torvald", "Torvald|Torvald|Torvald"),
        more={"defenseMoveSpeedMultiplier": 1.25, "enrageTargetHealthPercent": .4, "enrageDuration": 10, "enrageBoostDamage": 1.5, "enrageBoostAttackSpeed": .75}),
    "general_maelis": Troop("fort", "type_infantry", LEADER, 0, 15, 6, 3.5, 1.2, 1,
        "Troops near her recover from their wounds.|Truppen in ihrer Nähe erholen sich von ihren Wunden.|Las tropas cercanas se recuperan de sus heridas.",
        "She counts her soldiers every evening, and by name.|Sie zählt ihre Soldaten jeden Abend, und zwar mit Namen.|Cuenta a sus soldados cada noche, y por su nombre.",
        every_age(5, "maelis", "Maelis|Maelis|Maelis"), "has_troop_aura",
        aura("healing", "aura_green", "player_troop", "defender", auraHealAmountFlat=lambda rank: rank.health // 25)),
    "general_haldor": Troop("fort", "type_infantry", LEADER, 0, 20, 7, 1, 1.2, 1,
        "Troops near him hit harder.|Truppen in seiner Nähe schlagen härter zu.|Las tropas cercanas golpean más fuerte.",
        "His speeches are short, and mostly one word.|Seine Reden sind kurz, meist ein einziges Wort.|Sus arengas son cortas, casi siempre de una palabra.",
        every_age(6, "haldor", "Haldor|Haldor|Haldor"), "has_troop_aura",
        aura("buff_damage", "aura_red", "player_troop", "defender", auraDuration=1, auraBuffAmountPercentage=20)),
    "general_petra": Troop("fort", "type_cavalry", LEADER, 0, 16, 12, 3, 1, 1.5,
        "Strikes fast and from a distance.|Schlägt schnell und aus der Ferne zu.|Golpea rápido y a distancia.",
        "She reads a battlefield as others read a letter from home.|Sie liest ein Schlachtfeld wie andere einen Brief von daheim.|Lee un campo de batalla como otros una carta de casa.",
        every_age(7, "petra", "Petra|Petra|Petra")),
    "general_ysenne": Troop("fort", "type_cavalry", LEADER, 0, 18, 8, 1, 1.2, 1.4,
        "Enemies near her are slower and weaker.|Feinde in ihrer Nähe sind langsamer und schwächer.|Los enemigos cercanos son más lentos y débiles.",
        "Her reputation arrives a day before she does.|Ihr Ruf trifft einen Tag vor ihr ein.|Su fama llega un día antes que ella.",
        every_age(8, "ysenne", "Ysenne|Ysenne|Ysenne"), "has_troop_aura",
        aura("suppression", "aura_blue", "defender", "player_troop", suppressionDamage=.7, suppressionSpeed=.7, suppressionDuration=2)),
    "general_kavrel": Troop("fort", "type_infantry", LEADER, 0, 16, 7, 3, 1.2, 1,
        "His ship joins in at every fourth of his shots.|Sein Schiff feuert bei jedem vierten seiner Schüsse mit.|Su barco dispara con él cada cuatro tiros.",
        "On land he walks as if the ground might turn any moment.|An Land geht er, als könnte der Boden jederzeit wenden.|En tierra camina como si el suelo fuera a virar.",
        every_age(9, "kavrel", "Kavrel|Kavrel|Kavrel"), "uses_extended_soldier_ai",
        {"castSpell": "trade_turtle_boat", "spellLevel": lambda rank: rank.level, "castOnAttackCount": 4,
         "isMeleeAndRanged": 1, "meleeAttackRadius": 1, "meleeFlatDamageModifier": lambda rank: rank.damage}, ability="hold_fast"),
    "general_veshta": Troop("fort", "type_infantry", SPY, 0, 12, 5, 1, 1.2, 1.6,
        "A spy: disarms traps and silences towers.|Eine Spionin: entschärft Fallen und legt Türme lahm.|Una espía: desactiva trampas e inutiliza torres.",
        "No two portraits of her agree.|Keine zwei Bilder von ihr gleichen sich.|No hay dos retratos suyos que coincidan.",
        every_age(10, "veshta", "Veshta|Veshta|Veshta"), "spy uses_commando_AI sneaks_through_gates ignored_by_traps",
        {"lockdownDuration": 12, "lockdownDelay": 1.5, "disarmDelay": 1, "deployScanRadius": 5,
         "meleeAttackSpeed": 1.5, "meleeAttackRadius": 1, "superPreferredTarget": "trap", "superPreferredTargetAttackRange": 6}),
    "general_dorrin": Troop("fort", "type_cavalry", LEADER, 0, 18, 6, 2, 1.5, 1.2,
        "Towers right beside him fall silent.|Türme dicht neben ihm verstummen.|Las torres que tiene al lado enmudecen.",
        "He has taken more cities by wire than by storm.|Er hat mehr Städte per Draht genommen als im Sturm.|Ha tomado más ciudades por cable que al asalto.",
        every_age(11, "dorrin", "Dorrin|Dorrin|Dorrin"), "has_troop_aura",
        aura("lockdown_blitzkrieg", "aura_gold", "defensive", "defender_decoy", auraDuration=1.5)),
    "general_sarrik": Troop("fort", "type_infantry", LEADER, 0, 24, 8, 1, 1.1, 1.1,
        "Old and stubborn: hardly anything brings him down.|Alt und stur: Kaum etwas wirft ihn um.|Viejo y terco: casi nada lo derriba.",
        "He retired twice, and was bored both times.|Zweimal ging er in den Ruhestand, und zweimal langweilte er sich.|Se retiró dos veces, y las dos se aburrió.",
        every_age(8, "sarrik", "Sarrik|Sarrik|Sarrik")),
    "general_orvane": Troop("fort", "type_infantry", LEADER, 0, 19, 9, 1, 1, 1.2,
        "With an embassy, she finds trade goods in the cities of players that you attack.|Mit einer Botschaft findet sie Handelswaren in den Städten der Spieler, die du angreifst.|Con una embajada, encuentra mercancías en las ciudades de los jugadores que atacas.",
        "She knows the price of everything, and the way to the back door.|Sie kennt den Preis von allem, und den Weg zur Hintertür.|Sabe el precio de todo, y dónde está la puerta de atrás.",
        every_age(4, "orvane", "Orvane|Orvane|Orvane"),
        parts=['<activationCooldown defenseSeconds="900" offenseSeconds="1800" />',
               lambda rank: f'<bonusNtgs percentChance="{9 + rank.level}" capPerBattle="{1 + rank.level // 5}" />']),
}

# Generals that no level of the building unlocks: a master of the university brings the first, a VIP level the second.
TAUGHT = {"general_sarrik", "general_orvane"}

# Troops that no building trains: planes, tactics and raids bring them.
GUESTS = {
    "paratrooper": Troop("summoned", "type_infantry", LINE, 1, 1.6, 1.6, 2.5, 1, 1.1,
        "Jumps from a transport plane and fights where he lands.|Springt aus dem Transportflugzeug und kämpft, wo er landet.|Salta del avión y lucha donde aterriza.",
        "Surrounded from the first minute, and used to it.|Von der ersten Minute an umzingelt, und daran gewöhnt.|Rodeado desde el primer minuto, y acostumbrado.",
        [(11, "paratrooper", "Paratrooper|Fallschirmjäger|Paracaidista"), (14, "paratrooper_steel", "Drop Trooper|Luftlandesoldat|Soldado aerotransportado")]),
    "event_combat_medic": Troop("summoned", "healer", HELPER, 4, .8, .5, 3, 1, 1.1,
        "Heals your troops, and everyone around with every third bandage.|Heilt deine Truppen, und mit jedem dritten Verband alle ringsum.|Cura a tus tropas, y a todos alrededor con cada tercer vendaje.",
        "Runs towards what everybody else runs from.|Läuft dorthin, wovor alle anderen weglaufen.|Corre hacia aquello de lo que todos huyen.",
        [(age, "healer", "Field Surgeon|Feldscher|Cirujano de campaña") for age in range(4, 17, 2)],
        "healer ignores_attackers uses_extended_supply_ai",
        {"splashRadius": 1, "castSpell": "first_aid", "spellLevel": lambda rank: rank.level, "castOnAttackCount": 3}),
    "event_apache": Troop("summoned", "type_air", GUNSHIP, 12, .7, .4, 2, 1, 1.5,
        "Hovers and fires at everything below it.|Schwebt auf der Stelle und feuert auf alles unter sich.|Se mantiene en el aire y dispara a todo lo que hay debajo.",
        "It brings its own weather.|Es bringt sein eigenes Wetter mit.|Trae su propia tormenta.",
        [(age, "helicopter_black", "Gunship|Kanonenhubschrauber|Helicóptero artillado") for age in (12, 14, 16)],
        "heli", HOVER | {"persistentAttackRadius": 2, "forwardAttackParticle": "strafing_fire"}),
    "event_night_witch_merc": Troop("stronghold", "type_air", BOMBER, 1, 14, 36, 1, .25, 4.5,
        "A hired bomber, for one battle.|Ein angeheuerter Bomber, für eine Schlacht.|Un bombardero a sueldo, para una batalla.",
        "Plywood, canvas and no parachute.|Sperrholz, Leinwand und kein Fallschirm.|Contrachapado, lona y ningún paracaídas.",
        [(age, "biplane_black", "Night Raider|Nachtbomber|Incursor nocturno") for age in (10, 12, 14, 16)], "bomber_type", BOMBS),
    "event_general_arvik": Troop("event", "type_infantry", LEADER, 0, 20, 9, 1, 1.2, 1.1,
        "Came by sea for a season, and takes every gate for an invitation.|Kam für eine Saison übers Meer und hält jedes Tor für eine Einladung.|Vino por mar para una temporada, y toma cada puerta por una invitación.",
        "His maps show no borders, only good harbors.|Seine Karten zeigen keine Grenzen, nur gute Häfen.|Sus mapas no muestran fronteras, solo buenos puertos.",
        every_age(5, "arvik", "Arvik|Arvik|Arvik")),
    "event_general_bellora": Troop("event", "type_infantry", LEADER, 0, 14, 7, 3.5, 1, 1.1,
        "Never misses, and says so.|Trifft immer, und sagt es auch.|Nunca falla, y lo dice.",
        "She won her first tournament with a borrowed bow. It was never returned.|Ihr erstes Turnier gewann sie mit einem geliehenen Bogen. Zurück kam er nie.|Ganó su primer torneo con un arco prestado. Nunca lo devolvió.",
        every_age(5, "bellora", "Bellora|Bellora|Bellora")),
    "decoy_soldier": Troop("decoy", "type_infantry", LINE, 1, 2, 0, 1, 1, 0,
        "Draws defenders away from your troops.|Lockt Verteidiger von deinen Truppen weg.|Aleja a los defensores de tus tropas.",
        "Stands firm under any fire.|Hält jedem Feuer stand.|Aguanta firme bajo cualquier fuego.",
        [(age, "straw_man", "Straw Man|Strohmann|Hombre de paja") for age in range(8, 17, 2)]),
    "decoy_tank": Troop("decoy", "type_cavalry", LINE, 1, 8, 0, 1, 1, 0,
        "Draws defenders away from your troops.|Lockt Verteidiger von deinen Truppen weg.|Aleja a los defensores de tus tropas.",
        "Two men can carry it, and mustn't be seen doing so.|Zwei Mann können ihn tragen, und dürfen dabei nicht gesehen werden.|Dos hombres pueden llevarlo, y nadie debe verlos.",
        [(age, "early_tank_wood", "Wooden Tank|Holzpanzer|Tanque de madera") for age in range(8, 17, 2)]),
    "barbarian_melee_attacker": Troop("raid", "type_infantry", LINE, 1, .12, .1, 1, 1, 1,
        "Attacks whatever is nearest.|Greift an, was am nächsten ist.|Ataca lo más cercano.",
        "He has heard that there is a city, and that it has things in it.|Er hat gehört, dass da eine Stadt ist, mit Sachen darin.|Ha oído que hay una ciudad, y que tiene cosas dentro.",
        [(1, "raider", "Marauder|Plünderer|Merodeador")]),
    "barbarian_ranged_attacker": Troop("raid", "type_infantry", SHOOTER, 1, .12, .1, 1.5, 1.5, 1,
        "Shoots from behind the marauders.|Schießt hinter den Plünderern hervor.|Dispara desde detrás de los merodeadores.",
        "Brave at a distance of thirty paces.|Tapfer auf dreißig Schritt Entfernung.|Valiente a treinta pasos de distancia.",
        [(1, "archer_brown", "Poacher|Wilderer|Furtivo")]),
}

GROUPS, SPREAD = "Troops that stand close|Dicht stehende Truppen|Tropas agrupadas", "Scattered troops|Verstreute Truppen|Tropas dispersas"
TACTICS = {
    "trade_heal": Tactic(5, 1, 4, "Field Hospital|Feldlazarett|Hospital de campaña",
        "Heals your troops in an area for a while.|Heilt deine Truppen in einem Gebiet eine Weile lang.|Cura a tus tropas en una zona durante un rato.", GROUPS, SPREAD,
        lambda rank: [{"type": "spell_marker", "markerType": "heal", "amount": 5 + rank.level, "pulse": 1, "duration": 10}]),
    "trade_sabotage": Tactic(6, 1, 2, "Barrage|Sperrfeuer|Bombardeo",
        "Damages buildings and defenders in a small area.|Beschädigt Gebäude und Verteidiger in einem kleinen Gebiet.|Daña edificios y defensores en una zona pequeña.",
        GROUPS, "Moving targets|Bewegliche Ziele|Blancos móviles",
        lambda rank: [{"type": "damage", "amount": 6 * rank.health}],
        display={"effectDelay": .6, "screenShake": 1}),
    "trade_lockdown": Tactic(7, 1, 1, "Saboteur|Saboteur|Saboteador",
        "Silences one tower for a while.|Legt einen Turm für eine Weile lahm.|Inutiliza una torre durante un rato.", TOWERS, DEFENDERS,
        lambda rank: [{"type": "lockdown", "amount": 10 + 2 * rank.level}], {"targetType": "defensive"}),
    "trade_protection": Tactic(8, 2, 4, "Take Cover|In Deckung|A cubierto",
        "Your troops in an area take less damage.|Deine Truppen in einem Gebiet erleiden weniger Schaden.|Tus tropas en una zona reciben menos daño.", GROUPS, SPREAD,
        lambda rank: [{"type": "protection", "targetType": "troop", "radius": 4, "amount": 8 + rank.level, "damageBonus": (25 + 5 * rank.level) / 100}]),
    "trade_radial_rally": Tactic(9, 1, 5, "Forced March|Eilmarsch|Marcha forzada",
        "Your troops in an area move faster.|Deine Truppen in einem Gebiet bewegen sich schneller.|Tus tropas en una zona avanzan más rápido.",
        "Slow troops|Langsame Truppen|Tropas lentas", WALLS,
        lambda rank: [{"type": "speed_boost", "targetType": "troop", "radius": 5, "amount": 6 + rank.level, "speedBonus": 1.25 + rank.level / 4}]),
    "trade_invulnerable_self": Tactic(10, 2, 3, "Battle Cry|Schlachtruf|Grito de guerra",
        "Your troops in an area hit harder.|Deine Truppen in einem Gebiet schlagen härter zu.|Tus tropas en una zona golpean más fuerte.", GROUPS, SPREAD,
        lambda rank: [{"type": "empower", "targetType": "troop", "radius": 3, "amount": 8 + rank.level, "damageBonus": 1 + rank.level / 4, "attackSpeedBonus": 1}]),
    "trade_decoy": Tactic(8, 1, 6, "Decoys|Attrappen|Señuelos",
        "Dummies draw the defenders around to themselves.|Attrappen ziehen die Verteidiger ringsum auf sich.|Unos muñecos atraen a los defensores de alrededor.", DEFENDERS, BLASTS,
        lambda rank: [{"type": "spell_marker", "markerType": "trade_decoy", "decoyType": "decoy_soldier", "amount": 4, "decoyRingRadius": 1,
                       "decoyTankAmount": int(rank.age >= 10), "pulse": 1, "duration": 12 + 2 * rank.level, "speedBonus": 1.5}],
        {"needsValidTroopLocation": 1, "manualParticles": 1}),
    "trade_convert": Tactic(9, 2, 3, "Bribery|Bestechung|Soborno",
        "Defenders in an area change sides, with half their hitpoints.|Verteidiger in einem Gebiet wechseln die Seite, mit halben Trefferpunkten.|Los defensores de una zona cambian de bando, con la mitad de sus puntos de vida.",
        DEFENDERS, "Generals|Generäle|Generales",
        lambda rank: [{"type": "convert", "targetType": "defender", "amount": 2 + rank.level, "attackSpeedBonus": .25, "damageBonus": .5}]),
    "trade_reveal": Tactic(10, 1, 5, "Minesweep|Minensuche|Barrido de minas",
        "Shows and disarms the traps in an area.|Zeigt und entschärft die Fallen in einem Gebiet.|Muestra y desactiva las trampas de una zona.", "Traps|Fallen|Trampas", TOWERS,
        lambda rank: [{"type": "reveal", "targetType": "trap", "radius": 4 + rank.level}], display={"highlightType": "aura_green"}),
    "trade_weaken": Tactic(11, 1, 3, "Weak Spots|Schwachstellen|Puntos débiles",
        "Enemies and buildings in an area take more damage.|Feinde und Gebäude in einem Gebiet erleiden mehr Schaden.|Los enemigos y edificios de una zona reciben más daño.", WALLS, SPREAD,
        lambda rank: [{"type": "weaken", "amount": 120 + 10 * rank.level, "amountBonusVsWalls": 1.5, "duration": 12}]),
    "trade_smoke": Tactic(11, 1, 3, "Choking Smoke|Beißender Rauch|Humo asfixiante",
        "Hurts the defenders in an area for a while.|Schadet den Verteidigern in einem Gebiet eine Weile lang.|Daña a los defensores de una zona durante un rato.", DEFENDERS, "Buildings|Gebäude|Edificios",
        lambda rank: [{"type": "spell_marker", "markerType": "dot", "amount": 6 + 2 * rank.level, "pulse": 1, "duration": 10}]),
}

# Tactics that no building makes: the order to the whole army, and those that units cast.
SKILLS = {
    "perpetual_rally": Tactic(1, 0, 1, "Rally|Sammeln|Reagrupar",
        "Sends all your troops to one place or target.|Schickt alle deine Truppen zu einem Ort oder Ziel.|Envía todas tus tropas a un lugar u objetivo.", SPREAD, BLASTS,
        lambda rank: [{"type": "target", "targetType": "can_rally", "radius": 100},
                      {"type": "speed_boost", "targetType": "can_rally", "radius": 100, "amount": 4, "speedBonus": 1.3}],
        {"combatTactic": 1, "cooldown": 20}, {"canTargetLocation": 1}, ages_per_level=16),
    "first_aid": Tactic(4, 0, 3, "First Aid|Erste Hilfe|Primeros auxilios",
        "Heals your troops in an area at once.|Heilt deine Truppen in einem Gebiet sofort.|Cura al instante a tus tropas en una zona.", GROUPS, SPREAD,
        lambda rank: [{"type": "heal", "amount": rank.health // 3}]),
    "powder_keg": Tactic(7, 0, 2, "Powder Keg|Pulverfass|Barril de pólvora",
        "Damages buildings and defenders around.|Beschädigt Gebäude und Verteidiger ringsum.|Daña los edificios y defensores de alrededor.", GROUPS, SPREAD,
        lambda rank: [{"type": "damage", "amount": 2 * rank.health}], ages_per_level=16),
    "trade_turtle_boat": Tactic(9, 0, 2, "Broadside|Breitseite|Andanada",
        "A ship off the coast shells the target.|Ein Schiff vor der Küste beschießt das Ziel.|Un barco frente a la costa bombardea el objetivo.", GROUPS, SPREAD,
        lambda rank: [{"type": "damage", "amount": 2 * rank.health}],
        display={"particle": "groundExplosion", "projectileAnimation": "Ammo_Mortar", "projectileHitAnimation": "groundExplosion", "projectileAnimationHeightOffset": .5}, ages_per_level=1),
    "hold_fast": Tactic(9, 0, 2, "Hold Fast|Standhalten|Aguantar",
        "For a few seconds nothing can hurt him.|Ein paar Sekunden lang kann ihm nichts etwas anhaben.|Durante unos segundos nada puede herirlo.", TOWERS, WALLS,
        lambda rank: [{"type": "invulnerable", "targetType": "general_kavrel", "amount": 6}],
        {"generalAbility": 1, "instantCast": 1, "selfCast": 1, "targetEntity": "general_kavrel", "cooldown": 40}, ages_per_level=16),
}

TROOP_TACTICS = {
    "event_summon_soldier_army": TroopTactic({"soldier": 8, "archer": 4}, "Militia|Landwehr|Milicia",
        "A band of foot soldiers joins the attack.|Eine Schar Fußsoldaten schließt sich dem Angriff an.|Una banda de infantes se une al ataque."),
    "event_summon_cavalry_army": TroopTactic({"cavalry": 2, "event_combat_medic": 1}, "Relief Column|Entsatz|Columna de socorro",
        "Cavalry and a field surgeon join the attack.|Reiterei und ein Feldscher schließen sich dem Angriff an.|La caballería y un cirujano se unen al ataque."),
    "event_summon_apache_army": TroopTactic({"event_apache": 1}, "Air Support|Luftunterstützung|Apoyo aéreo",
        "A gunship joins the attack.|Ein Kanonenhubschrauber schließt sich dem Angriff an.|Un helicóptero artillado se une al ataque."),
}

TECHS = {
    "ep_crops_a": Tech(1, "", "HARVEST_FOOD_BONUS", 3, "GOLD", "Crop Rotation|Fruchtfolge|Rotación de cultivos",
        "Farms make {0}% more food.|Höfe erzeugen {0} % mehr Nahrung.|Las granjas producen un {0}% más de comida.",
        "A field that rests for a year pays for it twice.|Ein Feld, das ein Jahr ruht, zahlt es doppelt zurück.|Un campo que descansa un año lo devuelve con creces."),
    "dp_masonry_a": Tech(2, "", "TECH_WALL_HITPOINT_BONUS", 4, "GOLD", "Masonry|Mauerwerk|Albañilería",
        "Walls have {0}% more hitpoints.|Mauern halten {0} % mehr aus.|Las murallas resisten un {0}% más.",
        "The secret lies in the joints.|Das Geheimnis liegt in den Fugen.|El secreto está en las juntas."),
    "mp_drill_a": Tech(2, "", "TECH_SOLDIER_ATTACK_BONUS", 4, "FOOD", "Drill|Drill|Instrucción",
        "{1}: {0}% more damage.|{1}: {0} % mehr Schaden.|{1}: un {0}% más de daño.",
        "Sweat in the yard saves blood in the field.|Schweiß auf dem Hof spart Blut im Feld.|El sudor en el patio ahorra sangre en el campo.", "soldier"),
    "ep_forage_a": Tech(2, "", "TECH_GATHERING_RESOURCE_BONUS", 5, "FOOD", "Foraging|Sammelkunde|Recolección",
        "Trees and mines outside the walls bring {0}% more.|Bäume und Minen vor den Mauern bringen {0} % mehr.|Los árboles y minas del campo dan un {0}% más.",
        "The forest gives to those who know where to look.|Der Wald gibt denen, die wissen, wo sie suchen müssen.|El bosque da a quien sabe dónde buscar."),

    "ep_coinage_b": Tech(3, "ep_crops_a dp_masonry_a", "HARVEST_GOLD_BONUS", 3, "FOOD", "Coinage|Münzwesen|Acuñación",
        "Caravans bring {0}% more gold.|Karawanen bringen {0} % mehr Gold.|Las caravanas traen un {0}% más de oro.",
        "Nobody has ever had the right change for a cow.|Auf eine Kuh konnte noch nie jemand herausgeben.|Nadie tuvo nunca cambio para una vaca."),
    "dp_ballistics_b": Tech(4, "ep_crops_a dp_masonry_a", "TECH_TOWER_ATTACK_BONUS", 4, "FOOD", "Ballistics|Ballistik|Balística",
        "Garrison towers do {0}% more damage.|Garnisonstürme verursachen {0} % mehr Schaden.|Las torres de guardia causan un {0}% más de daño.",
        "What goes up comes down, and now we know where.|Was hinauffliegt, kommt herunter, und jetzt wissen wir, wo.|Lo que sube baja, y ahora sabemos dónde."),
    "mp_armor_b": Tech(6, "mp_drill_a", "TECH_CAVALRY_HITPOINT_BONUS", 4, "GOLD", "Armor Plate|Panzerung|Blindaje",
        "{1}: {0}% more hitpoints.|{1}: {0} % mehr Trefferpunkte.|{1}: un {0}% más de puntos de vida.",
        "Heavy to wear, and heavier to do without.|Schwer zu tragen, und schwerer zu entbehren.|Pesa llevarlo, y pesa más no tenerlo.", "cavalry"),
    "ep_global_x": Tech(5, "mp_drill_a", "STEALING_BONUS", 2, "FOOD", "Spoils of War|Kriegsbeute|Botín de guerra",
        "Battles bring {0}% more loot.|Schlachten bringen {0} % mehr Beute.|Las batallas dan un {0}% más de botín.",
        "History is written by the victors. So is the list of what they took home.|Die Sieger schreiben die Geschichte. Und die Liste dessen, was sie mitnahmen.|La historia la escriben los vencedores. Y la lista de lo que se llevaron."),

    "mp_strategy_c": Tech(8, "mp_armor_b", "TECH_TACTIC_DURATION", 5, "FOOD", "Strategy|Strategie|Estrategia",
        "Most tactics last {0}% longer. In an alliance war, spies find out more about your opponent.|Die meisten Taktiken wirken {0} % länger. Im Allianzkrieg finden Spione mehr über deinen Gegner heraus.|Casi todas las tácticas duran un {0}% más. En la guerra de alianzas, los espías averiguan más sobre tu rival.",
        "The art of having thought of it yesterday.|Die Kunst, gestern schon daran gedacht zu haben.|El arte de haberlo pensado ayer.", also=("TECH_SPY_LEVEL_1", "TECH_SPY_LEVEL_2", "TECH_SPY_LEVEL_3"),
        then="Most tactics last {0}% longer.|Die meisten Taktiken wirken {0} % länger.|Casi todas las tácticas duran un {0}% más."),
    "dp_concrete_c": Tech(7, "dp_ballistics_b", "TECH_TOWER_HITPOINT_BONUS", 4, "GOLD", "Concrete|Beton|Hormigón",
        "Garrison towers have {0}% more hitpoints.|Garnisonstürme halten {0} % mehr aus.|Las torres de guardia resisten un {0}% más.",
        "Stone that can be poured.|Stein, den man gießen kann.|Piedra que se puede verter."),
    "ep_printing_c": Tech(5, "ep_coinage_b", "TECH_TIME_DISCOUNT", 3, "GOLD", "Printing|Buchdruck|Imprenta",
        "The library researches {0}% faster.|Die Bibliothek forscht {0} % schneller.|La biblioteca investiga un {0}% más rápido.",
        "At last a mistake could be made a thousand times a day.|Endlich ließ sich ein Fehler tausendmal am Tag machen.|Por fin un error podía repetirse mil veces al día."),
    "ep_archaeology_c": Tech(6, "ep_global_x", "TECH_MUSEUM_UPGRADE_COST", 3, "FOOD", "Archaeology|Archäologie|Arqueología",
        "Upgrading the museum costs {0}% less, and it has room for more artifacts.|Das Museum zu verbessern kostet {0} % weniger, und es hat Platz für mehr Artefakte.|Mejorar el museo cuesta un {0}% menos, y caben más artefactos.",
        "Yesterday's rubbish, with a label.|Der Müll von gestern, mit einem Schildchen.|La basura de ayer, con una etiqueta.", also=tuple(f"TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_{number}" for number in range(1, 6))),

    "ep_refinery_d": Tech(7, "", "HARVEST_OIL_BONUS", 3, "GOLD", "Refining|Raffination|Refinado",
        "Oil wells bring {0}% more oil.|Ölquellen bringen {0} % mehr Öl.|Los pozos dan un {0}% más de petróleo.",
        "First they threw it away, then they fought over it.|Erst kippte man es weg, dann stritt man sich darum.|Primero lo tiraban; luego se peleaban por él."),
    "dp_bulwark_d": Tech(5, "", "TECH_TOWNCENTER_HITPOINT_BONUS", 5, "GOLD", "Bulwarks|Bollwerke|Baluartes",
        "The town hall has {0}% more hitpoints. Generals have guards, later machine gunners.|Das Rathaus hält {0} % mehr aus. Generäle haben Wachen.|El ayuntamiento resiste un {0}% más. Guardias para generales.",
        "The mayor insisted.|Der Bürgermeister bestand darauf.|El alcalde insistió.", also=("TECH_GENERAL_DEFENDER_BONUS", "TECH_MACHINEGUN_RETINUE")),
    "mp_archery_d": Tech(5, "", "TECH_ARCHER_ATTACK_BONUS", 4, "FOOD", "Marksmanship|Schießkunst|Puntería",
        "{1}: {0}% more damage.|{1}: {0} % mehr Schaden.|{1}: un {0}% más de daño.",
        "Breathe in. Breathe out. Let go.|Einatmen. Ausatmen. Loslassen.|Inspira. Espira. Suelta.", "archer"),
    "mp_siege_d": Tech(6, "", "TECH_RANGEDSIEGE_ATTACK_BONUS", 4, "GOLD", "Siegecraft|Belagerungskunst|Arte del asedio",
        "{1}: {0}% more damage.|{1}: {0} % mehr Schaden.|{1}: un {0}% más de daño.",
        "Patience, and very large stones.|Geduld, und sehr große Steine.|Paciencia y piedras muy grandes.", "rangedsiege"),

    "dp_flak_e": Tech(8, "dp_bulwark_d", "TECH_TOWER_AIR_ATTACK_BONUS", 4, "GOLD", "Fire Control|Feuerleitung|Control de tiro",
        "Anti-air towers do {0}% more damage.|Flugabwehrtürme verursachen {0} % mehr Schaden.|Las torres antiaéreas causan un {0}% más de daño.",
        "Aim where it will be, and hope that it knows.|Ziele dorthin, wo es sein wird, und hoffe, dass es das weiß.|Apunta adonde estará, y confía en que lo sepa."),
    "ep_logistics_e": Tech(7, "dp_bulwark_d", "UNIT_UPGRADE_DISCOUNT", 2, "FOOD", "Logistics|Logistik|Logística",
        "Research on troops costs {0}% less.|Truppen zu erforschen kostet {0} % weniger.|Investigar tropas cuesta un {0}% menos.",
        "Amateurs talk about battles. Experts talk about boots.|Laien reden über Schlachten. Kenner reden über Stiefel.|Los aficionados hablan de batallas. Los expertos, de botas."),
    "mp_medicine_e": Tech(8, "mp_siege_d", "TECH_SUPPLYWAGON_HEAL_BONUS", 5, "FOOD", "Field Medicine|Feldmedizin|Medicina de campaña",
        "{1}: heals {0}% more.|{1}: heilt {0} % mehr.|{1}: cura un {0}% más.",
        "Clean hands turned out to be the greatest invention of all.|Saubere Hände waren die größte Erfindung von allen.|Las manos limpias resultaron ser el mayor invento.", "supplywagon"),
    "mp_workshop_e": Tech(9, "mp_siege_d", "TECH_ARMORY_RESEARCH_TIME_BONUS", 3, "GOLD", "Standard Parts|Normteile|Piezas estándar",
        "The armory researches {0}% faster.|Die Waffenkammer forscht {0} % schneller.|La armería investiga un {0}% más rápido.",
        "One screw fits all, and nobody can find it.|Eine Schraube passt überall, und keiner findet sie.|Un tornillo sirve para todo, y nadie lo encuentra."),

    "ep_industrial_x": Tech(8, "ep_logistics_e", "TECH_VAULT_INTEREST", 2, "GOLD", "Banking|Bankwesen|Banca",
        "The vault pays {0}% more interest. The third chapter teaches it to hold oil.|Der Tresor bringt {0} % mehr Zinsen. Mit dem dritten Kapitel nimmt er auch Öl auf.|La bóveda da un {0}% más de interés. El tercer capítulo le enseña a guardar petróleo.",
        "Money that is left alone gets bored, and multiplies.|Geld, das man in Ruhe lässt, langweilt sich und vermehrt sich.|El dinero al que dejan en paz se aburre y se multiplica.", more={3: {"TECH_vault_oil_capacity": 20000}}),
    "ep_estates_f": Tech(8, "ep_logistics_e", "TECH_FRUIT_TREE_MILL_BONUS", 4, "FOOD", "Short Ways|Kurze Wege|Caminos cortos",
        "Fruit trees near a mill and gold mines near a market bring {0}% more.|Obstbäume bei einer Mühle und Goldminen bei einem Markt bringen {0} % mehr.|Los frutales cerca de un molino y las minas de oro cerca de un mercado dan un {0}% más.",
        "What doesn't travel can't fall off the cart.|Was nicht reist, fällt nicht vom Karren.|Lo que no viaja no se cae del carro.", more={chapter: {"TECH_GOLD_MINE_MARKET_BONUS": 4} for chapter in range(1, 6)}),
    "dp_quarries_f": Tech(8, "dp_flak_e", "TECH_WALL_GATE_UPGRADE_COST", 2, "FOOD", "Quarries|Steinbrüche|Canteras",
        "Upgrading walls costs {0}% less.|Mauern zu verbessern kostet {0} % weniger.|Mejorar las murallas cuesta un {0}% menos.",
        "The hill was in the way of the view, too.|Der Hügel war auch der Aussicht im Weg.|Además, la colina tapaba las vistas."),
    "ep_guilds_f": Tech(9, "mp_workshop_e", "BUILDING_REBATE_AMOUNT", 1, "GOLD", "Guild Accounts|Zunftrechnungen|Cuentas gremiales",
        "{0}% of what a building has cost comes back when it is done.|{0} % der Baukosten kommen zurück, wenn ein Gebäude fertig ist.|Al terminar un edificio se recupera un {0}% de lo que costó.",
        "Somebody finally counted the nails.|Endlich hat jemand die Nägel gezählt.|Por fin alguien contó los clavos."),
}

# One chapter each; they follow when their bookcase has been read.
CAPSTONES = {
    "kp_plenty_x": Tech(10, "", "HARVEST_GOLD_BONUS", 10, "FOOD", "Golden Age|Goldenes Zeitalter|Edad de oro",
        "Caravans bring {0}% more gold.|Karawanen bringen {0} % mehr Gold.|Las caravanas traen un {0}% más de oro.",
        "People only notice it afterwards.|Man merkt es immer erst hinterher.|La gente solo se da cuenta después."),
    "kp_glory_x": Tech(13, "", "TECH_TROOP_HITPOINT_BONUS", 5, "GOLD", "Grand Army|Große Armee|Gran ejército",
        "All troops but aircraft have {0}% more hitpoints.|Alle Truppen außer Flugzeugen haben {0} % mehr Trefferpunkte.|Todas las tropas salvo los aviones tienen un {0}% más de puntos de vida.",
        "Nobody marches alone.|Niemand marschiert allein.|Nadie marcha solo."),
}

BOOKCASES = [
    Bookcase("Foundations|Grundlagen|Fundamentos",
        "Fields, walls and weapons: what every city begins with.|Felder, Mauern und Waffen: womit jede Stadt anfängt.|Campos, murallas y armas: con lo que empieza toda ciudad.",
        "ep_printing_c", [["ep_crops_a", "dp_masonry_a", "mp_drill_a", "ep_forage_a"],
                          ["ep_coinage_b", "dp_ballistics_b", "mp_armor_b", "ep_global_x"],
                          ["mp_strategy_c", "dp_concrete_c", "ep_printing_c", "ep_archaeology_c"]], "kp_plenty_x"),
    Bookcase("Industry and War|Industrie und Krieg|Industria y guerra",
        "For cities that have outgrown their first walls.|Für Städte, die ihren ersten Mauern entwachsen sind.|Para ciudades a las que sus primeras murallas se les quedaron pequeñas.",
        "mp_workshop_e", [["ep_refinery_d", "dp_bulwark_d", "mp_archery_d", "mp_siege_d"],
                          ["dp_flak_e", "ep_logistics_e", "mp_medicine_e", "mp_workshop_e"],
                          ["dp_quarries_f", "ep_industrial_x", "ep_estates_f", "ep_guilds_f"]], "kp_glory_x", "university"),
    Bookcase("The Stars|Die Sterne|Las estrellas",
        "Our scholars are still writing these books.|Unsere Gelehrten schreiben noch an diesen Büchern.|Nuestros sabios aún están escribiendo estos libros.",
        "kp_plenty_x", []),
]
# fmt: on
