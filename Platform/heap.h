#pragma once

// From now on a large block goes back to the system as soon as it is freed. Left alone, the allocator learns from the
// first decoded picture to keep such blocks, for each thread apart, and the process grows with every screen it loads.
void ReturnLargeBlocksAtOnce();
