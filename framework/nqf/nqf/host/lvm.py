"""Volume groups and their volumes as lvm2 reports them. A host without lvm2 has none."""

import json

from nqf.host import sysfs, tools
from nqf.host.errors import CannotOpenDeviceError, CommandFailedError
from nqf.host.facts import Group, PhysicalVolume, Volume
from nqf.host.memory import decided

# The host's settings do not change the reports, and the reports write no backup to the host. A group
# that another command has locked would be left out of them.
PLAIN = ('report{prefixes=0 compact_output=0 compact_output_cols="" binary_values_as_numeric=0} '
         'log{report_command_log=0 command_names=0 prefix=""} backup{backup=0 archive=0} '
         'global{wait_for_locks=1}')


@decided
def report():
    return Report()


class Report:
    def __init__(self):
        self.groups = {row["vg_name"]: Group(row["vg_name"], row["vg_exported"] == "", row)
                       for row in _rows("vgs", "vg_name,vg_uuid,vg_exported,vg_size,vg_tags")}
        self.physical_volumes = {}
        self.physical_volumes_by_number = {}
        for row in _rows("pvs", "pv_name,pv_uuid,vg_name"):
            path, identifier = row["pv_name"], row["pv_uuid"]
            is_missing = not path.startswith("/")
            if is_missing:  # all of them have one name
                path = f"missing device {identifier}"
            volume = PhysicalVolume(path, identifier, self.groups.get(row["vg_name"]))
            self.physical_volumes[path] = volume
            # Of a damaged group lvm2 cannot tell what lies there.
            if not is_missing and (volume.group or not row["vg_name"]):
                self.physical_volumes_by_number[_number_of(path)] = volume
        self.volumes_by_number = {}
        for row in _rows("lvs",
                         "lv_name,vg_name,lv_path,lv_active,lv_kernel_major,lv_kernel_minor,"
                         "lv_role,origin"):
            group = self.groups.get(row["vg_name"])
            # Pools hold volumes, or wait for one, and are none themselves.
            if group and row["lv_path"] and "private" not in row.get("lv_role", ""):
                active = row["lv_active"] == "active"
                number = f"{row['lv_kernel_major']}:{row['lv_kernel_minor']}" if active else None
                volume = Volume(group, row["lv_name"], active, number, row.get("origin"))
                self.volumes_by_number[number] = group.volumes[volume.name] = volume


def _number_of(path):
    """A device that lvm2 has just read is no missing one."""
    try:
        return sysfs.known_number_of(path)
    except CannotOpenDeviceError as error:
        raise CommandFailedError(f"pvs: {error}") from error


def _rows(tool, columns):
    """The tool's report. It fails for any damage on the host; what it prints is true even so."""
    if not tools.exists(tool):
        return []
    name = tool[:2]
    text = tools.output(tool, "--config", PLAIN, "--reportformat", "json", "--units", "b",
                        "--options", columns, accept=(0, 5), needed=f'"{name}":')
    return json.loads(text)["report"][0][name]
