// The sample profile, judged section by section.
#include <gtest/gtest.h>

#include "profile/zol-multisegmentprofile.h"
#include "sections/zol-kv7standbyprofile.h"
#include "sections/zol-mvrdtadeviceprofile.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "sections/zol-zephmarkprofilentrd.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "sections/zol-zephmarkprofilevmware.h"
#include "tests/places.h"
#include "tests/sections/copyservices.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;

// The class of the section follows from the storage.
ZOL_CimBivaneProfile* makeCopyServices(const ZOL_Profile& section) {
    // The caller passes only sections whose name begins with the device type, so the cast finds
    // its class. The clone keeps the section built here apart from the profile that goes on being
    // read.
    auto* copy = dynamic_cast<ZOL_ZephmarkProfileDevice*>(section.clone());
    const ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device(copy);
    // Asked before the type, because a section for the MVR adapter can state GENERIC as well and
    // would otherwise get the plainer class.
    if (copy->isMvrDtaDeviceClass())
        return new ZOL_MvrDtaDeviceProfile("", false, device, {});
    if (copy->getCopyServicesType() == copy->TYPE_GENERIC)
        return new ZOL_GenericDeviceProfile("", false, device, {});
    return new ZOL_CimBivaneProfile("", false, device, {});
}

TEST(SampleProfile, IsValid) {
    // The directories that it names, and what must lie there.
    ScratchDirectory host;
    StartedAs program(host / "program");
    installAdapters(host / "storageadapters");
    for (const char* directory : {"scripts", "qcli"})
        std::filesystem::create_directory(host / directory);
    for (const char* file : {"scripts/before", "scripts/after", "qcli/qcli"})
        writeFile(host / file, "");
    // The directories and files made above must match what the sample names: a path such as
    // /kv7/prd/qcli leads to the qcli directory there once its beginning is replaced.
    const ZOL_CString text = ZOL_CString(readFile(SAMPLE_DIR "/profile").c_str())
                                 .replaceAll("/kv7/prd", host.path().c_str());

    ZOL_MultiSegmentProfile profile;
    // The types are registered before the text is parsed, so that the sections of the sample meet
    // a prototype of their type.
    const auto add = [&profile](const char* type, ZOL_Profile* prototype) {
        profile.addSegment(type, ZOL_OnlyPointer<ZOL_Profile>(prototype));
    };
    add("NTRD", new ZOL_ZephmarkProfileNtrd(""));
    add("CLIENT", new Client(0));
    add(Client::K_DEVICE_TYPE, new ZOL_ZephmarkProfileDevice(""));
    add("ORACLE", new ZOL_ZephmarkProfileOracle(Client::LVM));
    add("VMWARE", new ZOL_ZephmarkProfileVmware);
    add("KV7STANDBY", new ZOL_Kv7StandbyProfile);
    parse(text.data(), profile);

    ZOL_Profile::Values deviceClasses;
    const ZOL_Profile::Values names = profile.getFoundSegmentNames();
    for (ZOL_Profile::ValueIterator name(names); name();) {
        ZOL_Profile& section = *profile.peekUniqueSegment(name.peek());
        EXPECT_EQ(validity(section), "valid") << name.peek();
        // An index of 0 means that the name begins with the device type; anything else is a
        // section of another kind.
        if (name.peek().index(Client::K_DEVICE_TYPE) != 0)
            continue;
        deviceClasses.append(name.peek());
        const std::unique_ptr<ZOL_CimBivaneProfile> copyServices(makeCopyServices(section));
        EXPECT_EQ(validity(*copyServices), "valid") << name.peek();
    }

    // These checks come after the loop because they need the names of all device classes in the
    // profile.
    auto* client = dynamic_cast<Client*>(profile.peekUniqueSegment("CLIENT"));
    EXPECT_NO_THROW(client->assertDeviceClasses(deviceClasses));
    auto* vmware = dynamic_cast<ZOL_ZephmarkProfileVmware*>(profile.peekUniqueSegment("VMWARE"));
    EXPECT_NO_THROW(vmware->assertDeviceClasses(deviceClasses));
}

}  // namespace
