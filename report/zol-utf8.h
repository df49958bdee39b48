// The report is a page in UTF-8, but dates and the system's own words come in the encoding of the
// user's locale, and names of files in any.
#pragma once

#include "library/base/zol-cstring.h"

// What is UTF-8 already stays as it is. What not even the locale's encoding knows is taken for
// Latin-1, where every byte is a character.
ZOL_CString ZOL_toUtf8(const ZOL_CString& text);
