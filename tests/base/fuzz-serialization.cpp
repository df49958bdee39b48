// Feeds random texts to the reader of serialized objects. Whatever the text, the reader answers
// with an object that survives writing and reading again, or with one of three exceptions.
//
// tests/fuzz.h tells how to build and run it, with -max_len=100000 -malloc_limit_mb=16.
#include <cstdlib>
#include <memory>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"
#include "tests/fuzz.h"

namespace {

// Reads the kind of record that its first field names, so that all of them are tried, and writes
// what it read as kind 9.
class Probe : public ZOL_Serializable {
    ZOL_SERIALIZABLE(Probe, ZOL_Serializable, L"P", 1)

private:
    ZOL_CString mRead;
};

ZOL_PROTOTYPE(Probe);

void Probe::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushInt(9);
    stream.pushString(mRead);
}

void Probe::readFields(ZOL_Serialization& stream, unsigned int) {
    ZOL_StringSerialization read;
    unsigned long count = 0;
    switch (stream.popInt()) {
        case 0:
            read.pushUInt(stream.popUInt());
            break;
        case 1:
            read.pushULong(stream.popULong());
            break;
        case 2:
            read.pushNumber(stream.popNumber());
            break;
        case 3:
            read.pushFileSize(stream.popFileSize());
            break;
        case 4:
            read.pushString(stream.popString());
            break;
        case 5: {
            ZOL_Serialization::SimpleEncryption encryption(stream);
            read.pushPassword(stream.popPassword());
            break;
        }
        case 6: {
            std::unique_ptr<int[]> values(stream.popInt(count));
            read.pushInt(values.get(), count);
            break;
        }
        case 7: {
            std::unique_ptr<ZOL_WString[]> values(stream.popString(count));
            read.pushString(values.get(), count);
            break;
        }
        case 8: {
            ZOL_OnlyPointer<ZOL_Serializable> inner(stream.pop());
            read.push(inner.peek());
            break;
        }
        case 9:
            mRead = stream.popCString();
            return;
    }
    mRead = read.getData();
}

ZOL_CString rewritten(const ZOL_CString& text) {
    ZOL_StringSerialization stream(text);
    ZOL_OnlyPointer<ZOL_Serializable> object(stream.pop());
    ZOL_StringSerialization written;
    written.push(object.peek());
    return written.getData();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t count) {
    ZOL_CString text;
    try {
        text = rewritten(ZOL_CString(bytes, count));
    } catch (const ZOL_InstantiationException&) {
        return 0;
    } catch (const ZOL_IllegalParameterException&) {
        return 0;
    } catch (const ZOL_ErrnoException&) {
        return 0;
    }
    if (rewritten(text) != text)
        std::abort();
    return 0;
}
