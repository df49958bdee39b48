// Base64 with the usual alphabet and padding. The first two write into a buffer whose capacity
// comes in through count; they set it to the length of the result, which a 0 follows, and return 0.
// They return -1 when the buffer is too small, and nothing is written then.
#pragma once

#include <string>

namespace Ilvo {

// The 64 characters and the one that pads.
extern const char _cpBase64Encoding[];

// Wants room for 5 characters more than the result has.
int Base64Encode(const unsigned char* bytes, unsigned long length, char* text,
                 unsigned long& count);
// Wants at least as much room as the input has. Bytes 0 at the end of padded data get lost.
int Base64Decode(const char* text, unsigned long length, unsigned char* bytes,
                 unsigned long& count);

bool ConvertBinaryToBase64(const unsigned char* bytes, unsigned long length, std::string& text);
bool ConvertStringToBase64(const std::string& plain, std::string& text);
bool ConvertBase64ToBinary(const std::string& text, unsigned char* bytes, unsigned long& count);
// Up to the first byte 0.
bool ConvertBase64ToString(const std::string& text, std::string& plain);

}  // namespace Ilvo
