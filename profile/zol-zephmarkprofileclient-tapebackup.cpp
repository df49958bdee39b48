// The RQV_BACKUP statements: which snapshot backups go to tape as well.
//
//     RQV_BACKUP YES LATEST
//     RQV_BACKUP NO USE_FOR MIRROR
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "profile/zol-profileparser.h"
#include "profile/zol-zephmarkprofileclient.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofileclient";

using Client = ZOL_ZephmarkProfileClient;

// The bits in which NO, YES and RQV_ONLY stand.
constexpr int EXCLUSIVE = 3;

// The bits of the words in V_RQV_BACKUP_TYPE.
constexpr int OPTION_BITS[] = {Client::RQV_BACKUP_NO, Client::RQV_BACKUP_YES,
                               Client::RQV_BACKUP_RQV_ONLY, Client::RQV_BACKUP_MANDATE,
                               Client::RQV_BACKUP_LATEST};

// -1 for a word that is no option.
int bitsOf(const ZOL_CString& word) {
    // The place in the word list selects the entry of OPTION_BITS, so both lists must have the
    // same order.
    const int place = Client::findWord(Client::V_RQV_BACKUP_TYPE, word);
    return place < 0 ? -1 : OPTION_BITS[place];
}

// Merges the words of one statement into a bit mask. Words must have passed bitsOf before, since
// its -1 would set all bits. The joined text serves the error message: YES followed by RQV_ONLY
// throws HVT8404E and shows the whole statement.
Client::RqvBackupType combine(const ZOL_CString& keyword, const ZOL_Profile::Values& options) {
    ZOL_CString statement = keyword;
    for (ZOL_Profile::ValueIterator option(options); option();)
        statement += " " + option.peek();

    int type = Client::RQV_BACKUP_NO;
    for (ZOL_Profile::ValueIterator option(options); option();) {
        const int bits = bitsOf(option.peek());
        if (bits <= EXCLUSIVE && (type & EXCLUSIVE))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8404, "HVT8404E", statement.data()));
        type |= bits;
    }
    // A modifier by itself implies a tape backup: LATEST alone becomes YES with LATEST. No options
    // at all leave the type at NO.
    if (type && !(type & EXCLUSIVE))
        type |= Client::RQV_BACKUP_YES;
    return static_cast<Client::RqvBackupType>(type);
}

}  // namespace

// The methods here get the keyword from this one place, so that reading, removing and adding
// statements concern the same property.
ZOL_CString Client::getRqvBackupFromSnapshotKeyword() {
    return hasSnapshotKeywords() ? K_RQV_BACKUP_FROM_SNAPSHOT : K_RQV_BACKUP;
}

ZOL_Profile::Values Client::getRqvBackupWords(const ZOL_CString& keyword) {
    Values words;
    if (hasProperty(keyword)) {
        for (ValueIterator word = peekPropertiesForMultiKey(keyword, false); word();)
            words.append(word.peek());
        return words;
    }
    // Without a statement in the section the default text is parsed like a written one.
    // createDefaultValueString answers NO for this keyword, so the caller finds an option to work
    // with.
    bool computed = false;
    Parser parser;
    parser.init();
    parser.parseLine(createDefaultValueString(keyword, 0, computed), words);
    return words;
}

