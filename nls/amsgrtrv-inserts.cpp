// Putting the caller's arguments into a message body.
#include <algorithm>
#include <climits>
#include <cstring>
#include <cwchar>

#include "cu/format.h"
#include "cu/wide.h"
#include "nls/amsgrtrv.h"
#include "nls/arguments.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "nls/amsgrtrv";

// Holds the values for the "*" in a conversion. They precede the value itself in the argument
// list, so a Stars must be built before that value is fetched. The members are initialised in the
// order of their declaration, so first has to stay ahead of second.
struct Stars {
    Stars(const nlsConversion& how, Arguments& args)
        : first(how.stars() > 0 ? args.next<int>() : 0),
          second(how.stars() > 1 ? args.next<int>() : 0) {}

    int first;
    int second;
};

template <typename Value>
std::string print(const nlsConversion& how, Stars stars, Value value) {
    const char* const format = how.text.c_str();
    // The format consumes one int for each star, so the call must pass exactly as many: "%*.*f"
    // needs both stars and then the value.
    switch (how.stars()) {
        case 0:
            return formatText(format, value);
        case 1:
            return formatText(format, stars.first, value);
        default:
            return formatText(format, stars.first, stars.second, value);
    }
}

// A wide string, with "_" for what the locale cannot write: printf would drop it as a whole.
std::string printWide(const nlsConversion& how, Stars stars, const wchar_t* value) {
    // A null pointer goes on to the formatting as it is, because a std::wstring cannot be built
    // from it.
    if (!value)
        return print(how, stars, value);
    std::wstring scrubbed = value;
    // The copy is scrubbed, so the caller's string stays unchanged.
    scrubChars(scrubbed.data());
    return print(how, stars, scrubbed.c_str());
}

template <typename Text>
Text printInsert(const nlsConversion& how, Arguments& args);

template <>
std::string printInsert(const nlsConversion& how, Arguments& args) {
    const Stars stars(how, args);
    // Each case must fetch exactly the type that the caller passed. A wrong type would also
    // misplace every argument behind it.
    switch (how.type) {
        case NLS_INT:
            return print(how, stars, args.next<int>());
        case NLS_INT64:
            return print(how, stars, args.next<long>());
        case NLS_DOUBLE:
            return print(how, stars, args.next<double>());
        default:
            return how.wide ? printWide(how, stars, args.next<const wchar_t*>())
                            : print(how, stars, args.next<const char*>());
    }
}

template <>
std::wstring printInsert(const nlsConversion& how, Arguments& args) {
    // Numbers and narrow strings are formatted as char text and widened afterwards; only wide
    // strings and characters take the path through ParseFmt.
    if (!how.wide)
        return widenAnyway(printInsert<std::string>(how, args));
    const Stars stars(how, args);
    const int width = how.starWidth ? stars.first : 0;
    // A lone star in "%.*ls" is the precision, whereas in "%*.*ls" the first star is the width and
    // the second the precision.
    const int precision = !how.starPrecision ? 0 : how.starWidth ? stars.second : stars.first;
    if (how.letter == 'c') {
        const wchar_t character[] = {static_cast<wchar_t>(args.next<int>()), L'\0'};
        return ParseFmt(how.text, std::max(width, 0), 0, character);
    }
    // ParseFmt takes unsigned values, so a negative star is raised to 0; -1 would otherwise become
    // an enormous width.
    return ParseFmt(how.text, std::max(width, 0), std::max(precision, 0),
                    args.next<const wchar_t*>());
}

template <typename Text>
std::vector<Text> printInserts(const nlsBody& body, std::va_list list) {
    Arguments args(list);
    std::vector<Text> inserts(body.inserts.size());
    // Arguments are fetched in the order given by body.order but stored by their place in the
    // text. With the order {1, 0}, the first argument fills the second insert.
    for (const std::size_t position : body.order)
        inserts[position] = printInsert<Text>(body.inserts[position], args);
    return inserts;
}

void append(std::string& text, const std::string& segment) {
    text += segment;
}

void append(std::wstring& text, const std::string& segment) {
    text += widenAnyway(segment);
}

template <typename Text>
Text compose(const nlsBody& body, const std::vector<Text>& inserts) {
    Text text;
    // Segments and inserts alternate, beginning with a segment: three segments and two inserts
    // give s0 i0 s1 i1 s2. There must be an insert for each segment after the first.
    for (std::size_t i = 0; i < body.segments.size(); ++i) {
        // Appending through c_str() ends an insert at its first NUL, so a NUL character printed
        // with "%c" adds nothing.
        if (i > 0)
            text += inserts[i - 1].c_str();
        append(text, body.segments[i]);
    }
    return text;
}

template <typename Text, typename Buffer>
void addTo(Buffer* to, const Text& text) {
    if (!text.empty())
        to->addToBuffer(text.c_str(), text.size());
}

}  // namespace

// Appends the composed message to the buffer. The length returned is that of the whole buffer,
// including an identifier that newText has put there before.
unsigned long nlsObject_t::nlOrderInsert(nlsCharBuffer* to, const nlsBody& body,
                                         std::va_list args) {
    addTo(to, compose(body, printInserts<std::string>(body, args)));
    TRACE(TR_NLS, "return from nlOrderInsert (char), msgLen %lu:\n", to->getMsgLen());
    return to->getMsgLen();
}

unsigned long nlsObject_t::nlOrderInsert(nlsWcharBuffer* to, const nlsBody& body,
                                         std::va_list args) {
    addTo(to, compose(body, printInserts<std::wstring>(body, args)));
    TRACE(TR_NLS, "return from nlOrderInsert(wchar), msgLen %lu:\n", to->getMsgLen());
    return to->getMsgLen();
}

// The caller must provide room for the text and its terminator; nothing here checks the size. The
// length returned leaves the terminator out.
unsigned long nlsObject_t::nlOrderInsert(char* to, const nlsBody& body, std::va_list args) {
    const std::string text = compose(body, printInserts<std::string>(body, args));
    std::memcpy(to, text.c_str(), text.size() + 1);
    return text.size();
}

// Room and result are counted in wchar_t, not in bytes.
unsigned long nlsObject_t::nlOrderInsert(wchar_t* to, const nlsBody& body, std::va_list args) {
    const std::wstring text = compose(body, printInserts<std::wstring>(body, args));
    std::wmemcpy(to, text.c_str(), text.size() + 1);
    return text.size();
}

std::wstring ParseFmt(std::string_view conversion, unsigned int width, unsigned int precision,
                      const wchar_t* text) {
    // A null text is shown as "(null)" and cut like any other: a precision of 3 leaves "(nu".
    std::wstring_view shown = text ? text : L"(null)";
    if (conversion.back() == 'c')
        shown = shown.substr(0, 1);
    else if (precision > 0)
        shown = shown.substr(0, precision);
    // The comparison keeps the unsigned subtraction from wrapping when the text is wider than the
    // field. Width 5 and "abc" give two blanks.
    const std::wstring blanks(width > shown.size() ? width - shown.size() : 0, L' ');
    // The blanks go behind the text only if "-" directly follows the "%".
    const bool left = conversion.size() > 1 && conversion[1] == '-';
    return left ? std::wstring(shown) + blanks : blanks + std::wstring(shown);
}

// Replaces in place each character that wctomb cannot write in the current locale. A null text is
// accepted.
void scrubChars(wchar_t* text) {
    char bytes[MB_LEN_MAX];
    for (; text && *text; ++text)
        if (std::wctomb(bytes, *text) < 0)
            *text = L'_';
}
