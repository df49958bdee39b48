/*
 * Writes an ENTER line when the object is built and the matching EXIT line when its scope ends,
 * whichever return leaves it.
 */
#include "ut/enterexit.h"

#include "ut/trace.h"

template <typename Char>
TREnterExit<Char>::TREnterExit(const Char* file, unsigned int line, const Char* routine,
                               const int* rc)
    : file(file), line(line), routine(routine), rc(rc) {
    TRACE_VA(TR_ENTER, file, line, "ENTER =====> %s\n", routine);
}

template <typename Char>
TREnterExit<Char>::~TREnterExit() {
    if (rc)
        TRACE_VA(TR_EXIT, file, line, "EXIT  <===== %s, rc = %d\n", routine, *rc);
    else
        TRACE_VA(TR_EXIT, file, line, "EXIT  <===== %s\n", routine);
}

// The header declares this instantiation extern, so it must exist here.
template class TREnterExit<char>;
