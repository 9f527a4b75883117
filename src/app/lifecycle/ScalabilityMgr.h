#pragma once

#include <cstdint>
#include <string>

namespace game {

// The properties that a device reports.
struct DeviceFacts {
    enum class Platform : uint8_t { Desktop, Android, iOS };
    Platform platform = Platform::Desktop;
    std::string model;
    int32_t systemMemory = 0, graphicsMemory = 0;  // MB
    int32_t processorCount = 0;
    std::string graphicsVendor, graphicsName;

    static DeviceFacts OfThisDevice();
};

// How much this device can do. Classified once, at start; many subsystems ask afterwards.
class ScalabilityMgr {
  public:
    enum class CompressionType : int32_t { ETC = 0, PVRTC = 1, DXT = 2 };
    static constexpr int32_t FRAMES_TO_AVERAGE = 30;

    static void Init(int32_t minSystemMemory, int32_t minGPUMemory);
    static void Init(const DeviceFacts& device, int32_t minSystemMemory, int32_t minGPUMemory);

    static bool IsLowEndDevice() { return m_class.lowMem || m_class.lowCPU || m_class.lowGPU; }
    static void GetLowEndDeviceState(bool& lowMemory, bool& lowCPU, bool& lowGPU, bool& meetsMinspec);
    static bool IsKindle() { return m_class.isKindle; }
    static bool IsTegra() { return m_class.isTegra; }
    static CompressionType GetDeviceCompression() { return m_compressionType; }
    // The value that an Android device would report: all of them support this format.
    static constexpr CompressionType GetCompressionType() { return CompressionType::ETC; }

    static float GetFPS() { return m_fps < 0 ? 60 : m_fps; }
    // Once a frame: measures while the loading screens cover a world that is ready.
    static void Update(float seconds, bool isMeasuring);

    static void Reset();  // as before the first start, for tests

  private:
    struct DeviceClass {
        bool lowMem = false, lowCPU = false, lowGPU = false, meetsMinspec = true, isKindle = false, isTegra = false;
    };
    static DeviceClass Classify(const DeviceFacts& device, int32_t minSystemMemory, int32_t minGPUMemory);
    static void ClassifyChip(const DeviceFacts& device, int32_t minGPUMemory, DeviceClass& result);
    static void LogClass();

    static DeviceClass m_class;
    static CompressionType m_compressionType;
    static float m_fps, m_curTime;
    static int32_t m_numFrames;
};

}  // namespace game
