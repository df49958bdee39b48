// Who wrote a log or trace file. The date belongs to the version, so that the same sources always
// give the same program.
#pragma once

constexpr char BANNER[] = "Snapshot backup for databases, version 1.0";
constexpr char BUILD_DATE[] = " Thu Dec 31 12:00:00 2026";
