// The text form of the serialization stream: collected facts, profiles and records travel between
// processes and releases in exactly these bytes.
//
// Every record begins with a line feed and a tag: "\nint=42", "\nstring=3,a,b",
// "\nversion=4,Demo,2", objects between "\n(" and "\n)". A damaged text ends in
// ZOL_InstantiationException.
#pragma once

#include <string_view>

#include "library/base/zol-serialization.h"

class ZOL_StringSerialization : public ZOL_Serialization {
public:
    // A writing stream.
    ZOL_StringSerialization() = default;
    // A reading stream over the text. It refuses to be written.
    explicit ZOL_StringSerialization(const ZOL_CString& text);

    // What was written so far; refused on a reading stream.
    ZOL_CString getData() const;

    void push(const ZOL_Serializable* object) override;
    ZOL_Serializable* pop() override;
    void pushNumber(unsigned long value) override;
    unsigned long popNumber() override;
    void pushInt(int value) override;
    int popInt() override;
    void pushUInt(unsigned int value) override;
    unsigned int popUInt() override;
    void pushLong(long value) override;
    long popLong() override;
    void pushULong(unsigned long value) override;
    unsigned long popULong() override;
    void pushDouble(double value) override;
    double popDouble() override;
    void pushString(const ZOL_WString& value) override;
    void pushString(const ZOL_CString& value) override;
    ZOL_WString popString() override;
    ZOL_CString popCString() override;
    void pushInt(const int* values, unsigned long count) override;
    int* popInt(unsigned long& count) override;
    void pushLong(const long* values, unsigned long count) override;
    long* popLong(unsigned long& count) override;
    void pushDouble(const double* values, unsigned long count) override;
    double* popDouble(unsigned long& count) override;
    void pushString(const ZOL_WString* values, unsigned long count) override;
    ZOL_WString* popString(unsigned long& count) override;
    unsigned int pushAndChooseVersion(const ZOL_WString& name, unsigned int version) override;
    unsigned int popVersion(const ZOL_WString& name, unsigned int highest) override;

private:
    void write(std::string_view bytes);
    void write(std::string_view tag, long value, std::string_view behind = {});
    void writeNarrow(const ZOL_WString& text);
    // The next bytes of the text, or the exception for a text that ends too early.
    std::string_view take(unsigned long count);
    void skipTag(std::string_view tag, const wchar_t* operation, int line);
    unsigned long readNumber(std::string_view tag);
    std::string_view readBytes(std::string_view tag);
    template <class Element>
    Element* readArray(unsigned long& count, Element (ZOL_StringSerialization::*read)());

    ZOL_CString mText;
    bool mReading = false;
    std::string_view mRest;  // what is still unread of the text
};

// Writes and reads passwords scrambled, for files in which they must not stand as plain text.
class ZOL_EncryptedStringSerialization : public ZOL_StringSerialization {
public:
    using ZOL_StringSerialization::ZOL_StringSerialization;

private:
    SimpleEncryption mEncryption{*this};
};
