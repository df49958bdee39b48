/*
 * Checks how a collector writes its facts to text and reads them back. Small functions put the
 * expected text together piece by piece in the stream's format, and FACTS joins the pieces into a
 * collector with something in nearly every place. The tests read it, compare it with what is
 * written again, ask the getters, damage it, and copy the collector to see what a copy keeps.
 */
#include "collectors/zol-collectoros.h"

#include <gtest/gtest.h>

#include "library/base/zol-stringserialization.h"
#include "tests/collectors/layout.h"
#include "tests/started-as.h"

namespace {

using Text = std::string;

// The length comes before the text: "/log" becomes string=4,/log.
Text text(const Text& value) {
    return "\nstring=" + std::to_string(value.size()) + "," + value;
}
Text version(const Text& name) {
    return "\nversion=" + std::to_string(name.size()) + "," + name + ",1";
}
// How the records write themselves is the business of their own tests.
Text written(const ZOL_Serializable& record) {
    ZOL_StringSerialization stream;
    stream.push(&record);
    return stream.getData().data();
}
Text fileSystem(const Text& mountPoint) {
    const StorageDescription storage;
    // The group name is derived from the mount point, so "/data" lies in "vg/data", the name under
    // which FACTS files that volume group.
    DescribedFileSystem fileSystem({storage, "vg" + mountPoint, {"lv", mountPoint}});
    return written(ZOL_CollectorOs::FileSystem(&fileSystem));
}
Text volumeGroup(const Text& name) {
    StorageDescription storage;
    storage.groups[name] = {};
    DescribedGroup group({storage, name, {}});
    return written(ZOL_CollectorOs::VolumeGroup(&group));
}
// A map or a set with one element.
Text one(const Text& key, const Text& value = "") {
    // Without a value this is a set, with one it is a map. Nested calls give a map of sets:
    // one("/data", one("/data/d")) lists one file under its mount point.
    return "\nlong=1" + text(key) + value;
}
Text local(const Text& facts) {
    return one("localhost", facts);
}

const Text HEAD = version("ZOL_Serializable") + version("ZOL_CollectorOs");

class CollectorOs : public testing::Test {
protected:
    ZOL_CollectorOs restored(const Text& facts) {
        ZOL_CollectorOs collector(params);
        ZOL_StringSerialization stream(facts.c_str());
        collector.deserialize(stream);
        return collector;
    }

    StartedAs program{"/opt/hostready/hostreadybin"};
    ZOL_CheckerCmdline params;

