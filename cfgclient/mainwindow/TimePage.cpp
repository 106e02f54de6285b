#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/NamedServices.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "platform/windows/SystemInfo.h"

namespace {

constexpr auto kMachine = windows::RegistryRoot::LocalMachine;
constexpr char kParameters[] = "SYSTEM\\CurrentControlSet\\Services\\W32Time\\Parameters";
constexpr char kConfig[] = "SYSTEM\\CurrentControlSet\\Services\\W32Time\\Config";
constexpr char kServer[] = "SYSTEM\\CurrentControlSet\\Services\\W32Time\\TimeProviders\\NtpServer";
constexpr char kClient[] = "SYSTEM\\CurrentControlSet\\Services\\W32Time\\TimeProviders\\NtpClient";

constexpr uint32_t kServesTime = 5;  // AnnounceFlags
constexpr uint32_t kNotServing = 10;

// What GetOSVersion tells apart.
enum OsClass { kUnknownOs, kWindows2000, kXp, kServer2003, kVista, kServer2008, kWindows7 };

bool isDesktop(int osClass) {
    return osClass == kWindows2000 || osClass == kXp || osClass == kVista || osClass == kWindows7;
}

OsClass classify(const windows::OsVersion& os) {
    const bool workstation = os.productType == 1;
    if (!os.windowsNt || os.major <= 4) return kUnknownOs;
    if (os.major == 6 && os.minor == 0) return workstation ? kVista : kServer2008;
    if (os.major == 6 && os.minor == 1) return workstation ? kWindows7 : kServer2008;
    if (os.major != 5 || os.minor > 2) return kServer2008;
    if (os.minor == 0) return kWindows2000;
    if (os.minor == 1) return kXp;
    const bool homeServer = os.suiteMask == 0x2000;
    const bool x64 = os.processorArchitecture == 9;
    return os.serverR2 == 0 && !homeServer && workstation && x64 ? kXp : kServer2003;
}

}  // namespace

int QMainDialog::GetOSVersion() {
    return classify(windows::osVersion());
}

uint32_t QMainDialog::RegReadDword(windows::RegistryRoot root, std::string key, std::string name,
                                   bool) {
    auto value = windows::RegistryStore().read(root, key, name);
    return value ? value->asNumber().value_or(0) : 0;
}

bool QMainDialog::RegReadString(windows::RegistryRoot root, std::string key, std::string name,
                                std::string& text, bool) {
    windows::RegistryStore registry;
    if (!registry.hasKey(root, key)) return false;
    constexpr size_t kMaxLength = 255;
    if (auto value = registry.read(root, key, name))
        text = value->data.substr(0, std::min(value->data.find('\0'), kMaxLength));
    return true;
}

namespace {

class TimePage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override;
    void load() override;
    void save() override;  // nothing while the page shows what was loaded

  private:
    struct Settings {
        QString server;
        QString hours;
        QAbstractButton* role = nullptr;
        bool operator==(const Settings&) const = default;
    };
    Settings shown() const;

    Settings m_loaded;
};

void TimePage::prepare() {
    ui.navigation.at(ui.NtpPage)->setText(QMainDialog::tr("  &NTP Config"));
    ui.m_labelNTPIntrodu->setText(QMainDialog::tr("Introduction:\nThis page will config NTP."));
    styleIntroduction(*ui.m_labelNTPIntrodu);
    input::limit(ui.m_edNTPSyncInterval, "[0-9]{5}");
}

void TimePage::load() {
    if (isDesktop(QMainDialog::GetOSVersion()))
        ui.m_rdNTPServer->setEnabled(false);
    else if (QMainDialog::RegReadDword(kMachine, kConfig, "AnnounceFlags", false) == kServesTime &&
             QMainDialog::RegReadDword(kMachine, kServer, "Enabled", false) != 0)
        ui.m_rdNTPServer->setChecked(true);
    if (!ui.m_rdNTPServer->isChecked()) {
        bool isClient = QMainDialog::RegReadDword(kMachine, kClient, "Enabled", false) != 0;
        (isClient ? ui.m_rdNTPClient : ui.m_rdDisable)->setChecked(true);
    }
    std::string server;
    if (QMainDialog::RegReadString(kMachine, kParameters, "NtpServer", server, false))
        ui.m_edNTPServerAdd->setText(
            QCommon::StdStringToQString(server.substr(0, server.find(','))));
    uint32_t seconds = QMainDialog::RegReadDword(kMachine, kClient, "SpecialPollInterval", false);
    ui.m_edNTPSyncInterval->setText(QString::number(seconds / 3600));
    m_loaded = shown();
}

TimePage::Settings TimePage::shown() const {
    Settings shown{ui.m_edNTPServerAdd->text(), ui.m_edNTPSyncInterval->text()};
    for (QAbstractButton* role : {ui.m_rdNTPServer, ui.m_rdNTPClient, ui.m_rdDisable})
        if (role->isChecked()) shown.role = role;
    return shown;
}

void TimePage::save() {
    const Settings shown = this->shown();
    if (shown == m_loaded) return;
    StopNamedService("W32Time", true);
    const std::string server = QCommon::QStringToStdString(shown.server);
    RegWriteString(kMachine, kParameters, "NtpServer", server + ",0x1");
    RegWriteMultiString(kMachine, kClient, "SpecialPollTimeRemaining", server + ",0" + '\0');
    // Whole hours are shown: an interval that the user left alone may be a more exact one.
    if (shown.hours != m_loaded.hours)
        RegWriteDword(kMachine, kClient, "SpecialPollInterval", shown.hours.toUInt() * 3600);

    const bool isServer = shown.role == ui.m_rdNTPServer;
    RegWriteDword(kMachine, kConfig, "AnnounceFlags", isServer ? kServesTime : kNotServing);
    RegWriteDword(kMachine, kServer, "Enabled", isServer);
    RegWriteDword(kMachine, kClient, "Enabled", shown.role == ui.m_rdNTPClient);
    if (shown.role != ui.m_rdDisable) StartNamedService("W32Time", false);
    m_loaded = shown;
}

}  // namespace

std::unique_ptr<ServicePage> createTimePage(const PageContext& context) {
    return std::make_unique<TimePage>(context);
}

void QMainDialog::enableTimeFields(bool enable) {
    ui.m_edNTPServerAdd->setEnabled(enable);
    ui.m_edNTPSyncInterval->setEnabled(enable);
}
