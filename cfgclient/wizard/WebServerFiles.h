#pragma once

#include <string>

// The files of the local web server that hold the port of the recognition server's application.
// Missing and unreadable files are not reported.

// The port of the first connector of the service "Catalina"; false, and `port` left alone,
// when the file doesn't tell.
bool ReadCatalinaPort(const std::string& path, std::string& port);
void WriteCatalinaPort(const std::string& path, const std::string& port);

// Puts the port into the address that is the key's value, and joins keys and values without
// blanks. A missing file is made, empty.
void WritePushUrl(const std::string& path, const std::string& key, const std::string& port);
