#!/usr/bin/env python3
"""Writes the masters of the university and what they teach: data/config/university.

Prices and times follow those of the university itself, so that they keep up with it: run this after balance.py.
"""
import xml.etree.ElementTree as ElementTree
from dataclasses import dataclass

from xmlwriting import DATA, attributes, text, write

# fmt: off
@dataclass
class Skill:
    stat: str        # what it raises; some part of the game reads it
    picture: str     # in data/art/portraits.xml: skill_PICTURE
    sign: str        # icon_SIGN, for the kind of bonus
    name: str
    description: str
    bonuses: list    # by level
    flat: bool = False    # an amount, not percent
    citizens: int = 5
    hidden: bool = False  # it has no figure to show


@dataclass
class Master:
    id: int
    ref: str
    pays: str
    name: str
    title: str
    story: str
    first: int       # level of the university at which the first row can be learnt; each row needs one more
    rows: list       # of skills; the last is the capstone
    needs: list = None  # for each row after the first: for each skill the places of those above that it needs
    status: str = "available"


MERCHANT = Master(1, "merchant", "gold",
    "Serafine Aldane|Serafine Aldane|Serafine Aldane", "Merchant Princess|Handelsfürstin|Princesa mercante",
    "She began with one donkey and a bag of salt. Today caravans on three continents carry her seal. She teaches that every road should earn its keep.|Sie begann mit einem Esel und einem Sack Salz. Heute tragen Karawanen auf drei Kontinenten ihr Siegel. Sie lehrt, dass jede Straße sich lohnen muss.|Empezó con un burro y un saco de sal. Hoy las caravanas de tres continentes llevan su sello. Enseña que cada camino debe ganarse el sustento.",
    1, [
        [Skill("TECH_GOLD_MINE_BONUS", "mining", "coin", "Deep Mining|Tiefbau|Minería profunda", "Gold mines in the wild yield more.|Goldminen in der Wildnis bringen mehr ein.|Las minas de oro silvestres rinden más.", [20, 40, 60, 80, 100])],
        [Skill("TECH_INCREASE_ROAD_GOLD_RATE", "tolls", "coin", "Toll Houses|Zollhäuser|Casas de peaje", "Each piece of road earns more toll.|Jedes Stück Straße bringt mehr Zoll.|Cada tramo de camino cobra más peaje.", [3, 6, 9], flat=True),
         Skill("TECH_FRUIT_TREE_BONUS", "orchards", "food", "Orchards|Obstgärten|Huertos", "Fruit trees yield more food.|Obstbäume bringen mehr Nahrung.|Los frutales dan más comida.", [5, 10, 15, 20])],
        [Skill("TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS", "scholarships", "sale", "Scholarships|Stipendien|Becas", "Skills paid in gold cost less.|Fähigkeiten, die Gold kosten, werden billiger.|Las habilidades que cuestan oro son más baratas.", [5, 10, 15]),
         Skill("TECH_UNIVERSITY_SKILL_RESEARCH_TIME_BONUS", "study", "duration", "Night Classes|Abendkurse|Clases nocturnas", "Skills are researched faster.|Fähigkeiten werden schneller erforscht.|Las habilidades se investigan más rápido.", [3, 6, 9, 12]),
         Skill("TECH_GATHERING_TIME_BONUS", "gathering", "speed", "Packhorses|Packpferde|Caballos de carga", "Trees and mines are gathered faster.|Bäume und Minen werden schneller abgeerntet.|Árboles y minas se recolectan más rápido.", [4, 8, 12])],
        [Skill("TECH_LEADER_UNIVERSITY_CITIZENS", "assistants", "bonus", "Assistants|Assistenten|Ayudantes", "Each skill needs fewer citizens.|Jede Fähigkeit braucht weniger Bürger.|Cada habilidad necesita menos ciudadanos.", [1, 2, 3], flat=True),
         Skill("STEALING_BONUS", "spoils", "coin", "Full Coffers|Volle Kassen|Arcas llenas", "Battles bring more loot.|Schlachten bringen mehr Beute.|Las batallas dan más botín.", [5, 10, 15])],
        [Skill("TECH_UPGRADE_COST_REDUCTION", "guild", "sale", "Master Guild|Meistergilde|Gremio mayor", "All upgrades but the town hall's cost less.|Jede Verbesserung außer der des Rathauses kostet weniger.|Todas las mejoras salvo la del ayuntamiento cuestan menos.", [1, 2, 3], citizens=7)],
    ], [[[1], [1]], [[1], [1, 2], [2]], [[1, 2], [2, 3]], [[1, 2]]])

