#include "library/base/zol-stacktracemark.h"

#include <atomic>
#include <memory>
#include <new>
#include <string>

#include "library/base/zol-stacktracemark-alive.h"

// One frame. The frames of a thread form a chain from the outermost one down. A frame that has
// returned stays in the chain: dumps still show it, until the next frame at its depth reuses it.
class ZOL_StackTraceMark::Element {
public:
    const char* pFile = nullptr;
    int mLine = 0;
    bool mActive = true;
    Element* pParent = nullptr;
    std::unique_ptr<Element> pChild;
    std::unique_ptr<ZOL_CString> pText;
};

namespace {

using Element = ZOL_StackTraceMark::Element;

std::atomic<bool> isInitialized{false};

// Without constructor and destructor, so that it serves thread-local destructors as well.
thread_local ZOL_StackTraceMark::ThreadStack stack;

// Holds the trace mutex when the thread is watched: other threads then read its frames.
class StackGuard {
public:
    StackGuard() : mIsWatched(stack.alive != nullptr) {
        if (mIsWatched)
            ZOL_DefaultTrace::mTraceMutex.acquire();
    }
    ~StackGuard() {
        if (mIsWatched)
            ZOL_DefaultTrace::mTraceMutex.release();
    }

private:
    const bool mIsWatched;
};

// The frame below the current one: a left one, or else a new one; null without memory.
Element* nextElement() {
    Element* parent = stack.current;
    if (parent && parent->pChild)
        return parent->pChild.get();
    auto* element = new (std::nothrow) Element;
    if (element && parent) {
        element->pParent = parent;
        parent->pChild.reset(element);
    }
    return element;
}

// Tells the watchdog of the latest frame. A report that fails is left out.
void watch() {
    try {
        if (stack.alive)
            stack.alive->setAlive();
        else
            stack.alive = new ZOL_StackTraceMark::Alive(stack);
    } catch (...) {
    }
}

void open(Element* element, const char* file, int line) {
    element->pFile = file;
    element->mLine = line;
    element->mActive = true;
    stack.current = stack.latest = element;
}

// For frames that are the first at their depth, described or watched.
__attribute__((cold)) Element* pushSpecial(const char* file, int line, const ZOL_CString* text) {
    if (!isInitialized)
        return nullptr;
    StackGuard guard;
    Element* element = nextElement();
    if (!element)
        return nullptr;
    element->pText.reset(text ? new (std::nothrow) ZOL_CString(*text) : nullptr);
    open(element, file, line);
    if (stack.alive || (!element->pParent && ZOL_DefaultTrace::isTraced(DEADLOCK_MIN)))
        watch();
    return element;
}

Element* push(const char* file, int line) {
    Element* element = stack.current ? stack.current->pChild.get() : nullptr;
    if (!element || element->pText || stack.alive)
        return pushSpecial(file, line, nullptr);
    open(element, file, line);
    return element;
}

// For frames that are the outermost or watched.
__attribute__((cold)) void popSpecial(Element* element) {
    StackGuard guard;
    stack.current = element->pParent;
    element->mActive = false;
    if (element->pParent)
        return;
    delete stack.alive;
    stack = {};
    delete element;
}

void pop(Element* element) {
    if (!element->pParent || stack.alive)
        return popSpecial(element);
    element->mActive = false;
    stack.current = element->pParent;
}

__attribute__((cold)) void traceExit(unsigned int flag, const Element* element) {
    if (ZOL_DefaultTrace::mCanTrace) {
        ZOL_DefaultTrace::writeTrace(flag, element ? element->pFile : "unknown",
                                     element ? element->mLine : 0, " ... EXIT }");
    }
}

}  // namespace

ZOL_StackTraceMark::ZOL_StackTraceMark(const char* file, int line, unsigned int flag) noexcept {
    if (ZOL_DefaultTrace::isTraced(flag)) {
        ZOL_DefaultTrace::writeTrace(flag, file, line, " { ENTRY ...");
        mFlag = flag;
    }
    mElement = push(file, line);
}

ZOL_StackTraceMark::ZOL_StackTraceMark(const ZOL_CString& text, const char* file, int line) noexcept
    : mElement(pushSpecial(file, line, &text)) {}

ZOL_StackTraceMark::~ZOL_StackTraceMark() {
    if (mFlag != 0)
        traceExit(mFlag, mElement);
    if (mElement)
        pop(mElement);
}

void ZOL_StackTraceMark::initialize() {
    isInitialized = true;
}

void ZOL_StackTraceMark::shutdown() {
    isInitialized = false;
}

ZOL_CString ZOL_StackTraceMark::getStackTrace() {
    DumpImpl visitor;
    dump(visitor);
    return visitor.text();
}

void ZOL_StackTraceMark::dump(Dump& visitor) {
    dump(isInitialized ? stack.latest : nullptr, visitor);
}

void ZOL_StackTraceMark::dump(const Element* element, Dump& visitor) {
    if (!element)
        visitor.onCallstackEmpty();
    for (; element; element = element->pParent)
        visitor.addCall(element->pFile, element->mLine, element->pText.get(), element->mActive);
}

void ZOL_StackTraceMark::DumpImpl::addCall(const char* file, int line, const ZOL_CString* text,
                                           bool active) {
    if (!active)
        mText.append("( ");
    mText.append(file).append("(").append(std::to_string(line).c_str()).append("): ");
    if (text)
        mText.append(*text);
    mText.append(active ? "\n" : " )\n");
}

void ZOL_StackTraceMark::DumpImpl::onCallstackEmpty() {
    mText = "NO CALLSTACK AVAILABLE\n";
}

ZOL_StackTraceMark::Ignorator::Ignorator() : mRemembered(stack.current) {
    StackGuard guard;
    stack.current = stack.latest;
}

ZOL_StackTraceMark::Ignorator::~Ignorator() {
    StackGuard guard;
    stack.latest = stack.current;
    stack.current = mRemembered;
}
