// In-place conversions between the code sets of clients and servers: ASCII and EBCDIC, and wide
// characters and big-endian 16-bit units. Most of it is there for the product's other programs.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The code set number that stands for EBCDIC; texts of every other code set stay as they are.
constexpr int CS_EBCDIC = 22;

extern const std::array<unsigned char, 256> ebcdictoascii;
extern const std::array<unsigned char, 256> asciitoebcdic;

void Cvt2ClientCS(int codeSet, char* buffer, std::size_t length);
void Cvt2ServerCS(int codeSet, char* buffer, std::size_t length);

// Swaps the two low-order bytes of each character.
void Cvt2LocalUcs(wchar_t* text);
// 16-bit units become a wide text in the same buffer, which must have room for it.
void Cvt2PsUcs(void* buffer);
// A wide text becomes 16-bit units in the same buffer.
void Cvt2NfUcs(wchar_t* text);
void Cvt2NfUcs(wchar_t* text, std::uint16_t* scratch);
