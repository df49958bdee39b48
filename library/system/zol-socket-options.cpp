#include <netinet/tcp.h>
#include <sys/socket.h>

#include "library/base/zol-defaulttrace.h"
#include "library/system/zol-socket.h"

namespace {

constexpr char SOURCE[] = "zol-socket-options";
constexpr unsigned int FLAG = COMM_MAX | SYSCALL_MIN;

}  // namespace

int ZOL_Socket::traceOptions() {
    for (int option : {SO_DEBUG, SO_REUSEADDR, SO_KEEPALIVE, SO_DONTROUTE, SO_OOBINLINE})
        traceBoolOption(SOL_SOCKET, option);
    for (int option :
         {SO_TYPE, SO_RCVBUF, SO_SNDBUF, SO_SNDLOWAT, SO_RCVLOWAT, SO_SNDTIMEO, SO_RCVTIMEO})
        traceIntOption(SOL_SOCKET, option);

    linger lingerValue = {};
    const int rc = getOption(SOL_SOCKET, SO_LINGER, &lingerValue, sizeof(lingerValue)) ? 0 : -1;
    ZOL_TRACE_VALUE(FLAG, SOL_SOCKET);
    ZOL_TRACE_VALUE(FLAG, SO_LINGER);
    ZOL_TRACE_VALUE(FLAG, rc);
    ZOL_TRACE_VALUE(FLAG, lingerValue.l_onoff);
    ZOL_TRACE_VALUE(FLAG, lingerValue.l_linger);

    traceBoolOption(IPPROTO_TCP, TCP_NODELAY);
    return 0;
}

void ZOL_Socket::traceBoolOption(int level, int option) {
    traceOption(level, option, "boolValue=");
}

void ZOL_Socket::traceIntOption(int level, int option) {
    traceOption(level, option, "intValue=");
}

void ZOL_Socket::traceOption(int level, int optionName, const char* valueName) {
    int value = 0;
    const int rc = getOption(level, optionName, &value, sizeof(value)) ? 0 : -1;
    ZOL_TRACE_VALUE(FLAG, level);
    ZOL_TRACE_VALUE(FLAG, optionName);
    ZOL_TRACE_VALUE(FLAG, rc);
    if (rc == 0)
        ZOL_TRACE(FLAG, valueName << value);
}