BUILDER = Master(2, "builder", "food",
    "Marek Tovall|Marek Tovall|Marek Tovall", "Master Builder|Baumeister|Maestro de obras",
    "Nobody has ever breached a wall that he signed. He hums while he measures, and measures everything twice.|Noch niemand hat eine Mauer durchbrochen, die seinen Namen trägt. Beim Messen summt er, und er misst alles zweimal.|Nadie ha abierto brecha en una muralla firmada por él. Tararea mientras mide, y todo lo mide dos veces.",
    2, [
        [Skill("TECH_WALL_HITPOINT_BONUS", "walls", "health", "Firm Mortar|Fester Mörtel|Mortero firme", "Walls withstand more.|Mauern halten mehr aus.|Las murallas resisten más.", [3, 6, 9, 12, 15]),
         Skill("TECH_HOUSE_HITPOINT_BONUS", "houses", "health", "Thick Beams|Dicke Balken|Vigas gruesas", "Houses withstand more.|Häuser halten mehr aus.|Las casas resisten más.", [4, 8, 12])],
        [Skill("TECH_TOWER_HITPOINT_BONUS", "towers", "health", "Buttresses|Strebepfeiler|Contrafuertes", "Garrison towers withstand more.|Garnisonstürme halten mehr aus.|Las torres de guardia resisten más.", [3, 6, 9, 12]),
         Skill("TECH_TOWNCENTER_HITPOINT_BONUS", "hall", "health", "Keep|Bergfried|Torreón", "The town hall withstands more.|Das Rathaus hält mehr aus.|El ayuntamiento resiste más.", [4, 8, 12])],
        [Skill("TECH_TOWER_ATTACK_BONUS", "arrows", "attack", "High Platforms|Hohe Plattformen|Plataformas altas", "Garrison towers deal more damage.|Garnisonstürme richten mehr Schaden an.|Las torres de guardia causan más daño.", [3, 6, 9, 12]),
         Skill("TECH_LEADER_UNIVERSITY_FOOD_CITIZENS", "kitchens", "bonus", "Field Kitchens|Feldküchen|Cocinas de obra", "Skills paid in food need fewer citizens.|Fähigkeiten, die Nahrung kosten, brauchen weniger Bürger.|Las habilidades que cuestan comida necesitan menos ciudadanos.", [1, 2, 3], flat=True),
         Skill("TECH_CANNON_ATTACK_BONUS", "cannons", "attack", "Powder Mills|Pulvermühlen|Molinos de pólvora", "Batteries deal more damage.|Geschützstellungen richten mehr Schaden an.|Las baterías causan más daño.", [3, 6, 9, 12])],
        [Skill("TECH_AGE_COST_REDUCTION", "plans", "sale", "Grand Design|Großer Plan|Gran proyecto", "Advancing to the next age costs less.|Der Aufstieg ins nächste Zeitalter kostet weniger.|Avanzar de edad cuesta menos.", [2, 4, 6], citizens=7)],
    ], [[[1], [2]], [[1], [1, 2], [2]], [[1, 2, 3]]])

