#pragma once

#include <QObject>
#include <QString>
#include <QStringList>
#include <string>

// The file's text, taken as Latin-1. False, and nothing changed, when it can't be opened.
bool loadStyleSheet(const QString& path, QString& styleSheet);

class QWidget;
// Gives a window the look of a file below the program's folder; without it the window keeps
// its own.
void applyStyleSheet(QWidget& window, const QString& path);

// What every dialog and page needs: texts, the client's own settings, this computer's
// addresses.
class QCommon : public QObject {
  public:
    // Between the texts of widgets and the documents' ones, which are in the local code page.
    static std::string QStringToStdString(const QString& text);
    static QString StdStringToQString(const std::string& text);

    // Settings in the program's clientConfig.ini; both are on unless the file says "0".
    static bool IsMainMode();
    static bool IsUpdateDB();
    static void SetUpdateDB();

    // True when the folder did not exist and now does.
    static bool CreateDir(const std::string& path);

    // IPv4, without the computer's link to itself.
    static QString GetLocalIPAddress();  // the first one, or an empty text
    static QStringList GetLocalIPAddressList();

    static void TrimSpaces(std::string& text);
};

// The folder of the program, without a separator at its end.
class CModuleDir {
  public:
    CModuleDir() { Init(); }
    void Init();
    QString Get() const { return m_folder; }

  private:
    QString m_folder;
};
