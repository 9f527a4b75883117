#include <gtest/gtest.h>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Component.h"
#include "engine/SceneObject.h"
#include "services/analytics/AnalyticsCall.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/LoadEvents.h"

namespace game {
namespace {

TEST(AnalyticsValueTest, WritesWhatTheCollectorReads) {
    const std::pair<AnalyticsValue, const char*> CASES[] = {
        {true, "True"},
        {false, "False"},
        {int64_t{-3'000'000'000}, "-3000000000"},
        {95.5f, "95.5"},
        {1.0f / 3, "0.3333333"},
        {86400.5, "86400.5"},
        {1.0 / 3, "0.333333333333333"},
        {2.0, "2"},
        {TagEnum::GEMS, "GEMS"},
        {FromEpochMilliseconds(1614834367080), "2021-03-04T05:06:07.0800000Z"},
    };
    for (const auto& [value, text] : CASES) EXPECT_EQ(*value.text, text);
}

TEST(OmniataCallTest, HasOneFormWhateverTheOrder) {
    OmniataCall first("om_test"), second("om_test");
    first.Set({{"b", 1}, {"A", "x y"}, {"none", nullptr}});
    second.Set({{"none", nullptr}, {"A", "x y"}, {"b", 1}});
    EXPECT_EQ(first.ParamsToJson(), second.ParamsToJson());
    EXPECT_EQ(first.Stream(), "live-om-test");
    const std::string url = first.ToURLString(OmniataCall::AnalyticsEventType::Editor);
    EXPECT_NE(url.find("A=x+y&b=1&none=&om_event_type=om_test&omniata=true&"), url.npos) << url;
    EXPECT_EQ(first.Find("sig"), nullptr);
    OmniataCall read({});
    EXPECT_TRUE(read.LoadObject(first.ParamsToJson()));
    EXPECT_EQ(read.ParamsToJson(), first.ParamsToJson());
    EXPECT_FALSE(read.LoadObject(R"({"a":["no text"]})"));
    EXPECT_EQ(read.ParamsToJson(), first.ParamsToJson());
}

TEST(OmniataCallTest, FiltersByAllRulesOfAType) {
    const auto old = Main::Context().gameConfig;
    Main::Context().gameConfig = std::make_shared<GameConfig>();
    AnalyticsFilterConfig filter{.eventType = "om_funnel_ftue"};
    filter.rules.Set("ftue_step", "post_rails");
    Main::gameConfig().analyticsFilterConfigs.push_back(std::make_shared<const AnalyticsFilterConfig>(filter));
    const auto isFiltered = [](const char* type, const char* step) {
        OmniataCall call(type);
        call.Set("ftue_step", step);
        return call.IsFiltered();
    };
    EXPECT_TRUE(isFiltered("om_funnel_ftue", "post_rails"));
    EXPECT_FALSE(isFiltered("om_funnel_ftue", "post_rails_delayed"));
    EXPECT_FALSE(isFiltered("om_other", "post_rails"));
    Main::Context().gameConfig = old;
}

TEST(AnalyticsEventTest, IsOpenForEachClassAndOwner) {
    auto* window = engine::SceneObject::Create("Window");
    DialogEvent& own = Analytics::GetEvent<DialogEvent>(window);
    EXPECT_EQ(&own, &Analytics::GetEvent<DialogEvent>(window));
    EXPECT_NE(&own, &Analytics::GetEvent<DialogEvent>());
    EXPECT_FALSE(Analytics::IsInProgress<PopupEvent>(window));
    Analytics::EndEvent(own);
    EXPECT_FALSE(Analytics::IsInProgress<DialogEvent>(window));
    EXPECT_TRUE(Analytics::IsInProgress<DialogEvent>());
    Analytics::EndAllEvents();
    EXPECT_FALSE(Analytics::IsInProgress<DialogEvent>());
    window->Destroy();
}

}  // namespace
}  // namespace game
