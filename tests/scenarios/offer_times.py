"""When the offers of data/server/offers.json run, in hours since 1970, and links to them."""
import json
import pathlib

from stored import NOW

OFFERS = json.loads((pathlib.Path(__file__).parents[2] / "data/server/offers.json").read_text())["offers"]


def best_time(offers):
    """The hour from which on all of them run for as long as possible."""
    def left(offer, hour):
        return offer["forHours"] - (hour - offer["fromHours"]) % offer["everyHours"]

    first = NOW // 3600 + 48
    periodic = [offer for offer in offers if "everyHours" in offer]
    return max(range(first, first + 10080), key=lambda hour: min(left(offer, hour) for offer in periodic))


def go_to(name, hour):
    """By a link: the list may have to be scrolled. Without a period an offer is always there."""
    kind, offer = next((kind, offer) for kind in ("sales", "popups") for offer in OFFERS[kind] if offer["id"] == name)
    run = f"_{(hour - offer['fromHours']) // offer['everyHours']}" if "everyHours" in offer else ""
    return f"link city://open/type=promo&promoType={'sale' if kind == 'sales' else 'popup'}&id={name}{run}\nwait 1"
