// TCP ports of a loopback address, for tests of connections.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>

#include <stdexcept>

#include "library/system/zol-descriptor.h"

// Refuses connections. Nobody else can take the port meanwhile.
class ClosedPort {
public:
    explicit ClosedPort(const char* address = "127.0.0.1") {
        mAddress.sin_family = AF_INET;
        inet_pton(AF_INET, address, &mAddress.sin_addr);
        socklen_t length = sizeof(mAddress);
        if (bind(mSocket.get(), generic(), length) != 0 ||
            getsockname(mSocket.get(), generic(), &length) != 0)
            throw std::runtime_error("no port");
    }

    int port() const { return ntohs(mAddress.sin_port); }

protected:
    static ZOL_Descriptor newSocket() {
        return ZOL_Descriptor(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    }
    sockaddr* generic() { return reinterpret_cast<sockaddr*>(&mAddress); }

    const ZOL_Descriptor mSocket = newSocket();
    sockaddr_in mAddress = {};
};

class Listener : public ClosedPort {
public:
    explicit Listener(const char* address = "127.0.0.1", int queue = 8) : ClosedPort(address) {
        if (listen(mSocket.get(), queue) != 0)
            throw std::runtime_error("no listener");
    }

    // The server's end of the next connection; it does not block.
    ZOL_Descriptor accept() const {
        return ZOL_Descriptor(accept4(mSocket.get(), nullptr, nullptr, SOCK_NONBLOCK));
    }
    ZOL_Descriptor connect() {
        ZOL_Descriptor client = newSocket();
        if (::connect(client.get(), generic(), sizeof(mAddress)) != 0)
            throw std::runtime_error("no connection");
        return client;
    }
};

// Never answers: its queue holds one connection, which nobody accepts, and the system drops others.
class SilentListener : public Listener {
public:
    SilentListener() : Listener("127.0.0.1", 0) {}

private:
    const ZOL_Descriptor mWaiting = connect();
};
