// Opens the files that a run writes for the user: log, XML check log and trace.
//
// Whoever starts the program chooses their names, and the program may have the rights of root. So
// the files are opened with the rights of the user who started it. Links are not followed, and only
// a file of root, of that user or of the database owner is touched. Any other file raises
// ZOL_FileIOException, like one that cannot be opened. Root himself may use everything, also his
// links, in directories where nobody else can write.
//
// Commands do not inherit the descriptors.
#pragma once

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"

// Appends, and creates a file that is missing.
ZOL_Descriptor ZOL_openLog(const ZOL_CString& path, unsigned int databaseOwner);

// Also empties the file and gives it to the database owner.
ZOL_Descriptor ZOL_startLog(const ZOL_CString& path, unsigned int databaseOwner);

// For reading what earlier runs have written.
ZOL_Descriptor ZOL_openWrittenLog(const ZOL_CString& path, unsigned int databaseOwner);
