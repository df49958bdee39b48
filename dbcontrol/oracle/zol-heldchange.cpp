#include "dbcontrol/oracle/zol-heldchange.h"

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-heldchange";
// The script below waits as long.
constexpr std::chrono::minutes PATIENCE_WITH_CHANGES(15);

// Marks in the output: no line of sqlplus begins with a double quote. The first two stand in front
// of the answers to a change and to its reversal, the third one tells a reversal that is still to
// be done; all three name the reversal.
constexpr char BEGIN[] = "\"begin\" ";
constexpr char UNDO[] = "\"undo\" ";
constexpr char LEFT[] = "\"left\" ";
constexpr char END_OF_CHANGES[] = "\"end of changes\"\n";
constexpr char END_OF_LIST[] = "\"end of list\"\n";

// "cat <&4" waits until this process lets go or is gone. The first session makes the changes before
// that, and undoes all of them behind it, or ends at the first one that fails. The next ones undo
// what is left, one after the other for a day, unless the instance has ended (ORA-01034).
constexpr char HOLD[] = R"sh(
# Whatever ends this process may signal its children as well.
trap '' HUP INT QUIT TERM
exec 3>&1 4<&0

# The output stands in the file behind this script.
begin=$(wc -c </proc/self/fd/3)
output() {
    tail -c "+$begin" /proc/self/fd/3
}

# Reads from the output what has been begun and not been undone. An error of Oracle says that a
# change was not made, unless the connection was lost: ORA-03113 and its like. A suspension may
# have taken effect behind any error but a refusal, and to resume does no harm.
list_what_is_left() {
    output | awk '
        BEGIN                { failed = "^(SP2-|ORA-[^0]|ORA-0[^3])"
                               refused = "^(SP2-|ORA-(01031|01034|01109|65040):)" }
        /^"/                 { one = "" }
        sub(/^"begin" /, "") { one = $0; settled = /^alter system/ ? refused : failed; left[one] }
        sub(/^"undo" /, "")  { one = $0; settled = "^(System|Tablespace) altered|^ORA-01142:" }
        $0 ~ settled         { delete left[one] }
        END                  { for (one in left) print "\"left\" " one }
    '
}

printf '%s\n' "$made_by_others"
for try in $(seq 17280); do
    {
        printf %s "$changes"
        cat <&4
        printf '%s\n' "$reversals"
    } | {
        # A command in the background would get no input.
        exec 5<&0
        eval "$sqlplus <&5 >&3 2>&3 &"
        echo $!
        wait $! || echo "ERROR: sqlplus has ended with code $?" >&3
        echo '"end of changes"' >&3
    } | {
        read -r session
        cat <&4
        # Oracle finishes a change that it has begun, whether somebody waits for it or not.
        for second in $(seq 900); do
            output | grep -q '^"end of changes"' && break
            sleep 1
        done
        # Ends with the session, or kills one that hangs.
        timeout -s KILL "$patience" cat || kill -9 "$session"
    }
    left=$(list_what_is_left)
    printf '%s\n"end of list"\n' "$left"
    [ -n "$left" ] && ! output | grep -q ^ORA-01034: || break
    changes=$connect
    reversals=$(printf %s "$left" | sed 's/^"left" \(.*\)/prompt "undo" \1\n\1;/')
    [ "$try" = 1 ] || sleep 5
done
)sh";

ZOL_CString script(const ZOL_CString& sid, const ZOL_HeldChange::Statements& changes,
                   const ZOL_HeldChange::Statements& reversals, std::chrono::seconds patience) {
    const ZOL_CString connect = ZOL_sqlLogon("sysdba") +
                                ZOL_sqlBeginning("set define off\nset feedback on\nset flush on\n");
    ZOL_CString begin, undo, madeByOthers;
    for (size_t i = 0; i < reversals.size(); ++i) {
        if (changes.empty())
            madeByOthers += BEGIN + reversals[i] + "\n" + END_OF_CHANGES;
        else
            begin += ZOL_CString("prompt ") + BEGIN + reversals[i] + "\n" + changes[i] + ";\n";
        undo += ZOL_CString("prompt ") + UNDO + reversals[i] + "\n" + reversals[i] + ";\n";
    }
    const std::pair<const char*, ZOL_CString> variables[] = {
        {"sqlplus", ZOL_sqlplusCommand(sid, "-s /nolog")},
        {"patience", ZOL_System::toCString(patience.count())},
        {"connect", connect},
        {"made_by_others", madeByOthers},
        {"changes", connect + "whenever sqlerror exit 0\n" + begin + "prompt " + END_OF_CHANGES +
                        "whenever sqlerror continue\n"},
        {"reversals", undo}};
    ZOL_CString script;
    for (const auto& [name, value] : variables)
        script += ZOL_CString(name) + "=" + ZOL_shellQuoted(value) + "\n";
    return script + HOLD;
}

}  // namespace

