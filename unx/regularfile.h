// Opens files whose place others can write to, such as logs and traces.
#pragma once

#include <cstdio>

#pragma GCC visibility push(hidden)

// As fopen with the modes r, w and a and their forms with "+", but only for a regular file. A link
// may have been planted to make a privileged program write elsewhere: it is refused with ELOOP, and
// nothing but a regular file is emptied, or waited for.
std::FILE* openRegularFile(const char* path, const char* mode);

#pragma GCC visibility pop
