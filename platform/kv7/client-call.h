// The frame around every entry point of the client library.
#pragma once

#include <functional>
#include <string>

#include "dbcontrol/kv7/zol-kv7client.h"
#include "platform/kv7/description.h"

namespace kv7 {

// Reads the description, does the work and writes the outcome into the status block. A code that
// the description plays is told instead of the work when it is an error, and after it when it is a
// warning. Returns -1 for an error, else 0; nothing is ever thrown at the caller.
int answer(const char* entry, const std::string& arguments, sqlca* status,
           const std::function<void(const Instance&)>& work);

// Refuses with this reason unless the condition holds.
void require(bool condition, const char* reason);

const Home& home();

// The partition that the client addresses, until the caller chooses another one.
int currentPartition();
void setCurrentPartition(int partition);

// The database of the open connection, empty without one.
const std::string& connectedDatabase();

// Copies a text and fills the rest of the field with blanks.
template <size_t SIZE>
void pad(char (&field)[SIZE], const std::string& text) {
    text.copy(field, SIZE);
    for (size_t i = text.size(); i < SIZE; ++i)
        field[i] = ' ';
}

}  // namespace kv7
