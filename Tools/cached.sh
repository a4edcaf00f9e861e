#!/bin/bash
# cached.sh STEP COMMAND...: runs a build step that makes pictures or sounds, unless some clone on this machine has made
# the same files from the same sources before. The build calls it, see cmake/MadeFiles.cmake.
#
# The file STEP has a line "from PATH" for each source, "make PATH" for each result and "with TEXT" for all else that
# decides the results. Sources count from this clone's root, results from the current folder.
set -euo pipefail
step=$1
shift
root=$(dirname "$0")/..
cache=${XDG_CACHE_HOME:-${HOME:-/tmp}/.cache}/PlimbWars/made

key=$({ cat "$step"; sed -n 's/^from //p' "$step" | (cd "$root" && xargs -d '\n' sha1sum); } | sha1sum)
entry=$cache/${key%% *}.tar
results() { sed -n 's/^make //p' "$step"; }

# A power cut can leave a file of zeros. To tar that is an empty archive, so it is told which files must come out.
if [ -e "$entry" ] && results | tar -xmf "$entry" -T - 2>/dev/null; then
    touch "$entry" || true
    exit 0
fi

"$@"

# A cache that cannot be written costs only time.
{
    mkdir -p "$cache" && results | tar -cf "$entry.$$" -T - && mv "$entry.$$" "$entry"
    find "$cache" -type f -mtime +14 -delete
} 2>/dev/null || true
