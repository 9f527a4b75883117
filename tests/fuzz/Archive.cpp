#include "engine/Archive.h"

#include <sys/mman.h>
#include <unistd.h>

#include <string>

#include "engine/Report.h"

// Opens any bytes as an archive and reads every entry it claims to have.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::SetReportSink([](engine::Severity, const std::string&) {});
    const int file = ::memfd_create("archive", 0);
    const bool written = ::write(file, data, size) == static_cast<ssize_t>(size);
    if (const auto archive = written ? engine::Archive::Open("/proc/self/fd/" + std::to_string(file)) : nullptr) {
        std::vector<uint8_t> bytes;
        for (const std::string& name : archive->Names()) archive->Read(name, bytes);
    }
    ::close(file);
    return 0;
}
