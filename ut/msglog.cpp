#include "ut/msglog.h"

int ScheduleMode = 0;

int LogMsg(const char*) {
    return 0;
}

int LogSchedMsg(const char*) {
    return 0;
}
