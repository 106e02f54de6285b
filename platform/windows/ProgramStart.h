#pragma once

namespace windows {

// Every program calls this first: undoes what its starter may have left it with. Otherwise a file
// could take the number of a closed standard stream, and the exit codes of children could be lost.
void prepareProgram();

}  // namespace windows
