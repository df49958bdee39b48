// Starts the interpreter. It may run with root's rights for another user, so nothing of that user's
// environment reaches it, and its standard library is the one that Debian installed with it. The
// host program keeps its locale and its signal handlers.
#define PY_SSIZE_T_CLEAN
#include <Python.h>

// The interpreter of 3.11 has these two names with wide characters.
void set_program_name(char* name) __asm__("Py_SetProgramName");
char* get_program_name(void) __asm__("Py_GetProgramName");

static char* program_name = "python";

// The name is kept, not copied.
void set_program_name(char* name) {
    program_name = name;
}

char* get_program_name(void) {
    return program_name;
}

static PyStatus start(PyConfig* config) {
    PyPreConfig preparation;
    PyPreConfig_InitIsolatedConfig(&preparation);
    preparation.utf8_mode = 1;
#ifdef __SANITIZE_ADDRESS__
    // The sanitizer then watches every Python object.
    preparation.allocator = PYMEM_ALLOCATOR_MALLOC;
#endif
    PyStatus status = Py_PreInitialize(&preparation);
    if (PyStatus_Exception(status))
        return status;
    PyConfig_InitIsolatedConfig(config);
    config->site_import = 0;
    config->write_bytecode = 0;
    status = PyConfig_SetBytesString(config, &config->program_name, program_name);
    if (PyStatus_Exception(status))
        return status;
    status = PyConfig_SetString(config, &config->home, L"/usr");
    return PyStatus_Exception(status) ? status : Py_InitializeFromConfig(config);
}

// Ends the process with a message when the standard library is missing.
void Py_Initialize(void) {
    if (Py_IsInitialized())
        return;
    PyConfig config = {0};
    PyStatus status = start(&config);
    PyConfig_Clear(&config);
    if (PyStatus_Exception(status))
        Py_ExitStatusException(status);
}
