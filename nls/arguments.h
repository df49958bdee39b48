// A caller's variable arguments, taken one after the other by functions that hand the list around.
#pragma once

#include <cstdarg>

class Arguments {
public:
    explicit Arguments(std::va_list from) { va_copy(list, from); }
    ~Arguments() { va_end(list); }
    Arguments(const Arguments&) = delete;
    Arguments& operator=(const Arguments&) = delete;

    template <typename Value>
    Value next() {
        return va_arg(list, Value);
    }

private:
    std::va_list list;
};

// The body of a function (text, number, ...) that leaves its work to one with an argument list.
#define PASS_ON_TO(function)                          \
    std::va_list args;                                \
    va_start(args, number);                           \
    const auto result = function(text, number, args); \
    va_end(args);                                     \
    return result
