#pragma once

namespace Norvale::Infra {

// Runs a shell command and waits for it. Returns the raw wait status, 1 for a null command, -1
// when no child could be started or waited for.
int systemCall(const char* command);

long getCurrectProcessID();

}  // namespace Norvale::Infra

int systemCall(const char* command);
