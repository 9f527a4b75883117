#!/usr/bin/env python3
"""Up to the sixth age, a city with all that its age allows completes the city's quests and is asked for the next age."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import play

for age in range(2, 7):
    with tempfile.TemporaryDirectory() as name:
        play(pathlib.Path(name), f"""start age={age} fullness=1 lag=0 wall=0
claim-quests
progress purchase_road 10
progress clear_forest 1
progress age_up {age}
claim-quests
expect quest quest_age_{age + 1} current
expect log error none
""")
