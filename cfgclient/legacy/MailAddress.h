#pragma once

#include "cfgclient/shell/FieldEdits.h"

// What may be typed as the sender's address of a mail: words with two dots behind the "@".
inline constexpr char kMailAddress[] = R"(\w+[@]+\w+[.]+\w+[.]+\w+)";

// What is wrong with the address that a save would write, as a text to be translated; null when
// nothing is. Less is asked for than of what is typed.
inline const char* findMailAddressFault(const QLineEdit& edit) {
    if (isLocked(&edit)) return nullptr;
    const QString address = edit.text();
    if (!address.contains('@')) return "The Email addr must have @!";
    if (!address.contains('.')) return "The Email addr must have .!";
    return address.endsWith('.') ? "The format of Email addr is error!" : nullptr;
}
