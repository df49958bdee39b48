// Decides what becomes of an exception that was caught while a destructor deleted an object: true
// passes it on. Without an installed handler the failure is reported and passed on.
#pragma once

class ZOL_ExceptionInDestructorHandler {
public:
    ZOL_ExceptionInDestructorHandler() = default;
    ZOL_ExceptionInDestructorHandler(const ZOL_ExceptionInDestructorHandler&);
    ZOL_ExceptionInDestructorHandler& operator=(const ZOL_ExceptionInDestructorHandler& other);
    virtual ~ZOL_ExceptionInDestructorHandler() noexcept(false) {}

    virtual bool onExceptionInDestructor();

    // Takes ownership; null returns to the default behaviour.
    static void setExceptionInDestructorHandler(ZOL_ExceptionInDestructorHandler* handler);
    static bool notifyExceptionInDestructor();

private:
    static ZOL_ExceptionInDestructorHandler* mpHandler;
};
