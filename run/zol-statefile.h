// The file that carries collected facts from one run to the next.
//
// Root starts programs whose paths stand in it. So a file counts only when nobody but root and the
// user of the process can have written it, and both operations work with that user's rights alone.
#pragma once

#include "library/base/zol-cstring.h"

// Empty when there is no such file yet.
ZOL_CString ZOL_readStateFile(const ZOL_CString& path);

// The file has the old text or all of the new one, also when the disk is full. Most runs learn
// nothing new, and the disk is slow: a file with the same text stays as it is.
void ZOL_writeStateFile(const ZOL_CString& path, const ZOL_CString& text);
