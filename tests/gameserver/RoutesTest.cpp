/*
 * Compares the server's table of routes with the protocol's pages, and looks up each route by its
 * own path.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "Service.h"
#include "engine/Files.h"

namespace gameserver {
namespace {

std::string WithoutPlaceholderNames(const std::string& text) {
    // Makes placeholders alike however they are called: /users/{id}/mail and /users/ID/mail both
    // become /users/{}/mail.
    return std::regex_replace(text, std::regex(R"(/(\{\w*\}|[A-Z]+\b))"), "/{}");
}

TEST(Routes, EachIsDocumentedAndNoneHidesAnother) {
    std::string pages;
    for (const auto& page : std::filesystem::directory_iterator(SOURCE_DIR "/docs/protocol")) {
        std::string text;
        ASSERT_TRUE(engine::ReadFile(page.path(), text));
        pages += WithoutPlaceholderNames(text);
    }
    for (const Route& route : RouteTable::Rows()) {
        EXPECT_NE(pages.find(WithoutPlaceholderNames(route.path)), pages.npos)
            << route.path << " is not in docs/protocol";
        std::vector<std::string> parts;
        std::string owner;
        // Compares addresses, so a different row that also fits this path and is found first makes
        // the check fail.
        EXPECT_EQ(FindRoute(route.method, route.path, parts, owner), &route) << route.path;
    }
}

}  // namespace
}  // namespace gameserver
