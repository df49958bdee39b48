// Which host does the work for an ESX host and for a data mover.
#include <algorithm>
#include <vector>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "profile/zol-zephmarkprofileclient.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "sections/zol-zephmarkprofilevmware.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofilevmware";

using Client = ZOL_ZephmarkProfileClient;
using Device = ZOL_ZephmarkProfileDevice;
using Section = ZOL_ZephmarkProfileVmware;

// One HOST_NAME_MAPPING statement.
struct HostMapping {
    // The ESX host and its backup host.
    ZOL_CString hosts;
    // Turns false as soon as USE_FOR appears, even with no class behind it. Such a mapping names
    // no class and is no fallback either, so it never supplies a backup host.
    bool isForAll;
    // With their prefix.
    Section::Values deviceClasses;
};

// Reads the words from left to right, with isForAll as the state. Words before USE_FOR make up the
// hosts, words behind it become device classes in upper case. From "esx2:backup2 USE_FOR standard"
// come the hosts "esx2:backup2" and the class "DEVICE_CLASS:STANDARD". Several words before
// USE_FOR are joined with blanks, which lets assertBackupHostNameMappings() refuse them.
HostMapping hostMappingAt(Section& section, int instance) {
    HostMapping mapping{"", true, {}};
    const Section::Values words =
        section.getPropertiesForInstance(Section::K_HOST_NAME_MAPPING, true, instance);
    for (Section::ValueIterator word(words); word();)
        if (!mapping.isForAll)
            mapping.deviceClasses.append(Client::withPrefix(word.key().toUpper()));
        else if (Section::isWord(word.peek(), Section::K_USE_FOR))
            mapping.isForAll = false;
        else
            mapping.hosts += (mapping.hosts.isNull() ? "" : " ") + word.peek();
    return mapping;
}

// One QN_DATAMOVER_AUXHOST statement.
struct AuxiliaryHost {
    // Empty for a host that serves all others.
    ZOL_CString dataMover;
    ZOL_CString host;
};

// Other values, the default among them, do not count.
std::vector<AuxiliaryHost> auxiliaryHosts(Section& section) {
    std::vector<AuxiliaryHost> hosts;
    const int statements = section.getNumberOfInstancesForMultiKey(Section::K_QN_DATAMOVER_AUXHOST);
    for (int i = 0; i < statements; ++i) {
        bool computed = false;
        // The value is asked for through createDefaultValueString() so that an instance the
        // profile does not set is answered too. Such a default matches neither pattern below and
        // drops out.
        const ZOL_CString value =
            section.createDefaultValueString(Section::K_QN_DATAMOVER_AUXHOST, i, computed).trim();
        const long separator = value.first(':');
        // Neither side of the pattern admits a colon, so the first separator is the only one. In
        // "datamover1:esx3.example.com" it is at 10, and the host begins at 11. A value without a
        // colon is a host for all data movers, and a value that fits neither form is skipped
        // without a message.
        if (value.matchRegEx("^[0-9a-zA-Z_.+&@-]+:[0-9a-zA-Z_.-]+$"))
            hosts.push_back({value(0, separator), value(separator + 1)});
        else if (value.matchRegEx("^[0-9a-zA-Z_.-]+$"))
            hosts.push_back({"", value});
    }
    return hosts;
}

}  // namespace

// Works in two passes: the first puts the device classes into upper case inside the section
// itself, the second checks the form of each mapping. The change therefore stays even if the
// second pass raises.
bool ZOL_ZephmarkProfileVmware::assertBackupHostNameMappings() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!hasProperty(K_HOST_NAME_MAPPING))
        return true;
    bool isBehindHosts = false;
    for (ValueIterator value = peekPropertiesForMultiKey(K_HOST_NAME_MAPPING, true); value();) {
        // NEXT_KEY() separates the statements in the list. Without this reset, the hosts of the
        // next mapping would be put into upper case as well.
        if (value.peek() == NEXT_KEY())
            isBehindHosts = false;
        else if (isWord(value.peek(), K_USE_FOR))
            isBehindHosts = true;
        if (isBehindHosts)
            value.peek().toUpper();
    }
    const int mappings = getNumberOfInstancesForMultiKey(K_HOST_NAME_MAPPING);
    // Only the part before USE_FOR is matched: two names without blanks, joined by a colon. A
    // missing backup host or a second pair of hosts raises, and the message shows the whole
    // statement.
    for (int i = 0; i < mappings; ++i)
        if (!hostMappingAt(*this, i).hosts.matchRegEx("^[^ :]+:[^ :]+:?$"))
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(8368, "HVT8368E", K_HOST_NAME_MAPPING) +
                describeValue(K_HOST_NAME_MAPPING,
                              quote(getPropertiesForInstance(K_HOST_NAME_MAPPING, true, i))) +
                describeAllowed("esx1:backup1, esx1:backup1 USE_FOR STANDARD ..."));
    return true;
}

