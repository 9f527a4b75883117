"""The steps that guided sequences are made of. Steps add up: say(…) + Step("checkpoint")."""


class Step:
    def __init__(self, tags="", **attribs):
        self.tags, self.attribs = tags.split(), attribs

    def __add__(self, other):
        return Step(" ".join(dict.fromkeys(self.tags + other.tags)), **self.attribs | other.attribs)


# A speaker: the tags that show the panel, and the attribute that names its button.
COUNSELOR = ("talking_head", "CONTINUE_BUTTON")
MARSHAL = ("talking_head_flip", "CONTINUE_BUTTON_FLIP")
IN_WAR = ("talking_head talking_helmet", "CONTINUE_BUTTON")


def speak(speaker, text):
    """The text stays while the step does something else."""
    return Step(speaker[0], TALKING_HEAD_TEXT=text)


def say(speaker, text):
    """Nothing can be touched but the button that goes on."""
    return speak(speaker, text) + Step("ui click show_continue_button allow_free_under_five", **{speaker[1]: "continueButton"})


def mention(speaker, text):
    """Everything can be touched, and the first tap takes the panel away."""
    return speak(speaker, text) + Step("allow_freedom click_anywhere show_continue_button allow_free_under_five", **{speaker[1]: "continueButton"})
