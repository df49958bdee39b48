// The statements of a keyword that may be given several times, each with its values.
//
//     for (const ZOL_Profile::Values& words : ZOL_statementsOf(section, "TARGET_VOLUME"))
//
// Raises when the section and its defaults have none.
#pragma once

#include <vector>

#include "profile/zol-profile.h"

inline std::vector<ZOL_Profile::Values> ZOL_statementsOf(ZOL_Profile& profile,
                                                         const ZOL_CString& key,
                                                         bool keepCase = true) {
    std::vector<ZOL_Profile::Values> statements(1);
    ZOL_Profile::ValueIterator word = profile.peekPropertiesForMultiKey(key, keepCase);
    while (word())
        if (word.peek() == ZOL_Profile::NEXT_KEY())
            statements.emplace_back();
        else
            statements.back().append(word.peek());
    return statements;
}