ZOL_Profile::Values ZOL_ZephmarkProfileVmware::getReferencedDeviceClassesOfHostnameMappings(
    int instance) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, instance);
    const int mappings = getNumberOfInstancesForMultiKey(K_HOST_NAME_MAPPING);
    // With no mapping at all, instance 0 is still accepted and gives an empty list. With two
    // mappings, -1, 0 and 1 are accepted and 2 raises.
    if (instance < -1 || instance >= std::max(mappings, 1))
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    Values names;
    for (int i = 0; i < mappings; ++i) {
        if (instance != -1 && instance != i)
            continue;
        const HostMapping mapping = hostMappingAt(*this, i);
        // A class named by several mappings appears once, at the place of its first mention.
        for (ValueIterator name(mapping.deviceClasses); name();)
            if (!names.contains(name.peek()))
                names.append(name.peek());
    }
    return names;
}

void ZOL_ZephmarkProfileVmware::assertDeviceClasses(Values& existing) {
    ZOL_OPERATION(APPLICATION_MIN);
    Client::assertDeviceClasses(
        {{K_HOST_NAME_MAPPING, getReferencedDeviceClassesOfHostnameMappings(-1)}}, existing);
}

// Looks for the answer in falling order of precision: a mapping that names the device class, the
// first mapping for all classes, and finally the host's own short name. Devices with a copy
// services server do not use the mappings at all.
ZOL_CString ZOL_ZephmarkProfileVmware::getBackupHostNameForAuxEsxHost(
    ZOL_CString esxHost, ZOL_ZephmarkProfileDevice& device) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, esxHost);
    if (Device::hasCopyServicesServer(device.getCopyServicesType()))
        return Device::V_PREASSIGNED_VOLUMES;

    // The parentheses are needed: without them the first plus would join two plain character
    // pointers, which does not compile.
    const ZOL_CString deviceClass =
        K_DEVICE_TYPE + (K_MAP_SEPARATOR + device.getSectionInstanceName());
    // The separator belongs to the prefix so that "esx1" does not match a mapping for "esx10". The
    // match must begin at 0, which keeps a backup host of the same name from counting.
    const ZOL_CString prefix = esxHost + K_MAP_SEPARATOR;
    ZOL_CString hostForAll;
    const int mappings = getNumberOfInstancesForMultiKey(K_HOST_NAME_MAPPING);
    for (int i = 0; i < mappings; ++i) {
        const HostMapping mapping = hostMappingAt(*this, i);
        if (mapping.hosts.index(prefix, 0, prefix.ignoreCase) != 0)
            continue;
        const ZOL_CString backupHost = mapping.hosts(prefix.length());
        if (mapping.deviceClasses.contains(deviceClass) && !backupHost.isNull())
            return backupHost;
        // A mapping for all classes is only remembered, because a later one may name the class and
        // takes precedence. Among several for all classes the first wins.
        if (mapping.isForAll && hostForAll.isNull())
            hostForAll = backupHost;
    }
    if (!hostForAll.isNull())
        return hostForAll;
    // "esx1.example.com" has its first dot at 4 and becomes "esx1". Names from a mapping are
    // returned as written, with their domain.
    const long dot = esxHost.first('.');
    return dot < 0 ? esxHost : esxHost(0, dot);
}

// Repeated entries are legal, so they lead to warnings and not to an exception. The message
// concerns the later entry, which getOffloadAuxiliaryHost() passes over because it takes the first
// that fits. Hosts for all data movers share the empty name, so a second one of them is noticed in
// the same way.
bool ZOL_ZephmarkProfileVmware::assertOffloadDatamoverAuxiliaryHostMappings() {
    ZOL_OPERATION(APPLICATION_MIN);
    Values dataMovers;
    for (const AuxiliaryHost& auxiliary : auxiliaryHosts(*this)) {
        const bool isKnown = dataMovers.contains(auxiliary.dataMover);
        dataMovers.append(auxiliary.dataMover);
        if (isKnown && auxiliary.dataMover.isNull())
            ZOL_DefaultLog::writeWarning(
                ZOL_NlsWrapper_getMessage(8272, "PXL8272W", auxiliary.host.data()));
        else if (isKnown)
            ZOL_DefaultLog::writeWarning(
                ZOL_NlsWrapper_getMessage(8270, "PXL8270W", auxiliary.dataMover.data()));
    }
    return true;
}

// The warnings are written again with each call. An entry for the data mover wins wherever it
// stands, then the first host named alone, then AUXILIARY_ESX_HOST. With "datamover1:esx3" and
// "esx9", datamover1 gets esx3 and datamover2 gets esx9.
ZOL_CString ZOL_ZephmarkProfileVmware::getOffloadAuxiliaryHost(ZOL_CString dataMover) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, dataMover);
    assertOffloadDatamoverAuxiliaryHostMappings();
    ZOL_CString hostForAll;
    for (const AuxiliaryHost& auxiliary : auxiliaryHosts(*this)) {
        if (!auxiliary.dataMover.isNull() && auxiliary.dataMover == dataMover)
            return auxiliary.host;
        if (auxiliary.dataMover.isNull() && hostForAll.isNull())
            hostForAll = auxiliary.host;
    }
    return hostForAll.isNull() ? getProxyEsxHost() : hostForAll;
}
