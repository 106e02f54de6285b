#pragma once

// Whether the CMS is installed and the client is set up for a main server.
bool isMainServer();

// A program, by its type in QDataServerConfig: whether it is in the list of installed ones; and
// puts it there and has the watchdog run it, or undoes both.
bool IsModuleStarted(int serverType);
void SetModuleStarted(int serverType, bool start);

// Puts the programs of a main or a sub server into the list of installed ones and has the
// watchdog run them. Programs that both kinds may have stay as they are.
void ApplyModuleSet(bool mainServer);
