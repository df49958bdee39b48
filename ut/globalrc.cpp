#include "ut/globalrc.h"

GlobalRC* gRC = nullptr;

int GlobalRC::set(int) {
    return 0;
}
