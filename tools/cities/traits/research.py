"""What has been read in the library."""
from army import CHAPTERS, tech_id
from city import data_of
from roster import BOOKCASES
from stored_player import on_map


@on_map
def read(city, state, value):
    """read=1, read=1-2: all books of so many bookcases, without their capstones, and without the last two levels"""
    cases, _, unread = value.partition("-")
    books = [book for case in BOOKCASES[:int(cases)] for column in case.columns for book in column]
    chapters = [{"id": tech_id(book, number)} for book in books for number in range(1, CHAPTERS + 1)]
    chapters = chapters[:len(chapters) - int(unread or 0)]
    for record in city.all("library"):
        data_of(record).setdefault("libraryHelper", {})["m_researchedTechs"] = chapters
