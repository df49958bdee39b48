// Message catalogues for one test, compiled by gencat and opened by the engine. What the engine
// prints is kept as text, each piece behind its severity code: "5 TLV0102W ...".
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "cu/text.h"
#include "nls/settings.h"
#include "tests/environment.h"
#include "tests/scratch.h"

class Catalogue {
public:
    // Lines of message source as gencat reads them: 17 "PXL0017I \001Level %d\n".
    // No locale counts as installed, whatever the host has.
    explicit Catalogue(const std::string& english, const char* lang = "C")
        : environment{
              {"LANG", lang}, {"LC_ALL", nullptr}, {"LC_MESSAGES", nullptr}, {"LOCPATH", "/none"}} {
        add("EN_US", english);
    }
    ~Catalogue() {
        nlterm();
        newNlsGlobalObject(nullptr, 0);
    }

    Catalogue& add(const std::string& language, const std::string& messages) {
        const std::filesystem::path folder = directory / language;
        std::filesystem::create_directory(folder);
        const std::string source = folder / "source";
        writeFile(source, "$ codeset=UTF-8\n$set 1\n$quote \"\n" + messages + "\n");
        const std::string command =
            "gencat --new -o " + std::string(folder / "test.cat") + " " + source;
        EXPECT_EQ(std::system(command.c_str()), 0);
        return *this;
    }

    unsigned int open(int cacheLimit = 10) {
        static const nlsOutput_t ROUTINES[NLS_OUTPUTS] = {
            keep<0>, keep<1>, keep<2>, keep<3>, keep<4>, keep<5>, keep<6>, keep<7>, keep<8>};
        printed.clear();
        newNlsGlobalObject(ROUTINES, 1);
        return nlinit("test.cat", cacheLimit, directory.c_str(), ctUtlAppl, 0, 0, 0, &info,
                      "test.cat");
    }

    const ScratchDirectory scratch;
    const std::filesystem::path directory = scratch.path();
    static inline std::string printed;
    nlsReturnInfo_t info = {};

private:
    template <int SEVERITY>
    static void keep(char* text) {
        printed += std::to_string(SEVERITY) + ' ' + text;
    }

    Environment environment;
};

// Takes over a heap text; "(none)" for null.
inline std::string take(char* text) {
    const std::string taken = text ? text : "(none)";
    std::free(text);
    return taken;
}

// A catalogue message with its inserts.
template <typename... Inserts>
std::string message(int number, Inserts... inserts) {
    char* text = nullptr;
    const int length = nlsprintf(text, number, inserts...);
    EXPECT_EQ(length, StrLen(text));
    return take(text);
}
