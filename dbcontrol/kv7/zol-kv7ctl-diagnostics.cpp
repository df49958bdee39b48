// Reports what the client library says about a call. Its warnings are errors in the log as well.
#include <algorithm>
#include <climits>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";
constexpr int NO_DATA = 100;
constexpr int LINE_WIDTH = 80;

// A text written by the library, with its end.
struct Text {
    static constexpr int SIZE = 1024;

    char text[SIZE + 1] = {};
    int length = 0;
};

ZOL_CString number(long value) {
    return ZOL_System::toCString(value);
}

void report(int code, const char* appMessage, int line, const char* file,
            const ZOL_CString& details) {
    const char* kind = code < 0 ? "error" : "warning";
    const ZOL_CString text = ZOL_cstringize(ZOL_wrapped_ostringstream().s()
                                            << "\n---- " << kind << " report ----\n"
                                            << "  app. message      = " << appMessage << "\n"
                                            << "  line              = " << line << "\n"
                                            << "  file              = " << file << "\n"
                                            << details << "--- end " << kind << " report ---\n");
    ZOL_TRACE(APPLICATION_MAX, text);
    ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(6825, "HVT6825E", text.data()));
}

void traceTokens(const sqlca& status) {
    const int length = std::clamp<int>(status.tokenLength, 0, sizeof status.tokens);
    ZOL_TRACE(APPLICATION_MAX, ZOL_System::hexdump(status.tokens, length, true));
    ZOL_TRACE(APPLICATION_MAX, ZOL_CString(status.tokens, length).replaceAll("\xff", " "));
}

}  // namespace

bool ZOL_KV7Ctl::SqlInfoPrint(const char* appMessage, int line) {
    return SqlInfoPrint(appMessage, &mSqlca, line, SOURCE) == 0;
}

int ZOL_KV7Ctl::SqlInfoPrint(const char* appMessage, sqlca* status, int line, const char* file) {
    ZOL_OPERATION(APPLICATION_MIN);
    const int code = status->sqlcode;
    ZOL_TRACE(APPLICATION_MAX, "sqlcode=" << code);
    if (code == 0 || code == NO_DATA) {
        mSqlca = {};
        return 0;
    }
    traceTokens(*status);

    Text message, state;
    message.length = p_sqlaintp(message.text, Text::SIZE, LINE_WIDTH, "kv7sql.mo", status);
    state.length = p_sqlogstt(state.text, Text::SIZE, LINE_WIDTH,
                              ZOL_CString(status->sqlstate, sizeof status->sqlstate).data());
    ZOL_CString details = "  SQLCODE           = " + number(code) + "\n";
    for (const Text& text : {message, state})
        if (text.length > 0)
            details += ZOL_CString(text.text) + "\n";
    report(code, appMessage, line, file, details);
    return code < 0;
}

void ZOL_KV7Ctl::HandleInfoPrint(short handleType, int handle, short returnCode,
                                 const char* appMessage, int line) {
    HandleInfoPrint(handleType, handle, returnCode, appMessage, line, SOURCE);
}

int ZOL_KV7Ctl::HandleInfoPrint(short handleType, int handle, short returnCode,
                                const char* appMessage, int line, const char* file) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Success, also with information, still executing, data needed, no data.
    for (int harmless : {0, 1, 2, 99, 100})
        if (returnCode == harmless)
            return 0;
    HandleLocationPrint(returnCode, appMessage, line, file);
    if (returnCode == -2)
        return 1;
    if (returnCode != -1)
        return 3;
    HandleDiagnosticsPrint(handleType, handle, appMessage, line, file);
    return 2;
}

int ZOL_KV7Ctl::HandleDiagnosticsPrint(short handleType, int handle, const char* appMessage,
                                       int line, const char* file) {
    ZOL_OPERATION(APPLICATION_MIN);
    char state[6 + 1] = {};
    int nativeError = 0;
    char message[1025 + 1] = {};
    short length = 0;
    for (short record = 1; record < SHRT_MAX; ++record) {
        if (p_SQLGetDiagRec(handleType, handle, record, state, &nativeError, message, 1025,
                            &length) != 0)
            break;
        report(nativeError, appMessage, line, file,
               "  SQLSTATE          = " + ZOL_CString(state) + "\n" +
                   "  Native Error Code = " + number(nativeError) + "\n" + message);
    }
    return nativeError;
}

void ZOL_KV7Ctl::HandleLocationPrint(short returnCode, const char* appMessage, int line,
                                     const char* file) {
    ZOL_TRACE(APPLICATION_MAX, "  sqlrc             = " << returnCode);
    ZOL_TRACE(APPLICATION_MAX, "  appMsg            = " << appMessage);
    ZOL_TRACE(APPLICATION_MAX, "  line              = " << line);
    ZOL_TRACE(APPLICATION_MAX, "  file              = " << file);
}
