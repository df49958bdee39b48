#include "ut/logutils.h"

DLogFile errorLogFile;
DLogFile schedLogFile;
DLogFile webLogFile;
