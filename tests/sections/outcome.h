// What a section answers, for tables of cases.
#pragma once

#include <sstream>
#include <string>

#include "library/base/zol-exception.h"
#include "tests/profile/statements.h"

// The answer as text, or the identifier of the message that was raised instead.
template <class Section, class Answer>
std::string outcome(Section& section, Answer (Section::*getter)()) {
    try {
        std::ostringstream text;
        text << (section.*getter)();
        return text.str();
    } catch (const ZOL_Exception& failure) {
        return std::string(failure.getMessage().toAscii().data()).substr(0, 8);
    }
}

// "valid", or the identifier of the first message.
template <class Section>
std::string validity(Section& section) {
    try {
        section.validate();
        return "valid";
    } catch (const ZOL_Exception& failure) {
        return std::string(failure.getMessage().toAscii().data()).substr(0, 8);
    }
}
