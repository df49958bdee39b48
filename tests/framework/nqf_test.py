"""The storage framework on described hosts, on this machine, and on one with a SAN."""

import json
import os
import subprocess
import sys
import tempfile
import unittest
from pathlib import Path
from unittest import mock

import nqf.host
from nqf.host import facts, mounts, running, sysfs, tools
from nqf.host.described import DescribedHost
from nqf.host.errors import (CannotOpenDeviceError, CommandFailedError, DescriptionError,
                             DeviceInUseError, LunInfoUnknownDevice, NoFileSystemError,
                             NoLogicalVolumeError, PartlyNoLogicalVolumeError,
                             UnknownVolumeGroupError)
from nqf.host.running import RunningHost
from nqf.host.storage import disk, filesystem
from nqf.host.storage.volume_manager import (FileSystem, PhysicalVolume, VolumeManager,
                                             is_device_an_lvm_physical_volume)
from nqf.lib import nqflog


THIS_MACHINE = RunningHost()


def names(things):
    return [thing.name.decode() for thing in things]


class OnHost(unittest.TestCase):
    """Puts a host in the place of this machine, for one test."""

    def use(self, host):
        patch = mock.patch.object(nqf.host, "_host", host)
        patch.start()
        self.addCleanup(patch.stop)

    def directory(self):
        directory = tempfile.TemporaryDirectory()
        self.addCleanup(directory.cleanup)
        return Path(directory.name)


