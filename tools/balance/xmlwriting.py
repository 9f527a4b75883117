"""What the generators share. A text is "English|German|Spanish"."""
import re
from pathlib import Path

DATA = Path(__file__).resolve().parents[2] / "data"


def attributes(**values):
    from xml.sax.saxutils import quoteattr  # imports network modules, which would delay each scenario's start
    return "".join(f" {name}={quoteattr(str(value))}" for name, value in values.items() if value not in (None, ""))


def text(name, translations):
    english, german, spanish = translations.split("|")
    return attributes(**{name: english, f"{name}-de": german, f"{name}-es": spanish})


def setting_table(name):
    """The whole numbers that a table of the global settings lists, for those of the game's numbers that a generator needs."""
    settings = (DATA / "config/globalVars.xml").read_text()
    return [int(value) for value in re.findall(r'value="(\d+)"', re.search(rf'="{name}">.*?</globalVar>', settings, re.S)[0])]


def write(path, root, lines, source):
    head = f"<!-- Written by tools/balance/{source}: change it there. -->"
    (DATA / path).write_text("\n".join([head, f"<{root}>", *(f"  {line}" for line in lines), f"</{root}>", ""]))
