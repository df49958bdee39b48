// Handing out finished messages: nlvsprintf and its family.
#undef COMPARED_LOOKUPS  // they are defined here
#include <cstdlib>
#include <cstring>
#include <new>
#include <type_traits>

#include "cu/text.h"
#include "nls/amsgrtrv.h"
#include "nls/arguments.h"
#include "nls/settings.h"

namespace {

enum Language { LOCAL, ENGLISH };

// Selects the buffer class by character type, so that one newText template serves both char and
// wchar_t texts.
template <typename Char>
using BufferOf = std::conditional_t<std::is_same_v<Char, char>, nlsCharBuffer, nlsWcharBuffer>;

// Hands out a message as a new text and returns its length in bytes. The body is filled in by the
// given function.
template <typename Char, typename Fill>
unsigned long newText(Char*& text, int number, Language language, unsigned char* severity,
                      Fill fill) {
    // Cleared before anything can fail, so an early return leaves a null text and, up to the
    // lookup, a severity of 0.
    text = nullptr;
    if (severity)
        *severity = 0;
    // The mutex exists only between nlInitMutex and nlDestroyMutex; outside that span the caller
    // gets no text.
    if (!nls_mutex)
        return 0;
    // Stays in scope to the end of the function, because message points into a cache from which a
    // later GetMsg may delete it.
    const CatalogueHold hold;
    nlsObject_t& catalogue = getNlsGlobalObjectHandle()->catalogue;
    // GetMsg resets its language request with each lookup, so English has to be asked for right
    // before the call.
    if (language == ENGLISH)
        catalogue.setEnglishMsg();
    const nlsMsg* const message = catalogue.GetMsg(static_cast<unsigned int>(number));
    if (!message)
        return 0;
    if (severity)
        *severity = message->severity;

    // The identifier goes in first, since message->body covers only the text behind it. A message
    // without an identifier has length 0 here.
    BufferOf<Char> buffer;
    if (message->identifierLength > 0)
        buffer.addToBuffer(message->text.c_str(), message->identifierLength);
    try {
        fill(buffer, message->body);
    } catch (const std::bad_alloc&) {
        // The text is still null at this point, although the severity has already been handed out.
        return 0;
    }
    // The length counts bytes, while the zeroed room behind it is ten characters and ends the
    // text. Five wchar_t of four bytes give 20 + 40 = 60 bytes. The caller owns the block and
    // releases it with std::free.
    const unsigned long length = buffer.getMsgLen();
    if (length > 0)
        text = static_cast<Char*>(std::calloc(length + 10 * sizeof(Char), 1));
    if (text)
        std::memcpy(text, buffer.getBuffer(), length);
    return length;
}

template <typename Char>
unsigned long newText(Char*& text, int number, Language language, unsigned char* severity,
                      std::va_list args) {
    return newText(text, number, language, severity, [&](auto& buffer, const nlsBody& body) {
        getNlsGlobalObjectHandle()->catalogue.nlOrderInsert(&buffer, body, args);
    });
}

// The language is a template argument, so textOf<LOCAL> takes the same parameters as nlvsprintf
// and fits PASS_ON_TO.
template <Language LANGUAGE, typename Char>
Char* textOf(Char*& text, int number, std::va_list args) {
    newText(text, number, LANGUAGE, nullptr, args);
    return text;
}

}  // namespace

char* nlsObject_t::nlVmessage(int number, char*& text, std::va_list args, unsigned char* severity) {
    newText(text, number, LOCAL, severity, args);
    return text;
}

wchar_t* nlsObject_t::nlVmessage(int number, wchar_t*& text, std::va_list args,
                                 unsigned char* severity) {
    newText(text, number, LOCAL, severity, args);
    return text;
}

// Joins the segments and drops the inserts between them, so no arguments are needed: "a " and " b"
// around an insert give "a  b".
int nlsprintfNoInserts(char*& text, int number) {
    const auto leaveEmpty = [](nlsCharBuffer& buffer, const nlsBody& body) {
        for (const std::string& segment : body.segments)
            if (!segment.empty())
                buffer.addToBuffer(segment.c_str(), segment.size());
    };
    return static_cast<int>(newText(text, number, LOCAL, nullptr, leaveEmpty));
}

int nlvsprintf(char*& text, int number, std::va_list args) {
    return static_cast<int>(newText(text, number, LOCAL, nullptr, args));
}

// The result is in bytes, not characters: five wchar_t of four bytes return 20.
int nlvsprintf(wchar_t*& text, int number, std::va_list args) {
    return static_cast<int>(newText(text, number, LOCAL, nullptr, args));
}

// The result comes from StrLen on the finished text, not from newText's byte count as in
// nlvsprintf.
int nlEngvsprintf(char*& text, int number, std::va_list args) {
    newText(text, number, ENGLISH, nullptr, args);
    return static_cast<int>(StrLen(text));
}

int nlEngvsprintf(wchar_t*& text, int number, std::va_list args) {
    newText(text, number, ENGLISH, nullptr, args);
    return static_cast<int>(StrLen(text));
}

int nlsprintf(char*& text, int number, ...) {
    PASS_ON_TO(nlvsprintf);
}

int nlsprintf(wchar_t*& text, int number, ...) {
    PASS_ON_TO(nlvsprintf);
}

int nlEngsprintf(char*& text, int number, ...) {
    PASS_ON_TO(nlEngvsprintf);
}

int nlEngsprintf(wchar_t*& text, int number, ...) {
    PASS_ON_TO(nlEngvsprintf);
}

char* nlMessage(char*& text, int number, ...) {
    PASS_ON_TO(textOf<LOCAL>);
}

wchar_t* nlMessage(wchar_t*& text, int number, ...) {
    PASS_ON_TO(textOf<LOCAL>);
}

char* nlEngMessage(char*& text, int number, ...) {
    PASS_ON_TO(textOf<ENGLISH>);
}

wchar_t* nlEngMessage(wchar_t*& text, int number, ...) {
    PASS_ON_TO(textOf<ENGLISH>);
}
