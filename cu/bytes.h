// Numbers in byte buffers, the most significant byte first, as files and records keep them.
#pragma once

#include <cstdint>

inline void SetTwo(unsigned char* to, std::uint16_t value) {
    to[0] = static_cast<unsigned char>(value >> 8);
    to[1] = static_cast<unsigned char>(value);
}

inline std::uint16_t GetTwo(const unsigned char* from) {
    return static_cast<std::uint16_t>(from[0] << 8 | from[1]);
}

inline void SetFour(unsigned char* to, std::uint32_t value) {
    SetTwo(to, static_cast<std::uint16_t>(value >> 16));
    SetTwo(to + 2, static_cast<std::uint16_t>(value));
}

inline std::uint32_t GetFour(const unsigned char* from) {
    return std::uint32_t{GetTwo(from)} << 16 | GetTwo(from + 2);
}

inline void SetEight(unsigned char* to, std::uint64_t value) {
    SetFour(to, static_cast<std::uint32_t>(value >> 32));
    SetFour(to + 4, static_cast<std::uint32_t>(value));
}

inline std::uint64_t GetEight(const unsigned char* from) {
    return std::uint64_t{GetFour(from)} << 32 | GetFour(from + 4);
}
