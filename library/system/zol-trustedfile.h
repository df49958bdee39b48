// Files in places where others may put one too: root must neither believe nor change what a
// stranger has laid there. Each kind of file has its rule:
//
//     const ZOL_Descriptor file = ZOL_openInput(name);
//     if (!ZOL_isTrusted(file, {{owner}, ZOL_TrustRule::OTHERS_MAY_WRITE}))
//         throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
#pragma once

#include <sys/stat.h>

#include <vector>

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-directory.h"

struct ZOL_TrustRule {
    enum Allowance { OTHERS_MAY_WRITE = 1, SECOND_NAME = 2, DEVICE = 4, ANY_OWNER = 8 };

    // Besides root.
    std::vector<unsigned int> owners;
    int allowances = 0;
};

bool ZOL_isTrusted(const struct stat& file, const ZOL_TrustRule& rule);
// An invalid descriptor is not trusted. errno tells why: still that of the failed opening, or
// EPERM.
bool ZOL_isTrusted(const ZOL_Descriptor& file, const ZOL_TrustRule& rule);

// Opens a file for reading, but follows no link and waits for no pipe. Without a valid descriptor
// errno tells why. The twin for writing is ZOL_openOutput.
ZOL_Descriptor ZOL_openInput(const ZOL_CString& path);
ZOL_Descriptor ZOL_openInput(const ZOL_FilePlace& place);
