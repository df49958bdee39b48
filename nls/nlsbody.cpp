/*
 * Splits a catalogue message into literal segments and the conversions between them, and decides
 * whether it may be used. The nlsBody constructor picks readPlain or readOrdered by the first
 * byte, and both leave each conversion to nlsConversion::read. Success gives one segment more than
 * inserts, and an order that is a permutation of the positions. After a failure the lists may be
 * half filled, so kind has to be looked at first.
 */
#include "nls/nlsbody.h"

#include <algorithm>

namespace {

constexpr unsigned char MAX_INSERTS = 15;

// Takes the leading characters that are among the given ones.
std::string_view take(std::string_view& text, const char* characters) {
    const std::string_view taken = text.substr(0, text.find_first_not_of(characters));
    text.remove_prefix(taken.size());
    return taken;
}

// Takes a width or a precision; true when it is a "*".
bool takeNumber(std::string_view& text) {
    const bool star = !text.empty() && text.front() == '*';
    if (star)
        text.remove_prefix(1);
    else
        take(text, "0123456789");
    return star;
}

// Takes the text up to the next NUL, and the NUL. False when there is none.
bool takeTerminated(std::string_view& text, std::string& taken) {
    const std::size_t end = text.find('\0');
    if (end == std::string_view::npos)
        return false;
    taken = text.substr(0, end);
    text.remove_prefix(end + 1);
    return true;
}

// Sorts its own copy, so the caller's order survives. {2, 0, 1} sorts to 0, 1, 2 and passes; {0,
// 0, 2} fails at index 1, so one comparison finds duplicates, gaps and positions out of range.
bool namesEachPositionOnce(std::vector<std::size_t> order) {
    std::sort(order.begin(), order.end());
    for (std::size_t i = 0; i < order.size(); ++i)
        if (order[i] != i)
            return false;
    return true;
}

}  // namespace

// Needs a freshly made object: type, wide and starPrecision are written only where the conversion
// calls for it.
bool nlsConversion::read(std::string_view from) {
    std::string_view rest = from;
    if (rest.empty() || rest.front() != '%')
        return false;
    rest.remove_prefix(1);
    take(rest, "-+ #0'");
    starWidth = takeNumber(rest);
    if (!rest.empty() && rest.front() == '.') {
        rest.remove_prefix(1);
        starPrecision = takeNumber(rest);
    }
    const std::string_view length = take(rest, "hljztq");
    if (rest.empty())
        return false;
    letter = rest.front();
    // For "%5.2f kg" the rest is "f kg", so 8 - 4 + 1 characters are kept: "%5.2f".
    text = from.substr(0, from.size() - rest.size() + 1);

    // A char or short reaches a variadic function as int, so h and hh give the same value type as
    // no length. A run such as "hhh" fits neither group and is refused.
    const bool isShort = length.empty() || length == "h" || length == "hh";
    const bool isLong = length == "l" || length == "ll" || length == "j" || length == "z" ||
                        length == "t" || length == "q";
    switch (letter) {
        case 'd':
        case 'i':
        case 'o':
        case 'u':
        case 'x':
        case 'X':
            type = isLong ? NLS_INT64 : NLS_INT;
            return isShort || isLong;
        case 'c':
            type = NLS_INT;
            wide = length == "l";
            return length.empty() || wide;
        case 's':
            wide = length == "l";
            return length.empty() || wide;
        case 'p':
            return length.empty();
        case 'e':
        case 'E':
        case 'f':
        case 'F':
        case 'g':
        case 'G':
        case 'a':
        case 'A':
            type = NLS_DOUBLE;
            return length.empty() || length == "l";
        // Ends "%n", but also "%Lf" and "%1$d", where L and $ are taken for the letter.
        default:
            return false;
    }
}

nlsBody::nlsBody(std::string_view text) {
    const bool plain = !text.empty() && text.front() == 1;
    // Any other first byte leaves kind at EMPTY, just as an empty text does.
    if (!plain && (text.empty() || text.front() != 0))
        return;
    const bool sound = plain ? readPlain(text.substr(1)) : readOrdered(text);
    kind = !sound ? CORRUPTED : plain ? PLAIN : ORDERED;
}

bool nlsBody::readPlain(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    std::string segment;
    while (!text.empty()) {
        const std::size_t literal = std::min(text.find('%'), text.size());
        segment += text.substr(0, literal);
        text.remove_prefix(literal);
        if (text.substr(0, 2) == "%%") {
            segment += '%';
            text.remove_prefix(2);
        } else if (!text.empty()) {
            nlsConversion conversion;
            if (!conversion.read(text))
                return false;
            text.remove_prefix(conversion.text.size());
            order.push_back(inserts.size());
            inserts.push_back(std::move(conversion));
            segments.push_back(std::move(segment));
            segment.clear();
        }
    }
    segments.push_back(std::move(segment));
    return true;
}

bool nlsBody::readOrdered(std::string_view text) {
    constexpr std::size_t COUNT = 5;
    if (text.size() <= COUNT)
        return false;
    const auto count = static_cast<unsigned char>(text[COUNT]);
    text.remove_prefix(COUNT + 1);
    if (count > MAX_INSERTS || text.size() < count)
        return false;
    // Where char is signed, a byte above 127 becomes a huge index, which the check at the end
    // refuses.
    order.assign(text.begin(), text.begin() + count);
    text.remove_prefix(count);

    for (int position = 0; position < count; ++position) {
        if (text.size() < 2)
            return false;
        const char stars = text[0];
        const char type = text[1];
        text.remove_prefix(2);
        std::string conversionText;
        nlsConversion conversion;
        // The text must be one conversion and nothing more, and the star count and type stored
        // beside it must agree with what was parsed from it.
        if (!takeTerminated(text, conversionText) || !conversion.read(conversionText) ||
            conversion.text != conversionText || conversion.stars() != stars ||
            conversion.type != type)
            return false;
        inserts.push_back(std::move(conversion));
    }

    for (int i = 0; i < count; ++i)
        if (!takeTerminated(text, segments.emplace_back()))
            return false;
    // The last text needs no NUL; without one it runs to the end of the body.
    segments.emplace_back(text.substr(0, text.find('\0')));
    return namesEachPositionOnce(order);
}
