/*
 * Sorts the device into weak or capable classes, picks its texture compression and averages the
 * frame rate. Init collects DeviceFacts, Classify applies the general memory and processor rules,
 * and ClassifyChip then refines the result by graphics chip. The outcome lands in static members
 * that the getters read, so before Init they describe a capable device with ETC. Update works
 * independently of this and only feeds GetFPS.
 */
#include "app/lifecycle/ScalabilityMgr.h"

#include <charconv>
#include <string_view>

#include "core/log/DBG.h"
#include "engine/Device.h"
#include "engine/graphics/Renderer.h"

namespace game {
namespace {

bool Contains(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

// Returns the model number that follows the family's name, or 0 if the rest isn't a number.
int32_t ChipNumber(std::string_view name, size_t familyLength) {
    // Cuts off the first familyLength characters, so the name has to begin with the family:
    // "Adreno (TM) 530" with length 11 leaves " 530" and gives 530.
    if (name.size() <= familyLength) return 0;
    name.remove_prefix(familyLength);
    while (!name.empty() && name.front() == ' ') name.remove_prefix(1);
    int32_t number = 0;
    const char* end = name.data() + name.size();
    // from_chars doesn't skip spaces, hence the loop before it. It stops at the first character
    // that isn't a digit, and the check of the end pointer turns a rest such as "540 MP" into 0
    // instead of 540.
    const auto result = std::from_chars(name.data(), end, number);
    return result.ec == std::errc{} && result.ptr == end ? number : 0;
}

}  // namespace

ScalabilityMgr::DeviceClass ScalabilityMgr::m_class;
ScalabilityMgr::CompressionType ScalabilityMgr::m_compressionType = CompressionType::ETC;
float ScalabilityMgr::m_fps = -1, ScalabilityMgr::m_curTime = 0;
int32_t ScalabilityMgr::m_numFrames = 0;

DeviceFacts DeviceFacts::OfThisDevice() {
    using namespace engine;
    return {Platform::Desktop,
            Device::Model(),
            Device::SystemMemoryMegabytes(),
            Device::GraphicsMemoryMegabytes(),
            Device::ProcessorCount(),
            Renderer::DeviceVendor(),
            Renderer::DeviceName()};
}

void ScalabilityMgr::Init(int32_t minSystemMemory, int32_t minGPUMemory) {
    Init(DeviceFacts::OfThisDevice(), minSystemMemory, minGPUMemory);
    DBG::Log(
        "SystemInfo\nDeviceModel={0}\nDeviceName={1}\nDeviceType=Desktop\nSysMem={2}\nGPUDeviceID=0\nGPUName={3}"
        "\nGPUVendor={4}\nGPUVersion={5}\nGPUMem={6}\nGPUShaderLevel={7}\nGPUMaxTex={8}",
        DBG::INFO, DBG::System, engine::Device::Model(), engine::Device::Name(),
        engine::Device::SystemMemoryMegabytes(), engine::Renderer::DeviceName(), engine::Renderer::DeviceVendor(),
        engine::Renderer::DeviceVersion(), engine::Device::GraphicsMemoryMegabytes(), engine::Renderer::ShaderVersion(),
        engine::Renderer::MaxTextureSize());
}

// Works on the given facts alone, so a device other than the running one can be classified too.
void ScalabilityMgr::Init(const DeviceFacts& device, int32_t minSystemMemory, int32_t minGPUMemory) {
    m_class = Classify(device, minSystemMemory, minGPUMemory);
    // ETC is left for Android devices whose graphics vendor isn't Intel.
    const bool showsDXT = device.platform != DeviceFacts::Platform::Android || Contains(device.graphicsVendor, "Intel");
    m_compressionType = showsDXT ? CompressionType::DXT : GetCompressionType();
    LogClass();
}

// Each rule sets only what it names, and a later one wins.
ScalabilityMgr::DeviceClass ScalabilityMgr::Classify(const DeviceFacts& device, int32_t minSystemMemory,
                                                     int32_t minGPUMemory) {
    DeviceClass result;
    if (device.platform == DeviceFacts::Platform::iOS && Contains(device.model, "iPhone3"))
        result.lowGPU = result.lowCPU = true;
    if (device.platform == DeviceFacts::Platform::Android && Contains(device.model, "Amazon"))
        result.isKindle = result.lowMem = true;
    // Both limits have to be met: 128 MB of graphics and 1024 MB of system memory mean a low GPU,
    // but not yet low memory, which starts at 1000 MB.
    if (device.graphicsMemory <= 200 && device.systemMemory <= 1607) result.lowGPU = true;
    // The minimum itself is enough; only a smaller value fails.
    if (device.graphicsMemory < minGPUMemory) result.meetsMinspec = false;
    if (device.systemMemory <= 1000) result.lowMem = true;
    if (device.systemMemory < minSystemMemory) result.meetsMinspec = false;
    if (device.processorCount == 1) result.lowCPU = true;
    // Has to come last, because the chip rules may overturn lowGPU and meetsMinspec as set above.
    ClassifyChip(device, minGPUMemory, result);
    return result;
}

void ScalabilityMgr::ClassifyChip(const DeviceFacts& device, int32_t minGPUMemory, DeviceClass& result) {
    constexpr std::string_view ADRENO = "Adreno (TM)", TEGRA = "NVIDIA Tegra", POWERVR = "PowerVR SGX";
    const std::string& name = device.graphicsName;
    if (Contains(device.graphicsVendor, "Qualcomm")) {
        const bool isWeakPhone = Contains(device.model, "C6903") || Contains(device.model, "C6603") ||
                                 (Contains(device.model, "HTC One") && device.graphicsMemory < 250);
        if (isWeakPhone) result.lowGPU = result.lowMem = true;
        // A model number that can't be read comes back as 0 and so counts as weak, like 225; 330
        // doesn't.
        if (Contains(name, ADRENO) && ChipNumber(name, ADRENO.size()) < 300) result.lowGPU = true;
    }
    if (Contains(device.graphicsVendor, "NVIDIA") && Contains(name, TEGRA)) {
        result.isTegra = true;
        const int32_t number = ChipNumber(name, TEGRA.size());
        // "NVIDIA Tegra 4" meets the minimum even if a memory rule denied it, while "NVIDIA Tegra
        // 2" is a low GPU. A name without a readable number, such as "NVIDIA Tegra K1", gives 0
        // and is decided by the graphics memory.
        if (number >= 3 || (number < 1 && device.graphicsMemory >= minGPUMemory))
            result.meetsMinspec = true;
        else
            result.lowGPU = true;
    }
    // This assigns the flag rather than only setting it, so a 543 clears a lowGPU that came from
    // the memory rule. A 540 or an unreadable number sets it.
    if (Contains(device.graphicsVendor, "Imagination") && Contains(name, POWERVR))
        result.lowGPU = ChipNumber(name, POWERVR.size()) < 541;
}

void ScalabilityMgr::LogClass() {
    const auto log = [](bool found, std::string_view text) {
        if (found) DBG::Log(text, DBG::INFO, DBG::System);
    };
    log(m_class.lowMem, "Found Low Mem device");
    log(m_class.lowCPU, "Found Low CPU device");
    log(m_class.lowGPU, "Found Low GPU device");
    log(m_class.isKindle, "Found Kindle device");
    log(IsLowEndDevice(), "Found low-end device");
}

void ScalabilityMgr::GetLowEndDeviceState(bool& lowMemory, bool& lowCPU, bool& lowGPU, bool& meetsMinspec) {
    lowMemory = m_class.lowMem;
    lowCPU = m_class.lowCPU;
    lowGPU = m_class.lowGPU;
    meetsMinspec = m_class.meetsMinspec;
}

void ScalabilityMgr::Update(float seconds, bool isMeasuring) {
    // Frames that aren't measured leave the partial sums untouched, so the next measured frame
    // continues the same group.
    if (!isMeasuring) return;
    m_curTime += seconds;
    if (++m_numFrames < FRAMES_TO_AVERAGE) return;
    // 30 frames in 0.6 seconds give 50. If no time has passed, the previous value stays, which
    // also avoids a division by zero. Until the first group is full, m_fps is -1 and GetFPS
    // answers 60.
    if (m_curTime > 0) m_fps = static_cast<float>(m_numFrames) / m_curTime;
    m_numFrames = 0;
    m_curTime = 0;
}

void ScalabilityMgr::Reset() {
    m_class = {};
    m_compressionType = CompressionType::ETC;
    m_fps = -1;
    m_curTime = 0;
    m_numFrames = 0;
}

}  // namespace game
