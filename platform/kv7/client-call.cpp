/*
 * Runs a piece of work against the current description and turns its outcome, a result or an
 * exception, into a status block, a return value and a record. answer() takes the Instance from
 * currentInstance(), asks playedCode() for a code to play and reports through fill(). The parsed
 * Instance, the call counts and the chosen partition last from one call to the next.
 */
#include "platform/kv7/client-call.h"

#include <dlfcn.h>
#include <unistd.h>

#include <cstring>
#include <optional>

namespace kv7 {

namespace {

std::optional<int> chosenPartition;

// Parses the description again only when it has changed: a large one takes its time.
const Instance& currentInstance() {
    static std::string text;
    static int partition;
    static std::optional<Instance> instance;
    std::string now = home().text();
    if (!instance || now != text || partition != currentPartition()) {
        // Dropped before parsing, so that a parse that throws leaves nothing stale and the next
        // call tries again.
        instance.reset();
        instance = home().parse(now, currentPartition());
        text = std::move(now);
        partition = currentPartition();
    }
    return *instance;
}

int playedCode(const Instance& instance, const std::string& entry) {
    static std::map<std::string, int> calls;
    // Counts from 1 for each entry. A played call of 0 matches every call, one of 2 just the
    // second; the first match in the list wins.
    const int call = ++calls[entry];
    for (const PlayedCode& played : instance.playedCodes)
        if (played.entry == entry && (played.call == 0 || played.call == call)) {
            sleep(played.seconds);
            return played.code;
        }
    return 0;
}

void fill(sqlca& status, int code, const std::string& tokens) {
    std::memset(&status, 0, sizeof status);
    std::memcpy(status.id, "SQLCA   ", sizeof status.id);
    std::memcpy(status.sqlstate, code < 0 ? "HY000" : code > 0 ? "01000" : "00000", 5);
    status.length = sizeof status;
    status.sqlcode = code;
    status.tokenLength = tokens.copy(status.tokens, sizeof status.tokens);
}

}  // namespace

int answer(const char* entry, const std::string& arguments, sqlca* status,
           const std::function<void(const Instance&)>& work) {
    int code = 0;
    std::string reason;
    try {
        const Instance& instance = currentInstance();
        const int played = playedCode(instance, entry);
        if (played >= 0)
            work(instance);
        if (played != 0)
            throw Refusal("played failure", played);
    } catch (const Refusal& refusal) {
        code = refusal.code;
        reason = refusal.what();
    } catch (const std::exception& failure) {
        code = -1;
        reason = failure.what();
    }
    // A refusal with code 1037 gives sqlcode 1037, state 01000 and a return of 0; a negative code
    // gives HY000 and -1.
    fill(*status, code, reason.empty() ? reason : std::string(entry) + '\xff' + reason);
    home().record(std::string(entry) + ' ' + arguments + " = " + std::to_string(code));
    return code < 0 ? -1 : 0;
}

void require(bool condition, const char* reason) {
    if (!condition)
        throw Refusal(reason);
}

const Home& home() {
    static const Home found = [] {
        // dladdr tells the path of the loaded object that holds chosenPartition, so the home
        // depends on where this library lies.
        Dl_info library;
        dladdr(&chosenPartition, &library);
        return Home(library.dli_fname);
    }();
    return found;
}

int currentPartition() {
    return chosenPartition.value_or(partitionOfProcess());
}

void setCurrentPartition(int partition) {
    chosenPartition = partition;
}

}  // namespace kv7
