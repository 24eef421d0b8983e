#pragma once

/// Before a function that does the same with many numbers: a second version of it handles eight of them at once, and is
/// taken on processors that can. Sanitizers start too late for the choice.
#if defined(__x86_64__) && !defined(__clang__) && !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
#define WIDE __attribute__((target_clones("arch=x86-64-v3", "default")))
#else
#define WIDE
#endif
