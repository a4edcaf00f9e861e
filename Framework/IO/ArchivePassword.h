#pragma once

// The password of the asset archive, from the build setting PWAR_ARCHIVE_PASSWORD; empty for a plain archive. This is
// its only way into the program. It goes into no log.
const char* GetArchivePassword();
