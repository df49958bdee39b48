// The DEVICE_CLASS statements: which storage a backup goes to, and when.
#include <vector>

#include "library/base/zol-decimal.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-zephmarkprofileclient.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofileclient";

using Client = ZOL_ZephmarkProfileClient;
using DeviceClassSection = Client::DeviceClassSection;

// Each takes the words up to the next one.
constexpr const char* PARAMETERS[] = {DeviceClassSection::K_USE_AT, DeviceClassSection::K_FROM,
                                      DeviceClassSection::K_TO,
                                      DeviceClassSection::K_ON_DBPARTITIONNUMS, nullptr};

bool isParameter(const ZOL_CString& word) {
    return Client::findWord(PARAMETERS, word) >= 0;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_ZephmarkProfileClient::DeviceClassSection);

void DeviceClassSection::writeFields(ZOL_Serialization&, unsigned int) const {}
void DeviceClassSection::readFields(ZOL_Serialization&, unsigned int) {}

ZOL_Profile::Values DeviceClassSection::getDeviceClasses() {
    Values names;
    for (ValueIterator word = peekProperties(K_DEVICE_CLASS, false); word();) {
        const ZOL_CString name = withPrefix(word.peek());
        if (names.contains(name))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8401, "HVT8401E", word.peek().data()));
        names.append(name);
    }
    return names;
}

ZOL_List<int> DeviceClassSection::getPartitions() {
    ZOL_List<int> partitions;
    if (!hasProperty(K_ON_DBPARTITIONNUMS))
        return partitions;
    for (ValueIterator word = peekProperties(K_ON_DBPARTITIONNUMS, false); word();) {
        const std::optional<int> partition = ZOL_toDecimal<int>(word.peek());
        if (!partition)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(8400, "HVT8400E", K_DEVICE_CLASS, K_ON_DBPARTITIONNUMS));
        partitions.append(*partition);
    }
    return partitions;
}

bool DeviceClassSection::match(tm time, int partition) {
    const ZOL_List<int> partitions = getPartitions();
    return ZOL_UseatParameter::match(time) &&
           (!hasProperty(K_ON_DBPARTITIONNUMS) || partitions.contains(partition));
}

bool DeviceClassSection::overlaps(DeviceClassSection& other) {
    return haveCommon(getPartitions(), other.getPartitions()) &&
           ZOL_UseatParameter::overlaps(other);
}

ZOL_CString Client::withPrefix(const ZOL_CString& deviceClass) {
    const ZOL_CString prefix = K_DEVICE_TYPE + ZOL_MultiSegmentProfile::K_TYPE_INSTANCE_SEPARATOR;
    return isWord(deviceClass(0, prefix.length()), prefix) ? deviceClass : prefix + deviceClass;
}

DeviceClassSection Client::getDeviceClassSection(int instance) {
    DeviceClassSection section;
    ZOL_CString keyword = K_DEVICE_TYPE;
    Values values;
    const Values words = getPropertiesForInstance(K_DEVICE_TYPE, false, instance);
    for (ValueIterator word(words); word();) {
        if (!isParameter(word.peek())) {
            values.append(word.peek());
            continue;
        }
        section.addProperties(keyword, values);
        keyword = word.peek();
        values.clear();
    }
    section.addProperties(keyword, values);
    return section;
}

ZOL_CString Client::getDeviceClassText(int instance) {
    return quote(getPropertiesForInstance(K_DEVICE_TYPE, true, instance));
}

template <class Read>
auto Client::readDeviceClass(int instance, Read read) {
    try {
        return read();
    } catch (ZOL_Exception& failure) {
        failure.setDescription(failure.getPrivateDescription() +
                               describeValue(K_DEVICE_TYPE, getDeviceClassText(instance)));
        throw;
    }
}

ZOL_Profile::Values Client::getDeviceClass(tm time) {
    std::optional<Values> found;
    const int statements = getNumberOfInstancesForMultiKey(K_DEVICE_TYPE);
    for (int i = 0; i < statements; ++i) {
        DeviceClassSection section = getDeviceClassSection(i);
        if (!readDeviceClass(i, [&] { return section.match(time, mPartitionNumber); }))
            continue;
        if (found)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(8565, "MULTIPLE_DEVICE_CLASS_ELIGIBLE_ERROR"));
        found = readDeviceClass(i, [&] { return section.getDeviceClasses(); });
    }
    if (!found)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8402, "HVT8402E"));
    return *found;
}

