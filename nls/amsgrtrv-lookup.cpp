// Finding a message: the caches of recently used ones, and reading one from its catalogue.
#include <algorithm>
#include <cerrno>
#include <cstring>
#include <memory>
#include <new>
#include <string_view>
#include <utility>

#include "cu/format.h"
#include "cu/require.h"
#include "nls/amsgrtrv.h"
#include "nls/codeset.h"
#include "nls/settings.h"
#include "ut/globalrc.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "nls/amsgrtrv";
constexpr int MESSAGE_SET = 1;
// Passed to catgets as its default and never formatted. ReadMsg recognises a missing message by
// getting this very text back.
constexpr char NOT_IN_CATALOGUE[] = "TLV1111M Error retrieving message %d from dovudividO3.viz.\n";

// Bytes with a meaning in catalogue texts, which cannot hold NUL.
constexpr char PLAIN_BODY = 0x01;
constexpr char STORED_NUL = 0x10;
constexpr char RESPONSE = 0x12;

constexpr std::string_view SEVERITY_LETTERS = "ZTRKIWESL";

// What the engine itself has to say goes out as an error and into the trace and the log.
void report(const std::string& text) {
    msgOut(NLS_E, text.c_str());
    TRACE(TR_NLS, "%s", text.c_str());
    LogMsg(text.c_str());
}

// The text is a constant because formatting one would need memory that has just run out.
void reportNoMemory() {
    constexpr char TEXT[] = "TLV0109E Insufficient memory for allocation of message structure.\n";
    msgOut(NLS_E, TEXT);
    if (gRC)
        gRC->set(9999);
    TRACE(TR_NLS, "%s", TEXT);
}

// The answers behind the last response byte; they are at most 14 bytes long.
std::string takeResponse(std::string& text) {
    // nlresponse copies the answers into a buffer of unknown size, so this limit is what its
    // callers can rely on.
    constexpr std::size_t LONGEST = 14;
    const std::size_t mark = text.rfind(RESPONSE);
    if (mark == std::string::npos)
        return {};
    std::string response = text.substr(mark + 1);
    // The text is cut at the mark even if the answers turn out too long. An answer of 15 bytes is
    // dropped, but does not stay in the message either.
    text.resize(mark);
    return response.size() <= LONGEST ? response : std::string();
}

// UTF-8 becomes the locale's code set. The head of a body is no text.
std::string toLocal(const std::string& text) {
    // A null converter means that nothing needs converting, and -1 that iconv could not be opened.
    // Both leave the text as it is.
    if (!psNlsInfo || !psNlsInfo->utf8ToLocal ||
        psNlsInfo->utf8ToLocal == reinterpret_cast<iconv_t>(-1))
        return text;
    // One byte is kept out of the conversion for a plain body and four for others, or fewer if the
    // text is shorter. A text of 20 bytes with a head of 4 gets a buffer of 4 + 16 * 4 + 1 = 69
    // bytes.
    const std::size_t head = std::min<std::size_t>(text.size(), text[0] == PLAIN_BODY ? 1 : 4);
    // No code set takes more than four bytes for a character.
    std::string local(head + (text.size() - head) * 4 + 1, '\0');
    std::size_t written = 0;
    const int rc = psUTF8ToLocal(text.data() + head, text.size() - head, local.data() + head,
                                 local.size() - head, &written);
    TRACE(TR_NLS, "rc %d, Input length %zu, written %zu\n", rc, text.size() - head, written);
    text.copy(local.data(), head);
    local.resize(head + written);
    return local;
}

// Of the head of an ordered body, a mask in its second byte tells which stored NULs are real ones.
void ReplacePseudoNull(std::string& text) {
    const bool ordered = !text.empty() && text[0] != PLAIN_BODY;
    const unsigned char mask = text.size() > 1 ? static_cast<unsigned char>(text[1]) : 0;
    // Entry i tells whether a 0x10 at byte i stays as it is. The mask byte itself is always kept.
    // With the mask 0x04, a 0x10 in byte 3 becomes NUL, while one in byte 2 or 4 stays.
    const bool keep[] = {false, true, !(mask & 0x08), !(mask & 0x04), !(mask & 0x02)};
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == STORED_NUL && !(ordered && i < std::size(keep) && keep[i]))
            text[i] = '\0';
}

// ReadMsg returns null for both HIDDEN and CORRUPTED, but reports only the latter.
enum Decoded { SOUND, HIDDEN, CORRUPTED };

