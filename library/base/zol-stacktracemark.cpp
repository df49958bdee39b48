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
    // The latest frame, as seen from the frames above it.
    bool mLastPushed = true;
    bool mActive = true;
    Element* pParent = nullptr;
    std::unique_ptr<Element> pChild;
    std::unique_ptr<ZOL_CString> pText;
};

namespace {

using Element = ZOL_StackTraceMark::Element;

std::atomic<bool> isInitialized{false};

// Without constructor and destructor, so that it serves thread-local destructors as well.
struct ThreadStack {
    Element* current;
    ZOL_StackTraceMark::Alive* alive;
};

thread_local ThreadStack stack;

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

template <class AnyElement>
AnyElement* findLastPushed(AnyElement* element) {
    while (element && !element->mLastPushed)
        element = element->pChild.get();
    return element;
}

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
void watch(Element* latest) {
    try {
        if (stack.alive)
            stack.alive->setAlive();
        else
            stack.alive = new ZOL_StackTraceMark::Alive(latest);
    } catch (...) {
    }
}

Element* push(const char* file, int line, const ZOL_CString* text = nullptr) {
    if (!isInitialized.load(std::memory_order_relaxed))
        return nullptr;
    StackGuard guard;
    Element* element = nextElement();
    if (!element)
        return nullptr;
    element->pFile = file;
    element->mLine = line;
    element->mLastPushed = true;
    element->mActive = true;
    if (element->pText || text)
        element->pText.reset(text ? new (std::nothrow) ZOL_CString(*text) : nullptr);
    if (element->pParent)
        element->pParent->mLastPushed = false;
    stack.current = element;
    if (stack.alive || (!element->pParent && ZOL_DefaultTrace::isTraced(DEADLOCK_MIN)))
        watch(element);
    return element;
}

void pop(Element* element) {
    StackGuard guard;
    stack.current = element->pParent;
    element->mActive = false;
    if (element->pParent)
        return;
    delete stack.alive;
    stack.alive = nullptr;
    delete element;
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
    : mElement(push(file, line, &text)) {}

ZOL_StackTraceMark::~ZOL_StackTraceMark() {
    if (mFlag != 0 && ZOL_DefaultTrace::mCanTrace) {
        ZOL_DefaultTrace::writeTrace(mFlag, mElement ? mElement->pFile : "unknown",
                                     mElement ? mElement->mLine : 0, " ... EXIT }");
    }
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
    dump(isInitialized ? stack.current : nullptr, visitor);
}

void ZOL_StackTraceMark::dump(const Element* element, Dump& visitor) {
    element = findLastPushed(element);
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
    if (Element* deepest = findLastPushed(mRemembered))
        stack.current = deepest;
}

ZOL_StackTraceMark::Ignorator::~Ignorator() {
    StackGuard guard;
    if (stack.current)
        stack.current->mLastPushed = true;
    if (mRemembered)
        stack.current = mRemembered;
}
