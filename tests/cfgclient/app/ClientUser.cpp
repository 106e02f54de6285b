#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QGenericPlugin>
#include <QLineEdit>
#include <QTimer>

#include "tests/support/OffscreenWarnings.h"

namespace {

// Uses the client in a person's place: logs in at a port, and closes the main window.
class ClientUser : public QObject {
  public:
    explicit ClientUser(const QString& port) : m_port(port) {
        hushOffscreenWarnings();
        waitAndLook();
    }

  private:
    void waitAndLook() { QTimer::singleShot(10, this, &ClientUser::look); }

    void look() {
        waitAndLook();  // also while a dialog runs that is opened below
        for (QWidget* window : QApplication::topLevelWidgets()) {
            if (!window->isVisible()) continue;
            if (window->inherits("QMessageBox")) qFatal("The client shows a message.");
            if (window->inherits("QMainDialog")) window->close();
            if (window->inherits("QLoginDialog") && !m_port.isEmpty()) {
                window->findChild<QLineEdit*>("m_lineEditPort")->setText(std::exchange(m_port, {}));
                return window->findChild<QAbstractButton*>("pushButton_Login")->click();
            }
        }
    }

    QString m_port;  // until the login
};

}  // namespace

class ClientUserPlugin : public QGenericPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "ClientUser.json")

  public:
    QObject* create(const QString&, const QString& port) override { return new ClientUser(port); }
};

#include "ClientUser.moc"
