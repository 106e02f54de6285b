#pragma once

// Makes the folders below the program's own that hold the copies of the server's
// configuration files. Only this user may use them.
void InitCacheFolders();
