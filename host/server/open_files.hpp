#pragma once

#include <sys/resource.h>

namespace host {

// Each client is an open file. Programs start with room for 1,024, and a thousand clients would
// leave none for the settings and the database.
inline void allow_all_files()
{
    rlimit files;
    if (::getrlimit(RLIMIT_NOFILE, &files) != 0)
        return;
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
}

} // namespace host
