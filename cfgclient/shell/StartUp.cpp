#include "cfgclient/shell/StartUp.h"

#include <QApplication>
#include <QDir>
#include <QFont>
#include <QPalette>
#include <QTranslator>
#include <charconv>

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "platform/windows/Paths.h"
#include "platform/windows/RegistryStore.h"
#include "platform/windows/ShellOpen.h"

using namespace windows;

namespace {

constexpr uint16_t kEnglish = 1033;
constexpr size_t kMostDigits = 15;

}  // namespace

uint16_t ReadUiLanguage() {
    auto value = RegistryStore().read(
        RegistryRoot::CurrentUser, R"(Control Panel\Desktop\ResourceLocale)", "VOTALanguageType");
    if (!value || value->type != RegistryType::String || value->data.size() > kMostDigits) return 0;
    uint16_t language = 0;
    std::from_chars(value->data.data(), value->data.data() + value->data.size(), language);
    return language;
}

QString translationFolder(uint16_t language) {
    return QDir::currentPath() + (language == kEnglish ? "/Language_zh/Eng/" : "/Language_zh/Chn/");
}

void LoadTranslators(const QString& folder) {
    const QFileInfoList entries = QDir(folder).entryInfoList(
        QDir::Dirs | QDir::Files | QDir::NoDotAndDotDot, QDir::Name | QDir::DirsFirst);
    for (const QFileInfo& entry : entries) {
        if (entry.isDir())
            LoadTranslators(entry.filePath());
        else if (entry.fileName().endsWith(".qm"))
            InstallTranslator(entry.filePath());
    }
}

void InstallTranslator(const QString& path) {
    auto translator = std::make_unique<QTranslator>();
    if (!path.isEmpty() && translator->load(path)) {
        translator->setParent(qApp);
        QCoreApplication::installTranslator(translator.release());
    }
}

bool StoreResourceLanguage(void*, const char*, const char*, uint16_t language, uint16_t* result) {
    if (result) *result = language;
    return result != nullptr;
}

void setLook() {
    QApplication::setStyle("Fusion");
    QPalette palette(QColor(0xe7, 0xe7, 0xe7));
    palette.setColor(QPalette::Highlight, QColor(0x2f, 0x6f, 0xb0));
    QApplication::setPalette(palette);
    QFont font;
    font.setFamilies({"Noto Sans CJK SC", "WenQuanYi Micro Hei", "DejaVu Sans"});
    font.setPixelSize(12);  // the forms are laid out in pixels
    QApplication::setFont(font);
    if (QString styleSheet; loadStyleSheet("skin/theme/common.qss", styleSheet))
        qApp->setStyleSheet(styleSheet);
}

void startLocalAgent(const std::string& programFolder) {
    wchar_t name[zunp_client::kConvertedUnits];
    uint32_t id;
    if (FindProcessByName(AnsiToWide(name, "CfgdeskServer.exe"), id)) return;
    const size_t end = lastSeparator(programFolder);
    if (end == programFolder.npos || end == 0) return;
    const std::string folder = programFolder.substr(0, end) + "\\CfgdeskServer";
    if (shellOpen({.file = folder + "\\CfgdeskServer.exe", .folder = folder, .hidden = true}))
        return;
    showWarning(QObject::tr("Notice"),
                QObject::tr("Can not find the server,please start the server!"), "Yes");
}
