// Unsigned 64-bit numbers as two halves, the form in which file sizes are serialized. Sums,
// differences and products are taken modulo 2^64. Most of it is there for the product's other
// programs.
#pragma once

struct zolInt64 {
    unsigned int high;
    unsigned int low;
};

zolInt64 zolMake64(unsigned int low);
zolInt64 zolMake64(int low);
// Of a negative number only the lower half is kept.
zolInt64 zolint64_tTo64(long value);
long zolI64toInt64(zolInt64 value);
double zolI64toDouble(zolInt64 value);

bool zolEquals64(zolInt64 a, zolInt64 b);
bool zolGreater64(zolInt64 a, zolInt64 b);

zolInt64 zolIncr64(zolInt64 a, unsigned int b);
zolInt64 zolDecr64(zolInt64 a, unsigned int b);
zolInt64 zolAdd64(zolInt64 a, zolInt64 b);
zolInt64 zolSub64(zolInt64 a, zolInt64 b);
// By 1 to 63 bits; other counts change nothing.
void zolShiftL64(zolInt64* value, int bits);
void zolShiftR64(zolInt64* value, int bits);
// The flag reports that a cannot be shifted as far as b demands; a carry of the sum is not
// reported.
zolInt64 zolMul64(zolInt64 a, zolInt64 b, int* overflow);
// A divisor of 0 gives 0 and leaves everything as the remainder.
zolInt64 zolDiv64(zolInt64 a, zolInt64 b, zolInt64* remainder);

// A text with anything but digits of the base, which is 10 at most, gives 0.
zolInt64 zolChtoI64(const char* text, int base);
// Writes up to 21 bytes and returns the buffer; null for another base than 10.
char* zolI64toCh(zolInt64 value, char* buffer, int base);
