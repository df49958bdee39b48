#include <gtest/gtest.h>

#include <fstream>

#include "tests/framework/runtime.h"
#include "tests/scratch.h"

namespace {

const char DESCRIPTION[] = R"({
    "disks": {"/dev/sdb": {"product": "DISK-9000", "serial": "75XY123  ", "wwid": "600a0b80"}},
    "groups": {"datavg": {
        "disks": ["/dev/sdb"],
        "volumes": {"data": {"fs_type": "xfs", "mount_point": "/db/grün"}},
        "metadata": {"owner": null}}}
})";

}  // namespace

// The adapter refuses every text that is no byte string, every flag that is no bool, and so on.
TEST(StorageFramework, answersTheAdapterInTheTypesItAsksFor) {
    const Runtime& python = Runtime::instance();
    const ScratchDirectory scratch;
    const std::filesystem::path bundle = scratch / "nqf_bundle";
    std::filesystem::create_directories(bundle);
    std::filesystem::copy(Runtime::home() / "nqf_bundle" / "nqf", bundle / "nqf",
                          std::filesystem::copy_options::recursive);
    std::ofstream(bundle / "host.json") << DESCRIPTION;

    Runtime::Object sys = python.call("PyImport_ImportModule", "sys");
    Runtime::Object path = python.call("PyObject_GetAttrString", sys, "path");
    Runtime::Object entry = python.call("PyString_FromString", (bundle.string() + "/").c_str());
    python.call<int>("PyList_Append", path, entry);
    for (Runtime::Object object : {entry, path, sys})
        Runtime::release(object);

    const std::string manager =
        "__import__('nqf.host.storage.volume_manager').host.storage"
        ".volume_manager";
    const std::string fileSystem = manager + ".FileSystem.init_by_path(b'/db/gr\\xc3\\xbcn/file')";
    const std::string volume = fileSystem + ".get_logical_volume()";
    const std::string group = volume + ".get_volume_group()";
    const std::string disk = group + ".get_all_physical_volumes()[0].disk";
    const std::tuple<std::string, const char*, const char*> cases[] = {
        {fileSystem + ".is_mounted", "bool", "True"},
        {fileSystem + ".mount_point", "bytes", "/db/gr\xc3\xbcn"},
        {fileSystem + ".fs_type", "bytes", "xfs"},
        {fileSystem + ".is_freeze_supported", "bool", "True"},
        {volume + ".name", "bytes", "data"},
        {volume + ".device", "bytes", "/dev/datavg/data"},
        {volume + ".is_active", "bool", "True"},
        {group + ".name", "bytes", "datavg"},
        {group + ".is_imported", "bool", "True"},
        {group + ".is_active", "bool", "True"},
        {group + ".metadata", "dict", "{b'owner': None}"},
        {group + ".get_all_physical_volumes()[0].get_id()", "bytes", "datavg-/dev/sdb"},
        {disk + ".get_unix_device_devno()", "tuple", "(8, 0)"},
        {disk + ".get_device_filepath()", "bytes", "/dev/sdb"},
        {disk + ".get_partitions()", "list", "[]"},
        {disk + ".get_lun_info().product_id", "bytes", "DISK-9000"},
        {disk + ".get_lun_info().volume_serial", "bytes", "600a0b80"},
        {disk + ".get_lun_info().populator._get_page80()", "bytes", "75XY123  "},
        {"__import__('nqf.version').version.commit_hash", "bytes", "1473247217"},
    };
    for (const auto& [expression, type, expected] : cases) {
        Runtime::Object answer = python.evaluate(expression);
        ASSERT_TRUE(answer) << expression << ": " << python.takeError();
        EXPECT_EQ(python.typeName(answer), type) << expression;
        EXPECT_EQ(python.text(answer), expected) << expression;
    }
}
