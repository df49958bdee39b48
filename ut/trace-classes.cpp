#include "ut/trace-classes.h"

#define DEFINE_CLASS(name) unsigned char TR_##name;
#define DEFINE_NAMED(name, flag) unsigned char flag;
TR_ALL_CLASSES(DEFINE_CLASS, DEFINE_NAMED, DEFINE_CLASS)

#define DEFINE_FLAG(name, flag) trTestType flag;
TR_ALL_TEST_FLAGS(DEFINE_FLAG)

#define CLASS_ROW(name) {#name, &TR_##name, 0},
#define NAMED_ROW(name, flag) {#name, &flag, 0},
#define COMM_ROW(name) {#name, &TR_##name, 1},
TrClass ClassTable[] = {TR_ALL_CLASSES(CLASS_ROW, NAMED_ROW, COMM_ROW){nullptr, nullptr, 0}};

#define FLAG_ROW(name, flag) {#name, &flag},
TestClass TestClassTable[] = {TR_ALL_TEST_FLAGS(FLAG_ROW){nullptr, nullptr}};
