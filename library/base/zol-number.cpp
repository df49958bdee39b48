#include "library/base/zol-number.h"

#include <cmath>
#include <limits>
#include <string>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-serialization.h"

namespace {

constexpr char SOURCE[] = "zol-number";

ZOL_CString asText(long value) {
    return std::to_string(value).c_str();
}

// Both the value and its fraction count: -0.5 is no unsigned number.
template <class Result>
bool fits(double value) {
    const double lowest = std::numeric_limits<Result>::min();
    const double highest = static_cast<double>(std::numeric_limits<Result>::max());
    // The highest 64-bit integers round up to a double that is one too large.
    return !(value < lowest) && !(sizeof(Result) == 8 ? value >= highest : value > highest);
}

template <class Result, class Value>
Result checked(Value value, int line) {
    if constexpr (std::is_same_v<Result, double>) {
        return value;
    } else if constexpr (std::is_same_v<Value, double>) {
        if (!fits<Result>(value))
            throw ZOL_OverflowException(SOURCE, line);
        return std::isnan(value) ? 0 : static_cast<Result>(value);
    } else {
        Result result;
        if (__builtin_add_overflow(value, 0, &result))
            throw ZOL_OverflowException(SOURCE, line);
        return result;
    }
}

}  // namespace

// What a refused conversion names: the target, and the line for each kind of value and for none.
struct ZOL_Number::Target {
    const wchar_t* name;
    int lines[KINDS + 1];
};

ZOL_PROTOTYPE(ZOL_Number, 0);

ZOL_Number& ZOL_Number::cast(ZOL_Serializable& object) {
    return castTo<ZOL_Number>(object, SOURCE, 47);
}

ZOL_OnlyPointer<ZOL_Number> ZOL_Number::cast(const ZOL_OnlyPointer<ZOL_Serializable>& object) {
    return castTo<ZOL_Number>(object, SOURCE, 59);
}

ZOL_Number::operator int() const {
    return convert<int>({L"int", {0, 234, 237, 240, 243, 246}});
}

ZOL_Number::operator long() const {
    return convert<long>({L"long", {0, 0, 0, 263, 266, 269}});
}

ZOL_Number::operator unsigned int() const {
    return convert<unsigned int>({L"unsigned int", {277, 280, 0, 285, 288, 291}});
}

ZOL_Number::operator unsigned long() const {
    return convert<unsigned long>({L"unsigned long", {299, 302, 0, 0, 309, 312}});
}

ZOL_Number::operator double() const {
    return convert<double>({L"double", {0, 0, 0, 0, 0, 330}});
}

template <class Result>
Result ZOL_Number::convert(const Target& target) const {
    requireKind(target.name, target.lines[KINDS]);
    return std::visit([&](auto value) { return checked<Result>(value, target.lines[mKind]); },
                      mValue);
}

void ZOL_Number::requireKind(const wchar_t* target, int line) const {
    if (mKind < 0 || mKind >= KINDS)
        throw ZOL_IllegalParameterException(std::to_wstring(mKind).c_str(), target, SOURCE, line);
}

ZOL_CString ZOL_Number::toCString() const {
    requireKind(L"", 348);
    if (!isDouble())
        return asText(std::visit([](auto value) { return static_cast<long>(value); }, mValue));
    const double value = std::get<double>(mValue);
    if (fits<long>(value))
        return asText(std::isnan(value) ? 0 : static_cast<long>(value));
    return asText(value < 0 ? std::numeric_limits<long>::min() : std::numeric_limits<long>::max());
}

void ZOL_Number::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushInt(mKind);
    switch (mKind) {
        case INT:
            return stream.pushInt(std::get<int>(mValue));
        case LONG:
            return stream.pushLong(std::get<long>(mValue));
        case UINT:
            return stream.pushUInt(std::get<unsigned int>(mValue));
        case ULONG:
            return stream.pushULong(std::get<unsigned long>(mValue));
        case DOUBLE:
            return stream.pushDouble(std::get<double>(mValue));
    }
}

ZOL_Number::Value ZOL_Number::readValue(ZOL_Serialization& stream, int kind) {
    switch (kind) {
        case INT:
            return stream.popInt();
        case LONG:
            return stream.popLong();
        case UINT:
            return stream.popUInt();
        case ULONG:
            return stream.popULong();
        case DOUBLE:
            return stream.popDouble();
    }
    return {};
}

// A number that cannot be read keeps its old value.
void ZOL_Number::readFields(ZOL_Serialization& stream, unsigned int) {
    const int kind = stream.popInt();
    mValue = readValue(stream, kind);
    mKind = kind;
}
