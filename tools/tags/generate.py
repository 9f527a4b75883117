#!/usr/bin/env python3
"""generate.py OUTPUT_FOLDER TAGS [CONTENT_TAGS...]: writes TagEnumerators.inc and TagNames.inc.

The tags of the first file are those that code can name: they become enumerators of TagEnum. The tags of the other files
only get a name and a value, so adding one recompiles nothing but the list of names.
"""
import pathlib
import re
import sys

COUNT = 8706
# Names that C++ or its headers take: the enumerator gets another name, the tag's text stays.
TAKEN = set("""NULL alignas alignof and asm auto bool break case catch char class concept const continue default delete
do double else enum explicit export extern false float for friend goto if inline int long mutable namespace new not
operator or private protected public register requires return short signed sizeof static struct switch template this
throw true try typedef typename union unsigned using virtual void volatile while xor""".split())


def fail(path, number, message):
    sys.exit(f"{path}:{number}: {message}")


def joined_lines(text):
    """Lines without comments; an indented line goes on with the one above."""
    lines = []
    for number, line in enumerate(text.splitlines(), 1):
        line = line.split("#")[0].rstrip()
        if not line:
            continue
        if line[0].isspace() and lines:
            lines[-1][1] += " " + line.strip()
        else:
            lines.append([number, line])
    return lines


def expand(pattern, sets):
    """All names of a pattern such as event_{unit general}_level_{1..12}."""
    part = re.search(r"\{([^}]*)\}", pattern)
    if not part:
        return [pattern]
    content = part.group(1)
    numbers = re.fullmatch(r"(\d+)\.\.(\d+)", content)
    if numbers:
        words = [str(n) for n in range(int(numbers[1]), int(numbers[2]) + 1)]
    else:
        upper = content.endswith(":upper")
        words = [word for name in content.removesuffix(":upper").split() for word in sets[name]]
        if upper:
            words = [word.upper() for word in words]
    return [name for word in words for name in expand(pattern[:part.start()] + word + pattern[part.end():], sets)]


def read_tags(path, sets):
    """Returns the file's tags with a fixed value, by that value, and a list of its other tags."""
    fixed, free, seen = {}, [], {}
    for number, line in joined_lines(path.read_text()):
        if line.startswith("set "):
            name, words = line[4:].split("=")
            sets[name.strip()] = words.split()
            continue
        name, *value = line.split(" ") if "{" not in line else [line]
        try:
            names = expand(name, sets)
        except KeyError as missing:
            fail(path, number, f"no set is called {missing}")
        for each in names:
            if not re.fullmatch(r"[A-Za-z]\w*", each, re.ASCII):
                fail(path, number, f"'{each}' is no name")
            if each in seen:
                if len(names) == 1:
                    fail(path, number, f"'{each}' already stands in line {seen[each]}")
                continue  # a pattern may meet a tag that is listed by itself
            seen[each] = number
            if value:
                if not value[0].isdigit() or int(value[0]) >= COUNT:
                    fail(path, number, f"'{value[0]}' is no value from 0 to {COUNT - 1}")
                if int(value[0]) in fixed:
                    fail(path, number, f"'{each}' and '{fixed[int(value[0])]}' have the same value")
                fixed[int(value[0])] = each
            else:
                free.append(each)
    return fixed, free


def write_if_changed(path, text):
    if not path.exists() or path.read_text() != text:
        path.write_text(text)


def main():
    folder, code, *content = map(pathlib.Path, sys.argv[1:])
    sets = {}
    fixed, free = read_tags(code, sets)
    in_code = {*fixed.values(), *free}
    for path in content:
        fixed_here, free_here = read_tags(path, sets)
        if fixed_here:
            fail(path, 1, f"only {code.name} can give a tag a fixed value")
        free += [name for name in free_here if name not in in_code]
    free = list(dict.fromkeys(free))  # two features may use the same tag
    if len(fixed) + len(free) > COUNT:
        fail(code, 1, f"{len(fixed) + len(free)} tags are more than the {COUNT} that fit")
    rest = iter(free)
    names = [fixed.get(value) or next(rest, f"unnamed_{value:04}") for value in range(COUNT)]

    folder.mkdir(parents=True, exist_ok=True)
    write_if_changed(folder / "TagNames.inc", "".join(f'"{name}",\n' for name in names))
    write_if_changed(folder / "TagEnumerators.inc", "".join(
        f"{name}{'_TAG' if name in TAKEN else ''} = {value},\n" for value, name in enumerate(names) if name in in_code))


if __name__ == "__main__":
    main()
