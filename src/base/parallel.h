#pragma once

#include "base/types.h"

namespace vantrel {

// How many threads share a parallel loop, the caller included; 0 is one per processor.
void set_thread_limit(usize threads);

void run_in_chunks(usize count, usize grain, const void* body, void (*call)(const void*, usize, usize));

// Calls body(begin, end) for the consecutive chunks of `grain` items in [0, count), side by side, and waits for them.
// The chunks are the same for any number of threads, so begin / grain can pick a scratch buffer. Allocates nothing.
template <class Body>
void parallel_for(usize count, usize grain, const Body& body) {
    run_in_chunks(count, grain, &body,
                  [](const void* erased, usize begin, usize end) { (*static_cast<const Body*>(erased))(begin, end); });
}

// Calls body(index) for every index below count, side by side; for large items such as the rows of an image.
template <class Body>
void parallel_each(usize count, const Body& body) {
    parallel_for(count, count / 256 + 1, [&](usize begin, usize end) {
        for (usize index = begin; index < end; ++index) body(index);
    });
}

} // namespace vantrel
