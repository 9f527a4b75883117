// The first byte chooses who reads the rest: WebSocket frames, sounds, pictures, raw pixels, or texts to lay out.
#include "engine/Report.h"
#include "engine/audio/Audio.h"
#include "engine/graphics/PixelFormats.h"
#include "engine/net/WebSocketFrames.h"
#include "engine/text/Font.h"

namespace {

void ReadFrames(std::string_view bytes) {
    engine::WebSocketReader reader;
    engine::WebSocketReader::Message message;
    // In two parts, as a network would bring them.
    for (const std::string_view part : {bytes.substr(0, bytes.size() / 2), bytes.substr(bytes.size() / 2)}) {
        reader.Add(part);
        while (reader.Next(message) == engine::WebSocketReader::Result::Message) continue;
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 4) return 0;
    engine::SetReportSink([](engine::Severity, const std::string&) {});
    const std::span<const uint8_t> bytes(data + 3, size - 3);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    switch (data[0] % 5) {
        case 0:
            ReadFrames(text);
            break;
        case 1:
            engine::ReadSoundLength(bytes);
            break;
        case 2:
            engine::Picture::Decode(bytes, "fuzz");
            break;
        case 3:
            engine::DecodePixels(static_cast<engine::PixelFormat>(data[1] % 6), data[2], data[2] / 2 + 1, bytes);
            break;
        default:
            engine::LayoutText(text, {.maxWidth = static_cast<float>(data[1])});
            break;
    }
    return 0;
}
