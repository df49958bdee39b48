// A TCP connection. The last ZOL_CountedPointer to let go of it closes it.
//
// What a transfer raises tells how the connection stands: ZOL_InterruptedException when the peer
// has closed it or the direction was stopped here, ZOL_ErrnoException when it broke. On a socket
// that blocks, a time-out is only looked at between two transfers of the system.
#pragma once

#include "library/base/zol-onlypointer.h"
#include "library/system/zol-inetsocketaddr.h"
#include "library/system/zol-portal.h"
#include "library/system/zol-waits4data.h"

class ZOL_Socket : public ZOL_Portal {
public:
    // Takes over the descriptor, which may still be connecting, and the address.
    ZOL_Socket(int descriptor, ZOL_InetSocketAddr* peerAddress);
    ~ZOL_Socket() override;
    ZOL_Socket(const ZOL_Socket&) = delete;
    ZOL_Socket& operator=(const ZOL_Socket&) = delete;

    using ZOL_Portal::readAtLeast;
    using ZOL_Portal::writeAtLeast;
    void readAtLeast(const char* buffer, unsigned long length, unsigned long timeout) override;
    void writeAtLeast(const char* buffer, unsigned long length, unsigned long timeout) override;
    // Closes the socket when no direction is left.
    void stop(State directions) override;
    virtual void closeSocket();
    // One transfer of the system: how many bytes it took, 0 when none could go at the moment.
    virtual int readData(const char* buffer, unsigned long length);
    virtual int writeData(const char* buffer, unsigned long length);

    int getSocket() const { return mWaiter.getSocket(); }
    void setSocket(int descriptor) { mWaiter.setSocket(descriptor); }
    State getState() const;
    void setState(State state);
    // The pending error, which the system forgets when it tells it.
    int getError();
    // Waits until the socket can be written to, half a second at most.
    bool isReady() { return dataWaiting(ZOL_Waits4Data::WRITE); }
    bool dataWaiting(int mode) { return mWaiter.dataWaiting(mode); }

    // Write the socket's options into the trace.
    int traceOptions();
    void traceBoolOption(int level, int option);
    void traceIntOption(int level, int option);

private:
    struct Direction;
    static const Direction READING;
    static const Direction WRITING;

    void transferAll(const Direction& direction, const char* buffer, unsigned long length,
                     unsigned long timeout);
    int transferred(long result, const char* buffer);
    bool stopDirections(State directions);
    bool getOption(int level, int option, void* value, unsigned int size);
    void traceOption(int level, int option, const char* valueName);

    mutable ZOL_Mutex mStateMutex;
    ZOL_Mutex mErrorMutex;
    ZOL_Waits4Data mWaiter;
    ZOL_OnlyPointer<ZOL_InetSocketAddr> mPeerAddress;
    State mState;
};
