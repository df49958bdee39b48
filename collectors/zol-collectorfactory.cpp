/*
 * Keeps one factory per process that works out which database environment a user has, makes the
 * matching collectors on demand and hands out plain pointers to them. instance() first tries to
 * rebuild the factory from the state file and otherwise starts with an empty one; save() writes it
 * back. The environment and the collectors must stay in step, because reading the file back uses
 * both to choose the type of what follows. Questions about the environment go through
 * environmentOf, which answers for a second user without touching what is stored.
 */
#include "collectors/zol-collectorfactory.h"

#include <optional>

#include "collectors/zol-collectorkv7.h"
#include "collectors/zol-collectororacleasm.h"
#include "collectors/zol-collectororaclesap.h"
#include "collectors/zol-collectoroskv7.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-keptlogins.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-statefile.h"

namespace {

constexpr char SOURCE[] = "zol-collectorfactory";

// Live as long as the factory.
std::optional<ZOL_KeptLogins> logins;

// Returns an environment other than UNDECIDED and stores nothing, so it can also be asked about a
// user whose facts are not kept here.
int findEnvironment(const ZOL_CheckerCmdline& params) {
    using Factory = ZOL_CollectorFactory;
    // Only for KV7 databases a run starts others.
    if (params.isRecursive())
        return Factory::KV7;
    const ZOL_CString user = params.getUser();
    // Asked first, because the login that answers it tells the rest as well.
    const bool hasSap = ZOL_CollectorApplication::isSapInstance(user);
    const bool ownsKv7 = ZOL_CollectorApplication::isKv7Instance(user);
    const bool ownsOracle = ZOL_CollectorApplication::isOracleInstance(user);
    // Equal answers mean neither kind or both: false/false and true/true give QEB, while
    // true/false goes on to KV7 or KV7_SAP. SAP alone therefore does not make an environment.
    if (ownsKv7 == ownsOracle)
        return Factory::QEB;
    if (hasSap)
        return ownsKv7 ? Factory::KV7_SAP : Factory::ORACLE_SAP;
    return ownsKv7 ? Factory::KV7 : Factory::ORACLE;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorFactory);

// The order must follow the enum Environment: ORACLE_SAP is 3 and gives "Oracle-SAP", KV7_SAP is 5
// and gives "KV7-SAP".
const ZOL_CString ZOL_CollectorFactory::APPENVIRONMENT_NAME[] = {"unavailable", "KV7", "Oracle",
                                                                 "Oracle-SAP",  "QEB", "KV7-SAP"};
const ZOL_CString ZOL_CollectorFactory::ENVIRONMENT = "KDRXRBENVIRONMENT";
ZOL_CollectorFactory* ZOL_CollectorFactory::pSingleton = nullptr;

ZOL_CollectorFactory::ZOL_CollectorFactory() {}

// Collectors are cloned, not shared, because each factory owns its own. A collector that is absent
// stays absent in the copy.
ZOL_CollectorFactory::ZOL_CollectorFactory(const ZOL_CollectorFactory& other)
    : ZOL_Serializable(other), mAppEnvironment(other.mAppEnvironment), mOwner(other.mOwner) {
    if (other.mpKv7Collector.isValid())
        mpKv7Collector = other.mpKv7Collector->clone();
    if (other.mpOracleCollector.isValid())
        mpOracleCollector = other.mpOracleCollector->clone();
    if (other.mpOsCollector.isValid())
        mpOsCollector = other.mpOsCollector->clone();
}

// Defined here because the header only declares the collector types, and the owning pointers need
// them complete to delete them.
ZOL_CollectorFactory::~ZOL_CollectorFactory() noexcept(false) {}

ZOL_CollectorFactory& ZOL_CollectorFactory::instance() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Also runs again after saveAndDelete, which resets the logins together with the factory.
    if (!logins)
        logins.emplace(
            std::vector<std::string>{"$KV7INSTANCE", "$ORACLE_SID", "$SAPDATA_HOME", "$PATH"});
    if (!pSingleton)
        pSingleton = restore();
    if (!pSingleton)
        pSingleton = new ZOL_CollectorFactory;
    return *pSingleton;
}

