#pragma once

#include <QString>
#include <cstdint>
#include <string>

// What the program prepares before its first window.

// The language id of the user's settings, 0 when there is none. 1033 is English.
uint16_t ReadUiLanguage();

// The folder with the translations for a language; every other language is Chinese.
QString translationFolder(uint16_t language);

// Installs all .qm files below a folder, those of sub-folders first. Where several translate a
// text, the last one holds.
void LoadTranslators(const QString& folder);
void InstallTranslator(const QString& path);

// For the system's list of a resource's languages: keeps each one, so that the last is left.
bool StoreResourceLanguage(void* module, const char* type, const char* name, uint16_t language,
                           uint16_t* result);

// The look of all windows that no style sheet covers.
void setLook();

// Starts the configuration agent of this computer, which stands beside the program's folder,
// unless it runs. The user is told when it can't be started.
void startLocalAgent(const std::string& programFolder);
