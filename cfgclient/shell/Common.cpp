#include "cfgclient/shell/Common.h"

#include <QDebug>
#include <QFile>
#include <QWidget>
#include <cctype>
#include <filesystem>

#include "platform/kbl/Log.h"
#include "platform/windows/Paths.h"
#include "platform/windows/ProfileFile.h"
#include "platform/windows/SystemInfo.h"

// The compiled-in pictures, which windows and style sheets name.
static bool usePictures() {
    Q_INIT_RESOURCE(pictures);
    return true;
}
[[maybe_unused]] static const bool s_hasPictures = usePictures();

namespace {

windows::ProfileFile settings() {
    return windows::ProfileFile(windows::programFolder() + "/clientConfig.ini");
}

}  // namespace

bool loadStyleSheet(const QString& path, QString& styleSheet) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return false;
    styleSheet = QString::fromLatin1(file.readAll());
    return true;
}

void applyStyleSheet(QWidget& window, const QString& path) {
    if (QString styleSheet; loadStyleSheet(path, styleSheet)) window.setStyleSheet(styleSheet);
}

std::string QCommon::QStringToStdString(const QString& text) {
    return text.toLocal8Bit().constData();  // up to the first zero
}

QString QCommon::StdStringToQString(const std::string& text) {
    return QString::fromLocal8Bit(text.c_str());
}

bool QCommon::IsMainMode() {
    return settings().read("SetupMode", "bMainMode") != "0";
}
bool QCommon::IsUpdateDB() {
    return settings().read("UpdateDB", "bUpdate") != "0";
}
void QCommon::SetUpdateDB() {
    settings().write("UpdateDB", "bUpdate", "1");
}

bool QCommon::CreateDir(const std::string& path) {
    std::error_code error;
    if (std::filesystem::exists(windows::localPath(path), error)) return false;
    return windows::createFolders(path);
}

QString QCommon::GetLocalIPAddress() {
    QStringList addresses = GetLocalIPAddressList();
    qDebug() << "IP address:" << addresses;
    return addresses.value(0);
}

QStringList QCommon::GetLocalIPAddressList() {
    QStringList addresses;
    for (const std::string& address : windows::localIpv4Addresses()) {
        addresses << StdStringToQString(address);
        KBL_LOG(4, "----------------------------------------------------------%s", address.c_str());
    }
    return addresses;
}

void QCommon::TrimSpaces(std::string& text) {
    auto isSpace = [](char c) { return isspace(static_cast<unsigned char>(c)) != 0; };
    size_t begin = 0;
    size_t end = text.size();
    while (begin < end && isSpace(text[begin])) ++begin;
    while (end > begin && isSpace(text[end - 1])) --end;
    text = text.substr(begin, end - begin);
}

void CModuleDir::Init() {
    if (m_folder.isEmpty()) m_folder = QCommon::StdStringToQString(windows::programFolder());
}
