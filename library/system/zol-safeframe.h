// The safe frame of a set-uid run. An installed program may give its caller the rights of root,
// while the caller chooses argument 0 and the environment. Nothing of that may reach what the
// program then does as root.
#pragma once

#include "library/base/zol-cstring.h"

// Beside a copy of the program that lies among the files of its user. Root renews its time.
constexpr char ZOL_LOCK_OF_COPY[] = "lock";

// Whether the program has more rights than the user who started it.
bool ZOL_isSetUidRun();

// main calls it before anything else. In a set-uid run only the variables that the program itself
// reads are left afterwards, commands are found in the system's own directories, and nobody else
// can change new files. A program loses its rights when others than root may change its directory
// or those in it, or when it is a copy that root has not used for a day. Other runs stay as they
// are.
void ZOL_enterSafeFrame();

// Gives up root for good, and root's terminal: from here on the process is the user and nobody
// else. In a set-uid run his environment comes back, for his own tools and libraries count on it.
void ZOL_becomeUser(const ZOL_CString& user);

// The directory that the program of a set-uid run was started from, under a name that leads there
// whatever happens to its path: it may lie among the files of the user who started the program.
ZOL_CString ZOL_startedDirectory();
