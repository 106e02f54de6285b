#pragma once

#include <QString>
#include <QtGlobal>

// Qt's screen without a display warns of each window that it can't tell the display its size.
// Leaves out that warning alone.
inline void hushOffscreenWarnings() {
    static QtMessageHandler others = nullptr;
    others = qInstallMessageHandler(
        [](QtMsgType type, const QMessageLogContext& context, const QString& text) {
            if (text != "This plugin does not support propagateSizeHints()")
                others(type, context, text);
        });
}
