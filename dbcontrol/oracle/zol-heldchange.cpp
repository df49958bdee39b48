#include "dbcontrol/oracle/zol-heldchange.h"

#include <algorithm>

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-heldchange";

// All that a session announces begins with a double quote, and no other line does. Behind the first
// two stands the statement that undoes a change, and below it what Oracle has answered.
constexpr char CHANGE[] = "\"change\" ";
constexpr char UNDO[] = "\"undo\" ";
// A site may let sqlplus say anything before the answer follows.
constexpr char LOGON[] = "\"logon\"";
constexpr char END[] = "\"end of changes\"";
constexpr char CONFIRMED[] = " altered.";
// Below it stands what is left to do.
constexpr char LEFT[] = "\"left\"";
// It may take longer than anybody wants to wait.
constexpr char UNFINISHED[] = "\"unfinished\"";

// The first part of the pipeline tells the session what to do, the second one runs it, and the
// third one takes its place where it fails. They know from the end of the input when to undo the
// changes, and from the output what is left to do. A signal that ends this process may reach them
// all.
constexpr char HOLD[] = R"sh(
trap '' HUP INT QUIT TERM
exec 3>&1 4<&0

# Prints what is left to do. A change that Oracle has refused may have been made all the same, so
# undoing it is tried once.
undo() {
    awk '
        /^"/ { kind = $1; reversal = substr($0, length(kind) + 2) }
        /^"change" / || /^"undo" / && reversal in left { left[reversal] = NR; at[NR] = reversal }
        kind == "\"change\"" && /^(ORA-01034|ORA-01146|SP2-0640):/ { delete left[reversal] }
        kind == "\"change\"" && /^ORA-/ && !/^ORA-031/ { refused[reversal] }
        kind == "\"undo\"" && / altered\.|^ORA-01142:/ { delete left[reversal] }
        kind == "\"undo\"" && /^ORA-/ && reversal in refused { delete left[reversal] }
        END {
            for (line = 1; line <= NR; ++line)
                if (line in at && left[at[line]] == line)
                    printf "prompt \"undo\" %s\n%s;\n", at[line], at[line]
        }
    ' /proc/self/fd/3
}
has() { grep -q "^$1" /proc/self/fd/3; }
end() { has "$end" || printf 'ERROR: sqlplus %s\n%s\n' "$1" "$end" >&3; }
tell() { echo "$left"; undo | sed 's/^/"/'; }

printf %s "$made" | sed 's/^/"change" /'
{
    printf %s "$changes"
    cat <&4
    until has "$end"; do sleep .1; done
    undo
} 2>/dev/null | {
    exec 5<&0
    echo "$logon" >&3
    eval "$sqlplus <&5 >&3 &"
    echo $!
    wait
    end 'has ended'
} | {
    read -r session
    tenths=0
    until has "$end" || [ $tenths = "$patience" ]; do sleep .1; tenths=$((tenths + 1)); done
    end 'does not answer'
    cat <&4

    before=$(undo)
    until timeout -s KILL 10 cat; do
        now=$(undo)
        [ "$now" != "$before" ] || break
        before=$now
    done
    pause=0 waited=0
    while [ -n "$(undo)" ] && ! has ORA-01034: && [ $waited -lt 90000 ]; do
        sleep $pause
        echo "$logon"
        { echo "$beginning"; undo; } | timeout -s KILL $((10 * pause + 10)) sh -c "$sqlplus" 2>&3
        if [ $? = 137 ]; then
            echo 'ERROR: sqlplus did not finish'
            waited=$((waited + 10 * pause + 10))
        fi
        waited=$((waited + pause))
        pause=$((pause < 10 ? pause + 1 : 10))
        [ $waited -lt 20 ] || { tell; echo "$unfinished"; }
    done
    tell
    timeout -s KILL 1 cat || { kill -9 "$session"; echo "$unfinished"; }
} >&3 2>/dev/null
)sh";

