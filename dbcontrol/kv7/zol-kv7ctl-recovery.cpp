// What a copied database needs before it can be used: the tools initialise it, roll it forward and
// change its configuration.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7partitions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

bool containsAny(const ZOL_CString& output, const char* one, const char* other) {
    return output.contains(one) || output.contains(other);
}

void writeToolOutput(const ZOL_CString& output) {
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6538, "HVT6538X", output.data()));
}

}  // namespace

void ZOL_KV7Ctl::doIniDB(ZOL_CString& output) {
    ZOL_OPERATION(APPLICATION_MIN);
    readKv7NodesCfg();
    const ZOL_Kv7Partitions partitions(mPartitionList);
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
        6508, "HVT6508I", partitions.names().data(), mDBName.data(), "standby"));
    const auto initialise = [this](const ZOL_CString&) {
        return "kv7inidb " + ZOL_shellWord(mDBName) + " as ntr standby";
    };
    runOnPartitions(partitions, initialise, output);
}

void ZOL_KV7Ctl::runOnPartitions(const ZOL_Kv7Partitions& partitions,
                                 const std::function<ZOL_CString(const ZOL_CString&)>& commandFor,
                                 ZOL_CString& output) const {
    output = "";
    const auto outcome = partitions.forEach([&](const ZOL_CString& partition) {
        ZOL_CString tool = commandFor(partition);
        if (!partitions.isWhole(partition))
            tool = ZOL_onKv7Partition(partition, tool + " 2>&1 ");
        ZOL_UserCommand run(tool, mUser, ZOL_UserCommand::LANG_C);
        const int rc = run.run();
        output = run.output();
        return rc == 0 && !ZOL_hasKv7PartitionFailed(output);
    });
    if (!outcome.done.isNull())
        ZOL_DefaultLog::writeMessage(
            ZOL_NlsWrapper_getMessage(6510, "HVT6510I", outcome.done.data(), mDBName.data()));
    if (!outcome.failed.isNull())
        writeToolOutput(output);
    requireNoFailure(outcome.failed);
}

void ZOL_KV7Ctl::requireNoFailure(const ZOL_CString& failedPartition) const {
    if (!failedPartition.isNull())
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6509, "HVT6509E", failedPartition.data(), mDBName.data()));
}

void ZOL_KV7Ctl::doRollforwardDB(ZOL_CString& output) {
    ZOL_OPERATION(APPLICATION_MIN);
    readKv7NodesCfg();
    ZOL_DefaultLog::writeMessage(
        ZOL_NlsWrapper_getMessage(1165, "REVOVER_DATABASE", mDBName.data()));
    const ZOL_CString command = (mIsMultiPartition ? "kv7 terminate ; KV7NODE= ; " : "") +
                                ("kv7 rollforward db " + ZOL_shellWord(mDBName));
    const auto succeeds = [&](const char* how, ZOL_CString& answer) {
        ZOL_UserCommand rollForward(command + how, mUser, ZOL_UserCommand::LANG_C);
        const int rc = rollForward.run();
        answer = rollForward.output();
        return rc == 0 ||
               // There is nothing to roll forward, or nothing any more.
               containsAny(answer, "SQL1260N", "SQL1261N");
    };

    ZOL_CString answer;
    if (succeeds(" to end of logs and stop", answer))
        return;
    // It cannot go on to the end of the logs: what it has recovered until then must do.
    if (containsAny(answer, "SQL1273N", "SQL1268N")) {
        ZOL_CString secondAnswer;
        if (succeeds(" stop", secondAnswer))
            return;
        answer += "\n" + secondAnswer;
    }
    output = answer;
    writeToolOutput(output);
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1059, "DB_RECOVERY_FAILED", mDBName.data()));
}

void ZOL_KV7Ctl::doUpdateDbCfg(ZOL_CString parameter, ZOL_CString value) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_KV7Ctl::doUpdateDbCfg(" << parameter << ", " << value << ")");
    readKv7NodesCfg();
    const ZOL_Kv7Partitions partitions(mPartitionList);
    const ZOL_CString setting =
        ZOL_shellWord(mDBName) + " using " + ZOL_shellWord(parameter) + " " + ZOL_shellWord(value);
    const auto outcome = partitions.forEach([&](const ZOL_CString& partition) {
        const ZOL_CString command =
            partitions.isWhole(partition)
                ? "kv7 update db cfg for  " + setting
                : ZOL_onKv7Partition(partition, "kv7 update db cfg for " + setting);
        ZOL_UserCommand update(command, mUser, ZOL_UserCommand::LANG_C);
        int code = update.run();
        if (code == 0 && !ZOL_hasKv7PartitionFailed(update.output()))
            return true;
        if (code == 0)
            code = ZOL_getKv7PartitionCode(update.output());
        ZOL_DefaultLog::writeMessage(
            ZOL_NlsWrapper_getMessage(6572, "ERROR_FROM_SHELL_COMMAND", code, command.data(),
                                      update.output().data(), update.loginOutput().data()));
        return false;
    });
    if (!outcome.done.isNull())
        ZOL_DefaultLog::writeMessage(
            ZOL_NlsWrapper_getMessage(6625, "CHANGED_DB_CFG", parameter.data(), value.data(),
                                      outcome.done.data(), mDBName.data()));
    if (!outcome.failed.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6624, "FAILURE_TO_CHANGE_DB_CFG",
                                                      parameter.data(), value.data(),
                                                      outcome.failed.data(), mDBName.data()));
}
