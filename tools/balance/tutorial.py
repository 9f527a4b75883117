"""The first tutorial: hunt, build, beat off a raid, train, win a battle, reach the next age, choose a name.

Nothing is saved within a rail, so a player who leaves begins that rail again with the city as it was. The battle is the
exception: it has to be reported, and may be fought again.
"""
from balance import PLAYER_LEVEL_OF_AGE, total_xp
from railsteps import COUNSELOR, MARSHAL, Step, say, speak

UNSAVED = Step("persistence_disabled_this_step")
SHORT_TRAINING = Step("use_ftue_train_time")


def tap(**target):
    return Step("ui arrow click", **target)


def select(kind):
    return Step("world arrow click disable_movement", OBJECT_NAME=kind)


def wait_for(event, **goal):
    """Nothing can be touched meanwhile."""
    return Step(f"ui filter_raycasts {event}", **goal)


def pause(seconds):
    return wait_for("delay", DELAY_AMOUNT=seconds)


def at_least(resource, amount):
    return Step("resource_minimum", RESOURCE_NAME=resource, AMOUNT=amount)


def free_citizens(count):
    return Step("ensure_free_citizens", CITIZENS=count)


def finish(kind, level, speaker, text):
    """Ends by the button, or because the time is up."""
    return (speak(speaker, text) + wait_for("finish_upgrade", OBJECT_NAME=kind, AMOUNT=level)
            + Step("arrow allow_free_under_five disable_movement ensure_selection", ENSURE_SELECT_OBJECT=kind, ACTION_BUTTON="action_finish"))


def build(kind, category, price, speaker, invitation, hurry, near="town_hall"):
    """The building gets a free place near another and stays there, so that it can always be confirmed."""
    choice = [tap(MARKET_CATEGORY=category), tap(MARKET_ITEM=kind)]
    if category == "economyButton":
        del choice[0]  # the market opens there
    choice[0] += Step("market_scroll_lock_on")
    return [
        speak(speaker, invitation) + tap(HUD_BUTTON="marketButton") + Step("clear_selection show_hud_buttons") + at_least(*price) + free_citizens(2)
        + Step("focus_and_zoom_on_object", FOCUS_OBJECT=near),
        *choice,
        wait_for("purchase", OBJECT_NAME=kind, AMOUNT=1) + Step("arrow no_cancel disable_movement market_scroll_lock_off", UI_PATH="m_confirmationButton"),
        finish(kind, 1, speaker, hurry),
    ]


def soldiers(count):
    return Step("ensure_troops", TROOP_NAME="soldier", AMOUNT=count)


# Stays until the tutorial's last step, but a player who comes back begins with the first step of any rail.
NO_SHORTCUTS = Step("disable_add_buttons")


def rail(steps, following, every=UNSAVED):
    steps = [steps[0] + NO_SHORTCUTS, *steps[1:]]
    return [step + every for step in steps] + [Step("checkpoint start_new_rail", RAIL_ID=following)]


IN_BATTLE = Step("allow_freedom no_end_battle finish_battle_start_rail", RAIL_ID="go_home")

