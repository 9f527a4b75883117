/*
 * Writes a page as plain text parted by blanks and line breaks, and reads it back field by field,
 * so both sides must keep the same order.
 */
#include <fstream>
#include <utility>

#include "client/books/Books.h"
#include "config/tags/Tag.h"

// Saves and loads the last page, so that it survives a restart of the game.
namespace client {

void Books::Save(const std::string& file) const {
    // Empties the file first, so that without a last look no older page stays behind for Load.
    std::ofstream(file).close();
    if (m_last) Write(*m_last, file);
    if (m_disputed) Write(*m_disputed, file + ".before");
}

void Books::Write(const Page& page, const std::string& file) {
    std::ofstream out(file);
    // 17 digits bring a double back exactly.
    out.precision(17);
    out << page.time << ' ' << page.crowns << ' ' << page.experience;
    for (size_t i = 0; i < RESOURCES; ++i) out << ' ' << page.totals[i] << ' ' << page.room[i];
    out << ' ' << page.notes.numbers.size();
    // Names are read back with >>, so a name must not contain a blank.
    for (const auto& [name, number] : page.notes.numbers) out << '\n' << name << ' ' << number;
    for (const auto& [id, e] : page.entries)
        out << '\n'
            << id << ' ' << game::Tag::GetStringFromTag(static_cast<game::TagEnum>(e.kind)) << ' ' << e.level << ' '
            << e.waits << ' ' << e.makes << ' ' << e.gathers << ' ' << e.gives << ' ' << e.job << ' ' << e.timeLeft
            << ' ' << e.refund << ' ' << e.source << ' ' << e.refundSource << ' ' << e.regrows;
}

void Books::Load(const std::string& file) {
    std::ifstream in(file);
    Page page;
    // A missing or empty file ends here and leaves m_last as it was.
    if (!(in >> page.time >> page.crowns >> page.experience)) return;
    for (size_t i = 0; i < RESOURCES; ++i) in >> page.totals[i] >> page.room[i];
    size_t notes = 0;
    in >> notes;
    // The count is tested first; otherwise the id of the first entry would be swallowed as a name.
    for (std::string name; notes > 0 && in >> name; --notes) in >> page.notes[name];
    Entry e;
    std::string kind;
    for (int id = 0; in >> id >> kind >> e.level >> e.waits >> e.makes >> e.gathers >> e.gives >> e.job >> e.timeLeft >>
                     e.refund >> e.source >> e.refundSource >> e.regrows;) {
        e.kind = static_cast<int>(game::Tag::GetTagFromString(kind, true));
        page.entries.emplace(id, e);
    }
    m_last = std::move(page);
}

}  // namespace client
