#pragma once

#include <cstdlib>
#include <new>

// Counts what the program asks memory for. Each benchmark is a program of one source file, so this may define things.

static size_t allocations = 0;

#pragma GCC diagnostic ignored "-Wmismatched-new-delete" // GCC sees only one half of the pair below

void* operator new(size_t size) {
    allocations++;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
