// Listings of directories.
#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "cu/linked-list.h"
#include "cu/parse.h"
#include "cu/rc.h"
#include "cu/text.h"
#include "unx/psfile.h"
#include "ut/enterexit.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psfile";

// Paths of listed entries stay below this.
constexpr std::size_t PATH_LIMIT = 4352;

struct CloseDirectory {
    void operator()(DIR* directory) const { closedir(directory); }
};
using Directory = std::unique_ptr<DIR, CloseDirectory>;

bool isDirectory(const char* path) {
    // Follows links. A link without a target is no directory, so addEntry lists it as a file.
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

// The next entry but "." and ".."; null at the end.
const dirent* nextEntry(const Directory& directory) {
    // The entry belongs to the stream and holds until its next readdir. Recursion opens a stream
    // of its own, so it does not disturb the caller's entry.
    while (const dirent* const entry = readdir(directory.get())) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..")
            return entry;
    }
    return nullptr;
}

int addTo(LinkedList_t* list, const std::string& path, bool isFile) {
    // Allocated with malloc because FreeEnumEntry releases it with free.
    auto* const entry = static_cast<psEnumEntry*>(std::malloc(sizeof(psEnumEntry)));
    if (entry)
        *entry = {StrDup(path.c_str()), isFile};
    // Once inserted, the entry belongs to the list. Until then it is released here, whether the
    // entry, its path or the insertion failed.
    if (entry && entry->path && list->llInsertAtBottom(list, entry))
        return 0;
    FreeEnumEntry(entry);
    return RC_NO_MEMORY;
}

// What a caller wants to have listed.
class Listing {
public:
    // The pattern must not be null and is not copied, so it has to outlive the object. Any value
    // of recurse but 1 means no recursion.
    Listing(const char* pattern, int recurse, LinkedList_t* list, unsigned int types)
        : pattern(pattern), recurse(recurse == 1), list(list), types(types) {}

    int addDirectory(const char* path) const;

private:
    int addEntry(const Directory& directory, const char* directoryPath, const char* name) const;
    int addMatching(const std::string& path, std::string_view name, bool isFile) const;

    const std::string_view pattern;
    const bool recurse;
    LinkedList_t* const list;
    const unsigned int types;
};

int Listing::addDirectory(const char* path) const {
    // The trace object gets the address of rc, so rc is declared before it and returns assign to
    // it first.
    int rc = 0;
    const TREnterExit<char> trace(SOURCE, __LINE__, "EnumerateEntriesInDir()", &rc);
    TRACE(TR_DIRDETAIL, "EnumerateEntriesInDir(): openddir %s\n", path);
    const Directory directory(opendir(path));
    if (!directory) {
        TRACE(TR_ERROR, "EnumerateEntriesInDir(): opendir(%s) failed with error <%d>.\n", path,
              errno);
        // This also holds for a subdirectory that cannot be opened: its code passes through
        // addEntry and ends the whole listing.
        return rc = RC_INVALID_PARM;
    }
    while (const dirent* const entry = nextEntry(directory)) {
        const int entryRc = addEntry(directory, path, entry->d_name);
        // A later success does not wipe out an earlier failure. Results of 0, RC_PATH_TOO_LONG and
        // 0 visit all three entries and return RC_PATH_TOO_LONG; an RC_NO_MEMORY in third place
        // would replace it and stop the loop.
        if (entryRc != 0)
            rc = entryRc;
        // An entry whose path is too long is left out, and the result tells it.
        if (rc != 0 && rc != RC_PATH_TOO_LONG)
            break;
    }
    return rc;
}

int Listing::addEntry(const Directory& directory, const char* directoryPath,
                      const char* name) const {
    // Checked before type and pattern, so even an entry that nobody asked for can cause this
    // result. A directory left out here is not entered either.
    if (std::strlen(directoryPath) + std::strlen(name) >= PATH_LIMIT) {
        trLogDiagMsg(SOURCE, __LINE__, TR_ERROR,
                     "path plus file name too long to process, skipping. %s %s\n", directoryPath,
                     name);
        return RC_PATH_TOO_LONG;
    }
    const std::string path = std::string(directoryPath) + '/' + name;
    struct stat own;
    // The name is looked up in the open directory itself, and a link is not followed, so that the
    // code below can tell links from directories.
    if (fstatat(dirfd(directory.get()), name, &own, AT_SYMLINK_NOFOLLOW) != 0) {
        TRACE(TR_ERROR, "EnumerateEntriesInDir(): stat failed errno %d for %s\n", errno,
              path.c_str());
        return RC_STAT_FAILED;
    }
    // A link to a directory is listed as a directory.
    const bool toDirectory = S_ISLNK(own.st_mode) && isDirectory(path.c_str());
    const int rc = addMatching(path, name, !S_ISDIR(own.st_mode) && !toDirectory);
    // Only real directories are entered, so a link that points back up cannot cause endless
    // recursion. A directory is added before its contents, and one that does not match is entered
    // all the same: with "*.txt", "sub" is not listed but "sub/a.txt" is.
    return rc == 0 && recurse && S_ISDIR(own.st_mode) ? addDirectory(path.c_str()) : rc;
}

