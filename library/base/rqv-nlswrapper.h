// The bridge from the base library's message lookup to the catalogue engine, in 8-bit texts. Only
// the wrapper in zol-nlswrapper.h uses it; everyone else asks that one.
#pragma once

#include <cstdarg>

// 0 when the catalogue directory/EN_US/catalogue is open; 2 or 610 otherwise.
int rqv_NlsWrapper_init(const char* catalogue, const char* directory);
void rqv_NlsWrapper_cleanup();

// The message with its inserts, in the user's language or in English. Null when there is none; the
// caller releases it with real_free.
char* rqv_NlsWrapper_getMessage(int number, va_list inserts);
char* rqv_NlsWrapper_getEngMessage(int number, va_list inserts);
char* rqv_NlsWrapper_getMessageNoInserts(int number);

int rqv_NlsWrapper_getMsgDestination(int number);

char* real_malloc(unsigned long size);
void real_free(void* block);
