// Opens the message catalogue before the first test: the texts of exceptions and logs come from
// there. One test file of a program includes it, for all of them.
#pragma once

#include <gtest/gtest.h>

#include "library/base/zol-nlswrapper.h"
#include "tests/places.h"

class CatalogueEnvironment : public testing::Environment {
public:
    void SetUp() override { ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, false, nullptr); }
};

inline testing::Environment* const catalogueEnvironment =
    testing::AddGlobalTestEnvironment(new CatalogueEnvironment);