# fmt: off
RAILS = {
    "login_reset": rail([Step("advance_immediately")], "ftue1"),
    "ftue1": rail([
        say(COUNSELOR, "Welcome, chief! Together we'll turn this village into a great city.|Willkommen! Gemeinsam machen wir aus diesem Dorf eine große Stadt.|¡Te damos la bienvenida! Juntos haremos de esta aldea una gran ciudad."),
        speak(COUNSELOR, "First, our people are hungry. Tap the deer.|Zuerst das Essen: Tippe auf das Reh.|Lo primero es comer. Toca el venado.") + select("FTUE_deer"),
        tap(ACTION_BUTTON="action_hunt") + Step("disable_movement") + free_citizens(1),
        speak(COUNSELOR, "A hunter is on the way. Every job needs citizens, and they are free again when it's done.|Ein Jäger ist unterwegs. Jede Arbeit braucht Bürger, danach sind sie wieder frei.|Ya va un cazador. Cada tarea necesita ciudadanos, que quedan libres al terminar.")
        + wait_for("finish_hunt", AMOUNT=1) + Step("clear_selection"),
        *build("caravan", "economyButton", ("FOOD", 90), COUNSELOR,
               "We need gold, too. Let's build a caravan!|Gold brauchen wir auch. Bauen wir eine Karawane!|También necesitamos oro. ¡Construyamos una caravana!",
               "Buildings that are nearly ready can be finished for free.|Gebäude, die fast fertig sind, kannst du gratis fertigstellen.|Los edificios casi listos se pueden terminar gratis."),
        say(COUNSELOR, "Well done! It earns gold even while you're away. Tap it now and then to collect.|Gut gemacht! Sie verdient Gold, auch wenn du fort bist. Tippe ab und zu darauf.|¡Muy bien! Gana oro incluso en tu ausencia. Tócala de vez en cuando para recogerlo.") + Step("clear_selection"),
    ], "build_a_tower"),
    "build_a_tower": rail([
        say(MARSHAL, "Chief! Our scouts have seen raiders nearby.|Achtung! Unsere Späher haben Räuber gesehen.|¡Atención! Nuestros exploradores han visto saqueadores.")
        + Step("focus_and_zoom_on_object", FOCUS_OBJECT="food_mine"),  # the raiders come past the farm
        *build("tower_troop", "defensesButton", ("GOLD", 180), MARSHAL,
               "Quick, build a tower!|Schnell, bau einen Turm!|¡Rápido, construye una torre!",
               "No time to lose. Finish it!|Keine Zeit zu verlieren. Stell ihn fertig!|No hay tiempo que perder. ¡Termínala!", near="food_mine"),
    ], "barb_attack"),
    "barb_attack": rail([
        say(MARSHAL, "Here they come! Let's see what our tower can do.|Da kommen sie! Mal sehen, was unser Turm kann.|¡Ahí vienen! Veamos de qué es capaz la torre.") + Step("clear_selection"),
        wait_for("play_sequence"),
        pause(1),
    ], "barracks"),
    "barracks": rail([
        say(MARSHAL, "Ha, we drove them off! Their camp is close by, and full of loot.|Ha, abgewehrt! Ihr Lager ist ganz in der Nähe, und voller Beute.|¡Ja, los hemos rechazado! Su campamento está cerca y lleno de botín."),
        *build("barracks", "armyButton", ("FOOD", 200), MARSHAL,
               "We need an army. Build barracks!|Wir brauchen eine Armee. Bau eine Kaserne!|Necesitamos un ejército. ¡Construye un cuartel!",
               "The recruits are waiting.|Die Rekruten warten schon.|Los reclutas esperan."),
    ], "train"),
    "train": rail([
        speak(MARSHAL, "Now let's train some soldiers.|Bilden wir nun Soldaten aus.|Ahora entrenemos soldados.") + tap(ACTION_BUTTON="action_train")
        + Step("disable_movement ensure_selection", ENSURE_SELECT_OBJECT="barracks") + at_least("FOOD", 200),
        speak(MARSHAL, "Tap three times for three warriors.|Tippe dreimal für drei Krieger.|Toca tres veces para tres guerreros.")
        + wait_for("purchase", OBJECT_NAME="soldier", AMOUNT=3) + Step("arrow barracks_scroll_lock_on", UI_PATH="TrainTroopsWin/soldier"),
        pause(2) + Step("barracks_scroll_lock_off"),
        say(MARSHAL, "And look, volunteers have joined us. That will do!|Und sieh nur, Freiwillige schließen sich uns an. Das reicht!|Y mira, se nos unen voluntarios. ¡Con esto basta!") + Step("close_uis") + soldiers(10),
    ], "attack", UNSAVED + SHORT_TRAINING),
    "attack": [
        speak(MARSHAL, "To battle!|Auf in den Kampf!|¡A la batalla!") + tap(HUD_BUTTON="attackButton") + SHORT_TRAINING + Step("clear_selection show_hud_buttons") + soldiers(10) + NO_SHORTCUTS,
        tap(UI_PATH="CampaignWin/2"),
        wait_for("go_attack") + Step("arrow no_end_battle", UI_PATH="CampaignWin/attackButton"),
        Step("ui arrow show_ftuedroptroops summon_troops", UI_PATH="dropSpot", OBJECT_NAME="troop", AMOUNT=10) + IN_BATTLE,
        IN_BATTLE,
    ],
    "go_home": rail([wait_for("go_home") + Step("arrow", UI_PATH="BattleResultWin/homeButton")], "survivors", Step()),
    "survivors": rail([
        say(MARSHAL, "Victory! More places wait on the map. Train a new army whenever you like.|Sieg! Auf der Karte warten weitere Ziele. Bilde eine neue Armee aus, wann du willst.|¡Victoria! En el mapa esperan más lugares. Entrena otro ejército cuando quieras.")
        + at_least("XP", total_xp(PLAYER_LEVEL_OF_AGE[1])),  # fame enough for the next age
    ], "age_up"),
    "age_up": rail([
        speak(COUNSELOR, "With this loot our people can enter a new age. Tap the town hall.|Mit dieser Beute kann ein neues Zeitalter beginnen. Tippe auf das Rathaus.|Con este botín podemos entrar en una nueva edad. Toca el ayuntamiento.")
        + select("town_hall") + Step("allow_age_up") + at_least("FOOD", 1100) + free_citizens(4),
        tap(ACTION_BUTTON="action_ageup") + Step("allow_age_up disable_movement"),
        tap(UI_PATH="UpgradeWin/upgradeButton") + Step("allow_age_up"),
        finish("town_hall", 2, COUNSELOR, "Everyone is lending a hand. Finish it!|Alle packen mit an. Stell es fertig!|Todos echan una mano. ¡Termínalo!") + Step("allow_age_up"),
        pause(3),
    ], "pick_name"),
    "pick_name": rail([
        say(COUNSELOR, "A new age, with new buildings and troops! By what name shall history know you?|Ein neues Zeitalter, mit neuen Gebäuden und Truppen! Unter welchem Namen soll man dich kennen?|¡Una nueva edad, con nuevos edificios y tropas! ¿Con qué nombre pasarás a la historia?") + Step("close_uis"),
        Step("show_pick_name_win"),
    ], "ending"),
    "ending": [
        Step("ui click replace_name show_continue_button initial_ftue_finished", CONTINUE_BUTTON="continueButton",
             TALKING_HEAD_TEXT="Long live {name}! From here on, the city is yours.|Lang lebe {name}! Von nun an gehört die Stadt dir.|¡Viva {name}! Desde ahora, la ciudad es tuya.") + UNSAVED,
        speak(COUNSELOR, "The scroll opens your goals. They always show what's worth doing next.|Die Schriftrolle öffnet deine Ziele. Sie zeigen dir immer, was sich als Nächstes lohnt.|El pergamino abre tus objetivos. Siempre te dicen qué conviene hacer.")
        + tap(HUD_BUTTON="questButton") + Step("show_hud_buttons enable_add_buttons start_quest checkpoint end_rails") + UNSAVED,
    ],
}
# fmt: on

# The end of each part is reported, but for the one that a reset begins with.
for name, steps in RAILS.items():
    if "start_new_rail" in steps[-1].tags and name != "login_reset":
        steps[-1].attribs["FTUE_MILESTONE"] = name
