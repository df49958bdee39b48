// Wrapping logs: every record goes to the place that the header tells, and one that would not fit
// goes to the start of the file.
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <string>

#include "ut/logparts.h"
#include "ut/logutils.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "ut/logutils";

// The marker, and what fills the log up to its maximum.
std::string endOfRound(long left) {
    std::string text = logMarkers.continued;
    left -= static_cast<long>(text.size());
    if (left > 1)
        text += std::string(static_cast<std::size_t>(left - 2), ' ') + '*';
    return left > 0 ? text + '\n' : text;
}

}  // namespace

void DLogFile::utCheckWrap(std::size_t recordLength) {
    if (!wrapping)
        return;
    const auto header = LogHeader::read(file);
    if (header)
        nextWrite = header->nextWrite;
    else
        TRACE(TR_GENERAL, "utCheckWrap: invalid header or read error (ignored)\n");

    if (nextWrite + static_cast<long>(recordLength) + logMarkers.size() > maximum) {
        std::fseek(file, nextWrite, SEEK_SET);
        std::fputs(endOfRound(maximum - nextWrite).c_str(), file);
        // A record that was longer than the log has stretched it.
        const long end = std::max(maximum, std::ftell(file));
        if (sizeOf(file) > end && ftruncate(fileno(file), end) != 0)
            error = errno;
        if (header)
            nextWrite = header->length;
    }
    std::fseek(file, nextWrite, SEEK_SET);
}

void DLogFile::utSetNextWrite() {
    if (!wrapping)
        return;
    nextWrite = std::ftell(file);
    if (!LogHeader::writeNextWrite(file, nextWrite))
        error = errno;
    TRACE(TR_GENERAL, "utSetNextWrite(): nextWrite for END OF DATA is %d .\n",
          static_cast<int>(nextWrite));
    std::fprintf(file, "%s\n", logMarkers.endOfData);
}

bool DLogFile::write(const std::string& record) {
    utCheckWrap(record.size());
    // The rest of a record that was cut must not become the beginning of this one.
    const std::string text = cutRecord && !wrapping ? '\n' + record : record;
    const std::size_t written = std::fwrite(text.data(), 1, text.size(), file);
    const bool complete = written == text.size();
    // A disk that is still full takes nothing, and the cut record stays the last one.
    if (complete || written > 0)
        cutRecord = !complete && text[written - 1] != '\n';
    if (!complete) {
        error = errno;
        // In a wrapping log the next record takes its place.
        if (wrapping)
            std::fseek(file, nextWrite, SEEK_SET);
    }
    utSetNextWrite();
    return complete;
}