class DescribedHostTest(OnHost):
    def describe(self, **description):
        path = self.directory() / "host.json"
        path.write_text(json.dumps(description), encoding="utf-8")
        self.use(DescribedHost(path))

    def setUp(self):
        self.disks = {"/dev/sda": {"partitions": ["/dev/sda1", "/dev/sda2"]}, "/dev/sdb": {}}
        self.groups = {
            "datavg": {"disks": ["/dev/sda2", "/dev/sdb"],
                       "volumes": {"data": {"fs_type": "xfs", "mount_point": "/db/data"},
                                   "spare": {"fs_type": "xfs"},
                                   "raw": {}}}}

    def test_finds_the_road_from_any_path(self):
        self.describe(disks=self.disks, groups=self.groups,
                      file_systems={"/": {"device": "/dev/sda1", "fs_type": "ext4"}})
        inside = FileSystem.init_by_path(b"/db/data/file")
        group = inside.get_logical_volume().get_volume_group()
        self.assertEqual(inside.mount_point, b"/db/data")
        self.assertEqual([volume.disk.get_device_filepath() for volume in
                          group.get_all_physical_volumes()], [b"/dev/sda", b"/dev/sdb"])

        beside = FileSystem.init_by_path(b"/db/database")
        self.assertEqual(beside.mount_point, b"/")
        self.assertRaises(NoLogicalVolumeError, beside.get_logical_volume)

        spare, raw = map(group.get_logical_volume_by_name, (b"spare", b"raw"))
        self.assertFalse(spare.get_filesystem().is_mounted)
        self.assertRaises(NoFileSystemError, raw.get_filesystem)

    def test_commands_change_the_description(self):
        self.describe(disks=self.disks, groups=self.groups)
        manager = VolumeManager(b"LVM")
        group = manager.get_volume_group_by_name(b"datavg")
        data = group.get_logical_volume_by_name(b"data")

        data.get_filesystem().umount()
        self.assertRaises(NoFileSystemError, FileSystem.init_by_path, b"/db/data")
        log = self.directory() / "logs" / "nqflog.trace"
        self.addCleanup(os.umask, os.umask(0))
        nqflog.configure_to_file(os.fsencode(log), 10)
        self.assertEqual([oct(each.stat().st_mode & 0o777) for each in (log.parent, log)],
                         ["0o755", "0o644"])
        data.get_filesystem().mount(b"/new", {b"ro": None, b"uid": b"5"})
        self.assertTrue(filesystem.is_mount_point_in_use(b"/new/"))
        self.assertIn("mount --types xfs --options ro,uid=5 /dev/datavg/data /new\n",
                      log.read_text())

        # Others can foresee its name.
        for number, plant in enumerate((os.symlink, os.link)):
            plant(log, planted := log.with_name(str(number)))
            self.assertRaises(OSError, nqflog.configure_to_file, os.fsencode(planted), 10)
        os.symlink(log.parent, link := log.parent.with_name("link"))
        nqflog.configure_to_file(os.fsencode(link / "own"), 10)
        if os.geteuid() == 0:
            os.lchown(link, 1500, -1)
            self.assertRaises(OSError, nqflog.configure_to_file, os.fsencode(link / "new"), 10)

        data.rename(b"log")
        data.stop()
        self.assertEqual(names(group.get_all_logical_volumes()), ["spare", "raw"])
        self.assertFalse(group.is_active)

        group.export_volume_group()
        self.assertFalse(manager.get_volume_group_by_name(b"datavg").is_imported)
        copy = manager.import_volume_group(b"datavg", b"copyvg", {}, False)
        self.assertEqual(names(manager.get_all_volume_groups()), ["copyvg"])
        self.assertEqual(names(copy.get_all_logical_volumes()), ["spare", "raw", "log"])
        self.assertEqual(FileSystem.init_by_path(b"/new").get_logical_volume().device,
                         b"/dev/copyvg/log")

        volume = copy.get_all_physical_volumes()[0]
        self.assertRaises(DeviceInUseError, volume.prepare_for_removal)
        copy.delete()
        self.assertRaises(UnknownVolumeGroupError, lambda: copy.name)

    def test_fails_where_it_is_told_to(self):
        self.describe(disks=self.disks, groups=self.groups, failures={
            "inquire /dev/sdb": "LunInfoUnknownDevice: no such page",
            "eject": ["CannotOpenDeviceError: busy", "OSError: still busy"]})
        first, second = disk.get_all_disks()
        first.get_lun_info()
        with self.assertRaisesRegex(LunInfoUnknownDevice, "no such page"):
            second.get_lun_info()
        self.assertRaises(CannotOpenDeviceError, first.eject)
        self.assertRaises(OSError, first.eject)
        first.eject()
        self.assertEqual(len(disk.get_all_disks()), 1)

    def test_names_the_mistake_in_a_description(self):
        for mistake, complaint in [
                ({"disk": {}}, "host: unknown disk"),
                ({"disks": {"/dev/sdb": {"prodct": "X"}}}, "/dev/sdb: unknown prodct"),
                ({"groups": {"vg": {"disks": ["/dev/sdz"]}}}, "no disk /dev/sdz"),
                ({"file_systems": {"/boot": {"fs_type": "ext2"}}}, "/boot: no device")]:
            with self.assertRaisesRegex(DescriptionError, complaint):
                self.describe(**mistake)


