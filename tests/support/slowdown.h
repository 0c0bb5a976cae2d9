#pragma once

// Tests that watch for a frozen window or for quadratic time multiply their limits by this: sanitizers are slow.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
inline constexpr int Slowdown = 10;
#else
inline constexpr int Slowdown = 1;
#endif