int Listing::addMatching(const std::string& path, std::string_view name, bool isFile) const {
    // The types are bits: 3 lists both kinds, 0 lists nothing.
    if (!(types & (isFile ? PS_FILES : PS_DIRECTORIES)))
        return 0;
    if (Match(name.data(), name.size(), pattern.data(), pattern.size(), '*', '?', 1))
        return addTo(list, path, isFile);
    // Printing the views with %s works because both cover whole strings that end in a null.
    TRACE(TR_DIRDETAIL,
          "EnumerateEntriesInDir(): readdir() returned '%s'which doesn't match pattern '%s'\n",
          name.data(), pattern.data());
    return 0;
}

bool isValidRequest(const char* directory, LinkedList_t* const* list) {
    // A list that already exists is refused, because the callers overwrite the pointer and would
    // lose it.
    if (directory && list && !*list)
        return true;
    TRACE(TR_GENERAL, "psFileEnumEntries(): invalid parm\n");
    return false;
}

// The listing of earlier versions: every entry whose name ends like the pattern counts as a file.
int enumerateOldWay(const char* directoryPath, std::string_view pattern, int recurse,
                    LinkedList_t** list) {
    TRACE(TR_ENTER, "psFileEnumEntries entered\n");
    if (!isValidRequest(directoryPath, list))
        return RC_INVALID_PARM;
    if (recurse == 1) {
        TRACE(TR_GENERAL, "psFileEnumEntries() does not yet support recursion\n");
        return RC_INVALID_PARM;
    }
    *list = new_LinkedList(FreeEnumEntry, 0);
    if (!*list)
        return RC_NO_MEMORY;
    // The list is made before the directory is opened, so after this failure the caller holds an
    // empty one and must release it.
    const Directory directory(opendir(directoryPath));
    if (!directory) {
        TRACE(TR_GENERAL, "psFileEnumEntries: opendir(/dev) failed with error <%d>.\n", errno);
        return RC_INVALID_PARM;
    }
    // The first character is taken for the "*" and dropped without a look at it: "*.conf" leaves
    // ".conf". An empty pattern leaves an empty ending, which fits every name.
    const std::string_view ending = pattern.substr(pattern.empty() ? 0 : 1);
    int rc = 0;
    // Testing rc here ends the loop after the first entry that could not be added.
    while (const dirent* const entry = rc == 0 ? nextEntry(directory) : nullptr) {
        const std::string_view name = entry->d_name;
        // The size is compared first, as the subtraction would wrap around for a name shorter than
        // the ending.
        if (name.size() >= ending.size() && name.substr(name.size() - ending.size()) == ending)
            rc = addTo(*list, std::string(directoryPath) + '/' + entry->d_name, true);
    }
    return rc;
}

}  // namespace

int psFileEnumEntries(const char* directory, const char* pattern, int recurse, LinkedList_t** list,
                      unsigned int types, void*, void*) {
    // The old way takes no types, so a caller's choice between files and directories has no effect
    // there.
    return TEST_UNIX_OLD_PSFILEENUMENTRIES.set
               ? enumerateOldWay(directory, pattern, recurse, list)
               : psFileEnumEntriesEx(directory, pattern, recurse, list, types);
}

int psFileEnumEntriesEx(const char* directory, const char* pattern, int recurse,
                        LinkedList_t** list, unsigned int types) {
    // Preset for the early return, so that the trace object sees the same code as the caller.
    int rc = RC_INVALID_PARM;
    const TREnterExit<char> trace(SOURCE, __LINE__, "psFileEnunEntries()", &rc);
    if (!isValidRequest(directory, list))
        return rc;
    *list = new_LinkedList(FreeEnumEntry, 0);
    if (!*list)
        return rc = RC_NO_MEMORY;
    // Entries added before a failure stay in the list.
    return rc = EnumerateEntriesInDir(directory, pattern, recurse, *list, types);
}

int EnumerateEntriesInDir(const char* directory, const char* pattern, int recurse,
                          LinkedList_t* list, unsigned int types) {
    return Listing(pattern, recurse, list, types).addDirectory(directory);
}

void FreeEnumEntry(void* entry) {
    // The path goes first, since it can be reached only through the entry. addTo may pass null.
    if (entry)
        std::free(static_cast<psEnumEntry*>(entry)->path);
    std::free(entry);
}

// Tells only equal from different. DS_LESS says nothing about order, so this cannot be used for
// sorting.
int sourceCmp(const char* one, const char* other) {
    return StrCmp(one, other) == 0 ? DS_EQUAL : DS_LESS;
}
