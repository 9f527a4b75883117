"""A first alliance war: what there is to do on its map, on planning day and on battle day."""
from railsteps import IN_WAR, Step, say


def show(base, text):
    return say(IN_WAR, text) + Step("focus_war_base no_world_war_actions", WAR_BASE_TARGET=base)


def tell(text):
    return say(IN_WAR, text) + Step("no_world_war_actions")


def end(text):
    return tell(text) + Step("clear_war_base_selection end_rails")


# fmt: off
LOOT = "Each victory here fills our war loot, which we get when the war ends.|Jeder Sieg hier mehrt unsere Kriegsbeute. Sie gehört uns, wenn der Krieg endet.|Cada victoria aumenta nuestro botín de guerra, que llega cuando acabe la guerra."
RAILS = {
    "world_war_intro": [
        tell("Our alliance is at war! Today both sides make their plans.|Unsere Allianz ist im Krieg! Heute planen beide Seiten.|¡Nuestra alianza está en guerra! Hoy ambos bandos hacen sus planes.") + Step("world_war_max_zoom"),
        show("self", "This is our base as the enemy will find it. Ask your allies for troops.|So findet der Feind unsere Basis vor. Bitte deine Verbündeten um Truppen.|Así hallará el enemigo nuestra base. Pide tropas a tus aliados."),
        show("ally", "Allies need help, too. Every troop that you donate defends their base.|Auch Verbündete brauchen Hilfe. Jede gespendete Truppe verteidigt ihre Basis.|Los aliados también piden ayuda. Cada tropa donada defiende su base."),
        end("Tomorrow we attack. Be ready!|Morgen greifen wir an. Halte dich bereit!|Mañana atacamos. ¡Prepárate!")],
    "world_war_observer": [
        end("Our alliance is at war. You don't fight this time, but you can follow every battle here.|Unsere Allianz ist im Krieg. Diesmal kämpfst du nicht mit, kannst hier aber jede Schlacht verfolgen.|Nuestra alianza está en guerra. Esta vez no luchas, pero aquí puedes seguir cada batalla.")],
    "world_war_battle_day": [
        tell("The battle day has come! Choose your targets well.|Der Tag der Schlacht ist da! Wähle deine Ziele gut.|¡Ha llegado el día de la batalla! Elige bien tus objetivos."),
        show("recommended", "This enemy is about as strong as you. Stars count for the whole alliance!|Dieser Gegner ist etwa so stark wie du. Sterne zählen für die ganze Allianz!|Este enemigo es tan fuerte como tú. ¡Las estrellas cuentan para toda la alianza!"),
        end(LOOT)],
    "world_war_battle_day_rubies_only": [
        end("A victory in war brings rubies now, too.|Ein Sieg im Krieg bringt jetzt auch Rubine.|Ganar la guerra ahora también da rubíes.")],
    "DonateTroopTacticsWorldWar": [
        end("With a stronghold you can donate tactics, too. Allies can use them to defend their base.|Mit einer Festung kannst du auch Taktiken spenden. Verbündete verteidigen damit ihre Basis.|Con una fortaleza también puedes donar tácticas. Los aliados defienden su base con ellas.")],
}
