#include "unx/psfile.h"

int pkFputs(const char* text, std::FILE* stream) {
    return std::fputs(text, stream);
}
