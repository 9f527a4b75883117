// A profile as it may lie on the disk: it opens, or is kept aside, and takes and gives back what is written.
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "core/io/IOUtil.h"
#include "fuzz/ScratchFolder.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace game;
    ScratchFolder();
    const std::string path = IOUtil::GetLocalFilePath("Profile_7.xml", "Profiles");
    std::ofstream(path, std::ios::binary | std::ios::trunc).write(reinterpret_cast<const char*>(data), size);
    if (!IOUtil::CreateOrLoadLocalProfile("7")) std::abort();
    IOUtil::ReadBoolFromLocalProfileRoot("sound", true);
    IOUtil::ReadIntValueFromLocalProfile("age", 5);
    IOUtil::WriteValueToLocalProfile("language", "de");
    IOUtil::CloseLocalProfile();
    if (!IOUtil::CreateOrLoadLocalProfile("7")) std::abort();
    if (IOUtil::ReadValueFromLocalProfile("language", "") != "de") std::abort();
    IOUtil::CloseLocalProfile();
    std::filesystem::remove(path + ".damaged");
    return 0;
}
