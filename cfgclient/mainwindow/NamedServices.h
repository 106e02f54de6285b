#pragma once

#include <string>

// Both act only on a service that is in the other state, and return whether they did. With
// `wait` they return when it is done, or false when that takes more than half a minute.
bool StopNamedService(const std::string& service, bool wait);
bool StartNamedService(const std::string& service, bool wait);
