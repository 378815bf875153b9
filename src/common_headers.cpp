// The library that owns the precompiled header; see common_headers.h.
