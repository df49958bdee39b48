#include "dbcontrol/oracle/zol-heldchange.h"

#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

// Stands behind the answer to the change, and at the end. No name in Oracle holds a double quote.
constexpr char END[] = "\"\"end of answer\"\"";

ZOL_SqlAnswer answerIn(const ZOL_CString& output) {
    const long end = output.index(END);
    return ZOL_SqlAnswer::ofScript(end < 0 ? output : output(0, end));
}

// Between the two parts cat reads from this process, until it lets go or is gone. A signal that
// ends it may reach all that it has started.
ZOL_CString session(const ZOL_CString& sid, const ZOL_CString& change,
                    const ZOL_CString& reversal) {
    const ZOL_CString pause = ZOL_CString("prompt ") + END + "\n";
    const ZOL_CString script =
        ZOL_sqlScript(ZOL_DATABASE_SCRIPT, "sysdba", 0, true,
                      "set flush on\nset feedback on\nwhenever sqlerror exit 2;\n" + change +
                          pause + "whenever sqlerror continue;\n" + reversal);
    const unsigned long end = script.index(pause) + pause.length();
    return "trap '' HUP INT QUIT TERM\n{ printf %s " + ZOL_shellQuoted(script(0, end)) +
           "; cat; printf %s " + ZOL_shellQuoted(script(end)) + "; } | {\n" +
           ZOL_sqlplusCommand(sid, "-s /nolog") + "\necho " + ZOL_shellQuoted(END) + "\n}";
}

}  // namespace

ZOL_HeldChange::ZOL_HeldChange(const ZOL_CString& switchUserPrefix, const ZOL_CString& sid,
                               const ZOL_CString& change, const ZOL_CString& reversal)
    : mSession(ZOL_UserCommand::behind(switchUserPrefix, session(sid, change, reversal),
                                       ZOL_UserCommand::OPEN_INPUT)) {
    mSession.start();
}

ZOL_SqlAnswer ZOL_HeldChange::answer(std::chrono::seconds patience) const {
    const auto end = std::chrono::steady_clock::now() + patience;
    bool isOver;
    ZOL_CString text;
    do {
        ZOL_System::sleep(10);
        isOver = !mSession.isRunning() || std::chrono::steady_clock::now() > end;
        text = mSession.outputSoFar();
    } while (!isOver && !text.contains(END));
    return answerIn(text);
}

ZOL_SqlAnswer ZOL_HeldChange::takeBack() {
    mSession.run();
    return answerIn(mSession.outputBehind(END));
}
