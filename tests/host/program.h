// Runs the finished program from its install directory, as the product's tooling does.
#pragma once

#include "tests/command.h"

#include "tests/places.h"

inline Result hostreadybin(const std::string& options) {
    return runCommand("'" INSTALLED "/hostreadybin' " + options);
}
