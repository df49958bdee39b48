"""Volume groups and their volumes as lvm2 reports them. A host without lvm2 has none."""

import json

from nqf.host import tools
from nqf.host.facts import Group, PhysicalVolume, Volume


class Report:
    def __init__(self):
        self.groups = {row["vg_name"]: Group(row["vg_name"], row["vg_exported"] == "", row)
                       for row in _rows("vgs", "vg_name,vg_uuid,vg_exported,vg_size,vg_tags")}
        self.physical_volumes = {
            row["pv_name"]: PhysicalVolume(row["pv_name"], row["pv_uuid"],
                                           self.groups.get(row["vg_name"]))
            for row in _rows("pvs", "pv_name,pv_uuid,vg_name")}
        self.volumes_by_number = {}
        for row in _rows("lvs",
                         "lv_name,vg_name,lv_path,lv_active,lv_kernel_major,lv_kernel_minor"):
            group = self.groups.get(row["vg_name"])
            if group and row["lv_path"]:  # pools hold volumes and are none themselves
                active = row["lv_active"] == "active"
                number = f"{row['lv_kernel_major']}:{row['lv_kernel_minor']}" if active else None
                volume = Volume(group, row["lv_name"], active, number)
                self.volumes_by_number[number] = group.volumes[volume.name] = volume


def _rows(tool, columns):
    """The tool's report. It fails for any damage on the host; what it prints is true even so."""
    if not tools.exists(tool):
        return []
    text = tools.output(tool, "--reportformat", "json", "--units", "b", "--options", columns,
                        accept=(0, 5))
    return json.loads(text)["report"][0][tool[:2]]
