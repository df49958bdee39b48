// The way to every text that a person reads: the message catalogue, asked by number.
//
//     ZOL_NlsWrapper_getMessage(6910, "HVT6910E", uid, errorNumber, text.data())
//
// The key documents the call; the number alone selects the message. Inserts are int, long or
// NUL-terminated texts, exactly in the number and order that the catalogue's text takes.
#pragma once

#include <cstdarg>
#include <type_traits>

#include "library/base/zol-exception.h"
#include "library/base/zol-msgstring.h"

// Opens the catalogue once, again when force is set. The context goes along with every message.
void ZOL_NlsWrapper_init(const char* catalogue, const char* directory, bool force,
                         ZOL_MsgContext* context);
void ZOL_NlsWrapper_cleanup();

// Without the compiler's check of the inserts; for the two templates below.
ZOL_MsgString ZOL_NlsWrapper_lookup(int number, const char* key, ...);
ZOL_MsgString ZOL_NlsWrapper_lookupEnglish(int number, const char* key, ...);

template <class Insert>
constexpr bool ZOL_isMessageInsert =
    std::is_same_v<Insert, int> || std::is_same_v<Insert, long> ||
    std::is_same_v<Insert, const char*> || std::is_same_v<Insert, char*>;

// A number without a text gives an empty message with the number -1.
template <class... Inserts>
ZOL_MsgString ZOL_NlsWrapper_getMessage(int number, const char* key, Inserts... inserts) {
    static_assert((ZOL_isMessageInsert<Inserts> && ...), "inserts are int, long or const char*");
    return ZOL_NlsWrapper_lookup(number, key, inserts...);
}

template <class... Inserts>
ZOL_MsgString ZOL_NlsWrapper_getEngMessage(int number, const char* key, Inserts... inserts) {
    static_assert((ZOL_isMessageInsert<Inserts> && ...), "inserts are int, long or const char*");
    return ZOL_NlsWrapper_lookupEnglish(number, key, inserts...);
}

// For a number that the user has chosen: every insert is left empty.
ZOL_MsgString ZOL_NlsWrapper_getMessageNoInserts(int number);
ZOL_MsgString ZOL_NlsWrapper_getVMessage(int number, va_list inserts);

// A text outside the catalogue: "PXL____", the severity letter, a blank, and the formatted text.
ZOL_WString ZOL_NlsWrapper_translate(char severity, const char* format, ...)
    __attribute__((format(printf, 2, 3)));
// 1 information, 2 warning, 255 anything else, 0 for a number of 0 or below.
int ZOL_NlsWrapper_getMsgDestination(int number);

// Name, version and build of the program, and the rights notice: together they open a log.
ZOL_MsgString createHeader();
ZOL_MsgString createCopyright();
// The build of the program, and of the storage framework that it ships.
inline constexpr char ZOL_BUILD[] = "821A";

// The catalogue cannot be opened, or was asked before it was opened.
class ZOL_MsgCatException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_MsgCatException)
    ZOL_MsgCatException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
};

// Our own lookups are compared with the catalogue (messages/lookup.h).
#ifdef COMPARED_LOOKUPS
#include "messages/lookup.h"

#define ZOL_NlsWrapper_getMessage(number, key, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), ZOL_NlsWrapper_getMessage(number, key, ##__VA_ARGS__))
#define ZOL_NlsWrapper_getEngMessage(number, key, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), ZOL_NlsWrapper_getEngMessage(number, key, ##__VA_ARGS__))
#endif
