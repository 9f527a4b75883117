"""What defends a city in the sample game: weapons, defenders and traps. defences.py makes the numbers and the files.

A text is "English|German|Spanish". Health and damage are compared with those of a soldier of the same age.
"""
from dataclasses import dataclass, field


@dataclass
class Built:
    """A kind that the market sells, and whose whole file is written from here."""
    age: int
    counts: list  # how many, from that age on
    cost: float  # compared with a plain building
    picture: str  # of data/art/buildings.xml
    cells: int
    health: float
    tags: str
    name: str
    plural: str
    description: str
    pays: str = "GOLD"


@dataclass
class Gun:
    dps: float
    period: float  # seconds between shots
    range: int
    shots: dict = field(default_factory=dict)  # by the first age in which it is fired
    turrets: dict = field(default_factory=dict)  # of data/art/turrets.xml, likewise
    targets: str = "ground_and_hover_units"
    stats: dict = field(default_factory=dict)
    more: dict = field(default_factory=dict)  # further attributes of its helper
    helper: str = "cannonHelper"
    height: float = 0  # at which shots begin, without a turret or a guard
    sound: str = "gun.wav"


@dataclass
class Spawner:
    defender: str
    wave: dict  # defenders, by the first age
    most: dict = field(default_factory=dict)  # alive at once; without it there is one wave
    delay: int = 3
    interval: int = 30
    range: int = 7


@dataclass
class Defender:
    category: str
    tags: str
    health: float
    dps: float
    reach: float
    interval: float
    speed: float
    looks: dict  # figure and name, by the first age
    description: str
    troop: str = ""  # whose portraits it shares
    more: dict = field(default_factory=dict)


def damage(times):
    """A stat that is so many times a soldier's health."""
    return lambda level, soldier: round(soldier * times)


