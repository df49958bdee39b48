#include "ut/sort.h"

#include <utility>

namespace {

struct Node {
    Node* next;
};

struct Chain {
    Node* head = nullptr;
    Node* tail = nullptr;

    void append(Node* node) {
        (head ? tail->next : head) = node;
        tail = node;
    }
    Node* take() { return std::exchange(head, head->next); }
};

class Sorting {
public:
    Sorting(sortCompare_t compare, void* context) : compare(compare), context(context) {}

    // The sorted chain, taken apart into ascending runs and merged until one run is left.
    Chain sort(Node* list) const {
        for (;;) {
            auto [runs, others] = distribute(list);
            if (!others.head)
                return runs;
            list = merge(runs, others);
        }
    }

private:
    bool isLess(const Node* one, const Node* other) const {
        return compare(one, other, context) < 0;
    }

    // Every other run goes to the second chain.
    std::pair<Chain, Chain> distribute(Node* list) const {
        Chain chains[2];
        int used = 0;
        for (Node* node = list; node; node = node->next) {
            if (chains[used].tail && compare(chains[used].tail, node, context) > 0)
                used = 1 - used;
            chains[used].append(node);
        }
        for (Chain& chain : chains)
            if (chain.tail)
                chain.tail->next = nullptr;
        return {chains[0], chains[1]};
    }

    Node* merge(Chain one, Chain other) const {
        Chain merged;
        while (one.head && other.head) {
            const bool otherFirst = isLess(other.head, one.head);
            Chain& smaller = otherFirst ? other : one;
            Chain& larger = otherFirst ? one : other;
            // A run that has ended waits until the other chain's run has ended too.
            const bool runEnded = merged.tail && isLess(smaller.head, merged.tail) &&
                                  !isLess(larger.head, merged.tail);
            merged.append(runEnded ? larger.take() : smaller.take());
        }
        merged.append(one.head ? one.head : other.head);
        return merged.head;
    }

    sortCompare_t compare;
    void* context;
};

}  // namespace

void* sortBinMerge(void* list, void*& last, sortCompare_t compare, void* context) {
    const Chain sorted = Sorting(compare, context).sort(static_cast<Node*>(list));
    last = sorted.tail;
    return sorted.head;
}

void* sortBinMerge(void* list, sortCompare_t compare, void* context) {
    void* last;
    return sortBinMerge(list, last, compare, context);
}
