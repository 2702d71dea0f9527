#include "base/exact_math.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

void exact_math(benchmark::State& state, f64 (*function)(f64)) {
    f64 x = 0.01;
    for (auto _ : state) {
        benchmark::DoNotOptimize(function(x));
        x = x > 0.98 ? 0.01 : x + 0.013;
    }
}

BENCHMARK_CAPTURE(exact_math, sin, exact::sin);
BENCHMARK_CAPTURE(exact_math, acos, exact::acos);
BENCHMARK_CAPTURE(exact_math, exp, exact::exp);
BENCHMARK_CAPTURE(exact_math, log, exact::log);

} // namespace
} // namespace vantrel