def rising(first, step=0, every=1):
    return lambda level, soldier: first + step * ((level - 1) // every)


# fmt: off
DEFENCE = "defensive defensive_building attack_goal_defensive can_be_spy_tampered"
BUILDINGS = {
    "defender_tower_soldier": Built(2, [1, 1, 1, 2, 2, 2, 2, 2, 3], 1.1, "guardhouse", 3, 11, DEFENCE + " defender_spawner",
        "Guardhouse|Wachhaus|Cuerpo de guardia", "Guardhouses|Wachhäuser|Cuerpos de guardia",
        "Sends out guards, wave after wave, while enemies are near.|Schickt Welle um Welle Wachen aus, solange Feinde nahe sind.|Envía guardias, oleada tras oleada, mientras haya enemigos cerca.", "FOOD"),
    "cannon": Built(3, [1, 1, 1, 2, 2, 2, 3, 3, 3, 3, 4], 1.3, "cannon", 2, 9, DEFENCE + " has_min_range",
        "Battery|Geschützstellung|Batería", "Batteries|Geschützstellungen|Baterías",
        "Hits whole groups from far away, but nobody who stands close.|Trifft ganze Gruppen aus der Ferne, aber niemanden in der Nähe.|Alcanza a grupos enteros desde lejos, pero a nadie que esté cerca."),
    "defender_tower_cavalry": Built(4, [1, 1, 1, 1, 2], 1.2, "stable", 3, 12, DEFENCE + " defender_spawner",
        "Stable|Stall|Establo", "Stables|Ställe|Establos",
        "Sends out its cavalry once in each battle.|Schickt in jeder Schlacht einmal seine Reiterei aus.|Envía su caballería una vez en cada batalla.", "FOOD"),
    "general_defender": Built(6, [1], 1, "general_tent", 2, 9, DEFENCE,
        "General's Tent|Feldherrnzelt|Tienda del general", "General's Tents|Feldherrnzelte|Tiendas del general",
        "A general who is posted here defends this part of the city.|Ein General, der hier Posten bezieht, verteidigt diesen Teil der Stadt.|Un general destinado aquí defiende esta parte de la ciudad.", "FOOD"),
    "defender_tower_redoubt": Built(8, [1, 1, 2, 2, 2, 3], 1.3, "redoubt", 2, 14, DEFENCE + " tower_redoubt",
        "Machine-Gun Tower|MG-Turm|Torre de ametralladora", "Machine-Gun Towers|MG-Türme|Torres de ametralladora",
        "Sweeps everybody in front of it. Line infantry takes twice the damage.|Beschießt alle vor sich. Linieninfanterie erleidet doppelten Schaden.|Barre a todos los que tiene delante. La infantería de línea recibe el doble de daño."),
    "defensive_flamethrower": Built(11, [1, 1, 1, 2], 1.4, "flamethrower", 2, 13, DEFENCE + " force_play_particles",
        "Flamethrower|Flammenwerfer|Lanzallamas", "Flamethrowers|Flammenwerfer|Lanzallamas",
        "Burns whoever comes close, then has to cool down.|Verbrennt jeden, der nahe kommt, und muss dann abkühlen.|Quema a quien se acerca y luego tiene que enfriarse.", "OIL"),
}
BASTION = Built(5, [2, 2, 2, 3, 3, 3, 4], .3, "bastion", 2, 40, "wall trap_slow no_troops_zone disable_partial_blocking",
    "Bastion|Bastion|Bastión", "Bastions|Bastionen|Bastiones",
    "A strong piece of your wall. When it falls, its rubble slows attackers.|Ein starkes Stück deiner Mauer. Fällt sie, bremsen ihre Trümmer die Angreifer.|Un tramo fuerte de tu muralla. Si cae, sus escombros frenan a los atacantes.")
# The cells through which the wall runs, by facing: the other two bulge out of it.
BASTION_WALLS = {"n": [(.5, -.5), (.5, .5)], "s": [(-.5, -.5), (-.5, .5)], "e": [(-.5, -.5), (.5, -.5)], "w": [(-.5, .5), (.5, .5)]}
BASTION_STATS = {"SLOW": rising(30, 2), "RANGE": rising(3), "LEVEL_BASTION_WALL": rising(BASTION.age, 1)}

ARROWS = {1: "Ammo_TowerArrow", 8: "Ammo_TowerBullet", 15: "Ammo_TowerBeam"}
GUNS = {
    "tower_troop": Gun(1.35, 1.5, 7, ARROWS, sound="arrow.wav"),
    "fort": Gun(1.6, 1.5, 8, ARROWS, sound="arrow.wav"),
    "stronghold": Gun(.5, 4, 7, {2: "Ammo_TowerStone", 7: "Ammo_TowerShell"}, stats={"SPLASH_RADIUS": 1}, height=2, sound="cannon.wav"),
    "town_hall": Gun(.7, 1.5, 7, ARROWS, more={"requiresTech": "STAT_TOWN_HALL_ARMED"}, height=2.2, sound="arrow.wav"),
    "cannon": Gun(.75, 4.5, 10, {3: "Ammo_TowerStone", 6: "Ammo_TowerShell"}, {3: "catapult", 6: "bombard", 10: "howitzer", 15: "railgun"},
                  "ground_unit", {"MIN_RANGE": 4, "SPLASH_RADIUS": 2}, sound="cannon.wav"),
    "tower_air": Gun(6, .6, 9, {10: "Ammo_TowerFlak", 13: "Ammo_TowerRocket"}, {10: "flak", 13: "missile_rack"}, "air_and_hover_units"),
    "tower_silo": Gun(.3, 14, 40, {10: "silo_launch"}, stats={"SPLASH_RADIUS": 3}, sound="missile.wav"),
    "defender_tower_redoubt": Gun(.3, .5, 4, turrets={8: "machine_gun"}, targets="ground_unit", helper="doDamageAoEHelper",
        more={"arcAngle": 20, "garrisonedLevel": 1, "garrisonedProjectile": "redoubt", "garrisonedOffset": -35,
              "damageBonusTarget": "soldier", "damageBonusAmount": 2}),
    "defensive_flamethrower": Gun(1.1, .1, 3, turrets={11: "flamer"}, targets="ground_unit", helper="doDamageAoEHelper",
        more={"arcAngle": 25, "aoeTickParticle": "flame_jet", "pulseDuration": 2, "pulseCooldown": 3}, sound="missile.wav"),
}
TOWN_HALL_ARMED_AGE = 3
# Where guards stand: x and y in cells from the middle, the height of what they stand on, and their first age.
GUARDS = {"tower_troop": [(-.12, .12, 1.25, 1), (.16, -.2, 1.25, 5)], "fort": [(-1.18, 1.18, 1.5, 4), (1.18, -1.18, 1.5, 4)]}
GENERALS = {"fort": [(-1.18, -1.18, 1.5), (-1.3, -.8, 1.5), (-.8, -1.3, 1.5)]}  # where they stand
SILO_THRESHOLDS = {"warningThreshold": 50, "activeThreshold": 100, "reloadAnimTime": 3}
# What a deployment adds to the silo's threat: the tag, the source, the multiplier, and the tags that it leaves to others.
THREATS = [("troop", "popValue", 1, "mercenary general air_unit event_troop"), ("air_unit", "popValue", 8, "mercenary event_troop"),
           ("mercenary", "mercValue", 1, "event_troop"), ("general", "max", 1, "event_troop"),
           ("event_troop", "troopLevel", 1, ""), ("coalition", "troopLevel", 1, ""), ("spell", "popValue", 5, "")]

SPAWNERS = {
    "defender_tower_soldier": Spawner("defender_soldier", {2: 2, 7: 3, 13: 4}, {2: 3, 7: 4, 13: 6}),
    "defender_tower_cavalry": Spawner("defender_cavalry", {4: 1, 6: 2, 14: 3}, delay=10),
    "command_post": Spawner("defender_machinegun", {8: 1, 12: 2}, delay=6, range=5),
    "air_barracks": Spawner("defender_md_500_defender", {12: 1}, delay=8, range=5),
}
# What the levels of a building give the whole city, by their ages.
CITY_DEFENDERS = {
    "stronghold": {"BONUS_DEFENDERS": {4: 1, 9: 1}, "PARTISAN_DEFENDERS": {7: 1}},
    "command_post": {"TECH_RADAR_CATAPULT_DAMAGE_BONUS": {10: 5, 13: 5}, "TECH_REINFORCEMENT_DEFENDER_SOLDIER_AMOUNT": {8: 2, 14: 1}, "TECH_REINFORCEMENT_DEFENDER_ARCHER_AMOUNT": {10: 1},
                     "TECH_REINFORCEMENT_DEFENDER_CAVALRY_AMOUNT": {15: 1}},
}

FOOT = "ground_unit defender_infantry"
DEFENDERS = {
    "defender_soldier": Defender("type_infantry", FOOT, 1.1, .7, 1, 1, 1.1,
        {2: ("warrior", "Guard|Wache|Guardia"), 3: ("spearman", "Spear Guard|Speerwache|Guardia con lanza"), 4: ("soldier", "City Guard|Stadtwache|Guardia urbano"),
         6: ("knight", "Castle Guard|Burgwache|Guardia del castillo"), 7: ("musketeer", "Militiaman|Milizionär|Miliciano"), 9: ("rifleman", "Home Guard|Bürgerwehr|Guardia nacional"),
         12: ("commando", "Sentry|Wachposten|Centinela"), 15: ("trooper", "Shock Guard|Stoßwache|Guardia de choque")},
        "Goes for the nearest attacker.|Geht auf den nächsten Angreifer los.|Va tras el atacante más cercano.", "soldier"),
    "defender_cavalry": Defender("type_cavalry", "ground_unit", 4, 1.6, 1, 1.5, 1.5,
        {4: ("horseman", "Mounted Guard|Berittene Wache|Guardia montado"), 6: ("cavalry", "Knight of the Guard|Garderitter|Caballero de la guardia"),
         8: ("dragoon", "Guard Dragoon|Gardedragoner|Dragón de la guardia"), 10: ("early_tank", "Guard Tank|Gardepanzer|Tanque de la guardia"),
         13: ("tank", "Heavy Guard Tank|Schwerer Gardepanzer|Tanque pesado de la guardia"), 16: ("hover_tank", "Hover Guard|Schwebewache|Aeroguardia")},
        "Quickly reaches those who shoot from behind.|Erreicht schnell, wer aus der zweiten Reihe schießt.|Llega rápido a quienes disparan desde atrás.", "cavalry"),
    "defender_archer": Defender("type_infantry", FOOT, .6, .9, 3.5, 1.2, 1, {4: ("archer", "Hunter|Jäger|Cazador")},
        "Comes to the city's aid from the woods.|Kommt der Stadt aus den Wäldern zu Hilfe.|Acude desde los bosques en ayuda de la ciudad.", "archer",
        {"projectileAnimation": "Ammo_TowerArrow"}),
    "defender_machinegun": Defender("type_infantry", FOOT + " uses_extended_soldier_ai", 2.5, 1.2, 3, 1, .9,
        {8: ("rifleman", "Guard Gunner|Gardeschütze|Tirador de la guardia"), 12: ("commando", "Heavy Guard Gunner|Schwerer Gardeschütze|Tirador pesado de la guardia"),
         15: ("trooper", "Pulse Guard|Impulswache|Guardia de pulsos")},
        "Fires a quick burst after every second shot.|Gibt nach jedem zweiten Schuss einen schnellen Feuerstoß ab.|Suelta una ráfaga rápida tras cada dos disparos.", "machinegun",
        {"projectileAnimation": "Ammo_TowerBullet", "preferredTargetOnDefense": "hover_unit", "burstOnAttackCount": 3, "numberOfBurstAttacks": 3, "burstAttackCooldown": .3}),
    "defender_md_500_defender": Defender("type_air", "heli hover_unit flying", 4, 2, 3.5, 1, 1.6,
        {10: ("helicopter", "Guard Helicopter|Wachhubschrauber|Helicóptero de guardia")},
        "Flies over your walls to the attackers.|Fliegt über deine Mauern zu den Angreifern.|Vuela sobre tus murallas hacia los atacantes.",
        more={"projectileAnimation": "Ammo_TowerRocket", "flightSpeed": 1.6, "turningSpeed": 180, "minHeight": 1, "maxHeight": 1}),
    "defender_interceptor": Defender("type_air", "air_unit plane_ai flying", 10, 35, 6, 1, 9,
        {12: ("jet", "Interceptor|Abfangjäger|Interceptor")},
        "Fires one missile at an aircraft and leaves.|Feuert eine Rakete auf ein Flugzeug und dreht ab.|Dispara un misil a un avión y se retira.",
        more={"projectileAnimation": "Ammo_TowerRocket", "splashRadius": 2, "flightSpeed": 9, "turningSpeed": 180, "minHeight": 2, "maxHeight": 3}),
}
DEFENDER_LORE = {
    "defender_soldier": "He knows every alley, and which doors stick.|Er kennt jede Gasse und weiß, welche Türen klemmen.|Conoce cada callejón y sabe qué puertas se atascan.",
    "defender_cavalry": "By the time the bell has rung twice, they are out of the gate.|Beim zweiten Glockenschlag sind sie schon zum Tor hinaus.|Al segundo toque de campana ya han cruzado la puerta.",
    "defender_archer": "A raider is easier to hit than a hare.|Ein Plünderer ist leichter zu treffen als ein Hase.|Es más fácil acertar a un saqueador que a una liebre.",
    "defender_machinegun": "The quartermaster counts his cartridges. He doesn't.|Der Zeugmeister zählt die Patronen. Er nicht.|El intendente cuenta los cartuchos. Él no.",
    "defender_md_500_defender": "From above, every wall is a line on a map.|Von oben ist jede Mauer nur ein Strich auf der Karte.|Desde arriba, toda muralla es una raya en el mapa.",
    "defender_interceptor": "You hear it when it has already gone.|Man hört ihn erst, wenn er schon fort ist.|Se le oye cuando ya se ha ido.",
}


@dataclass
class Trap:
    built: Built
    stats: dict  # each a function of the level and of a soldier's health in that level's age
    more: dict = field(default_factory=dict)  # attributes of its helper
    effect: str = ""
    sound: str = "explosion.wav"
    alerts: dict = field(default_factory=dict)  # extra defenders, by the kind of spawner


def trap(name, age, counts, tags, *texts):
    return Built(age, counts, .15, name, 1, 10, tags, *texts)


TRAPS = {
    "trap_spike_pit": Trap(trap("trap_spike_pit", 2, [2, 2, 3, 3, 3, 4], "",
        "Spike Pit|Fallgrube|Foso de estacas", "Spike Pits|Fallgruben|Fosos de estacas",
        "Hurts everybody who stands on it or next to it.|Verletzt alle, die darauf oder daneben stehen.|Hiere a todos los que están encima o al lado."),
        {"RANGE": rising(1), "DAMAGE": damage(.9)}, sound="building_falls.wav"),
    "trap_caltrops": Trap(trap("trap_caltrops", 3, [1, 2, 2, 2, 3], "trap_slow",
        "Caltrops|Krähenfüße|Abrojos", "Caltrops|Krähenfüße|Abrojos",
        "Attackers who walk through them are slower and hit less hard.|Angreifer, die hindurchgehen, sind langsamer und schlagen schwächer zu.|Los atacantes que los pisan van más lentos y golpean con menos fuerza."),
        {"RANGE": rising(2), "SLOW": rising(35, 4), "DAMAGE_REDUCTION": rising(10, 2)}, {"particleFx": "trap_dust"}, sound="sword.wav"),
    "trap_ambush": Trap(trap("trap_ambush", 4, [1, 1, 1, 2], "",
        "Ambush|Hinterhalt|Emboscada", "Ambushes|Hinterhalte|Emboscadas",
        "Guards leap out of it among the attackers.|Wachen springen daraus mitten unter die Angreifer.|De ella saltan guardias en medio de los atacantes."),
        {"RANGE": rising(2), "AMBUSH": rising(2, 1, 3), "DEFENDER_LEVEL": rising(3, 2)}, {"defenderType": "defender_soldier", "particleFx": "trap_dust"}, sound="horn.wav"),
    "trap_tripwire": Trap(trap("trap_tripwire", 6, [1, 1, 1, 1, 2], "",
        "Trip-Wire|Stolperdraht|Cable trampa", "Trip-Wires|Stolperdrähte|Cables trampa",
        "Calls extra defenders out of guardhouses and stables nearby, in great haste.|Ruft in großer Eile zusätzliche Verteidiger aus nahen Wachhäusern und Ställen.|Hace salir a toda prisa más defensores de los cuerpos de guardia y establos cercanos."),
        {"RANGE": rising(4), "ATTACK_SPEED": rising(10, 3), "MOVEMENT_SPEED": rising(25, 5), "DURATION": rising(10, 2)}, effect="tripwire_alarm", sound="horn.wav",
        alerts={"defender_tower_soldier": 2, "defender_tower_cavalry": 1}),
    "trap_claymore": Trap(trap("trap_claymore", 9, [1, 2, 2, 3], "",
        "Directional Mine|Richtmine|Mina direccional", "Directional Mines|Richtminen|Minas direccionales",
        "Blasts everybody on the side from which it is set off.|Trifft alle auf der Seite, von der sie ausgelöst wird.|Alcanza a todos los que están en el lado desde el que se activa."),
        {"RANGE": rising(2), "DAMAGE_RANGE": rising(4), "DAMAGE": damage(1.1)}, {"arcAngle": 90, "particleFx": "groundExplosion"}, "claymore_blast"),
    "trap_air": Trap(trap("trap_air", 10, [1, 2, 2, 3], "",
        "Air Trap|Luftfalle|Trampa antiaérea", "Air Traps|Luftfallen|Trampas antiaéreas",
        "Launches a missile at the first aircraft overhead.|Startet eine Rakete auf das erste Flugzeug über ihr.|Lanza un misil al primer avión que la sobrevuela."),
        {"RANGE": rising(4), "SPLASH_RADIUS": rising(2), "DAMAGE": damage(4)}, {"targetType": "air_and_hover_units"}, sound="missile.wav"),
    "trap_decoy": Trap(trap("trap_decoy", 11, [1, 1, 1, 2], "",
        "Decoy|Attrappe|Señuelo", "Decoys|Attrappen|Señuelos",
        "Blows up a rubber tank that draws the attackers around it.|Bläst einen Gummipanzer auf, der die Angreifer ringsum anlockt.|Infla un tanque de goma que atrae a los atacantes de alrededor."),
        {"RANGE": rising(3), "DURATION": rising(8, 2), "PULSE_RATE": rising(2)}, {"defenderType": "defender_decoy", "particleFx": "trap_dust"}, "decoy_lure", "horn.wav"),
    "trap_ambush_air": Trap(trap("trap_ambush_air", 12, [1], "",
        "Radar Post|Radarposten|Puesto de radar", "Radar Posts|Radarposten|Puestos de radar",
        "Calls an interceptor when an aircraft comes near.|Ruft einen Abfangjäger, wenn sich ein Flugzeug nähert.|Llama a un interceptor cuando se acerca un avión."),
        {"RANGE": rising(7), "AMBUSH": rising(1), "DEFENDER_LEVEL": rising(1, 2)}, {"targetType": "air_unit", "defenderType": "defender_interceptor"}, sound="message.wav"),
}
DECOY_RANGE = 5

# The picture, the speed (a shot flies 70 / speed² seconds), and the height of its arc.
SHOTS = {"Ammo_TowerArrow": ("arrow", 13, 2), "Ammo_TowerBullet": ("bullet", 18, 0), "Ammo_TowerBeam": ("beam", 18, 0),
         "Ammo_TowerStone": ("stone", 8, 6), "Ammo_TowerShell": ("cannonball", 8.5, 5), "Ammo_TowerFlak": ("bullet", 18, 0),
         "Ammo_TowerRocket": ("missile", 13, 0)}
# fmt: on
