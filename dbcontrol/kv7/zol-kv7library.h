// The entry points of the KV7 client library, bound by ZOL_KV7Ctl::InitializeLib. They are called
// like functions:
//
//     p_sqledtin(&mSqlca);
//
// A call through an entry point that is not bound raises ZOL_IllegalStateException.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>

#include "dbcontrol/kv7/zol-kv7client.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"

template <class Function>
class ZOL_Kv7Entry;

template <class Result, class... Arguments>
class ZOL_Kv7Entry<Result(Arguments...)> {
public:
    void bind(void* address) { mFunction = reinterpret_cast<Result (*)(Arguments...)>(address); }
    Result operator()(Arguments... arguments) const {
        if (!mFunction)
            throw ZOL_IllegalStateException(L"the KV7 client library is not loaded", "zol-kv7ctl",
                                            __LINE__);
        return mFunction(arguments...);
    }

private:
    Result (*mFunction)(Arguments...) = nullptr;
};

// In the order in which they are looked up. The code tells which one is missing.
#define ZOL_KV7_ENTRIES(ENTRY)                                \
    ENTRY(p_sqlenops, sqlenops_api, 30)                       \
    ENTRY(p_sqlengne, sqlengne_api, 31)                       \
    ENTRY(p_sqlencls, sqlencls_api, 32)                       \
    ENTRY(p_sqlectnd, sqlectnd_api, 33)                       \
    ENTRY(p_sqlecadb, sqlecadb_api, 34)                       \
    ENTRY(p_sqleatin, sqleatin_api, 35)                       \
    ENTRY(p_sqledtin, sqledtin_api, 36)                       \
    ENTRY(p_sqleqryc, sqleqryc_api, 361)                      \
    ENTRY(p_sqlesetc, sqlesetc_api, 362)                      \
    ENTRY(p_sqlbotcq, sqlbotcq, 37)                           \
    ENTRY(p_sqlbftcq, sqlbftcq, 38)                           \
    ENTRY(p_sqlbctcq, sqlbctcq, 39)                           \
    ENTRY(p_kv7DbDirOpenScan, kv7DbDirOpenScan, 40)           \
    ENTRY(p_kv7DbDirGetNextEntry, kv7DbDirGetNextEntry, 41)   \
    ENTRY(p_kv7DbDirCloseScan, kv7DbDirCloseScan, 42)         \
    ENTRY(p_kv7CfgGet, kv7CfgGet, 43)                         \
    ENTRY(p_SQLAllocHandle, SQLAllocHandle, 44)               \
    ENTRY(p_SQLConnect, SQLConnect, 45)                       \
    ENTRY(p_SQLGetDiagRec, SQLGetDiagRec, 451)                \
    ENTRY(p_SQLDisconnect, SQLDisconnect, 452)                \
    ENTRY(p_SQLFreeHandle, SQLFreeHandle, 453)                \
    ENTRY(p_sqle_activate_db, sqle_activate_db_api, 46)       \
    ENTRY(p_sqle_deactivate_db, sqle_deactivate_db_api, 47)   \
    ENTRY(p_kv7AddSnapshotRequest, kv7AddSnapshotRequest, 48) \
    ENTRY(p_sqlaintp, sqlaintp_api, 49)                       \
    ENTRY(p_sqlogstt, sqlogstt, 50)                           \
    ENTRY(p_kv7GetSnapshotSize, kv7GetSnapshotSize, 51)       \
    ENTRY(p_kv7GetSnapshot, kv7GetSnapshot, 52)               \
    ENTRY(p_kv7CfgSet, kv7CfgSet, 53)

#define ZOL_KV7_DECLARE(pointer, name, code) inline ZOL_Kv7Entry<decltype(name)> pointer;
ZOL_KV7_ENTRIES(ZOL_KV7_DECLARE)
#undef ZOL_KV7_DECLARE

// Memory that the library allocates for its caller, or fills.
struct ZOL_Kv7Release {
    void operator()(void* memory) const { std::free(memory); }
};
template <class T>
using ZOL_Kv7Memory = std::unique_ptr<T, ZOL_Kv7Release>;

// Zeroed objects. HVT6922E when there is not enough memory for so many.
template <class T>
ZOL_Kv7Memory<T[]> ZOL_allocateKv7Memory(unsigned long count) {
    void* memory = std::calloc(count, sizeof(T));
    if (!memory)
        throw ZOL_NullPointerException(ZOL_NlsWrapper_getMessage(6922, "HVT6922E"));
    return ZOL_Kv7Memory<T[]>(static_cast<T*>(memory));
}

// The fields of its records are padded with blanks or end with a NUL byte.
template <size_t SIZE>
ZOL_CString ZOL_readKv7Field(const char (&field)[SIZE]) {
    return ZOL_CString(field, strnlen(field, SIZE)).trim();
}

// A longer text is cut; the field always ends with a NUL byte.
template <size_t SIZE>
void ZOL_writeKv7Field(char (&field)[SIZE], const ZOL_CString& text) {
    const size_t length = std::min<size_t>(text.length(), SIZE - 1);
    std::memcpy(field, text.data(), length);
    field[length] = '\0';
}
