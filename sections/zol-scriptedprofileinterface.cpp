#include "sections/zol-scriptedprofileinterface.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-scriptedprofileinterface";

}  // namespace

ZOL_PROTOTYPE(ZOL_ScriptedProfileInterface);

ZOL_ScriptedProfileInterface::ZOL_ScriptedProfileInterface(
    ZOL_CString ntrDir, bool trace, ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
    ZOL_OnlyPointer<BivaneReference> reference)
    : ZOL_CimBivaneProfile(ntrDir, trace, device, reference) {
    ZOL_TRACE(APPLICATION_MIN, __func__);
}

ZOL_ScriptedProfileInterface::~ZOL_ScriptedProfileInterface() noexcept(false) {
    ZOL_TRACE(APPLICATION_MIN, __func__);
}

void ZOL_ScriptedProfileInterface::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_ScriptedProfileInterface::readFields(ZOL_Serialization&, unsigned int) {}

ZOL_CString ZOL_ScriptedProfileInterface::composeCommand() {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

ZOL_CString ZOL_ScriptedProfileInterface::composeJavaCommand(const ZOL_CString& arguments) const {
    const ZOL_CString command =
        ZOL_shellWord(ZOL_System::getInstallDirectory() + "/jre/jre/bin/java") + " " + arguments +
        (getTrace() == V_YES ? " -t" : "");
    ZOL_TRACE_VALUE(APPLICATION_MIN, command.data());
    return command;
}

ZOL_CString ZOL_ScriptedProfileInterface::readOptionForAdapter(const ZOL_CString& key) {
    const ParameterDescriptor descriptor = getParameterDescriptor(key);
    const ZOL_CString value = getSingleProperty(key, true);
    if (!descriptor.isValidOption(value))
        throw ZOL_Exception(describeBadValue(key, value) +
                            describeAllowed(descriptor.getOptions()));
    return value;
}

ZOL_CString ZOL_ScriptedProfileInterface::readUseWriteableSnapshots() {
    const ZOL_CString value = getSingleProperty(K_USE_WRITABLE_SNAPSHOTS, false);
    return V_USE_WRITABLE_SNAPSHOTS[findOption(V_USE_WRITABLE_SNAPSHOTS, K_USE_WRITABLE_SNAPSHOTS,
                                               value)];
}
