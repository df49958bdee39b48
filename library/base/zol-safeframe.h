// The safe frame of a set-uid run. An installed program may give its caller the rights of root,
// while the caller chooses argument 0 and the environment. Nothing of that may reach what the
// program then does as root.
#pragma once

// Whether the program has more rights than the user who started it.
bool ZOL_isSetUidRun();

// main calls it before anything else. In a set-uid run only the variables that the program itself
// reads are left afterwards, and commands are found in the system's own directories. Other runs
// keep their environment.
void ZOL_enterSafeFrame();
