// Turns errno into the result codes of the common layer (cu/rc.h).
#pragma once

// The name is that of the failed system call; "read" and "write" have codes of their own.
int psTransErrno(int errorNumber, const char* systemCall);
// The same, after the remapping of unknown errors that callers see.
int TransErrno(int errorNumber, const char* systemCall);
