// Belongs to every test program with sanitizers.
//
// The leak checker guesses where the thread-local memory of libraries lies that were loaded later, such as those of OpenGL. One
// address in some hundred misleads it, and it crashes at the end of a sound test. Without the guess it still finds that memory,
// as it finds any other.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
