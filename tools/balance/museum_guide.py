"""The museum's first artifacts: the player crafts one and exhibits it, and another at the museum's second level."""
from railsteps import COUNSELOR, Step, say, speak
from tutorial import select, tap


def open_museum(text):
    return [speak(COUNSELOR, text) + select("museum"), tap(ACTION_BUTTON="action_museum") + Step("disable_movement")]


def craft(text):
    return [speak(COUNSELOR, text) + tap(UI_PATH="MuseumWin/craftButton"), tap(UI_PATH="CraftArtifactWin/SingleCraftButton"),
            tap(UI_PATH="CraftArtifactAnimWin/doneButton"), tap(UI_PATH="CraftArtifactWin/closeButton")]


def exhibit(place, text):
    return [speak(COUNSELOR, text) + tap(UI_PATH=f"{place}/selectArtifactButton"), tap(UI_PATH="ArtifactAssignWin/selectButton")]


def end(tags, text):
    return [say(COUNSELOR, text) + Step(f"{tags} end_rails")]


# fmt: off
LARGER = "A larger museum has room for more exhibits.|Ein größeres Museum hat Platz für mehr Stücke.|Un museo más grande admite más piezas."
ANOTHER = "Now for the new exhibit.|Nun zum neuen Platz.|Ahora, a la nueva vitrina."
DONE = "Wonderful! The more stars an artifact has, the more bonuses it gives.|Wunderbar! Je mehr Sterne ein Artefakt hat, desto mehr Boni gibt es.|¡Maravilloso! Cuantas más estrellas tiene un artefacto, más bonificaciones da."
RAILS = {
    "Museum_ArtifactInventory": [
        *open_museum("Our museum is open! Exhibit artifacts there, and their powers are yours.|Unser Museum ist eröffnet! Stelle dort Artefakte aus, und ihre Kräfte gehören dir.|¡El museo ya está abierto! Expón artefactos y sus poderes serán tuyos."),
        *craft("We have found enough fragments for the first one.|Für das erste haben wir genug Bruchstücke gefunden.|Ya tenemos fragmentos para el primero."),
        *exhibit("00_WEAPON_0", "Now put it where everybody can see it.|Stell es nun dorthin, wo alle es sehen.|Ahora ponlo donde todos lo vean."),
        *end("Museum_ArtifactInventory_ftue_finished", DONE)],
    "Museum_Upgrade": [*open_museum(LARGER), *craft("Let's craft something for the new place.|Fertigen wir etwas für den neuen Platz an.|Creemos algo para el nuevo lugar."),
                       *exhibit("01_JEWELRY_0", ANOTHER), *end("Museum_Upgrade_ftue_finished", DONE)],
    "Museum_JewelryExhibit": [*open_museum(LARGER), *exhibit("01_JEWELRY_0", ANOTHER), *end("Museum_Upgrade_ftue_finished", DONE)],
}
