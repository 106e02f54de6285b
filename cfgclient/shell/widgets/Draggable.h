#pragma once

#include <QMouseEvent>

// A window without a frame, which the user moves by dragging it with any mouse button.
template <typename Window>
class Draggable : public Window {
  public:
    using Window::Window;

  protected:
    void mousePressEvent(QMouseEvent* event) override {
        m_dragging = true;
        m_dragOffset = event->globalPosition().toPoint() - this->pos();
    }
    void mouseMoveEvent(QMouseEvent* event) override {
        if (m_dragging) this->move(event->globalPosition().toPoint() - m_dragOffset);
    }
    void mouseReleaseEvent(QMouseEvent*) override { m_dragging = false; }

  private:
    QPoint m_dragOffset;  // of the cursor from the window's position
    bool m_dragging = false;
};
