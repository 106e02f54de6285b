#pragma once

#include <QString>
#include <functional>

// The client's message boxes: modal, without a parent, with the warning icon. Title and text
// are shown as they are given, already translated.

// A box with one button, "Ok" or "Yes", and perhaps a list below the text, of any length.
void showWarning(const QString& title, const QString& text, const char* button = "Ok",
                 const QString& list = {});

// A box with "Yes" and "No". False for "No" and for the Esc key.
bool askQuestion(const QString& title, const QString& text);

// A question of the program itself. Without a "No" button the answer is true.
bool AskYesNo(const QString& question, int withNo);

// Answers the boxes in the user's place, for tests: true is the first button. They are not
// shown then. An empty function brings them back.
using MessageAnswer = std::function<bool(const QString& title, const QString& text)>;
void setMessageAnswer(MessageAnswer answer);
