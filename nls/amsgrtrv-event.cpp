// Messages for programs: a template with its inserts marked, and event records with typed items.
#include <cstring>
#include <optional>

#include "cu/bytes.h"
#include "cu/wide.h"
#include "nls/amsgrtrv.h"
#include "nls/arguments.h"
#include "nls/settings.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "nls/amsgrtrv";

// By severity code.
constexpr unsigned char EVENT_TYPES[] = {0, 7, 0, 0, 2, 3, 4, 5, 0};

// Appends the item of one insert. Numbers with a fraction have none; in a plain body strings have
// none either, and "%p" stands for a string that is to have one.
void addItem(std::string& items, const nlsConversion& how, bool plain, Arguments& args) {
    for (int i = 0; i < how.stars(); ++i)
        args.next<int>();
    if (how.type == NLS_DOUBLE) {
        args.next<double>();
    } else if (how.type == NLS_POINTER) {
        const void* const text = args.next<const void*>();
        TRACE(TR_EVENT && plain && how.letter == 'p', "   found pointer '%p'\n", text);
        if (!plain || how.letter == 'p')
            nlInsertItem(items, NLS_STRING, how.wide, text);
    } else {
        const int value =
            how.type == NLS_INT ? args.next<int>() : static_cast<int>(args.next<long>());
        const bool isUnsigned = plain && how.letter == 'u';
        if (isUnsigned)
            TRACE(TR_EVENT, "   found unsigned '%u'\n", static_cast<unsigned int>(value));
        else
            TRACE(TR_EVENT && plain, "   found int '%d'\n", value);
        if (!plain || how.letter != 'c')
            nlInsertItem(items, isUnsigned ? NLS_SHORT : NLS_LONG, 0, &value);
    }
}

std::string characterOf(int wide, const void* value) {
    if (!wide)
        return {*static_cast<const char*>(value)};
    const std::optional<std::string> narrowed = narrow({static_cast<const wchar_t*>(value), 1});
    TRACE(TR_EVENT && !narrowed, "nlInsertItem: item could not be converted to multibyte\n");
    return {narrowed ? narrowed->front() : '\0'};
}

std::string stringOf(int wide, const void* value) {
    if (!value)
        return {};
    return wide ? narrowAnyway(static_cast<const wchar_t*>(value))
                : static_cast<const char*>(value);
}

std::string numberOf(const void* value, std::size_t size) {
    unsigned char bytes[4];
    SetFour(bytes, *static_cast<const std::uint32_t*>(value));
    return {reinterpret_cast<const char*>(bytes) + sizeof bytes - size, size};
}

std::string itemData(short type, int wide, const void* value) {
    switch (type) {
        case NLS_CHAR:
            return characterOf(wide, value);
        case NLS_SHORT:
            return numberOf(value, 2);
        case NLS_LONG:
            return numberOf(value, 4);
        case NLS_STRING:
            return stringOf(wide, value);
        default:
            TRACE(TR_EVENT, "nlInsertItem: unsupported type %d\n", type);
            return {};
    }
}

void doublePercentSigns(std::string& text) {
    for (std::size_t at = 0; (at = text.find('%', at)) != std::string::npos; at += 2)
        text.insert(at, 1, '%');
}

}  // namespace

void nlInsertItem(std::string& items, short type, int wide, const void* value) {
    constexpr std::size_t HEAD = 4;
    constexpr std::size_t LONGEST = 0xFFFF - HEAD;
    const std::string data = itemData(type, wide, value).substr(0, LONGEST);
    unsigned char head[HEAD];
    SetTwo(head, static_cast<std::uint16_t>(data.size() + HEAD));
    SetTwo(head + 2, static_cast<std::uint16_t>(type));
    items.append(reinterpret_cast<const char*>(head), HEAD);
    items += data;
}

int nlsObject_t::nlEventMessage(eventLog_t* event, std::string& items, std::va_list list) {
    if (!nls_mutex) {
        items += "??????";
        return 0;
    }
    const CatalogueHold hold;
    const nlsMsg* const message = GetMsg(event->number);
    if (!message) {
        items += "?????";
        return 0;
    }
    event->type = EVENT_TYPES[message->severity];
    event->insertCount = static_cast<std::uint8_t>(message->body.inserts.size());
    const bool plain = message->body.kind == nlsBody::PLAIN;
    TRACE(plain && TR_ENTER && TR_DEBUG, "fastpath\n");
    Arguments args(list);
    for (const std::size_t position : message->body.order)
        addItem(items, message->body.inserts[position], plain, args);
    return 1;
}

std::string nlAPIOrderInsert(const nlsBody& body) {
    std::string text;
    for (const std::string& segment : body.segments) {
        if (&segment != &body.segments.front())
            text += '*';
        std::string shown = segment;
        if (body.kind == nlsBody::PLAIN)
            doublePercentSigns(shown);
        text += shown;
    }
    return text;
}

void nlapimsg(int number, char* to, unsigned char english) {
    if (!nls_mutex)
        return;
    const CatalogueHold hold;
    nlsObject_t& catalogue = getNlsGlobalObjectHandle()->catalogue;
    if (english)
        catalogue.setEnglishMsg();
    if (const nlsMsg* const message = catalogue.GetMsg(static_cast<unsigned int>(number)))
        std::strcpy(to,
                    (std::string(message->identifier()) + nlAPIOrderInsert(message->body)).c_str());
}