// Null means that there is nothing to take over: no variable, no text, or an error that has been
// logged. The caller then starts with an empty factory, so a bad state file costs a new collection
// but does not end the run.
ZOL_CollectorFactory* ZOL_CollectorFactory::restore() {
    const ZOL_CString stateFile = ZOL_System::getenv(ENVIRONMENT);
    if (stateFile.isNull())
        return nullptr;
    try {
        const ZOL_CString text = ZOL_readStateFile(stateFile);
        if (text.isNull())
            return nullptr;
        ZOL_TRACE_VALUE(APPLICATION_MIN, text.data());
        // The object has an owner while it is cast, so a failing cast does not leak it. The last
        // pop gives up ownership, which passes to pSingleton.
        const ZOL_OnlyPointer<ZOL_Serializable> object(ZOL_StringSerialization(text).pop());
        return cast(object).pop();
    } catch (const ZOL_FileIOException& e) {
        ZOL_DefaultLog::writeMessage(e.getMessage());
    } catch (const ZOL_Exception& e) {
        ZOL_TRACE(APPLICATION_MIN, e.getMessage().toAscii());
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(6578, "DAMAGED_FACTS", stateFile.data()));
    }
    return nullptr;
}

void ZOL_CollectorFactory::save() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString stateFile = ZOL_System::getenv(ENVIRONMENT);
    // Without a factory there are no facts to write. None is created here, unlike in instance().
    if (!pSingleton || stateFile.isNull())
        return;
    ZOL_StringSerialization stream;
    stream.push(pSingleton);
    ZOL_writeStateFile(stateFile, stream.getData());
}

void ZOL_CollectorFactory::saveAndDelete(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Saving must come before the delete, since save() serializes pSingleton. Pointers handed out
    // by the create methods dangle after this call.
    if (!params.isRecursive())
        save();
    delete pSingleton;
    pSingleton = nullptr;
    logins.reset();
}

void ZOL_CollectorFactory::determineAppEnvironment(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Somebody without a database may have got one since.
    const bool isKnown = mAppEnvironment != UNDECIDED && mAppEnvironment != QEB;
    // A change of user also leads to a new decision. The state file does not carry mOwner, so a
    // restored factory without a database collector has no owner yet and decides again.
    if (isKnown && owner() == params.getUser())
        return;
    mAppEnvironment = findEnvironment(params);
    mOwner = params.getUser();
    ZOL_TRACE_VALUE(APPLICATION_MIN, mAppEnvironment);
}

// A question about another user leaves the facts, and the environment they belong to, as they are.
int ZOL_CollectorFactory::environmentOf(ZOL_CheckerCmdline& params) {
    // Overwriting mAppEnvironment here would part it from the collector that is kept. With the
    // facts of an Oracle-SAP owner, a question about a KV7 user would leave KV7 stored beside an
    // Oracle collector, and readFields would then read that one as the wrong type.
    if (application() && owner() != params.getUser())
        return findEnvironment(params);
    determineAppEnvironment(params);
    return mAppEnvironment;
}

ZOL_CString ZOL_CollectorFactory::getAppEnvironment(ZOL_CheckerCmdline& params) {
    // The index is in range: findEnvironment returns members of the enum, and readFields refuses
    // numbers outside it. "unavailable" does not come out here, because UNDECIDED is replaced
    // first.
    return APPENVIRONMENT_NAME[environmentOf(params)];
}

bool ZOL_CollectorFactory::isKv7Environment(ZOL_CheckerCmdline& params) {
    const int environment = environmentOf(params);
    return environment == KV7 || environment == KV7_SAP;
}

bool ZOL_CollectorFactory::isOracleEnvironment(ZOL_CheckerCmdline& params) {
    const int environment = environmentOf(params);
    return environment == ORACLE || environment == ORACLE_SAP;
}

bool ZOL_CollectorFactory::isSapEnvironment(ZOL_CheckerCmdline& params) {
    // Asks the host about the user directly, so the answer does not depend on the stored
    // environment and can be true where that is QEB.
    return ZOL_CollectorApplication::isSapInstance(params.getUser());
}

ZOL_CollectorApplication* ZOL_CollectorFactory::application() const {
    if (mpKv7Collector.isValid())
        return mpKv7Collector.peek();
    return mpOracleCollector.peek();
}

ZOL_CString ZOL_CollectorFactory::owner() const {
    // The collector's user takes precedence over mOwner, because he comes back with the state file
    // and mOwner does not.
    return application() ? application()->getUser() : mOwner;
}

ZOL_CollectorApplication* ZOL_CollectorFactory::createApplication(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The facts of another owner refuse to work for this one, whatever he has.
    if (ZOL_CollectorApplication* facts = application())
        facts->setParams(params);
    // Both KV7 environments share one collector type. For Oracle, SAP matters and is settled in
    // createOracleApplication.
    if (isKv7Environment(params))
        return createKv7Application(params);
    if (isOracleEnvironment(params))
        return createOracleApplication(params);
    throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(
        6573, "NO_VALID_APPLICATION_ENVIRONMENT", params.getUser().data()));
}