// Ends with the first statement that names the device class.
Client::RqvBackupType Client::getRqvBackupType(ZOL_CString deviceClass,
                                               ZOL_CString& offloadSection) {
    ZOL_TRACE(APPLICATION_MIN, "getRqvBackupType(" << deviceClass << ")");
    offloadSection = getSingleProperty(K_OFFLOAD_SECTION_TO_USE, false);
    ZOL_TRACE(APPLICATION_MIN, "look for the appropriate RQV_BACKUP statement");

    const ZOL_CString keyword = getRqvBackupFromSnapshotKeyword();
    const Values words = getRqvBackupWords(keyword);
    Values options, globalOptions;
    bool hasUseFor = false;
    bool isFound = false;
    // Walks through the statements word by word; NEXT_KEY stands between two of them. With the two
    // statements at the top of the file, YES LATEST becomes the global choice. The class that
    // withPrefix makes of MIRROR then ends the loop with the option NO, and another class falls
    // back to YES LATEST.
    for (ValueIterator word(words); !isFound && word();) {
        if (word.peek() == NEXT_KEY()) {
            ZOL_TRACE(APPLICATION_MIN, "checking next statement");
            finalizeRqvBackupTypeStatement(options, globalOptions, hasUseFor);
            hasUseFor = false;
            options.clear();
        } else if (hasUseFor) {
            // After USE_FOR the words are device classes up to the next statement and are not
            // checked as options. The class passed in must already have the form that withPrefix
            // yields.
            isFound = withPrefix(word.peek()) == deviceClass;
        } else if (isWord(word.peek(), K_USE_FOR)) {
            hasUseFor = true;
        } else if (bitsOf(word.peek()) >= 0) {
            options.append(word.peek());
        } else {
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8603, "INVALID_OPTION_FOR_RQV_BACKUP",
                                                          word.peek().data(), keyword.data()) +
                                describeAllowed(V_RQV_BACKUP_TYPE));
        }
    }
    // No separator follows the last statement, so it is closed here. This must happen before
    // combine, because a last statement without USE_FOR becomes the global one only now. After a
    // match hasUseFor is still true, and the global options stay untouched.
    finalizeRqvBackupTypeStatement(options, globalOptions, hasUseFor);
    if (!isFound)
        ZOL_TRACE(APPLICATION_MIN, "no specific USE_FOR statement for deviceClass "
                                       << deviceClass << " -> using global Flags");
    return combine(keyword, isFound ? options : globalOptions);
}

// Closes one statement. It needs at least one option, so a bare USE_FOR with a class throws
// HVT8309E. A statement without USE_FOR sets the global options, and a second one of that kind
// throws HVT8403E.
void Client::finalizeRqvBackupTypeStatement(Values& options, Values& globalOptions,
                                            bool& hasUseFor) {
    const ZOL_CString keyword = getRqvBackupFromSnapshotKeyword();
    if (options.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", keyword.data()));
    if (hasUseFor)
        return;
    if (!globalOptions.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8403, "HVT8403E", keyword.data(), K_USE_FOR));
    globalOptions = options;
}

ZOL_CString Client::getRqvBackupTypeAsString(RqvBackupType type) {
    // The low bits serve directly as the index of the exclusive word, the modifiers follow as
    // text: YES with LATEST gives "YES LATEST".
    ZOL_CString text = V_RQV_BACKUP_TYPE[type & EXCLUSIVE];
    if (type & RQV_BACKUP_MANDATE)
        text += " MANDATE";
    if (type & RQV_BACKUP_LATEST)
        text += " LATEST";
    return text;
}

bool Client::isOffloadTapeBackup(ZOL_CString deviceClass) {
    ZOL_CString offloadSection;
    return (getRqvBackupType(deviceClass, offloadSection) & EXCLUSIVE) != RQV_BACKUP_NO;
}

// Support also decides whether the keyword is listed for the section at all. Switching it off
// drops the statements. Switching it on adds LATEST, which combine reads as YES LATEST, unless the
// section has a statement of its own.
void Client::setOffloadSupport(bool isSupported) {
    mOffloadSupport = isSupported;
    const ZOL_CString keyword = getRqvBackupFromSnapshotKeyword();
    if (!isSupported)
        removeProperty(keyword, false);
    else if (!peekAllNonDefaultProperties().contains(keyword))
        addProperties(keyword, ZOL_CString("LATEST"));
}

void Client::setOffloadSectionName(ZOL_CString name) {
    replaceProperties(K_OFFLOAD_SECTION_TO_USE, name);
}