STRATEGIST = Master(3, "strategist", "food",
    "Ilva Corrain|Ilva Corrain|Ilva Corrain", "Strategist|Strategin|Estratega",
    "She has lost one battle in her life, and teaches it in the first lesson. Generals who shouted at her students now ask for a seat in the back row.|Sie hat in ihrem Leben eine Schlacht verloren, und die lehrt sie in der ersten Stunde. Generäle, die ihre Schüler anschrien, bitten heute um einen Platz in der letzten Reihe.|Ha perdido una sola batalla en su vida, y la enseña en la primera clase. Los generales que gritaban a sus alumnos piden ahora un asiento en la última fila.",
    3, [
        [Skill("TECH_SOLDIER_SPEED_BONUS", "march", "speed", "Light Packs|Leichtes Gepäck|Mochilas ligeras", "Your line infantry, from warriors to shock troopers, walks faster in battle.|Deine Linieninfanterie, vom Krieger bis zum Stoßtruppler, läuft im Kampf schneller.|Tu infantería de línea, de guerreros a tropas de choque, camina más rápido.", [2, 4, 6, 8])],
        [Skill("TECH_RANGEDSIEGE_ATTACK_BONUS", "siege", "attack", "Heavy Shot|Schwere Geschosse|Proyectiles pesados", "Catapults and the guns that follow them deal more damage.|Katapulte und die Geschütze nach ihnen richten mehr Schaden an.|Las catapultas y los cañones que las relevan causan más daño.", [3, 6, 9, 12]),
         Skill("TECH_RALLY_COOLDOWN", "rally", "duration", "Bugle Calls|Hornsignale|Toques de corneta", "You can rally your troops again so many seconds sooner.|So viele Sekunden früher kannst du deine Truppen wieder sammeln.|Puedes reagrupar tus tropas tantos segundos antes.", [2, 4, 6], flat=True),
         Skill("TECH_RANGEDSIEGE_HITPOINT_BONUS", "frames", "health", "Iron Frames|Eisenrahmen|Armazones de hierro", "Catapults and the guns that follow them withstand more.|Katapulte und die Geschütze nach ihnen halten mehr aus.|Las catapultas y los cañones que las relevan resisten más.", [3, 6, 9, 12])],
        [Skill("TECH_TACTIC_HEAL_EFFECT_BONUS", "medics", "health", "Field Surgery|Feldchirurgie|Cirugía de campaña", "Field hospitals heal more.|Feldlazarette heilen mehr.|Los hospitales de campaña curan más.", [4, 8, 12]),
         Skill("TECH_TACTICS_TRAIN_COST", "drills", "sale", "War Games|Kriegsspiele|Juegos de guerra", "Tactics cost less.|Taktiken kosten weniger.|Las tácticas cuestan menos.", [3, 6, 9]),
         Skill("TECH_GENERAL_RECOVERY_TIME_BONUS", "rest", "duration", "Spa Town|Kurort|Balneario", "Generals recover faster.|Generäle erholen sich schneller.|Los generales se recuperan antes.", [4, 8, 12])],
        [Skill("TECH_KAVREL_SKILL", "hold_fast", "bonus", "Hold Fast|Standhalten|Firmeza", "General Kavrel learns to make himself invulnerable for a moment.|General Kavrel lernt, sich kurz unverwundbar zu machen.|El general Kavrel aprende a ser invulnerable un momento.", [1], flat=True, hidden=True),
         Skill("TECH_LEADER_KAVREL", "again", "speed", "Once More|Noch einmal|Otra vez", "General Kavrel can use his ability more than once.|General Kavrel kann seine Fähigkeit mehrmals einsetzen.|El general Kavrel puede repetir su habilidad.", [1], flat=True, hidden=True)],
        [Skill("TECH_LEADER_SARRIK", "sarrik", "bonus", "An Old Friend|Ein alter Freund|Un viejo amigo", "General Sarrik joins your castle.|General Sarrik zieht in deine Burg ein.|El general Sarrik se une a tu castillo.", [1], flat=True, citizens=7, hidden=True)],
    ], [[[1], [1], [1]], [[1], [2], [3]], [[1, 2], [2, 3]], [[1, 2]]])

