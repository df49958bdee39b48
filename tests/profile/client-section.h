// CLIENT sections as texts, for tests.
#pragma once

#include <string>

#include "profile/zol-zephmarkprofileclient.h"
#include "tests/profile/statements.h"

inline ZOL_ZephmarkProfileClient client(const std::string& text, int partition = -1) {
    ZOL_ZephmarkProfileClient section(partition);
    parse(text, section);
    return section;
}
