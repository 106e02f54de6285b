#pragma once

#include <QEvent>

// Pages keep these from their title boxes and from the window below, which would move.
inline bool isMouseAction(const QEvent& event) {
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease ||
           event.type() == QEvent::MouseMove;
}
