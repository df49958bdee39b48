/*
 * Writes and reads 100,000 records through ZOL_StringSerialization and through standard streams
 * that produce the same text. The write comparison comes first because it leaves behind the two
 * texts that the read comparison needs. They are compared in between, and a difference ends the
 * program with 1, since times for different work would say nothing.
 */
#include <sstream>
#include <string>
#include <vector>

#include "bench/compare.h"
#include "library/base/zol-serializable.h"
#include "library/base/zol-stringserialization.h"

// What a collector keeps of a database file.
class FileRecord : public ZOL_Serializable {
    // Declares the writeFields and readFields defined below. The 1 is the version that appears in
    // the text after the class name.
    ZOL_SERIALIZABLE(FileRecord, ZOL_Serializable, L"FileRecord", 1)

public:
    FileRecord() = default;
    // Record 17 has the path /db/data/file17.dbf, the size 69632 and the partition 1.
    explicit FileRecord(int number)
        : mPath(("/db/data/file" + std::to_string(number) + ".dbf").c_str()),
          mVolumeGroup("vgdata"),
          mSize(number * 4096L),
          mPartition(number % 16) {}

private:
    ZOL_CString mPath;
    ZOL_CString mVolumeGroup;
    long mSize = 0;
    int mPartition = 0;
};

ZOL_PROTOTYPE(FileRecord);

// The order here is the format: readFields must pop in the same order, and the write and read of
// PlainRecord must follow it too.
void FileRecord::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushString(mPath);
    stream.pushString(mVolumeGroup);
    stream.pushLong(mSize);
    stream.pushInt(mPartition);
}

void FileRecord::readFields(ZOL_Serialization& stream, unsigned int) {
    mPath = stream.popCString();
    mVolumeGroup = stream.popCString();
    mSize = stream.popLong();
    mPartition = stream.popInt();
}

// The same text through the standard streams.
struct PlainRecord {
    std::string path;
    std::string volumeGroup;
    long size;
    int partition;
};

// The length comes first, so a reader need not look for the end: "vgdata" becomes "6,vgdata" after
// its tag.
void write(std::ostream& out, const char* tag, const std::string& text) {
    out << tag << text.size() << ',' << text;
}

// The ",1" after a class name is written on the way to the next tag, which gives
// "version=16,ZOL_Serializable,1".
void write(std::ostream& out, const PlainRecord& record) {
    write(out, "\n(\nstring=", "FileRecord");
    write(out, "\nversion=", "ZOL_Serializable");
    write(out << ",1", "\nversion=", "FileRecord");
    write(out << ",1", "\nstring=", record.path);
    write(out, "\nstring=", record.volumeGroup);
    out << "\nlong=" << record.size << "\nint=" << record.partition << "\n)";
}

// Every tag ends with the same character.
std::istream& afterTag(std::istream& in) {
    // Also skips what is left before the tag, such as ",1" after a version or the brackets between
    // two records.
    return in.ignore(100, '=');
}

void read(std::istream& in, std::string& text) {
    std::size_t length = 0;
    afterTag(in) >> length;
    // Drops the comma between length and text.
    in.get();
    text.resize(length);
    in.read(text.data(), length);
}

void read(std::istream& in, PlainRecord& record) {
    std::string name;
    // The class name and the two version lines are read and thrown away.
    for (int i = 0; i < 3; ++i)
        read(in, name);
    read(in, record.path);
    read(in, record.volumeGroup);
    afterTag(in) >> record.size;
    afterTag(in) >> record.partition;
}

int main() {
    constexpr int RECORDS = 100'000;
    std::vector<FileRecord> ours;
    std::vector<PlainRecord> theirs;
    for (int i = 0; i < RECORDS; ++i) {
        ours.emplace_back(i);
        theirs.push_back(
            {"/db/data/file" + std::to_string(i) + ".dbf", "vgdata", i * 4096L, i % 16});
    }

    ZOL_CString text;
    std::string plainText;
    compare(
        "write 100,000 records", 1.0,
        [&] {
            ZOL_StringSerialization stream;
            for (const FileRecord& record : ours)
                stream.push(&record);
            text = stream.getData();
        },
        [&] {
            std::ostringstream stream;
            for (const PlainRecord& record : theirs)
                write(stream, record);
            plainText = stream.str();
        });
    if (text != plainText.c_str()) {
        std::puts("The texts differ.");
        return 1;
    }
    compare(
        "read 100,000 records", 1.0,
        [&] {
            ZOL_StringSerialization stream(text);
            // The caller owns what pop() returns, so freeing the record is part of the time.
            for (int i = 0; i < RECORDS; ++i)
                delete stream.pop();
        },
        [&] {
            std::istringstream stream(plainText);
            PlainRecord record;
            for (int i = 0; i < RECORDS; ++i)
                read(stream, record);
            keep(record);
        });
}
