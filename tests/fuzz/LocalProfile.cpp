// A profile as it may lie on the disk: it opens, or is kept aside, and takes and gives back what is written.
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Device.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace game;
    static const std::string s_folder = [] {
        char name[] = "/dev/shm/citygame-fuzz-XXXXXX";  // saves are flushed, which takes long on a disk
        const std::string folder = ::mkdtemp(name);
        std::atexit([] { std::filesystem::remove_all(engine::Device::DataFolder()); });
        engine::Device::SetDataFolder(folder);
        DBG::SetConsole([](DBG::LogSeverity, const std::string&) {});
        return folder;
    }();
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
