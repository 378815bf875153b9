// The library that owns the tests' precompiled header; see test_headers.h.
