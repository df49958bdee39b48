#include "nls/codeset.h"

#include <strings.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <cwchar>
#include <new>
#include <string_view>

#include "cu/text.h"
#include "cu/wide.h"
#include "nls/settings.h"
#include "ut/trace.h"

int logMsgCodepage = 0;
int msgReposCodepage = 0;
int displayCodepage = 0;
int inputCodepage = 1;
psNlsInfo_t* psNlsInfo = nullptr;

namespace {

constexpr char SOURCE[] = "nls/codeset";
const iconv_t NOT_OPENED = reinterpret_cast<iconv_t>(-1);

bool isOneOf(const char* name, std::initializer_list<const char*> names) {
    return std::any_of(names.begin(), names.end(),
                       [name](const char* other) { return strcasecmp(name, other) == 0; });
}

int codePageId() {
    if (isOneOf(CodePage, {"ISO8859-1", "ISO-8859-1"}))
        return 819;
    return isOneOf(CodePage, {"IBM850", "IBM-850", "CP850"}) ? 850 : 367;
}

// Length of the UTF-8 character that begins the text, valid or not.
std::size_t characterLength(std::string_view text) {
    std::size_t length = 1;
    while (length < text.size() && (text[length] & 0xC0) == 0x80)
        ++length;
    return length;
}

}  // namespace

int psNlsInit() {
    if (psNlsInfo)
        return 0;
    psNlsInfo = new (std::nothrow) psNlsInfo_t;
    if (!psNlsInfo)
        return -1;
    CodePageId = codePageId();
    const bool needsUtf8 =
        !isOneOf(CodePage, {"UTF-8", "UTF8"}) && std::strcmp(Language, "en_US") != 0;
    *psNlsInfo = {iconv_open("UCS-2", CodePage),
                  iconv_open(CodePage, "UCS-2"),
                  {NOT_OPENED, NOT_OPENED},
                  needsUtf8 ? iconv_open(CodePage, "UTF-8") : nullptr};
    return 0;
}

int psNlsTerm() {
    if (!psNlsInfo)
        return 0;
    for (const iconv_t handle :
         {psNlsInfo->localToUcs, psNlsInfo->ucsToLocal, psNlsInfo->utf8ToLocal})
        if (handle && handle != NOT_OPENED)
            iconv_close(handle);
    delete psNlsInfo;
    psNlsInfo = nullptr;
    return 0;
}

int psUTF8ToLocal(const char* text, std::size_t length, char* out, std::size_t size,
                  std::size_t* written) {
    char* input = const_cast<char*>(text);
    char* output = out;
    std::size_t left = length;
    std::size_t room = size > 0 ? size - 1 : 0;
    iconv(psNlsInfo->utf8ToLocal, nullptr, nullptr, nullptr, nullptr);
    while (iconv(psNlsInfo->utf8ToLocal, &input, &left, &output, &room) ==
               static_cast<std::size_t>(-1) &&
           errno != E2BIG && left > 0 && room > 0) {
        const std::size_t skipped = characterLength({input, left});
        input += skipped;
        left -= skipped;
        *output++ = '_';
        --room;
    }
    if (size > 0)
        *output = '\0';
    TRACE(TR_NLS, " In remainder %zu Out count %zu \n   InBuf '%s', \n  outBuf '%s'\n", left, room,
          text, out);
    if (left > 0) {
        TRACE(TR_NLS, " inBuf is not completely consumed\n");
        return -1;
    }
    *written = static_cast<std::size_t>(output - out);
    return 0;
}

int psUcsToLocal(const wchar_t* text, wchar_t* out, std::size_t size) {
    if (size == 0)
        return 0;
    return psUcsToLocal(text, std::min(std::wcslen(text), size - 1), out, size);
}

int psUcsToLocal(const wchar_t* text, std::size_t length, wchar_t* out, std::size_t) {
    std::wmemmove(out, text, length);
    out[length] = L'\0';
    return 0;
}

int psUcsToLocal(const wchar_t* text, char* out, std::size_t size) {
    copyNarrow(out, size, text);
    return 0;
}

int psUcsToLocal(const wchar_t* text, std::size_t, char* out, std::size_t size) {
    return psUcsToLocal(text, out, size);
}

int psLocalToUcs(const wchar_t* text, std::size_t length, wchar_t* out, std::size_t size,
                 std::size_t* bytes) {
    *bytes = length * sizeof *out;
    return psUcsToLocal(text, length, out, size);
}

int psLocalToUcs(const char* text, std::size_t, wchar_t* out, std::size_t size,
                 std::size_t* bytes) {
    const std::size_t characters = std::mbstowcs(out, text, size);
    const bool valid = characters != static_cast<std::size_t>(-1);
    *bytes = valid ? characters * sizeof *out : 0;
    return valid ? 0 : -1;
}

void psStrLower(char* text) {
    StrLower(text);
}

void psStrUpper(char* text) {
    StrUpper(text);
}

unsigned long long psStrToUll(const char* text, char** end, int base) {
    return StrToUll(text, end, base);
}

unsigned long long psStrToUll(const wchar_t* text, wchar_t** end, int base) {
    return StrToUll(text, end, base);
}

long long psStrToLL(const char* text, char** end, int base) {
    return StrToLL(text, end, base);
}

long long psStrToLL(const wchar_t* text, wchar_t** end, int base) {
    return StrToLL(text, end, base);
}

unsigned long psStrToUl(const char* text, char** end, int base) {
    return StrToUl(text, end, base);
}

unsigned long psStrToUl(const wchar_t* text, wchar_t** end, int base) {
    return StrToUl(text, end, base);
}

int psSetCodePage(int) {
    return 0;
}

void psInputCPToAnsi(char*, int) {}

char* psConvertOemString(char* text) {
    return text;
}

int psDoesWcsMapToMbs(const wchar_t*) {
    return 1;
}

int psUcsToLocalIconv(const wchar_t*, char*, std::size_t) {
    return 0;
}

int psLocalToUcsIconv(const char*, wchar_t*, std::size_t) {
    return 0;
}

int psNlsInitOldConverters() {
    return 0;
}

int cvtFromWide(const wchar_t*, char*, std::size_t) {
    return -1;
}

int cvtToWide(const char*, wchar_t*, std::size_t) {
    return -1;
}
