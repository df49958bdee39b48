#include "library/base/zol-int64.h"

#include <charconv>

namespace {

unsigned long native(zolInt64 value) {
    return static_cast<unsigned long>(value.high) << 32 | value.low;
}

zolInt64 halves(unsigned long value) {
    return {static_cast<unsigned int>(value >> 32), static_cast<unsigned int>(value)};
}

}  // namespace

zolInt64 zolMake64(unsigned int low) {
    return {0, low};
}

zolInt64 zolMake64(int low) {
    return {0, static_cast<unsigned int>(low)};
}

zolInt64 zolint64_tTo64(long value) {
    return value < 0 ? zolMake64(static_cast<unsigned int>(value)) : halves(value);
}

long zolI64toInt64(zolInt64 value) {
    return static_cast<long>(native(value));
}

double zolI64toDouble(zolInt64 value) {
    return static_cast<double>(native(value));
}

bool zolEquals64(zolInt64 a, zolInt64 b) {
    return native(a) == native(b);
}

bool zolGreater64(zolInt64 a, zolInt64 b) {
    return native(a) > native(b);
}

zolInt64 zolIncr64(zolInt64 a, unsigned int b) {
    return halves(native(a) + b);
}

zolInt64 zolDecr64(zolInt64 a, unsigned int b) {
    return halves(native(a) - b);
}

zolInt64 zolAdd64(zolInt64 a, zolInt64 b) {
    return halves(native(a) + native(b));
}

zolInt64 zolSub64(zolInt64 a, zolInt64 b) {
    return halves(native(a) - native(b));
}

void zolShiftL64(zolInt64* value, int bits) {
    if (bits > 0 && bits < 64)
        *value = halves(native(*value) << bits);
}

void zolShiftR64(zolInt64* value, int bits) {
    if (bits > 0 && bits < 64)
        *value = halves(native(*value) >> bits);
}

zolInt64 zolMul64(zolInt64 a, zolInt64 b, int* overflow) {
    const int shift = native(b) == 0 ? 0 : 63 - __builtin_clzl(native(b));
    *overflow = shift > 0 && native(a) >> (64 - shift) != 0;
    return halves(native(a) * native(b));
}

zolInt64 zolDiv64(zolInt64 a, zolInt64 b, zolInt64* remainder) {
    if (native(b) == 0) {
        *remainder = a;
        return {0, 0};
    }
    *remainder = halves(native(a) % native(b));
    return halves(native(a) / native(b));
}

zolInt64 zolChtoI64(const char* text, int base) {
    unsigned long value = 0;
    for (; *text; ++text) {
        const int digit = *text - '0';
        if (digit < 0 || digit >= base)
            return {0, 0};
        value = value * base + digit;
    }
    return halves(value);
}

char* zolI64toCh(zolInt64 value, char* buffer, int base) {
    if (base != 10)
        return nullptr;
    *std::to_chars(buffer, buffer + 20, native(value)).ptr = '\0';
    return buffer;
}
