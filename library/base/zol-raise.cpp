#include "library/base/zol-raise.h"

#include "library/base/zol-exceptionfamily.h"

void ZOL_throwIllegalAccess(const char* file, int line) {
    throw ZOL_IllegalAccessException(file, line);
}

void ZOL_throwIllegalState(const char* file, int line) {
    throw ZOL_IllegalStateException(file, line);
}

void ZOL_throwIllegalState(const wchar_t* text, const char* file, int line) {
    throw ZOL_IllegalStateException(text, file, line);
}

void ZOL_throwNullPointer(const char* file, int line) {
    throw ZOL_NullPointerException(file, line);
}

void ZOL_throwOutOfMemory(const char* file, int line) {
    throw ZOL_OutOfMemoryException(file, line);
}

void ZOL_throwInstantiation(const wchar_t* name, const char* file, int line) {
    throw ZOL_InstantiationException(name, file, line);
}