NAVIGATOR = Master(4, "navigator", "oil",
    "Odo Brask|Odo Brask|Odo Brask", "Navigator|Steuermann|Navegante",
    "He is still at sea.|Er ist noch auf See.|Todavía está en el mar.", 1, [], [], "comingSoon")
# fmt: on
MASTERS = [MERCHANT, BUILDER, STRATEGIST, NAVIGATOR]

COLUMNS = {1: "C", 2: "BD", 3: "ACE"}
SHARE_OF_UPGRADE = 0.12  # what the first level of a skill costs, compared with that level of the university


def read_upgrades():
    """Price and minutes of each level of the university."""
    levels = {}
    for upgrade in ElementTree.parse(DATA / "config/entities/university.xml").iter("upgrade"):
        price = upgrade.find("persistentCostDeltas/delta")
        if price is not None:
            levels[int(upgrade.get("level"))] = (int(price.get("amount")), float(upgrade.get("time")))
    return levels


def two_digits(number):
    """Prices that players can remember."""
    step = 10 ** max(len(str(int(number))) - 2, 0)
    return int(round(number / step)) * step


UPGRADES = read_upgrades()


def university_level(master, row):
    return min(master.first + 2 * row, max(UPGRADES))


def levels_of(master, row, skill):
    """Bonus, seconds, price and experience of each level."""
    price, minutes = UPGRADES[university_level(master, row)]
    for number, bonus in enumerate(skill.bonuses):
        growth = SHARE_OF_UPGRADE * 1.6 ** number
        share = 0.1 if master.pays == "oil" else 1
        yield bonus, two_digits(minutes * growth * 60), two_digits(price * growth * share), two_digits(price ** 0.5 * growth * 8)


def walk(master):
    """Row, place in it, id and skill, from top to bottom."""
    number = 0
    for row, skills in enumerate(master.rows):
        for place, skill in enumerate(skills):
            number += 1
            yield row, place, master.id * 100 + number, skill


def required(master, row, place):
    """Ids of the skills above that have to come first, each with its first level."""
    if row == 0:
        return []
    above = [skill_id for its_row, _, skill_id, _ in walk(master) if its_row == row - 1]
    return [above[position - 1] for position in master.needs[row - 1][place]]


def is_capstone(master, row):
    return row == len(master.rows) - 1


def short_form(master):
    yield (f'<master{attributes(ID=master.id, refName=master.ref)}{text("name", master.name)}{text("subtitle", master.title)}'
           f'{text("flavorText", master.story)}{attributes(sprite="master_" + master.ref)} shoulderSprite=""'
           f'{attributes(availableStatus=master.status, orderShown=master.id)} newStatus="0">')
    for row, place, skill_id, skill in walk(master):
        needs = required(master, row, place) + [0, 0, 0]
        requirements = "".join(f' reqSkill{letter}_ID="{needs[i]}" reqSkill{letter}_Lv="{1 if needs[i] else 0}"'
                               for i, letter in enumerate("ABC"))
        yield (f'  <skill row="{row}" ID="{skill_id}" capstone="{"true" if is_capstone(master, row) else "false"}" buffNameA="0"'
               f'{text("buffNameB", skill.name)}{attributes(spriteA="skill_" + skill.picture, spriteB=skill.sign)}'
               f' reqUniLevel="{university_level(master, row)}"{attributes(tagEnum=skill.stat)}{text("description", skill.description)}'
               f' affectsResearch="{int("UNIVERSITY" in skill.stat)}" isFlatBonus="{skill.flat}" hideInfoBar="{skill.hidden}"'
               f' citizenCost="{skill.citizens}"{requirements}>')
        for number, (bonus, seconds, price, _) in enumerate(levels_of(master, row, skill), 1):
            yield (f'    <config level="{number}" bonusAmount="{bonus}" researchTime="{seconds}" costType="{master.pays}"'
                   f' costAmount="{price}" />')
        yield "  </skill>"
    yield "</master>"


