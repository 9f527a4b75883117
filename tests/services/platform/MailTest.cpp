#include <gtest/gtest.h>

#include "core/ApplicationTest.h"
#include "engine/Report.h"
#include "services/platform/NativeServices.h"

namespace game {
namespace {

TEST_F(ApplicationTest, AMailToTheSupportSaysWhoWritesIt) {
    std::string mail;
    engine::SetReportSink([&mail](engine::Severity, const std::string& message) { mail += message; });
    NativeServices::InitiateCSEmail();
    engine::SetReportSink({});
    EXPECT_NE(mail.find("mailto:"), std::string::npos) << mail;
    EXPECT_NE(mail.find("category%3DSupport%20Request"), std::string::npos) << mail;
    EXPECT_NE(mail.find("playerid%3D"), std::string::npos) << mail;
}

}  // namespace
}  // namespace game
