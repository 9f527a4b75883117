#!/usr/bin/env python3
"""Writes the sample game's guided sequences to data/config/rails; docs/guides.md explains their steps.

The first tutorial stands in tutorial.py, the introductions of later features in introductions.py.
"""
import sys

sys.dont_write_bytecode = True
import introductions
import museum_guide
import tutorial
import war_guide
from railsteps import COUNSELOR, IN_WAR, MARSHAL, Step, mention, say
from xmlwriting import attributes, text, write

EMISSARY_AGES = "bronze iron classical medieval gunpowder enlightenment industrial global atomic coldwar space digital information".split()
WELCOME = "A visitor brings gifts for our new age! Tap him once he has arrived.|Ein Besucher bringt Gaben zum neuen Zeitalter! Tippe ihn an, wenn er da ist.|¡Un visitante trae regalos por la nueva edad! Tócalo cuando llegue."
NATIONS = "china england france germany greece japan rome korea".split()
PRIDE = "The pride of our nation is under arms. Here we make it stronger still!|Der Stolz unserer Nation steht unter Waffen. Hier machen wir ihn noch stärker!|El orgullo de nuestra nación ya está en armas. ¡Aquí lo hacemos aún más fuerte!"
GIFT = "A neighbor has sent an emissary with a gift. Tap him once he has arrived.|Ein Nachbar schickt einen Gesandten mit einem Geschenk. Tippe ihn an, wenn er da ist.|Un vecino envía un emisario con un regalo. Tócalo cuando llegue."


def introduction(speaker, entry):
    tags, texts = entry if isinstance(entry, tuple) else ("", entry)
    steps = [mention(speaker, line) for line in texts]
    steps[-1] += Step(f"{tags} end_rails")
    return steps


def emissaries():
    def arrival(kind, line):
        """He is shown far out in the woods, and then the city, where he is heading."""
        return [mention(COUNSELOR, line) + Step("create_emissary", CREATE_NAME=kind),
                Step("focus_and_zoom_on_object advance_immediately", FOCUS_OBJECT="town_hall")]

    def ended(steps):
        return [*steps[:-1], steps[-1] + Step("end_rails")]

    rails = {f"emissary_{age}": ended(arrival(f"emissary_{age}", WELCOME)) for age in EMISSARY_AGES if age != "iron"}
    rails |= {kind: ended(arrival(kind, GIFT)) for kind in ("emissary_ftue1", "emissary_ftue2")}
    rails["emissary_bronze_and_peace_treaty"] = [*arrival("emissary_bronze", WELCOME), *introduction(MARSHAL, introductions.MARSHAL["peace_treaty"])]
    return rails


def lines_of(rails):
    for name, steps in rails.items():
        yield f'<rail id="{name}">'
        for step in steps:
            yield "  <railStep>"
            yield "    <tags>" + "".join(f'<tag value="{tag}" />' for tag in step.tags) + "</tags>"
            yield "    <attribs>"
            for key, value in step.attribs.items():
                yield f'      <attrib name="{key}"{text("value", value) if key == "TALKING_HEAD_TEXT" else attributes(value=value)} />'
            yield "    </attribs>"
            yield "  </railStep>"
        yield "</rail>"


def main():
    spoken = ((COUNSELOR, introductions.COUNSELOR), (MARSHAL, introductions.MARSHAL), (IN_WAR, introductions.IN_WAR))
    later = {name: introduction(speaker, entry) for speaker, entries in spoken for name, entry in entries.items()}
    later |= {name: [Step(f"advance_immediately dont_hide_infowin_on_start {tags} end_rails")] for name, tags in introductions.SILENT.items()}
    later |= {f"unique_unit_{nation}": introduction(MARSHAL, [PRIDE]) for nation in NATIONS}
    write("config/rails/tutorial.xml", "parentContainer", lines_of(tutorial.RAILS), "guides.py")
    write("config/rails/introductions.xml", "parentContainer", lines_of(later | museum_guide.RAILS | war_guide.RAILS | emissaries()), "guides.py")


if __name__ == "__main__":
    main()
