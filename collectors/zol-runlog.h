// The log of a recursive run, on its way back to the run that started it.
#pragma once

#include "library/base/zol-cstring.h"

// The text of the log file, which is removed. The file lies under a fixed name in /tmp, where
// everybody may put one: only a file of root or of the given user is taken, and no link. Any other
// one, and a missing one, raises ZOL_FileIOException.
ZOL_CString ZOL_takeRunLog(const ZOL_CString& name, unsigned int userid);
