"""The host that the storage modules ask: the running one, or the one described beside the package.

A description is a file `host.json` in the directory that holds `nqf`; its form is told in
nqf.host.described.
"""

import os

_host = None


def host():
    global _host
    if _host is None:
        bundle = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))
        description = os.path.join(bundle, "host.json")
        if os.path.exists(description):
            from nqf.host.described import DescribedHost

            _host = DescribedHost(description)
        else:
            from nqf.host.running import RunningHost

            _host = RunningHost()
    return _host