class ThisMachineTest(OnHost):
    def setUp(self):
        self.use(THIS_MACHINE)

    def test_agrees_with_df_on_mount_points(self):
        for path in "/", "/proc/self/status", "/usr/bin", "/dev/null", "/bin", "/tmp":
            line = subprocess.run(["df", "--output=fstype,target", path], check=True, text=True,
                                  capture_output=True).stdout.splitlines()[1]
            found = FileSystem.init_by_path(os.fsencode(path))
            self.assertEqual([found.fs_type.decode(), found.mount_point.decode()],
                             line.split(None, 1), path)

    def test_sees_every_new_mount(self):
        program = """if True:
            import os, subprocess, sys
            from nqf.host.storage.volume_manager import FileSystem
            root, place = FileSystem.init_by_path(b"/").mount_point, sys.argv[1]
            for kind in "tmpfs", "ramfs":
                subprocess.run(["mount", "-t", kind, "none", place], check=True)
                found = FileSystem.init_by_path(os.fsencode(place))
                print(found.fs_type.decode(), found.mount_point.decode() == place)"""
        place = self.directory() / "with a blank"
        place.mkdir()
        done = subprocess.run(["unshare", "--mount", sys.executable, "-c", program, place],
                              text=True, capture_output=True,
                              env={"PYTHONPATH": os.pathsep.join(sys.path)})
        if "unshare failed" in done.stderr:
            self.skipTest("only root may mount")
        self.assertEqual((done.stdout, done.stderr), ("tmpfs True\nramfs True\n", ""))

    def test_a_tool_that_fails_says_why(self):
        with self.assertRaisesRegex(CommandFailedError, "umount: .*/nowhere"):
            nqf.host.host().run("umount", "/nowhere")
        with self.assertRaisesRegex(CommandFailedError, "sh: no report"):
            tools.output("sh", "-c", "echo no report >&2", needed="{")

    def test_finds_nothing_in_an_extended_partition(self):
        partition = self.directory() / "sda4"
        partition.write_bytes(bytes(510) + b"\x55\xaa" + bytes(512))
        self.assertIsNone(running._probe(str(partition), "8:4"))

    def test_knows_a_file_system_by_its_best_mount_point(self):
        table = self.directory() / "mountinfo"
        table.write_text("""\
1 0 8:1 / /hidden rw - xfs /dev/sda1 rw
2 0 8:1 /part /part rw - xfs /dev/sda1 rw
3 0 8:1 / /whole rw - xfs /dev/sda1 rw
4 0 8:1 / /later rw - xfs /dev/sda1 rw
5 0 8:2 / /hidden rw - xfs /dev/sda2 rw,logdev=/dev/null\\040x
6 0 8:3 / /files rw - xfs /dev/sda3 rw,rtdev=/dev/null\\040x
7 0 8:4 / /journal rw - ext4 /dev/sda4 rw
8 0 8:5 / /system rw - ext4 /dev/root rw
""")
        disk = self.directory() / "sda4"
        disk.write_bytes(bytes(1024 + 0xE4) + b"\x31\x08\0\0")
        paths = {"/proc/self/mountinfo": table, "/dev/sda4": disk}
        with mock.patch.object(mounts, "open", create=True,
                               new=lambda path, *mode, **how: open(paths.get(path, path), *mode, **how)), \
                mock.patch.object(sysfs, "path_of", {"8:4": "/dev/sda4", "8:5": "/dev/root"}.get):
            mounted = mounts.MountTable()
        self.assertEqual(mounted.of_device("8:1").mount_point, "/whole")
        self.assertEqual(mounted.of_device("8:2").mount_point, "/hidden")
        for number, others in {"8:2": [None], "8:3": [None], "8:4": ["8:49"], "8:5": []}.items():
            self.assertEqual(mounted.of_device(number).numbers, [number, *others])


