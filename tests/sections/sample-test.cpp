// The sample profile, judged section by section.
#include <gtest/gtest.h>

#include "profile/zol-multisegmentprofile.h"
#include "sections/zol-kv7standbyprofile.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "sections/zol-zephmarkprofilentrd.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "sections/zol-zephmarkprofilevmware.h"
#include "tests/sections/outcome.h"
#include "tests/started-as.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;

TEST(SampleProfile, IsValid) {
    // The directories that it names, and what must lie there.
    ScratchDirectory host;
    StartedAs program(host / "program");
    std::filesystem::create_directory(host / "scripts");
    for (const char* script : {"scripts/before", "scripts/after"})
        writeFile(host / script, "");
    const ZOL_CString text = ZOL_CString(readFile(SAMPLE_DIR "/profile").c_str())
                                 .replaceAll("/kv7/prd", host.path().c_str());

    ZOL_MultiSegmentProfile profile;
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
        if (name.peek().index(Client::K_DEVICE_TYPE) == 0)
            deviceClasses.append(name.peek());
        EXPECT_EQ(validity(*profile.peekUniqueSegment(name.peek())), "valid") << name.peek();
    }
    EXPECT_EQ(names.entries(), 7);

    auto* client = dynamic_cast<Client*>(profile.peekUniqueSegment("CLIENT"));
    EXPECT_NO_THROW(client->assertDeviceClasses(deviceClasses));
    auto* vmware = dynamic_cast<ZOL_ZephmarkProfileVmware*>(profile.peekUniqueSegment("VMWARE"));
    EXPECT_NO_THROW(vmware->assertDeviceClasses(deviceClasses));
}

}  // namespace
