// The statements that a described instance understands: tables of their forms and of what they do.
//
// A form is a statement in which % stands for a name or a number and '%' for a text. Upper and
// lower case, blanks and line feeds do not matter outside the quotes.
#pragma once

#include "platform/oracle/description.h"
#include "platform/oracle/result.h"

namespace oracle {

struct Execution {
    const Home& home;
    Database& database;
    // What stands for each % of the form, without its quotes.
    std::vector<std::string> values;
};

struct Statement {
    const char* form;
    // The instance must have come that far.
    Mode mode;
    Result (*run)(Execution&);
};

extern const std::vector<Statement> DATABASE_STATEMENTS;
extern const std::vector<Statement> ASM_STATEMENTS;

std::string lower(std::string text);
std::string upper(std::string text);

// For an instance that has come as far as the mode. Throws Refusal as Oracle would.
Result execute(const Home& home, Database& database, Mode mode,
               const std::vector<Statement>& statements, const std::string& sql);

}  // namespace oracle