class SanMachineTest(OnHost):
    """Its root file system lies on LVM, on a LUN that is reached by two paths. Each of the other
    groups lacks a device."""

    # The unique name stands behind more than the kernel gives at once.
    LUN = bytes.fromhex("0083 1c3c"
                        + 900 * "0194 0004 00000001"  # the ports that answer
                        + "0201 0004 41424344"  # a name that is not unique
                        + "0193 0010 6005076801810523 4800000000005678"  # a port's
                        + "0103 0010 6005076801810523 4800000000001234")

    def setUp(self):
        self.use(THIS_MACHINE)
        root = nqf.host.host().file_system_of("/").numbers[0]
        reports = {
            "vgs": {"vg": [{"vg_name": "rootvg", "vg_exported": ""},
                           {"vg_name": "raidvg", "vg_exported": ""},
                           {"vg_name": "oldvg", "vg_exported": "exported"}]},
            "pvs": {"pv": [{"pv_name": "/dev/mapper/mpatha1", "pv_uuid": "u-1",
                            "vg_name": "rootvg"},
                           {"pv_name": "/dev/sdc", "pv_uuid": "u-2", "vg_name": ""},
                           {"pv_name": "/dev/md1", "pv_uuid": "u-3", "vg_name": "raidvg"},
                           {"pv_name": "[unknown]", "pv_uuid": "u-4", "vg_name": "raidvg"},
                           {"pv_name": "[unknown]", "pv_uuid": "u-5", "vg_name": "oldvg"}]},
            "lvs": {"lv": [self.volume("root", "active", *root.split(":")),
                           self.volume("old", "", "-1", "-1"),
                           {**self.volume("pool", "active", "253", "9"), "lv_path": ""}]}}
        THIS_MACHINE.refresh()
        self.addCleanup(THIS_MACHINE.refresh)
        self.patch(tools, "exists", lambda name: True)
        self.patch(tools, "output", lambda *command, accept, needed:
                   json.dumps({"report": [reports[command[0]]]}))

        self.sysfs = self.directory()
        self.patch(sysfs, "SYSFS", str(self.sysfs))
        numbers = {"/dev/mapper/mpatha1": "253:1", "/dev/sdc": "8:32", "/dev/md1": "9:1"}
        really = sysfs.number_of
        self.patch(sysfs, "number_of", lambda path: numbers.get(path) or really(path))
        for name, number in ("sda", "8:0"), ("sdb", "8:16"), ("sdc", "8:32"):
            self.device(name, number, size="2048", **{
                "device/model": "DISK-9000       ",
                "device/vpd_pg80": b"\0\x80\0\x0475LX", "device/vpd_pg83": self.LUN})
        hidden = self.sysfs / "block/nvme0c0n1"
        (hidden / "device").mkdir(parents=True)
        (hidden / "wwid").write_text("60050768018105234800000000001234")
        self.device("sr0", "11:0", size="2048", **{"device/model": "DVD"})
        self.device("md1", "9:1", slaves=["sda", "sdc"])
        self.device("dm-0", "253:0", slaves=["sda", "sdb"], holders=["dm-1"],
                    **{"dm/name": "mpatha", "dm/uuid": "mpath-36005"})
        self.device("dm-1", "253:1", slaves=["dm-0"],
                    **{"dm/name": "mpatha1", "dm/uuid": "part1-mpath-36005"})

    def patch(self, target, name, value):
        patch = mock.patch.object(target, name, value)
        patch.start()
        self.addCleanup(patch.stop)

    @staticmethod
    def volume(name, active, major, minor):
        return {"lv_name": name, "vg_name": "rootvg", "lv_path": f"/dev/rootvg/{name}",
                "lv_active": active, "lv_kernel_major": major, "lv_kernel_minor": minor}

    def device(self, name, number, slaves=(), holders=(), **attributes):
        directory = self.sysfs / "block" / name
        for relation, others in ("slaves", slaves), ("holders", holders):
            (directory / relation).mkdir(parents=True)
            for other in others:
                (directory / relation / other).symlink_to(self.sysfs / "block" / other)
        for attribute, value in {"dev": number, **attributes}.items():
            path = directory / attribute
            path.parent.mkdir(exist_ok=True)
            path.write_bytes(value if isinstance(value, bytes) else value.encode())
        numbers = self.sysfs / "dev" / "block"
        numbers.mkdir(parents=True, exist_ok=True)
        (numbers / number).symlink_to(directory)

    def test_finds_the_road_down_to_the_lun(self):
        group = FileSystem.init_by_path(b"/").get_logical_volume().get_volume_group()
        self.assertEqual(group.name, b"rootvg")
        self.assertEqual(names(group.get_all_logical_volumes()), ["root"])
        [volume] = group.get_all_physical_volumes()
        self.assertEqual(volume.disk.get_device_filepath(), b"/dev/mapper/mpatha")
        self.assertEqual(volume.disk.get_lun_path(), b"/dev/mapper/mpatha")
        lun = volume.disk.get_lun_info()
        self.assertEqual([lun.product_id, lun.populator._get_page80(), lun.volume_serial],
                         [b"DISK-9000", b"75LX", b"60050768018105234800000000001234"])
        self.assertFalse(VolumeManager(b"LVM").get_volume_group_by_name(b"oldvg").is_imported)

    def test_lists_every_disk_or_says_what_is_missing(self):
        group = VolumeManager(b"LVM").get_volume_group_by_name(b"raidvg")
        for place in group, group.get_volume_manager():
            with self.assertRaisesRegex(CannotOpenDeviceError, "raidvg: missing device u-4"):
                place.get_all_physical_volumes()
        nqf.host.host().groups()["raidvg"].devices.remove("missing device u-4")
        volumes = group.get_all_physical_volumes()
        self.assertEqual([volume.disk.get_device_filepath() for volume in volumes],
                         [b"/dev/sda", b"/dev/sdc"])
        self.assertEqual([volume.get_id() for volume in volumes], [b"u-3", b"u-3"])
        nqf.host.host().groups()["oldvg"].devices.remove("missing device u-5")
        volumes = group.get_volume_manager().get_all_physical_volumes()
        self.assertEqual([volume.disk.get_device_filepath() for volume in volumes],
                         [b"/dev/mapper/mpatha", b"/dev/sda", b"/dev/sdc"])

    def test_refuses_a_file_system_that_lies_only_partly_in_a_group(self):
        volume = nqf.host.host().groups()["rootvg"].volumes["root"]
        with_log = facts.FileSystem(volume.path, "xfs", "/db", [volume.number, "8:32"])
        with self.assertRaisesRegex(PartlyNoLogicalVolumeError, "rootvg/root lies only partly"):
            FileSystem(with_log).get_logical_volume()

    def test_knows_that_btrfs_lacks_a_device(self):
        there = self.sysfs / "fs/btrfs/0b5e"
        (there / "devices").mkdir(parents=True)
        (there / "devices/sdc").symlink_to(self.sysfs / "block/sdc")
        for device, missing in ("1", "0"), ("2", "1"):
            (there / "devinfo" / device).mkdir(parents=True)
            (there / "devinfo" / device / "missing").write_text(missing)
        self.assertEqual(sysfs.devices_of_btrfs("8:32"), ["8:32", None])

    def test_needs_no_page_that_cannot_be_read(self):
        page = self.sysfs / "block" / "sdc" / "device" / "vpd_pg80"
        page.unlink()
        page.mkdir()
        lun = disk.find_disk_by_device_path(b"/dev/sdc").get_lun_info()
        self.assertEqual(lun.product_id, b"DISK-9000")
        self.assertRaises(LunInfoUnknownDevice, lun.populator._get_page80)

    def test_takes_away_no_disk_that_is_in_use_by_now(self):
        [free] = nqf.host.host().disks_under("/dev/sdc")
        self.assertFalse(sysfs.has_users(free))
        self.use_by("md1")
        self.assertRaises(DeviceInUseError, nqf.host.host().eject, free)

    def test_asks_anew_after_a_command_that_fails_halfway(self):
        def fail_halfway(*command, accept):
            self.use_by("md1")
            raise CommandFailedError("halfway")

        self.assertEqual(sysfs.users_of("8:32"), [])
        self.patch(tools, "output", fail_halfway)
        self.assertRaises(CommandFailedError, nqf.host.host().run, "any")
        self.assertEqual(sysfs.users_of("8:32"), ["9:1"])

    def test_looks_at_the_members_of_a_stopped_raid(self):
        self.device("md2", "9:2", size="0")
        self.use_by("md2")
        self.assertEqual(sysfs.users_of("8:32"), [])

    def use_by(self, name):
        (self.sysfs / "block/sdc/holders" / name).symlink_to(self.sysfs / "block" / name)

    def test_tells_disks_from_other_devices(self):
        disks = {found.get_device_filepath(): found for found in disk.get_all_disks()}
        self.assertEqual(set(disks), {b"/dev/mapper/mpatha", b"/dev/sda", b"/dev/sdb", b"/dev/sdc"})
        [part] = disks[b"/dev/mapper/mpatha"].get_partitions()
        self.assertEqual(part.get_unix_device_devno(), (253, 1))
        self.assertEqual(part.get_parent().get_unix_device_devno(), (253, 0))

        self.assertTrue(is_device_an_lvm_physical_volume(disks[b"/dev/sdc"].get_device_name()))
        self.assertFalse(is_device_an_lvm_physical_volume(disks[b"/dev/sdb"].get_device_name()))
        alone = PhysicalVolume(disks[b"/dev/sdc"].as_partition())
        self.assertEqual(alone.get_id(), b"u-2")
        self.assertRaises(UnknownVolumeGroupError, alone.get_volume_group)


if __name__ == "__main__":
    unittest.main()