// Splits a stored message into severity, response, identifier and body. In "TLV0105E Error", the
// search for the letter begins at index 4 and finds E at 7, so the body starts at 9, behind the
// letter and the blank.
Decoded decode(std::string stored, nlsMsg& message) {
    constexpr std::size_t FIRST_DIGIT = 3;
    constexpr std::size_t USUAL_LETTER = 7;
    const std::size_t letter = stored.find_first_not_of("0123456789", FIRST_DIGIT + 1);
    // Nor does a response stand in the identifier.
    if (letter == std::string::npos || stored.rfind(RESPONSE) < letter)
        return CORRUPTED;
    // Tested before the severity lookup, because M is not among the severity letters and would
    // count as corrupted.
    if (stored[letter] == 'M')
        return HIDDEN;
    const std::size_t severity = SEVERITY_LETTERS.find(stored[letter]);
    if (severity == std::string_view::npos)
        return CORRUPTED;

    message.severity = static_cast<unsigned char>(severity);
    // The response has to come off first, or it would be converted and parsed as part of the body.
    message.response = takeResponse(stored);
    // The limit covers a text that ends with its severity letter.
    const std::size_t bodyStart = std::min(letter + 2, stored.size());
    // Severities outside this range are shown without an identifier, so it is removed and the text
    // begins with the body.
    if (severity < NLS_K || severity > NLS_S) {
        stored.erase(0, bodyStart);
    } else {
        message.identifierLength = bodyStart;
        // A letter beyond index 7 means more than four digits, of which the first is dropped:
        // "TLV01234E " becomes "TLV1234E " and the identifier shrinks from 10 to 9 bytes.
        if (letter > USUAL_LETTER) {
            stored.erase(FIRST_DIGIT, 1);
            --message.identifierLength;
        }
    }
    message.text = toLocal(stored);
    // NULs come back only after the conversion and before the body is parsed, so nlsBody sees the
    // real bytes.
    ReplacePseudoNull(message.text);
    message.body = nlsBody(std::string_view(message.text).substr(message.identifierLength));
    return message.body.kind == nlsBody::CORRUPTED ? CORRUPTED : SOUND;
}

}  // namespace

// Puts a message at the front of a circular list. The head is the most recently used message and
// head->prev the oldest. In an empty list the message becomes its own neighbour on both sides.
void nlsObject_t::AddList(nlsMsg** head, nlsMsg* message) {
    REQUIRE(message->next == nullptr);
    nlsMsg* const next = *head ? *head : message;
    nlsMsg* const prev = *head ? next->prev : message;
    message->next = next;
    message->prev = prev;
    prev->next = next->prev = message;
    *head = message;
}

// Unlinks a message without deleting it. A message that is its own successor was the last one, so
// the head becomes null.
void nlsObject_t::DeleteList(nlsMsg** head, nlsMsg* message) {
    REQUIRE(message->next != nullptr);
    REQUIRE(message->prev != nullptr);
    if (*head == message)
        *head = message->next == message ? nullptr : message->next;
    message->prev->next = message->next;
    message->next->prev = message->prev;
    // Null links mark a message as belonging to no list, which AddList requires.
    message->next = message->prev = nullptr;
}

// Ends when DeleteList has set the head to null. Pointers that GetMsg returned from this list are
// invalid afterwards.
void nlsObject_t::FlushNLSCache(nlsMsg** head) {
    while (nlsMsg* const message = *head) {
        TRACE(TR_NLS, "Flushing cache entry for message: %u\n", message->number);
        DeleteList(head, message);
        delete message;
    }
}

// Looks in the cache of the requested language first and then in the catalogue. The message
// returned still belongs to the cache and lives until it is evicted or flushed, so callers must
// finish with it or copy from it under the mutex.
nlsMsg* nlsObject_t::GetMsg(unsigned int number) {
    TRACE(TR_NLS, "Searching for message number: %u\n", number);
    // The English request holds for one lookup only, hence the reset while reading it.
    const bool english = std::exchange(englishRequested, false);
    nlsMsg** const list = english ? &englishCache : &localCache;
    int visited = 0;
    for (nlsMsg* message = *list; message; ++visited) {
        REQUIRE(message->next != nullptr);
        REQUIRE(message->prev != nullptr);
        if (message->number == number) {
            TRACE(TR_NLS, "Found message: %u in cache.\n", number);
            // Unlinking and adding again moves the message to the front, so the one at the back is
            // always the least recently used.
            DeleteList(list, message);
            AddList(list, message);
            return message;
        }
        // The list is a ring, so coming back to its head ends the search.
        message = message->next == *list ? nullptr : message->next;
    }

    // A message missing from the local catalogue is taken from the English one, but cached as
    // local, so the next local lookup finds it.
    nlsMsg* message = ReadMsg(number, english);
    if (!message && !english)
        message = ReadMsg(number, true);
    if (!message)
        return nullptr;
    // After a failed search, visited equals the number of cached messages. With a limit of 3 and
    // three entries, the oldest goes before the new one is added. A lookup that reads nothing
    // evicts nothing.
    if (visited >= cacheLimit) {
        nlsMsg* const oldest = (*list)->prev;
        TRACE(TR_NLS, "Deleting message: %u from the cache.\n", oldest->number);
        DeleteList(list, oldest);
        delete oldest;
    }
    TRACE(TR_NLS, "Adding message: %u to the cache.\n", number);
    AddList(list, message);
    return message;
}