void Client::checkDeviceClassParameterConsistency() {
    std::vector<DeviceClassSection> sections;
    const int statements = getNumberOfInstancesForMultiKey(K_DEVICE_TYPE);
    for (int i = 0; i < statements; ++i) {
        sections.push_back(getDeviceClassSection(i));
        if (readDeviceClass(i, [&] { return sections[i].getDeviceClasses(); }).isEmpty())
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", K_DEVICE_TYPE));
    }
    const auto overlap = [&](int i, int j) {
        try {
            return sections[i].overlaps(sections[j]);
        } catch (const ZOL_Exception&) {
            // Alone, the one with the wrong value can be told.
            for (const int k : {i, j})
                readDeviceClass(k, [&] { return sections[k].overlaps(sections[k]); });
            throw;
        }
    };
    // Comparing finds wrong values, also in a lone statement.
    if (statements == 1)
        overlap(0, 0);

    ZOL_CString report;
    for (int i = 0; i < statements; ++i)
        for (int j = i + 1; j < statements; ++j)
            if (overlap(i, j))
                report += (report.isNull() ? "" : "\n\n") + getDeviceClassText(i) + "\n" +
                          getDeviceClassText(j);
    if (!report.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            8566, "AMBIGUOUS_DEVICE_CLASS_SPECIFICATION_ERROR", report.data()));
}

// A statement that is given once and names nothing but device classes may not be repeated.
ZOL_ParameterDescriptor Client::getParameterDescriptor(const ZOL_CString& key) {
    ParameterDescriptor descriptor = ZOL_Profile::getParameterDescriptor(key);
    if (key != K_DEVICE_TYPE || getNumberOfInstancesForMultiKey(key) != 1)
        return descriptor;
    for (ValueIterator word = peekPropertiesForMultiKey(key, false); word();)
        if (isParameter(word.peek()))
            return descriptor;
    descriptor.setMultiplicity(1);
    return descriptor;
}

ZOL_Profile::Values Client::getReferencedDeviceClasses(ZOL_CString keyword) {
    const bool isBehindUseFor = keyword != K_DEVICE_TYPE;
    if (isBehindUseFor && keyword != getRqvBackupFromSnapshotKeyword())
        throw ZOL_IllegalParameterException(keyword, "supported statement", SOURCE, __LINE__);
    Values names;
    if (!hasProperty(keyword))
        return names;
    bool isName = !isBehindUseFor;
    for (ValueIterator word = peekPropertiesForMultiKey(keyword, false); word();) {
        if (word.peek() == NEXT_KEY())
            isName = !isBehindUseFor;
        else if (isBehindUseFor && !isName)
            isName = isWord(word.peek(), K_USE_FOR);
        else if (!isBehindUseFor && isParameter(word.peek()))
            isName = false;
        else if (isName)
            names.append(withPrefix(word.peek()));
    }
    return names;
}

void Client::assertDeviceClasses(Values& existing) {
    const ZOL_CString tapeBackup = getRqvBackupFromSnapshotKeyword();
    assertDeviceClasses({{K_DEVICE_TYPE, getReferencedDeviceClasses(K_DEVICE_TYPE)},
                         {tapeBackup, getReferencedDeviceClasses(tapeBackup)}},
                        existing);
}

void Client::assertDeviceClasses(References references, const Values& existing) {
    ZOL_MsgString report = ZOL_NlsWrapper_getMessage(8601, "MISSING_DEVICE_SECTIONS");
    bool isComplete = true;
    for (const auto& [keyword, names] : references)
        for (ValueIterator name(names); name();) {
            if (existing.contains(name.peek()))
                continue;
            isComplete = false;
            report = report + ZOL_NlsWrapper_getMessage(
                                  8602, "MISSING_DEVICE_SECTION_REFERRED_FROM_DEVICE_CLASS",
                                  keyword.data(), name.peek().data());
        }
    if (!isComplete)
        throw ZOL_Exception(report);
}
