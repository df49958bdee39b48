// An element of the stream is a head of 8 bytes (the size of the data, a type and an id) and the
// data, which lie wherever the elements before them end. A group's data are elements.
#include "dbcontrol/kv7/zol-kv7monitor.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string_view>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

// Turns the monitor's byte stream into the paths and tablespace records of a snapshot. The
// snapshot's constructor measures the outermost element and hands exactly those bytes to a Reader,
// which walks neighbouring elements in a loop and groups by recursion, looks up each value by its
// id and stores it. The order in the stream matters: a number or container goes to the last
// tablespace record, so it belongs to the name read before it. Sizes are checked before the bytes
// are used, and a wrong one ends the whole reading with HVT6819E. The queries at the end judge the
// stored numbers.
constexpr char SOURCE[] = "zol-kv7ctl";
constexpr uint16_t GROUP = 1;
// Far more than the monitor needs, and little enough for the stack.
constexpr int DEEPEST_GROUP = 64;

// Each of these texts has a case in readText. A text that is only entered in the table of known
// elements would be traced but not stored.
enum ElementId : uint16_t {
    DATABASE_PATH = 322,
    TABLESPACE_NAME = 557,
    CONTAINER_NAME = 726,
    STORAGE_PATH = 851,
};

// The elements that are read, and those that only show in the trace. Those without a width are
// texts, the others numbers.
const struct KnownElement {
    uint16_t id;
    const char* label;
    unsigned int width = 0;
    // Null for a number that is only traced, otherwise the member of the current tablespace that
    // receives it.
    unsigned int ZOL_Kv7Tablespace::*field = nullptr;
} KNOWN_ELEMENTS[] = {
    {DATABASE_PATH, "Database Path: <"},
    {STORAGE_PATH, "Storage Path: <"},
    {TABLESPACE_NAME, "SQLM_ELM_TABLESPACE_NAME:               <"},
    {CONTAINER_NAME, "SQLM_ELM_CONTAINER_NAME:                <"},
    {690, "SQLM_ELM_TABLESPACE_ID:                 <", 4},
    {691, "SQLM_ELM_TABLESPACE_TYPE:               <", 1, &ZOL_Kv7Tablespace::type},
    {692, "SQLM_ELM_TABLESPACE_CONTENT_TYPE:       <", 1, &ZOL_Kv7Tablespace::contentType},
    {693, "SQLM_ELM_TABLESPACE_STATE:              <", 4, &ZOL_Kv7Tablespace::state},
    {713, "SQLM_ELM_TABLESPACE_NUM_CONTAINERS:     <", 4},
    {720, "SQLM_ELM_CONTAINER_ID:                  <", 4},
    {725, "SQLM_ELM_CONTAINER_ACCESSIBLE:          <", 1},
    {850, "SQLM_ELM_NUM_DB_STORAGE_PATHS:          <", 8},
    {858, "SQLM_ELM_TABLESPACE_USING_AUTO_STORAGE: <", 1, &ZOL_Kv7Tablespace::automaticStorage},
};

constexpr unsigned int SYSTEM_MANAGED = 1;
constexpr unsigned int NORMAL = 0;
constexpr unsigned int BACKUP_PENDING = 0x20;
const struct {
    unsigned int state;
    const char* name;
} STATES[] = {
    {NORMAL, "Normal"},
    {0x1, "Quiesced: SHARE"},
    {0x2, "Quiesced: UPDATE"},
    {0x4, "Quiesced: EXCLUSIVE"},
    {0x8, "Load pending"},
    {0x10, "Delete pending"},
    {BACKUP_PENDING, "Backup pending"},
    {0x40, "Roll forward in progress"},
    {0x80, "Roll forward pending"},
    {0x100, "Restore pending"},
    {0x200, "Disable pending"},
    {0x400, "Reorg in progress"},
    {0x800, "Backup in progress"},
    {0x1000, "storage must be defined"},
    {0x2000, "Restore in progress"},
    {0x4000, "Offline or not accessible"},
    {0x8000, "Only action is to drop"},
    {0x10000, "No write is allowed"},
    {0x2000000, "storage may be defined"},
    {0x4000000, "storDef is in 'final' state"},
    {0x8000000, "storDef was changed prior to rollforward"},
    {0x10000000, "dms rebalancer is active"},
    {0x20000000, "TBS deletion in progress"},
    {0x40000000, "TBS creation in progress"},
};

// What the stream promises and does not hold makes it useless as a whole.
void require(bool isSound) {
    if (!isSound)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6819, "HVT6819E"));
}

// Copies the bytes to the low end of a zeroed long, which relies on a little-endian machine: 20 00
// 00 00 with width 4 gives 32. The width must not exceed the 8 bytes of a long; bytes beyond the
// width are ignored.
long readNumber(std::string_view bytes, unsigned long width) {
    require(bytes.size() >= width);
    long number = 0;
    std::memcpy(&number, bytes.data(), width);
    return number;
}

