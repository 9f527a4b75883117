/*
 * Finds the table row for a request by a linear search, first by method and then by path. Routes
 * may have placeholders, which are compared segment by segment, while open routes need the exact
 * path.
 */
#include "Service.h"

namespace gameserver {
namespace {

// "a/{}/b" matches "a/7/b" and puts "7" into parts. A placeholder takes exactly one segment, even
// an empty one.
bool MatchPath(std::string_view pattern, std::string_view path, std::vector<std::string>& parts, std::string& owner) {
    parts.clear();
    owner.clear();
    while (true) {
        const std::string_view wanted = pattern.substr(0, pattern.find('/')), found = path.substr(0, path.find('/'));
        if (wanted == "{}")
            parts.emplace_back(found);
        else if (wanted == "{player}")
            owner = found;
        else if (wanted != found)
            return false;
        // One side is at its last segment, so both must be: "a/{}" doesn't match "a/7/b".
        if (wanted.size() == pattern.size() || found.size() == path.size()) {
            return wanted.size() == pattern.size() && found.size() == path.size();
        }
        pattern.remove_prefix(wanted.size() + 1);
        path.remove_prefix(found.size() + 1);
    }
}

}  // namespace

const Route* FindRoute(std::string_view method, std::string_view path, std::vector<std::string>& parts,
                       std::string& owner) {
    // After a failed search, parts and owner may still hold pieces of the last attempt.
    for (const Route& route : RouteTable::Rows())
        if (method == route.method && MatchPath(route.path, path, parts, owner)) return &route;
    return nullptr;
}

const OpenRoute* FindOpenRoute(std::string_view method, std::string_view path) {
    for (const OpenRoute& open : OpenRoutes::Rows())
        if (method == open.route.method && path == open.route.path) return &open;
    return nullptr;
}

}  // namespace gameserver
