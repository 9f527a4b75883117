"""What quests.py and guides.py share. A text is "English|German|Spanish"."""
from pathlib import Path

DATA = Path(__file__).resolve().parents[2] / "data"


def attributes(**values):
    from xml.sax.saxutils import quoteattr  # imports network modules, which would delay each scenario's start
    return "".join(f" {name}={quoteattr(str(value))}" for name, value in values.items() if value not in (None, ""))


def text(name, translations):
    english, german, spanish = translations.split("|")
    return attributes(**{name: english, f"{name}-de": german, f"{name}-es": spanish})


def write(path, root, lines, source):
    head = f"<!-- Written by tools/balance/{source}: change it there. -->"
    (DATA / path).write_text("\n".join([head, f"<{root}>", *(f"  {line}" for line in lines), f"</{root}>", ""]))
