#include "library/base/rqv-nlswrapper.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>

#include "nls/amsgrtrv.h"
#include "nls/settings.h"

namespace {

constexpr int CACHED_MESSAGES = 10;

// The engine's block goes back to the engine's allocator at once.
char* takeOver(char* text) {
    if (!text)
        return nullptr;
    std::size_t size = std::strlen(text) + 1;
    char* copy = real_malloc(size);
    if (copy)
        std::memcpy(copy, text, size);
    std::free(text);
    return copy;
}

// Standard output belongs to the program's results.
void printToStandardError(char* text) {
    std::fputs(text, stderr);
}

// That there is no catalogue in the user's language is no news: the texts come in English.
void keepQuiet(char*) {}

}  // namespace

int rqv_NlsWrapper_init(const char* catalogue, const char* directory) {
    nlsOutput_t outputs[NLS_OUTPUTS];
    std::fill(std::begin(outputs), std::end(outputs), printToStandardError);
    outputs[NLS_W] = keepQuiet;
    if (!newNlsGlobalObject(outputs, 1))
        return 2;
    nlsReturnInfo_t info = {};
    const int result =
        nlinit(catalogue, CACHED_MESSAGES, directory, ctUtlAppl, 0, 0, 0, &info, catalogue);
    if (result != 0)
        std::fprintf(stderr,
                     "The message catalogue %s/EN_US/%s is missing or damaged. Install the program "
                     "again.\n",
                     directory, catalogue);
    return result;
}

void rqv_NlsWrapper_cleanup() {
    nlterm();
}

char* rqv_NlsWrapper_getMessage(int number, va_list inserts) {
    char* text = nullptr;
    nlvsprintf(text, number, inserts);
    return takeOver(text);
}

char* rqv_NlsWrapper_getEngMessage(int number, va_list inserts) {
    char* text = nullptr;
    nlEngvsprintf(text, number, inserts);
    return takeOver(text);
}

char* rqv_NlsWrapper_getMessageNoInserts(int number) {
    char* text = nullptr;
    nlsprintfNoInserts(text, number);
    return takeOver(text);
}

int rqv_NlsWrapper_getMsgDestination(int number) {
    if (number <= 0)
        return 0;
    switch (nlGetMsgSev(number)) {
        case NLS_I:
            return 1;
        case NLS_W:
            return 2;
        default:
            return 255;
    }
}

char* real_malloc(unsigned long size) {
    return static_cast<char*>(std::malloc(size));
}

void real_free(void* block) {
    std::free(block);
}
