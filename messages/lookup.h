// Compares the lookup of a message with the catalogue while it is compiled, so that no wrong insert
// waits for the night on which the message is needed. Our build defines COMPARED_LOOKUPS for the
// library and the program. Whoever includes the headers without it, as other programs and the tests
// do, may look up any number, also in a catalogue of his own.
//
// The number has to stand in the lookup, by itself or in a choice such as nfs ? 9028 : 9023. Where
// the number comes from a table, the table is compared:
//
//     static_assert(MessageLookup<const char*, int>::compare(row.number) == LookupFault::NONE);
//
// and the function's name is written in parentheses, which leaves the comparison out.
#pragma once

#include <string_view>
#include <type_traits>

#include "messages/kdr-inserts.h"

enum class LookupFault { NONE, NO_NUMBER, NO_MESSAGE, WRONG_COUNT, WRONG_KIND };

template <class... Inserts>
class MessageLookup {
public:
    static constexpr LookupFault compare(int number) {
        if (messageInserts(number) == nullptr)
            return LookupFault::NO_MESSAGE;
        const std::string_view taken = messageInserts(number);
        const char given[] = {letter<Inserts>()..., '\0'};
        if (taken.size() != sizeof...(Inserts))
            return LookupFault::WRONG_COUNT;
        return taken == given ? LookupFault::NONE : LookupFault::WRONG_KIND;
    }

    // The source text of a number or of a choice between numbers.
    static constexpr LookupFault compare(std::string_view expression) {
        const auto question = expression.find('?');
        if (question == expression.npos)
            return compareNumber(expression);
        const auto colon = expression.find(':', question);
        const LookupFault first =
            compareNumber(expression.substr(question + 1, colon - question - 1));
        return first != LookupFault::NONE ? first : compare(expression.substr(colon + 1));
    }

private:
    template <class Insert>
    static constexpr char letter() {
        if (std::is_same_v<Insert, const char*> || std::is_same_v<Insert, char*>)
            return 's';
        return std::is_same_v<Insert, int> ? 'd' : std::is_same_v<Insert, long> ? 'l' : '?';
    }

    static constexpr LookupFault compareNumber(std::string_view text) {
        int number = 0;
        for (const char c : text) {
            if (c >= '0' && c <= '9')
                number = 10 * number + (c - '0');
            else if (c != ' ' && c != '(' && c != ')')
                return LookupFault::NO_NUMBER;
        }
        return compare(number);
    }
};

// The line only makes the compiler report every wrong lookup of a file, not just the first.
template <LookupFault fault, int line>
struct SoundLookup {
    static_assert(fault != LookupFault::NO_NUMBER, "write the message's number into the lookup");
    static_assert(fault != LookupFault::NO_MESSAGE, "the catalogue has no message of this number");
    static_assert(fault != LookupFault::WRONG_COUNT, "the text takes fewer or more inserts");
    static_assert(fault != LookupFault::WRONG_KIND, "the text takes inserts of another kind");
};

// Only for the types of its arguments.
template <class... Inserts>
MessageLookup<Inserts...> messageLookup(Inserts... inserts);

#define COMPARE_LOOKUP(number, ...) \
    static_cast<void>(              \
        SoundLookup<decltype(messageLookup(__VA_ARGS__))::compare(number), __LINE__>())
