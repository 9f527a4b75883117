/*
 * Writes a finished sound to disk, either as 16-bit WAV or as Ogg Vorbis. WriteWav builds the
 * whole file in memory and writes it at once, while WriteOgg feeds the encoder in parts and writes
 * pages as they fill. Both return false if the stream failed.
 */
#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>

#include "sound/Sound.h"

namespace databuilder {

bool Sound::WriteWav(const std::filesystem::path& file) const {
    std::string data;
    // Appends the lowest byte first, as WAV wants it, whatever the byte order of the machine.
    const auto number = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; i++) data += char(value >> (8 * i));
    };
    // Four bytes for each moment: two channels of 16 bits.
    const uint32_t size = uint32_t(Length() * 4);
    data += "RIFF";
    // Counts what follows this field: 36 bytes of header and then the samples.
    number(36 + size, 4);
    data += "WAVEfmt ";
    number(16, 4);
    number(1, 2);  // plain samples
    number(2, 2);
    number(SAMPLE_RATE, 4);
    number(SAMPLE_RATE * 4, 4);
    number(4, 2);
    number(16, 2);
    data += "data";
    number(size, 4);
    // The channels alternate, left first. Clamping keeps a loud sample from wrapping round to the
    // other sign, and the two low bytes of a negative number are its 16-bit form: -1.0 gives
    // -32767, stored as 01 80.
    for (size_t i = 0; i < Length(); i++)
        for (const auto& channel : m_samples)
            number(uint32_t(int(std::lround(std::clamp(channel[i], -1.0f, 1.0f) * 32767))), 2);
    std::ofstream stream(file, std::ios::binary);
    // Flushing first lets a full disk show in the result.
    return bool(stream.write(data.data(), std::streamsize(data.size())).flush());
}

bool Sound::WriteOgg(const std::filesystem::path& file, float quality) const {
    std::ofstream stream(file, std::ios::binary);
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, 2, SAMPLE_RATE, quality)) return false;
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state pages;
    ogg_stream_init(&pages, 1);
    // Without flush only full pages come out; with it the rest does too, however little.
    const auto write = [&](bool flush) {
        ogg_page page;
        while (flush ? ogg_stream_flush(&pages, &page) : ogg_stream_pageout(&pages, &page)) {
            stream.write(reinterpret_cast<char*>(page.header), page.header_len);
            stream.write(reinterpret_cast<char*>(page.body), page.body_len);
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
    for (auto& header : headers) ogg_stream_packetin(&pages, &header);
    // Vorbis wants the sound to begin on a page of its own, after the headers.
    write(true);
    constexpr size_t PART = 4096;
    // The <= matters when the length is a multiple of 4096: for 8192 samples a third pass has a
    // count of 0, which tells the encoder that the sound has ended.
    for (size_t from = 0; from <= Length(); from += PART) {
        const size_t count = std::min(PART, Length() - from);
        float** buffer = vorbis_analysis_buffer(&state, int(PART));
        for (int channel = 0; channel < 2; channel++)
            std::memcpy(buffer[channel], m_samples[channel].data() + from, count * sizeof(float));
        vorbis_analysis_wrote(&state, int(count));
        // A shorter last part is followed by the end at once: 5000 samples go in as 4096, 904 and
        // 0.
        if (count > 0 && count < PART) vorbis_analysis_wrote(&state, 0);  // the end
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state, &packet)) {
                ogg_stream_packetin(&pages, &packet);
                write(false);
            }
        }
    }
    write(true);
    ogg_stream_clear(&pages);
    // The block goes before the state it belongs to, and the info last, as the state refers to it.
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return bool(stream.flush());
}

}  // namespace databuilder
