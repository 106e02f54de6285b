#pragma once

// Whether the CMS is installed and the client is set up for a main server.
bool isMainServer();

// Puts the programs of a main or a sub server into the list of installed ones and has the
// watchdog run them. Programs that both kinds may have stay as they are.
void ApplyModuleSet(bool mainServer);