// Bytes 0 to 3 of the head are the size, 4 and 5 the type, 6 and 7 the id; the 16-bit members cut
// off what the shifts leave above them. For example, 04 00 00 00 02 00 B5 02 is size 4, type 2, id
// 693, and the next element starts 12 bytes after this one.
struct Element {
    static constexpr unsigned long HEAD = 8;

    // The first one of the stream.
    explicit Element(std::string_view stream)
        : type(readNumber(stream, HEAD) >> 32), id(readNumber(stream, HEAD) >> 48) {
        const unsigned long size = readNumber(stream, 4);
        // The subtraction cannot wrap, because reading the type and id has already required the 8
        // bytes of the head.
        require(size <= stream.size() - HEAD);
        data = stream.substr(HEAD, size);
    }

    uint16_t type;
    uint16_t id;
    // A view into the caller's buffer, which has to outlive the reading.
    std::string_view data;
};

class Reader {
public:
    explicit Reader(ZOL_Kv7Snapshot& snapshot) : mSnapshot(snapshot) {}

    void readGroup(std::string_view elements, int depth);

private:
    void readValue(const Element& element);
    void readText(uint16_t id, const ZOL_CString& text);
    // The one that the elements belong to now: from its name to the next one, whatever groups end
    // in between.
    ZOL_Kv7Tablespace& tablespace();

    ZOL_Kv7Snapshot& mSnapshot;
};

// The outermost element is read at depth 0 and its content at depth 1; depth 65 raises, so that
// nested groups cannot exhaust the stack. Leftover bytes too few for a head raise as well, while
// an empty group is simply done.
void Reader::readGroup(std::string_view elements, int depth) {
    require(depth <= DEEPEST_GROUP);
    while (!elements.empty()) {
        const Element element(elements);
        if (element.type == GROUP)
            readGroup(element.data, depth + 1);
        else
            readValue(element);
        // Moves on by at least the 8 bytes of the head, so the loop ends even when elements have
        // no data.
        elements.remove_prefix(Element::HEAD + element.data.size());
    }
}

void Reader::readValue(const Element& element) {
    ZOL_TRACE(APPLICATION_MAX, "element number:                 <" << element.id << ">");
    const auto* known = std::find_if(std::begin(KNOWN_ELEMENTS), std::end(KNOWN_ELEMENTS),
                                     [&](const auto& known) { return known.id == element.id; });
    if (known == std::end(KNOWN_ELEMENTS))
        return;
    if (known->width == 0) {
        const ZOL_CString text(element.data.data(), element.data.size());
        ZOL_TRACE(APPLICATION_MAX, known->label << text << ">");
        readText(element.id, text);
    } else if (known->field || element.data.size() >= known->width) {
        const long number = readNumber(element.data, known->width);
        ZOL_TRACE(APPLICATION_MAX, known->label << number << ">");
        if (known->field)
            tablespace().*known->field = number;
    }
}

void Reader::readText(uint16_t id, const ZOL_CString& text) {
    switch (id) {
        case DATABASE_PATH:
            mSnapshot.databasePath = text;
            break;
        case STORAGE_PATH:
            mSnapshot.storagePaths.push_back(text);
            break;
        case CONTAINER_NAME:
            tablespace().containers.push_back(text);
            break;
        case TABLESPACE_NAME:
            // A record that has no name yet takes this one, so numbers that came before the first
            // name stay with it. With the names A and B, A fills the first record and B opens a
            // second.
            if (!tablespace().name.isNull())
                mSnapshot.tablespaces.emplace_back();
            // Looked up again, because emplace_back may have moved the records.
            tablespace().name = text;
            break;
    }
}

// Creates the first record on demand, since back() on an empty vector is undefined.
ZOL_Kv7Tablespace& Reader::tablespace() {
    if (mSnapshot.tablespaces.empty())
        mSnapshot.tablespaces.emplace_back();
    return mSnapshot.tablespaces.back();
}

}  // namespace

ZOL_Kv7Snapshot::ZOL_Kv7Snapshot(const char* buffer, unsigned long size) {
    ZOL_OPERATION(APPLICATION_MIN);
    // One element spans the whole stream.
    const std::string_view stream(buffer, size);
    // Bytes after the first element are left unread, so a buffer larger than the stream does no
    // harm.
    const unsigned long length = Element::HEAD + Element(stream).data.size();
    Reader(*this).readGroup(stream.substr(0, length), 0);
}

// Compares the whole value, not single bits: 0x20 is "Backup pending", but 0x30 is "UNKNOWN".
const char* ZOL_Kv7Tablespace::stateName() const {
    for (const auto& known : STATES)
        if (known.state == state)
            return known.name;
    return "UNKNOWN";
}

// Backup pending alone passes as normal; combined with another bit, as in 0x820, it is abnormal.
bool ZOL_Kv7Tablespace::isAbnormal() const {
    return state != NORMAL && state != BACKUP_PENDING;
}

// The content types 2 and 3 count as temporary. A record whose type was never read keeps 0 and is
// not invalid.
bool ZOL_Kv7Tablespace::isInvalid() const {
    const bool isTemporary = contentType == 2 || contentType == 3;
    return type == SYSTEM_MANAGED && automaticStorage == 0 && !isTemporary;
}
