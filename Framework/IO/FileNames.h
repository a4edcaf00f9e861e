#pragma once

// Names that files get beside their own.
inline constexpr const char* c_temporaryPrefix = "Temp"; // the copy that a save writes
inline constexpr const char* c_nextPrefix = "Next";      // what follows once the file it belongs to is in place
inline constexpr const char* c_previousPrefix = "Old";   // the copy that a save keeps
inline constexpr const char* c_cacheIndexName = "cache.files";
inline constexpr const char* c_conflictSuffix = ".mine"; // the local copy of a cloud file in conflict
