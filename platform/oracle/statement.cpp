#include "platform/oracle/statement.h"

#include <algorithm>
#include <cctype>

namespace oracle {

namespace {

struct Token {
    char kind;  // ' for a text, " for a name in quotes, a for a word, else the character itself
    std::string text;
};

bool isPartOfWord(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) ||
           std::string("_$#.%").find(c) != std::string::npos;
}

// A doubled quote within quotes is one of the text.
Token quoted(const std::string& sql, size_t& at) {
    Token token{sql[at], ""};
    for (++at; at < sql.size(); ++at) {
        if (sql[at] == token.kind && (++at == sql.size() || sql[at] != token.kind))
            return token;
        token.text += sql[at];
    }
    throw Refusal(token.kind == '"' ? "ORA-01740: missing double quote in identifier"
                                    : "ORA-01756: quoted string not properly terminated");
}

std::vector<Token> tokensOf(const std::string& sql) {
    std::vector<Token> tokens;
    for (size_t at = 0; at < sql.size();) {
        if (std::isspace(static_cast<unsigned char>(sql[at]))) {
            ++at;
        } else if (sql[at] == '\'' || sql[at] == '"') {
            tokens.push_back(quoted(sql, at));
        } else if (isPartOfWord(sql[at])) {
            const size_t begin = at;
            while (at < sql.size() && isPartOfWord(sql[at]))
                ++at;
            tokens.push_back({'a', lower(sql.substr(begin, at - begin))});
        } else {
            tokens.push_back({sql[at++], ""});
        }
    }
    return tokens;
}

// A bare name means the one in capitals.
std::string valueOf(const Token& token) {
    return token.kind == 'a' ? upper(token.text) : token.text;
}

bool matches(const std::vector<Token>& form, const std::vector<Token>& sql,
             std::vector<std::string>& values) {
    values.clear();
    return std::equal(form.begin(), form.end(), sql.begin(), sql.end(),
                      [&](const Token& wanted, const Token& found) {
                          if (wanted.text == "%") {
                              values.push_back(valueOf(found));
                              return (wanted.kind == '\'') == (found.kind == '\'') &&
                                     (found.kind == '\'' || found.kind == '"' || found.kind == 'a');
                          }
                          return wanted.kind == found.kind && wanted.text == found.text;
                      });
}

void require(Mode needed, Mode mode) {
    if (mode == CLOSED && needed > CLOSED)
        throw Refusal("ORA-01034: ORACLE not available");
    if (mode == STARTED && needed > STARTED)
        throw Refusal("ORA-01507: database not mounted");
    if (mode < needed)
        throw Refusal("ORA-01109: database not open");
}

}  // namespace

std::string lower(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), ::tolower);
    return text;
}

std::string upper(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), ::toupper);
    return text;
}

Result execute(const Home& home, Database& database, Mode mode,
               const std::vector<Statement>& statements, const std::string& sql) {
    require(STARTED, mode);
    const std::vector<Token> tokens = tokensOf(sql);
    Execution execution{home, database, {}};
    for (const Statement& statement : statements) {
        if (matches(tokensOf(statement.form), tokens, execution.values)) {
            require(statement.mode, mode);
            return statement.run(execution);
        }
    }
    throw Refusal(
        "ORA-00900: the played sqlplus does not know this statement; add it to the table in "
        "platform/oracle/database.cpp, or for ASM in asm-statements.cpp");
}

}  // namespace oracle
