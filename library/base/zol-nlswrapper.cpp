#include "library/base/zol-nlswrapper.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <memory>

#include "library/base/rqv-nlswrapper.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-mutex.h"

namespace {

constexpr char SOURCE[] = "zol-nlswrapper";

ZOL_Mutex gMsgMutex;
bool isInitialized = false;
std::atomic<ZOL_MsgContext*> pMsgContext = nullptr;

ZOL_MsgCatException catalogueFailure(const ZOL_CString& text) {
    return ZOL_MsgCatException(
        ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID, ZOL_WString(text, ZOL_WString::ascii)));
}

// The engine is one of the functions of rqv-nlswrapper.h; the inserts are its last arguments.
template <class Engine, class... Inserts>
ZOL_MsgString lookup(ZOL_MsgContext* context, Engine engine, int number, Inserts... inserts) {
    ZOL_LockGuard<ZOL_Mutex> guard(gMsgMutex);
    if (!isInitialized)
        throw catalogueFailure("missed to call ZOL_NlsWrapper_init");
    std::unique_ptr<char, void (*)(void*)> text(engine(number, inserts...), real_free);
    if (!text)
        return ZOL_MsgString();
    return ZOL_MsgString(number, ZOL_WString(text.get(), ZOL_WString::ascii), context);
}

}  // namespace

void ZOL_NlsWrapper_init(const char* catalogue, const char* directory, bool force,
                         ZOL_MsgContext* context) {
    ZOL_LockGuard<ZOL_Mutex> guard(gMsgMutex);
    if (isInitialized && !force)
        return;
    // Also without a catalogue: lookups then answer with empty texts, and failures keep their
    // class.
    isInitialized = true;
    pMsgContext = context;
    int rc = rqv_NlsWrapper_init(catalogue, directory);
    if (rc != 0) {
        ZOL_CString text = ZOL_CString("Unable to open the message repository '") + directory +
                           "/EN_US/" + catalogue + "'.  rc = ";
        throw catalogueFailure(text.append(static_cast<long>(rc)) + "\n");
    }
}

void ZOL_NlsWrapper_cleanup() {
    ZOL_LockGuard<ZOL_Mutex> guard(gMsgMutex);
    rqv_NlsWrapper_cleanup();
}

ZOL_MsgString ZOL_NlsWrapper_lookup(int number, const char* key, ...) {
    va_list inserts;
    va_start(inserts, key);
    ZOL_MsgString message = lookup(pMsgContext, rqv_NlsWrapper_getMessage, number, inserts);
    va_end(inserts);
    return message;
}

ZOL_MsgString ZOL_NlsWrapper_lookupEnglish(int number, const char* key, ...) {
    va_list inserts;
    va_start(inserts, key);
    ZOL_MsgString message = lookup(pMsgContext, rqv_NlsWrapper_getEngMessage, number, inserts);
    va_end(inserts);
    return message;
}

ZOL_MsgString ZOL_NlsWrapper_getMessageNoInserts(int number) {
    return lookup(pMsgContext, rqv_NlsWrapper_getMessageNoInserts, number);
}

ZOL_MsgString ZOL_NlsWrapper_getVMessage(int number, va_list inserts) {
    return lookup(nullptr, rqv_NlsWrapper_getMessage, number, inserts);
}

ZOL_WString ZOL_NlsWrapper_translate(char severity, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    char* text = nullptr;
    int length = vasprintf(&text, format, arguments);
    va_end(arguments);
    if (length < 0)
        throw ZOL_OutOfMemoryException(SOURCE, __LINE__);
    std::unique_ptr<char, void (*)(void*)> owner(text, std::free);
    ZOL_CString message("PXL____");
    message.append(severity).append(' ').append(text, length);
    return ZOL_WString(message, ZOL_WString::ascii);
}

int ZOL_NlsWrapper_getMsgDestination(int number) {
    ZOL_LockGuard<ZOL_Mutex> guard(gMsgMutex);
    return rqv_NlsWrapper_getMsgDestination(number);
}

ZOL_MsgCatException::ZOL_MsgCatException(const ZOL_MsgString& message, LOGMODE logMode)
    : ZOL_Exception(message, logMode) {}
