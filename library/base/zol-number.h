// One number of any of five kinds among serializable objects. It keeps its kind on the way through
// a stream, and converts to the others where the value fits: else ZOL_OverflowException.
//
// Numbers are compared as texts: an int 1 differs from a long 1, and doubles count to six decimals.
#pragma once

#include <variant>

#include "library/base/zol-serializable.h"

class ZOL_Number : public ZOL_Serializable {
    ZOL_SERIALIZABLE_RECORD(ZOL_Number, ZOL_Serializable, L"ZOL_Number", 1)

public:
    explicit ZOL_Number(int value) : ZOL_Number(INT, value) {}
    explicit ZOL_Number(long value) : ZOL_Number(LONG, value) {}
    explicit ZOL_Number(unsigned int value) : ZOL_Number(UINT, value) {}
    explicit ZOL_Number(unsigned long value) : ZOL_Number(ULONG, value) {}
    explicit ZOL_Number(double value) : ZOL_Number(DOUBLE, value) {}

    ZOL_Number* clone() const override { return new ZOL_Number(*this); }
    static ZOL_Number& cast(ZOL_Serializable& object);
    static ZOL_OnlyPointer<ZOL_Number> cast(const ZOL_OnlyPointer<ZOL_Serializable>& object);

    bool isInt() const { return mKind == INT; }
    bool isLong() const { return mKind == LONG; }
    bool isUInt() const { return mKind == UINT; }
    bool isULong() const { return mKind == ULONG; }
    bool isDouble() const { return mKind == DOUBLE; }

    operator int() const;
    operator long() const;
    operator unsigned int() const;
    operator unsigned long() const;
    operator double() const;

    // As a signed 64-bit number, without decimals.
    ZOL_CString toCString() const override;

private:
    enum Kind : int { INT, LONG, UINT, ULONG, DOUBLE, KINDS };
    using Value = std::variant<int, long, unsigned int, unsigned long, double>;
    struct Target;

    ZOL_Number(Kind kind, Value value) : mKind(kind), mValue(value) {}
    static Value readValue(ZOL_Serialization& stream, int kind);
    void requireKind(const wchar_t* target, int line) const;
    template <class Result>
    Result convert(const Target& target) const;

    // Also what a damaged text gave as the kind; then there is no value to use.
    int mKind;
    Value mValue;
};