    // The order is that of the stream and must not change. Data files, redo log files and control
    // files take turns, the first two under their host, the control files without one. Names
    // differ from fact to fact, so two places that were mixed up would show in the getters.
    const Text FACTS =
        HEAD + one("host", text("0")) + local(one("/data", fileSystem("/data"))) +
        local(one("/log", fileSystem("/log"))) + one("/ctl", fileSystem("/ctl")) +
        local(one("vg/data", volumeGroup("vg/data"))) +
        local(one("vg/log", volumeGroup("vg/log"))) + local(one("/data/d", text("/data"))) +
        local(one("/log/l", text("/log"))) + one("/ctl/c", text("/ctl")) +
        local(one("/data", one("/data/d"))) + local(one("/log", one("/log/l"))) +
        one("/ctl", one("/ctl/c")) + "\nint=0\nint=1\nint=1\nint=1" + local(one("/data/lost")) +
        local(one("/tmp", text("nfs"))) + local(one("/other", text("vg/data"))) +
        one("localhost", volumeGroup("vg/root")) + local(one("/bin", volumeGroup("vg/bin"))) +
        one("/bin") + text("log of the run") + one("vg/ctl", volumeGroup("vg/ctl"));
};

TEST_F(CollectorOs, writesAndReadsEveryFactInItsPlace) {
    // An empty collector has the same places as FACTS: twelve counts, four numbers, six counts,
    // the log text and a last count.
    EXPECT_EQ(ZOL_CollectorOs(params).toCString().data(),
              HEAD +
                  "\nlong=0\nlong=0\nlong=0\nlong=0\nlong=0\nlong=0\nlong=0\nlong=0\nlong=0"
                  "\nlong=0\nlong=0\nlong=0\nint=0\nint=0\nint=0\nint=0\nlong=0\nlong=0\nlong=0"
                  "\nlong=0\nlong=0\nlong=0\nstring=0,\nlong=0");
    ZOL_CollectorOs os = restored(FACTS);
    EXPECT_EQ(os.toCString().data(), FACTS);

    // Facts of a single host answer for any host.
    using Os = ZOL_CollectorOs;
    const ZOL_CString host = "db1.example.com";
    EXPECT_EQ(joined(os.getVgList(Os::DATA_FILE, host)), "vg/data;");
    EXPECT_EQ(joined(os.getVgList(Os::REDOLOG_FILE, host)), "vg/log;");
    EXPECT_EQ(joined(os.getVgList(Os::CONTROL_FILE, host)), "vg/ctl;");
    EXPECT_EQ(joined(*os.getMhsFile2MountPoint(host, Os::DATA_FILE)), "/data/d=/data;");
    EXPECT_EQ(joined(*os.getMhsFile2MountPoint(host, Os::REDOLOG_FILE)), "/log/l=/log;");
    EXPECT_EQ(os.getPFsForMountPoint("/log", Os::REDOLOG_FILE, host)->getMountPoint(), "/log");
    EXPECT_EQ(os.getPVgForMountPoint("/data", Os::DATA_FILE, host)->getName(), "vg/data");
    EXPECT_EQ(joined(*os.getMhsMountPoint2FileList(host, Os::REDOLOG_FILE).peekValue("/log")),
              "/log/l;");
    EXPECT_TRUE(os.getMhsMountPoint2ControlFs().contains("/ctl"));
    EXPECT_TRUE(os.isHasControlfiles());
    EXPECT_TRUE(os.isNFSInstance());
    EXPECT_EQ(joined(*os.getOsErrorFileList().peekValue("localhost")), "/data/lost;");
    EXPECT_EQ(joined(*os.getBadFsTypeList().peekValue("localhost")), "/tmp=nfs;");
    EXPECT_EQ(joined(os.getBadFileSystemsHash(host)), "/other=vg/data;");
    EXPECT_EQ(os.getRootVg(host)->getName(), "vg/root");
    EXPECT_EQ(os.getForbiddenVg("/bin", host), "vg/bin");
    EXPECT_EQ(os.getForbiddenVg("/usr", host), "");
    EXPECT_EQ(os.getLogContents(), "log of the run");
}

TEST_F(CollectorOs, refusesDamagedAndLaterTexts) {
    const Text later = version("ZOL_Serializable") + "\nversion=15,ZOL_CollectorOs,2";
    EXPECT_THROW(restored(later), ZOL_IllegalParameterException);
    // The largest 64-bit count with a single entry behind it: reading has to end in an exception
    // when the text runs out.
    EXPECT_THROW(restored(HEAD + "\nlong=9223372036854775807" + text("host") + text("0")),
                 ZOL_Exception);
    // A volume group where a file system belongs.
    EXPECT_THROW(restored(HEAD + "\nlong=0" + local(one("/data", volumeGroup("vg")))),
                 ZOL_IllegalParameterException);
    // Nothing there.
    const Text missing = "\n(\nstring=1,-\n)";
    std::string facts = FACTS;
    // Swaps the first bracketed object, the file system of /data, for the null mark. The 2 takes
    // in the line break and the closing bracket, and a file system has no inner brackets that
    // could end the search too early.
    facts.replace(facts.find("\n("), facts.find("\n)") + 2 - facts.find("\n("), missing);
    EXPECT_THROW(restored(facts), ZOL_InstantiationException);
}

TEST_F(CollectorOs, copiesKeepTheFactsAndNothingOfTheProcess) {
    StorageDescription storage;
    ZOL_OnlyPointer<ZOL_CollectorOs> original(new Layout(restored(FACTS), params, storage));
    // These calls succeed on the original, which was given both objects. The copy must refuse
    // them, since it would otherwise point to things that belong to the original's process, but
    // its facts must outlive the original.
    original->getOsInterface();
    original->getParams();
    ZOL_CollectorOs copy(*original);
    original = nullptr;
    EXPECT_EQ(copy.toCString().data(), FACTS);
    EXPECT_THROW(copy.getOsInterface(), ZOL_IllegalAccessException);
    EXPECT_THROW(copy.getParams(), ZOL_IllegalAccessException);
}

}  // namespace