// Reads and decodes one message, which the caller then owns. Null stands for a closed catalogue, a
// missing, hidden or corrupted message, or lack of memory.
nlsMsg* nlsObject_t::ReadMsg(unsigned int number, int english) {
    const nl_catd catalogue = english ? englishCatalogue : localCatalogue;
    if (catalogue == NLS_CLOSED) {
        constexpr char CLOSED[] = "Cannot get an NLS message due to catalog file is closed\n";
        TRACE(TR_NLS, "%s", CLOSED);
        LogMsg(CLOSED);
        return nullptr;
    }
    TRACE(TR_NLS, "Going to catgets() for localCatP = %p\n", catalogue);
    errno = 0;
    const char* const stored =
        catgets(catalogue, MESSAGE_SET, static_cast<int>(number), NOT_IN_CATALOGUE);
    if (errno != 0)
        TRACE(TR_NLS, "Returned from catgets() errno = %d/%s\n", errno, std::strerror(errno));
    else
        TRACE(TR_NLS, "Returned from catgets() msgP = %s\n", stored);
    if (std::strcmp(stored, NOT_IN_CATALOGUE) == 0) {
        report(formatText("TLV9999E %s(%u): Message No %u could not be found.\n", SOURCE, __LINE__,
                          number));
        return nullptr;
    }

    try {
        // Owned by the smart pointer until it proves sound, so a rejected message is freed on the
        // way out.
        auto message = std::make_unique<nlsMsg>();
        message->number = number;
        const Decoded decoded = decode(stored, *message);
        if (decoded == SOUND)
            return message.release();
        if (decoded == CORRUPTED)
            report(formatText("TLV9999E %s(%u): Message No %u is corrupted.\n", SOURCE, __LINE__,
                              number));
    } catch (const std::bad_alloc&) {
        reportNoMemory();
    }
    return nullptr;
}

// Returns NLS_E if the mutex cannot be had, and NLS_NO_MESSAGE if there is no such message or the
// mutex cannot be released.
int nlGetMsgSev(int number) {
    const ErrnoGuard keepErrno;
    TRACE(TR_NLS || TR_EXTRC_DETAIL, "Getting severity for message %d\n", number);
    if (!nls_mutex || pkAcquireMutex(nls_mutex) != 0) {
        TRACE(TR_NLS || TR_EXTRC_DETAIL, "Unable to acquire NLS mutex\n");
        return NLS_E;
    }
    const nlsMsg* const message =
        getNlsGlobalObjectHandle()->catalogue.GetMsg(static_cast<unsigned int>(number));
    // Copied while the mutex is held, since the message may be deleted after the release. Later
    // the pointer is only tested for null.
    const unsigned char severity = message ? message->severity : +NLS_NO_MESSAGE;
    if (pkReleaseMutex(nls_mutex) != 0) {
        constexpr char NOT_RELEASED[] = "Unable to release NLS mutex";
        TRACE(TR_NLS || TR_EXTRC_DETAIL, "%s\n", NOT_RELEASED);
        nlprintf(9999, SOURCE, __LINE__, NOT_RELEASED);
        return NLS_NO_MESSAGE;
    }
    TRACE(message && (TR_NLS || TR_EXTRC_DETAIL), "Severity is %d\n", severity);
    return severity;
}

// The response needs room for 14 bytes and a terminator. A message without answers yields 0 and an
// empty string; on -1 the response is left untouched.
int nlresponse(int number, char* response) {
    if (!nls_mutex)
        return -1;
    const CatalogueHold hold;
    const nlsMsg* const message =
        getNlsGlobalObjectHandle()->catalogue.GetMsg(static_cast<unsigned int>(number));
    if (message)
        std::strcpy(response, message->response.c_str());
    return message ? 0 : -1;
}
