#include <QStringList>
#include <tuple>

#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"

// Conversions between what the pages show and what the documents hold.

bool QMainDialog::IsEnableText(std::string text) {
    return text == "enable";
}

std::string QMainDialog::EnableText(bool enable) {
    return enable ? "enable" : "disable";
}

std::string QMainDialog::JoinAddress(QString ip, QString port) {
    return ::JoinAddress(QStringToStdString(ip), QStringToStdString(port));
}

std::string QMainDialog::GetIpFromAddress(std::string address) {
    return HostPart(address);
}

std::string QMainDialog::GetPortFromAddress(std::string address) {
    return PortPart(address);
}

// The current address comes first, in exchange for the one that stood there.
void QMainDialog::ArrangeAddressList(std::string current, std::string* list, int count) {
    const std::string first = list[0];
    for (int i = 0; i < count; ++i) {
        if (list[i] == current) {
            list[0] = current;
            list[i] = first;
        }
        if (list[i] == "NULL") list[i].clear();
    }
}

int QMainDialog::RtpProtocolIndex(std::string protocol) {
    return static_cast<int>(
        QStringList{"AUTO", "RTSP", "NVTP", "UDP"}.indexOf(StdStringToQString(protocol)));
}

int QMainDialog::StreamTypeIndex(std::string code) {
    return static_cast<int>(QStringList{"0", "1", "2"}.indexOf(StdStringToQString(code)));
}

std::string QMainDialog::StreamTypeCode(std::string text) {
    const QStringList types = {tr("Auto"), tr("MainStream"), tr("SubStream")};
    const auto type = types.indexOf(StdStringToQString(text));
    return type == -1 ? "NULL" : std::to_string(type);
}

QStringList plateProvinces() {
    return QString("京津沪渝蒙新藏宁桂港澳黑吉辽晋冀青鲁豫苏皖浙闽赣湘鄂粤琼甘陕黔云川")
        .split("", Qt::SkipEmptyParts);
}

int QMainDialog::GetLocalFirstWordIndex(std::string word) {
    // One province has two characters.
    const QString text = StdStringToQString(word == "滇" ? "云" : word);
    return static_cast<int>(plateProvinces().indexOf(text));
}

void setTexts(WidgetTexts texts) {
    for (auto [widget, text] : texts)
        widget->setProperty(qobject_cast<QGroupBox*>(widget) ? "title" : "text",
                            QMainDialog::tr(text));
}

void setToolTips(WidgetTexts texts) {
    for (auto [widget, text] : texts) widget->setToolTip(QMainDialog::tr(text));
}

DatabaseLogin shownDatabase(const Ui_QMainDialog& ui) {
    return {.type = std::to_string(ui.m_comboBoxDBType->currentIndex() + 1),
            .name = storedText(*ui.m_lineEditDBName),
            .user = storedText(*ui.m_lineEditDBUser),
            .password = storedText(*ui.m_lineEditDBPwd),
            .host = storedText(*ui.m_lineEditDBServerIP),
            .port = storedText(*ui.m_lineEditDBServerPort)};
}

std::optional<DatabaseLogin> changedDatabase(const Ui_QMainDialog& ui) {
    const DatabaseLogin login = shownDatabase(ui);
    const bool isNew =
        isAnyChanged({ui.m_comboBoxDBType, ui.m_lineEditDBName, ui.m_lineEditDBUser,
                      ui.m_lineEditDBPwd, ui.m_lineEditDBServerIP, ui.m_lineEditDBServerPort});
    return isNew && login.isComplete() ? std::optional(login) : std::nullopt;
}

void QMainDialog::GetDBInfo(std::string& type, std::string& name, std::string& user,
                            std::string& password, std::string& host, std::string& port) {
    const DatabaseLogin login = shownDatabase(ui);
    std::tie(type, name, user, password, host, port) =
        std::tie(login.type, login.name, login.user, login.password, login.host, login.port);
}