ZOL_CollectorKv7* ZOL_CollectorFactory::createKv7Application(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    // This method is public and may be called without createApplication, so it checks the
    // environment itself before it makes or rebinds anything.
    if (!isKv7Environment(params))
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    if (mpKv7Collector.isValid())
        mpKv7Collector->setParams(params);
    else
        mpKv7Collector = new ZOL_CollectorKv7(params);
    return mpKv7Collector.peek();
}

// Only the database can tell whether it lies in ASM. A collector that could not ask is not kept.
ZOL_CollectorOracle* ZOL_CollectorFactory::createOracleApplication(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!isOracleEnvironment(params))
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    if (mpOracleCollector.isValid()) {
        mpOracleCollector->setParams(params);
    } else if (isSapEnvironment(params)) {
        mpOracleCollector = new ZOL_CollectorOracleSap(params);
    } else {
        ZOL_OnlyPointer<ZOL_CollectorOraclePlain> plain(new ZOL_CollectorOraclePlain(params));
        // Until the answer is there, the local pointer owns the plain collector. If the question
        // throws, that one is destroyed, mpOracleCollector stays empty and the next call asks
        // again. With ASM, the plain one is only the source for the new collector and goes at the
        // end of the block.
        if (plain->isAsm())
            mpOracleCollector = new ZOL_CollectorOracleASM(*plain);
        else
            mpOracleCollector = plain.pop();
    }
    return mpOracleCollector.peek();
}

ZOL_CollectorOs* ZOL_CollectorFactory::createOs(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mpOsCollector.isValid())
        mpOsCollector->setParams(params);
    else if (isKv7Environment(params))
        mpOsCollector = new ZOL_CollectorOsKv7(params);
    else
        mpOsCollector = new ZOL_CollectorOs(params);
    // Called for new, reused and restored collectors alike, so it runs on every createOs.
    mpOsCollector->initialize();
    return mpOsCollector.peek();
}

namespace {

// A flag, and behind it the collector, if there is one.
void writeCollector(ZOL_Serialization& stream, const ZOL_Serializable* collector) {
    // The flag is 1 or 0. It lets readCollector tell an absent collector from one that follows in
    // the stream.
    stream.pushInt(collector != nullptr);
    if (collector)
        stream.push(collector);
}

template <class Collector>
ZOL_OnlyPointer<Collector> readCollector(ZOL_Serialization& stream) {
    if (stream.popInt() == 0)
        return {};
    return Collector::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
}

}  // namespace

// The order is a format shared with readFields: environment, KV7, Oracle and, from version 2 on,
// storage layout. A change on one side needs the same change on the other.
void ZOL_CollectorFactory::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    stream.pushInt(mAppEnvironment);
    writeCollector(stream, mpKv7Collector.peek());
    writeCollector(stream, mpOracleCollector.peek());
    if (version < 2)
        return;
    // The next run asks anew what this one could not find out.
    const bool isComplete = mpOsCollector.isValid() && !mpOsCollector->hasUnreadableContents();
    // An incomplete collector is written as absent, with flag 0, so createOs makes a new one in
    // the next run.
    writeCollector(stream, isComplete ? mpOsCollector.peek() : nullptr);
}

void ZOL_CollectorFactory::readFields(ZOL_Serialization& stream, unsigned int version) {
    mAppEnvironment = stream.popInt();
    // Accepts 0 to 5. The number later serves as an index into APPENVIRONMENT_NAME and selects the
    // Oracle type below, so it is checked before anything else is read.
    if (mAppEnvironment < UNDECIDED || mAppEnvironment > KV7_SAP)
        throw ZOL_IllegalParameterException(ZOL_System::toCString(mAppEnvironment), "environment",
                                            SOURCE, __LINE__);
    mpKv7Collector = readCollector<ZOL_CollectorKv7>(stream);
    if (version < 2) {
        // Its facts are incomplete.
        readCollector<ZOL_CollectorOracle>(stream);
        // Version 1 ends here, as writeFields stops at the same place. The Oracle object was read
        // and dropped, so the next createOracleApplication collects afresh.
        return;
    }
    // The stream is read by the type that the environment implies. In a KV7 environment the flag
    // is normally 0 and the result is empty.
    if (mAppEnvironment == ORACLE_SAP)
        mpOracleCollector = readCollector<ZOL_CollectorOracleSap>(stream).pop();
    else
        mpOracleCollector = readCollector<ZOL_CollectorOraclePlain>(stream).pop();
    if (mpKv7Collector.isValid())
        mpOsCollector = readCollector<ZOL_CollectorOsKv7>(stream);
    else
        mpOsCollector = readCollector<ZOL_CollectorOs>(stream);
}
