// Sets environment variables for one scope, and puts them and the locale "C" back at its end.
#pragma once

#include <clocale>
#include <cstdlib>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class Environment {
public:
    struct Variable {
        const char* name;
        const char* value;  // null: not set
    };

    Environment(std::initializer_list<Variable> variables) {
        for (const auto& [name, value] : variables) {
            const char* const old = std::getenv(name);
            before.emplace_back(name, old ? std::optional<std::string>(old) : std::nullopt);
            set(name, value);
        }
    }
    ~Environment() {
        for (const auto& [name, value] : before)
            set(name, value ? value->c_str() : nullptr);
        std::setlocale(LC_ALL, "C");
    }
    Environment(const Environment&) = delete;
    Environment& operator=(const Environment&) = delete;

private:
    static void set(const char* name, const char* value) {
        if (value)
            setenv(name, value, 1);
        else
            unsetenv(name);
    }

    std::vector<std::pair<const char*, std::optional<std::string>>> before;
};
