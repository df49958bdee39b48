// What kind of program uses the common layer. The message catalogue and the trace look at it.
#pragma once

using cliType_t = int;

enum : cliType_t {
    ctCLBackup = 0,
    ctCLAdmin = 1,
    ctGUIBackup = 2,
    ctODBCDriver = 3,
    ctCLAPI = 4,  // an application's own process: nothing is printed on its console
    ctCLSpaceMGT = 5,
    ctDICAD = 6,
    ctDIWebClient = 7,
    ctJBBDaemon = 8,
    ctUtlAppl = 9,  // the base library, and with it the checker
    ctCLUtlAppl = 10,
    ctGUIUtlAppl = 11,
    ctDIJavaGUI = 12,
};
