#pragma once

#include <QStringList>
#include <functional>
#include <utility>

#include "cfgclient/shell/widgets/MessageBox.h"

// Answers the client's message boxes while it lives, and remembers them as "title: text".
class ShownMessages {
  public:
    // `answer` true presses the first button; `then` runs while a box would be open.
    explicit ShownMessages(bool answer = true, std::function<void()> then = {}) {
        setMessageAnswer(
            [this, answer, then = std::move(then)](const QString& title, const QString& text) {
                m_messages << title + ": " + text;
                if (then) then();
                return answer;
            });
    }
    ~ShownMessages() { setMessageAnswer({}); }
    ShownMessages(const ShownMessages&) = delete;
    ShownMessages& operator=(const ShownMessages&) = delete;

    // Those since the last call, one in a line.
    QString take() { return std::exchange(m_messages, {}).join('\n'); }

  private:
    QStringList m_messages;
};