ZOL_CString lines(const ZOL_HeldChange::Statements& statements) {
    ZOL_CString text;
    for (const ZOL_CString& statement : statements)
        text += statement + "\n";
    return text;
}

ZOL_CString script(const ZOL_CString& sid, const ZOL_HeldChange::Statements& changes,
                   const ZOL_HeldChange::Statements& reversals, std::chrono::seconds patience) {
    const ZOL_CString beginning =
        ZOL_sqlLogon("sysdba") +
        ZOL_sqlBeginning("set define off\nset feedback on\nset flush on\n");
    ZOL_CString sql = beginning;
    for (size_t i = 0; i < changes.size(); ++i)
        sql += ZOL_CString("prompt ") + CHANGE + reversals[i] + "\n" + changes[i] + ";\n";
    sql += ZOL_CString("prompt ") + END + "\n";
    const std::pair<const char*, ZOL_CString> variables[] = {
        {"beginning", beginning},
        {"changes", sql},
        {"made", changes.empty() ? lines(reversals) : ZOL_CString()},
        {"sqlplus", ZOL_sqlplusCommand(sid, "-s /nolog")},
        {"patience", ZOL_System::toCString(10 * patience.count())},
        {"logon", LOGON},
        {"end", END},
        {"left", LEFT},
        {"unfinished", UNFINISHED}};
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
      mSession(ZOL_UserCommand::behind(switchUserPrefix, script(sid, changes, reversals, patience),
                                       ZOL_UserCommand::OPEN_INPUT | ZOL_UserCommand::LANG_C)) {
    mSession.start();
}

void ZOL_HeldChange::waitFor(const char* line) {
    const unsigned long begin = mOutput.length();
    bool isOver;
    do {
        ZOL_System::sleep(10);
        isOver = !isAtWork();
        mOutput = mSession.outputSoFar();
    } while (!isOver && mOutput.index(line, begin) < 0);
}

bool ZOL_HeldChange::isMade() {
    waitFor(END);
    return std::all_of(mReversals.begin(), mReversals.end(), [this](const ZOL_CString& reversal) {
        return answerTo(CHANGE, reversal).contains(CONFIRMED);
    });
}

void ZOL_HeldChange::undo() {
    mIsHeld = false;
    mSession.letGo();
    waitFor(UNFINISHED);
    ZOL_TRACE(APPLICATION_MIN, mOutput);
}

// The last one.
ZOL_CString ZOL_HeldChange::answerTo(const char* kind, const ZOL_CString& reversal) const {
    const ZOL_CString announcement = kind + reversal + "\n";
    const long begin = mOutput.last(announcement);
    if (begin < 0)
        return "";
    const ZOL_CString answer = mOutput(begin + announcement.length() - 1);
    return answer(0, answer.index("\n\""));
}

bool ZOL_HeldChange::isLeft(const ZOL_CString& reversal) const {
    const bool isOurs =
        std::find(mReversals.begin(), mReversals.end(), reversal) != mReversals.end();
    const long list = mOutput.last(LEFT);
    return !isOurs || list < 0 || mOutput.index("\n\"" + reversal + ";", list) >= 0;
}

bool ZOL_HeldChange::wasUndoneByOthers(const ZOL_CString& reversal) const {
    return answerTo(CHANGE, reversal).contains(CONFIRMED) &&
           answerTo(UNDO, reversal).contains("\nORA-01142:");
}

ZOL_CString ZOL_HeldChange::complaints() const {
    const long logon = mOutput.last(LOGON);
    ZOL_CString complaints;
    for (const ZOL_CString& line : ZOL_SqlAnswer::ofScript(mOutput(logon < 0 ? 0 : logon)).lines())
        if (!line.isNull() && line[0] != '"' && !line.contains(CONFIRMED))
            complaints += line + "\n";
    if (!mIsHeld && isAtWork())
        complaints += ZOL_NlsWrapper_getMessage(6226, "TRIED_FOR_A_DAY").toAscii();
    return complaints;
}
