#pragma once

#include <initializer_list>
#include <string>

#include <QString>

class QWaitDialog;

// A batch script for the virtual-disk tool, which stands in the SS server's folder beside the
// program's. The script is written into the program's folder and works there. Values reach the
// tool as one argument each.
class ToolScript {
  public:
    enum class Run {
        Start,       // goes on by itself
        Wait,        // until it has ended
        WaitSecret,  // likewise; nobody else may read the script, and it is removed
    };

    void line(const QString& text);
    // `tool` calls it from the current folder; `rest` follows the values as it is.
    void call(const std::string& tool, std::initializer_list<std::string> values,
              const std::string& rest = {});
    void listDisks();  // into listFile()
    void pause();      // at the end

    // False when a value can't be one argument or the script can't be written; the user has been
    // told.
    bool run(QWaitDialog& runner, const std::string& name, Run how) const;

    static std::string listFile();

  private:
    std::string quoted(const std::string& value);

    std::string m_text;
    bool m_refused = false;
};
