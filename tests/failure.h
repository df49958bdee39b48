// Compares an exception by its message, as a person would read it.
//
//     EXPECT_TRUE(raises("PXL4008E", path, [&] { ZOL_File file(path, "r"); }));
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "library/base/zol-exception.h"

// The message starts with the identifier and names the subject.
template <class Function>
testing::AssertionResult raises(const std::string& identifier, const std::string& subject,
                                Function function) {
    try {
        function();
    } catch (const ZOL_Exception& failure) {
        const std::string text = failure.getMessage().toAscii().data();
        if (text.rfind(identifier, 0) == 0 && text.find(subject) != text.npos)
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "raised: " << text;
    }
    return testing::AssertionFailure() << "raised nothing";
}
