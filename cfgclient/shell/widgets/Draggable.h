#pragma once

#include <QMouseEvent>

// A window without a frame, which the user moves by dragging it with any mouse button.
template <typename Window>
class Draggable : public Window {
  public:
    using Window::Window;

  protected:
    void mousePressEvent(QMouseEvent* event) override {
        m_bMousePressed = true;
        m_dragPosition = event->globalPosition().toPoint() - this->pos();
    }
    void mouseMoveEvent(QMouseEvent* event) override {
        if (m_bMousePressed) this->move(event->globalPosition().toPoint() - m_dragPosition);
    }
    void mouseReleaseEvent(QMouseEvent*) override { m_bMousePressed = false; }

  private:
    QPoint m_dragPosition;  // of the cursor from the window's position
    bool m_bMousePressed = false;
};