ZOL_HeldChange::ZOL_HeldChange(const ZOL_CString& switchUserPrefix, const ZOL_CString& sid,
                               const Statements& changes, const Statements& reversals,
                               std::chrono::seconds patience)
    : mReversals(reversals),
      mPatience(patience),
      mSession(ZOL_UserCommand::behind(switchUserPrefix, script(sid, changes, reversals, patience),
                                       ZOL_UserCommand::OPEN_INPUT | ZOL_UserCommand::LANG_C)) {
    mSession.start();
    // Raises when the login has not come so far: nothing is changed then.
    waitFor("\n", mPatience);
}

void ZOL_HeldChange::waitFor(const char* mark, std::chrono::seconds patience) {
    using Clock = std::chrono::steady_clock;
    const unsigned long begin = mOutput.length();
    auto lastWord = Clock::now();
    bool isOver;
    do {
        ZOL_System::sleep(10);
        isOver = !isAtWork() || Clock::now() - lastWord > patience;
        const ZOL_CString output = mSession.outputSoFar();
        if (output.length() != mOutput.length())
            lastWord = Clock::now();
        mOutput = output;
    } while (!isOver && mOutput.index(mark, begin) < 0);
}

bool ZOL_HeldChange::isMade() {
    mOutput = "";
    waitFor(END_OF_CHANGES, PATIENCE_WITH_CHANGES);
    if (!mOutput.contains(END_OF_CHANGES))
        mOutput += "ERROR: sqlplus does not answer\n";
    mIsHeld = !ZOL_SqlAnswer::ofScript(mOutput).tellsError();
    return mIsHeld;
}

ZOL_HeldChange::Statements ZOL_HeldChange::undo() {
    mIsHeld = false;
    mOutput = mSession.outputSoFar();
    mSession.letGo();
    for (int session = 1; session <= 3; ++session)
        waitFor(END_OF_LIST, mPatience);
    ZOL_TRACE(APPLICATION_MIN, mOutput);
    Statements done;
    for (const ZOL_CString& reversal : mReversals)
        if (mOutput.contains(END_OF_LIST) && !lastSession().contains(LEFT + reversal + "\n"))
            done.push_back(reversal);
    return done;
}

// With the list behind it.
ZOL_CString ZOL_HeldChange::lastSession() const {
    const long end = mOutput.last(END_OF_LIST);
    const ZOL_CString output = end < 0 ? mOutput : mOutput(0, end);
    const long begin = output.last(END_OF_LIST);
    return begin < 0 ? output : output(begin);
}

bool ZOL_HeldChange::wasUndoneByOthers(const ZOL_CString& reversal) const {
    const long begin = mOutput.last(UNDO + reversal + "\n");
    return begin >= 0 &&
           mOutput(begin, mOutput.index("\n\"", begin) - begin).contains("\nORA-01142:");
}

ZOL_CString ZOL_HeldChange::complaints() const {
    ZOL_CString complaints;
    for (const ZOL_CString& line : ZOL_SqlAnswer::ofScript(lastSession()).lines())
        if (!line.isNull() && line[0] != '"' && !line.contains(" altered."))
            complaints += line + "\n";
    if (mOutput.contains(END_OF_LIST) && isAtWork())
        complaints += ZOL_NlsWrapper_getMessage(6226, "TRIED_FOR_A_DAY").toAscii();
    return complaints;
}
