/*
 * Pins down the limits by which devices are classed as weak, server lag is judged and times are
 * converted. The cases sit in pairs on both sides of a limit where they can, so a shifted limit
 * fails on one exact row or line. The device tests go through the static state of ScalabilityMgr,
 * which is reset at the end.
 */
#include <gtest/gtest.h>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/lifecycle/ServerLag.h"

namespace game {
namespace {

TEST(ScalabilityMgrTest, ClassifiesDevices) {
    struct Case {
        const char* name;
        int systemMemory, graphicsMemory, processors;
        const char *model, *vendor, *chip;
        bool lowMemory, lowCPU, lowGPU, meetsMinspec;
    };
    // The limits show in neighbouring rows: 1000 MB is low memory and 1001 isn't; 1607 MB with 180
    // MB of graphics memory is a low GPU and 1608 isn't. A known chip overrules the memory: Tegra
    // 3 passes with 100 MB, while a Tegra without a number fails the minimum too.
    const Case cases[] = {
        {"1000 MB", 1000, 512, 2, "", "", "", true, false, false, true},
        {"1001 MB", 1001, 512, 2, "", "", "", false, false, false, true},
        {"one processor", 4000, 512, 1, "", "", "", false, true, false, true},
        {"little of both memories", 1607, 180, 2, "", "", "", false, false, true, true},
        {"a little more", 1608, 180, 2, "", "", "", false, false, false, true},
        {"Adreno 330", 2000, 512, 4, "", "Qualcomm", "Adreno (TM) 330", false, false, false, true},
        {"Adreno 225", 2000, 512, 4, "", "Qualcomm", "Adreno (TM) 225", false, false, true, true},
        {"Adreno without number", 2000, 512, 4, "", "Qualcomm", "Adreno (TM) X", false, false, true, true},
        {"weak phone", 2000, 200, 4, "HTC One", "Qualcomm", "", true, false, true, true},
        {"Tegra 3", 2000, 100, 4, "", "NVIDIA", "NVIDIA Tegra 3", false, false, false, true},
        {"Tegra 2", 2000, 512, 4, "", "NVIDIA", "NVIDIA Tegra 2", false, false, true, true},
        {"Tegra, little memory", 2000, 100, 4, "", "NVIDIA", "NVIDIA Tegra", false, false, true, false},
        {"SGX 544 clears", 1607, 180, 2, "", "Imagination", "PowerVR SGX 544", false, false, false, true},
        {"SGX 544MP", 2000, 512, 2, "", "Imagination", "PowerVR SGX 544MP", false, false, true, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        ScalabilityMgr::Init(
            {DeviceFacts::Platform::Android, c.model, c.systemMemory, c.graphicsMemory, c.processors, c.vendor, c.chip},
            475, 128);
        bool lowMemory, lowCPU, lowGPU, meetsMinspec;
        ScalabilityMgr::GetLowEndDeviceState(lowMemory, lowCPU, lowGPU, meetsMinspec);
        EXPECT_EQ(lowMemory, c.lowMemory);
        EXPECT_EQ(lowCPU, c.lowCPU);
        EXPECT_EQ(lowGPU, c.lowGPU);
        EXPECT_EQ(meetsMinspec, c.meetsMinspec);
        // Any one weakness makes a low-end device; missing the minimum specification isn't part of
        // this test.
        EXPECT_EQ(ScalabilityMgr::IsLowEndDevice(), c.lowMemory || c.lowCPU || c.lowGPU);
    }
    EXPECT_EQ(ScalabilityMgr::GetFPS(), 60);
    // Fills the whole averaging window, so that no earlier value remains: frames of 0.05 s give 1
    // / 0.05 = 20.
    for (int i = 0; i < ScalabilityMgr::FRAMES_TO_AVERAGE; ++i) ScalabilityMgr::Update(0.05f, true);
    EXPECT_NEAR(ScalabilityMgr::GetFPS(), 20, 0.01);
    ScalabilityMgr::Reset();
}

TEST(ServerLagTest, NoticesAndErrors) {
    // The second value is enough by itself at 4, but not at 3. The first is enough at 5, unless
    // the third is large: with 8000 there, 7 isn't enough and 8 is.
    EXPECT_TRUE((ServerLag{0, 4, 0, 0}.IsNoticeable()));
    EXPECT_FALSE((ServerLag{2, 3, 0, 0}.IsNoticeable()));
    EXPECT_TRUE((ServerLag{5, 0, 0, 0}.IsNoticeable()));
    EXPECT_FALSE((ServerLag{7, 0, 8000, 0}.IsNoticeable()));  // a slow line takes longer to notice
    EXPECT_TRUE((ServerLag{8, 0, 8000, 0}.IsNoticeable()));
    // The limit lies between 120 and 121, and either the first or the last value can exceed it.
    EXPECT_FALSE((ServerLag{120, 0, 0, 120}.IsError(true)));
    EXPECT_TRUE((ServerLag{121, 0, 0, 0}.IsError(false)));
    EXPECT_TRUE((ServerLag{0, 0, 0, 121}.IsError(true)));
    // Milliseconds become seconds, held between 5 and 60: 1 is raised to 5, 12 stays, and 90 is
    // cut to 60.
    EXPECT_EQ(ServerLag::FlushInterval(1000), 5);
    EXPECT_EQ(ServerLag::FlushInterval(12000), 12);
    EXPECT_EQ(ServerLag::FlushInterval(90000), 60);
}

TEST(MainClockTest, EpochConversions) {
    const DateTime date = DateTime{} + std::chrono::milliseconds(1500);
    // The result is in seconds with a fraction, 1.5 and not 1500, whatever the method's name
    // suggests. The other conversion cuts the fraction off; rounding would give 2.
    EXPECT_EQ(Main::ConvertToUnixEpochMilliSeconds(date), 1.5);
    EXPECT_EQ(Main::ConvertToUnixEpochSeconds(date), 1);
}

}  // namespace
}  // namespace game
