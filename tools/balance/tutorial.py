"""The first tutorial."""
from railsteps import COUNSELOR, Step, say

RAILS = {
    "login_reset": [
        say(COUNSELOR, "Welcome, chief! Let's make this village a great city.|Willkommen! Machen wir aus diesem Dorf eine große Stadt.|¡Te damos la bienvenida! Hagamos de esta aldea una gran ciudad.")
        + Step("save_position initial_ftue_finished checkpoint end_rails show_hud_buttons"),
    ],
}
