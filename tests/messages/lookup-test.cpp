#include "messages/lookup.h"

#include <gtest/gtest.h>

// The catalogue's texts of 9017 and 9029 take two texts, 9208 takes an int, two texts and an int.
TEST(MessageLookup, ComparesNumbersAndInsertsWithTheCatalogue) {
    using TwoTexts = MessageLookup<const char*, char*>;
    using SystemError = MessageLookup<int, const char*, const char*, int>;
    struct {
        const char* what;
        LookupFault found;
        LookupFault expected;
    } cases[] = {
        {"right", SystemError::compare("9208"), LookupFault::NONE},
        {"choice", TwoTexts::compare("(count > 1) ? 9029 : 9017"), LookupFault::NONE},
        {"no inserts", MessageLookup<>::compare("9214"), LookupFault::NONE},
        {"unknown number", MessageLookup<>::compare("12"), LookupFault::NO_MESSAGE},
        {"unknown in a choice", TwoTexts::compare("nfs ? 9017 : 12"), LookupFault::NO_MESSAGE},
        {"wrong first choice", TwoTexts::compare("nfs ? 9214 : 9017"), LookupFault::WRONG_COUNT},
        {"missing insert", MessageLookup<const char*>::compare("9017"), LookupFault::WRONG_COUNT},
        {"surplus insert", TwoTexts::compare("5"), LookupFault::WRONG_COUNT},
        {"int for a text", MessageLookup<int>::compare("5"), LookupFault::WRONG_KIND},
        {"int for a long", MessageLookup<int>::compare("6607"), LookupFault::WRONG_KIND},
        {"object for a text", MessageLookup<std::string>::compare("5"), LookupFault::WRONG_KIND},
        {"from a variable", TwoTexts::compare("row.number"), LookupFault::NO_NUMBER},
        {"variable in a choice", TwoTexts::compare("nfs ? 9029 : number"), LookupFault::NO_NUMBER},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.found, c.expected) << c.what;
}
