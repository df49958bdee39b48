// Values on their way into a shell command. Whatever a name holds (blanks, quotes, "$", line
// feeds), the shell passes it on as one word and runs nothing of it.
//
//     "ls -d " + ZOL_shellWord(directory) + "/NODE????"
//
// A command text that one shell hands to another is a value too: quote it once for every shell that
// reads it.
#pragma once

#include "library/base/zol-cstring.h"

// A name of letters, digits and _./:@%+=,- stays as it is, so that messages stay readable.
ZOL_CString ZOL_shellWord(const ZOL_CString& value);

// In single quotes, always.
ZOL_CString ZOL_shellQuoted(const ZOL_CString& value);

// In double quotes, always: readable also inside a command that itself stands in single quotes.
ZOL_CString ZOL_shellDoubleQuoted(const ZOL_CString& value);

// A path in single quotes, in a form that no command takes for an option: "-r" becomes './-r'.
ZOL_CString ZOL_shellPath(const ZOL_CString& path);

// Letters, digits and underscores, no digit in front: what may stand behind a "$".
bool ZOL_isShellVariable(const ZOL_CString& name);

// Whether the value holds something, and no other characters than these.
bool ZOL_consistsOf(const char* characters, const ZOL_CString& value);