def long_form(masters):
    """As the game reads it. Only this form can give experience."""
    growths, costs, trees = [], [], []
    for master in masters:
        trees.append(f'<master{attributes(skillTreeListId=master.id, skillTreeRefName=master.ref)}{text("skillTreeListName", master.name)}'
                     f'{text("skillTreeListTitle", master.title)}{text("skillTreeListDescription", master.story)}'
                     f'{attributes(sprite="master_" + master.ref, availableStatus=2, orderID=master.id)} newStatus="1"><skills>')
        learnt = 0
        for row, place, skill_id, skill in walk(master):
            levels = list(levels_of(master, row, skill))
            growths += [f'<tier id="{skill_id}">', *(f'  <level bonus="{level[0]}" />' for level in levels), "</tier>"]
            costs += [f'<tier id="{skill_id}">',
                      *(f'  <level timeInSecs="{level[1]}" costType="{master.pays}" costAmount="{level[2]}" xpReward="{level[3]}" />'
                        for level in levels), "</tier>"]
            capstone = is_capstone(master, row)
            needs = "".join(f'<skill id="{other}" level="1" />' for other in required(master, row, place))
            trees.append(
                f'  <skill skillId="{skill_id}" entryId="{skill_id}" cellId="{COLUMNS[len(master.rows[row])][place]}{2 * row}" cellType="skill_1"'
                f' buffId="{skill_id}" buffNameA="0"{text("buffNameB", skill.name)} buffGrowth="{skill_id}" buffCost="{skill_id}"'
                f'{attributes(spriteA="skill_" + skill.picture, spriteB=skill.sign)} maxLv="{len(levels)}" univLv="{university_level(master, row)}"'
                f'{attributes(tagEnum=skill.stat)}{text("description", skill.description)} masterId="{master.id}"'
                f' civilianCost="{skill.citizens}" overrideCivilianCost="{skill.citizens}" leaderLv="{learnt if capstone else 0}"'
                f' affectsResearch="{int("UNIVERSITY" in skill.stat)}" isCapstone="{int(capstone)}" isFlatBonus="{skill.flat}"'
                f' hideInfoBar="{skill.hidden}">{f"<prereqs>{needs}</prereqs>" if needs else ""}</skill>')
            learnt += len(levels)
        trees.append("</skills></master>")
    for name, lines in {"growths": growths, "costs": costs, "masters": trees}.items():
        yield from [f"<{name}>", *(f"  {line}" for line in lines), f"</{name}>"]


if __name__ == "__main__":
    source = "university.py"
    write("config/university/masters.xml", "university", long_form([MERCHANT]), source)
    write("config/university/moreMasters.xml", "masters", [line for master in MASTERS[1:] for line in short_form(master)], source)
    pictures = [f'<image id="master_{master.ref}" collection="portraits" spriteName="portrait_master_{master.ref}" />' for master in MASTERS]
    pictures += [f'<image id="skill_{skill.picture}" collection="portraits" spriteName="portrait_skill_{skill.picture}" />'
                 for master in MASTERS for *_, skill in walk(master)]
    signs = {"attack": "attack", "bonus": "add", "chance": "star", "coin": "coins", "duration": "clock", "food": "food",
             "health": "health", "oil": "oil", "sale": "upgrade", "speed": "speed"}
    pictures += [f'<image id="icon_{name}" spriteName="icon_{sprite}" />' for name, sprite in signs.items()]
    # The same in the row of a skill's bonus.
    pictures += [f'<image id="row_icon_{name}" spriteName="round_{sprite}" />' for name, sprite in signs.items()]
    pictures += [f'<image id="{name}" spriteName="{sprite}" />' for name, sprite in {
        "icon_action_university": "round_university", "icon_action_lock": "round_lock", "diploma": "icon_university"}.items()]
    write("config/university/pictures.xml", "parentContainer", pictures, source)
