#include <stdlib.h>

#include "tests/cfgclient/mainwindow/MainWindowTest.h"
#include "tests/support/ProgramFile.h"

using windows::RegistryRoot;
using windows::RegistryStore;
using windows::RegistryValue;

namespace {

constexpr auto kMachine = RegistryRoot::LocalMachine;
const std::string kTime = "SYSTEM\\CurrentControlSet\\Services\\W32Time\\";
const std::string kParameters = kTime + "Parameters";
const std::string kConfig = kTime + "Config";
const std::string kClient = kTime + "TimeProviders\\NtpClient";
const std::string kServer = kTime + "TimeProviders\\NtpServer";

// A computer of the test's own, with a time service that obeys at once.
class TimePage : public MainWindowTest {
  protected:
    TimePage() {
        setenv("REGISTRY_FOLDER", m_folder.path().c_str(), 1);
        m_folder.write("state", "active");
        const std::string at = "cd '" + m_folder.path() + "'\n";
        std::string program =
            writeProgram(m_folder, "systemctl",
                         "#!/bin/sh\n" + at +
                             "case \"$*\" in\n"
                             "*' start '*) echo start >> calls; printf active > state;;\n"
                             "*' stop '*) echo stop >> calls; printf inactive > state;;\n"
                             "*) echo LoadState=loaded; echo ActiveState=$(cat state);;\n"
                             "esac\n");
        setenv("SYSTEMCTL", program.c_str(), 1);
        store().write(kMachine, kParameters, "NtpServer", RegistryValue::text("10.0.0.1,0x1"));
        set(kClient, "SpecialPollInterval", 4000);
        set(kClient, "Enabled", 1);
    }
    ~TimePage() override {
        unsetenv("REGISTRY_FOLDER");
        unsetenv("SYSTEMCTL");
    }

    RegistryStore store() { return RegistryStore(m_folder.path()); }
    void set(const std::string& key, const char* name, uint32_t number) {
        store().write(kMachine, key, name, RegistryValue::number(number));
    }
    uint32_t number(const std::string& key, const char* name) {
        return QMainDialog::RegReadDword(kMachine, key, name, false);
    }
    std::string calls() { return m_folder.read("calls"); }
    bool isOn(const char* button) { return find<QAbstractButton>(button)->isChecked(); }

    TempFolder m_folder;
};

TEST_F(TimePage, WritesOnlyWhatTheUserChanged) {
    open();
    EXPECT_TRUE(isOn("m_rdNTPClient"));
    EXPECT_EQ(find<QLineEdit>("m_edNTPServerAdd")->text(), "10.0.0.1");
    EXPECT_EQ(find<QLineEdit>("m_edNTPSyncInterval")->text(), "1");
    m_window->SaveNtpSettings();
    EXPECT_EQ(calls(), "");

    find<QLineEdit>("m_edNTPServerAdd")->setText("10.0.0.2");
    m_window->SaveNtpSettings();
    EXPECT_EQ(calls(), "stop\nstart\n");
    EXPECT_EQ(store().read(kMachine, kParameters, "NtpServer"),
              RegistryValue::text("10.0.0.2,0x1"));
    EXPECT_EQ(store().read(kMachine, kClient, "SpecialPollTimeRemaining")->data,
              std::string("10.0.0.2,0\0", 11));
    EXPECT_EQ(number(kClient, "SpecialPollInterval"), 4000u);
    EXPECT_EQ(number(kConfig, "AnnounceFlags"), 10u);
    EXPECT_EQ(number(kClient, "Enabled"), 1u);

    find<QLineEdit>("m_edNTPServerAdd")->setText("10.0.0.1");
    m_window->SaveNtpSettings();
    EXPECT_EQ(store().read(kMachine, kParameters, "NtpServer"),
              RegistryValue::text("10.0.0.1,0x1"));
}

TEST_F(TimePage, SetsTheRoleOfThisComputer) {
    open();
    auto* server = find<QLineEdit>("m_edNTPServerAdd");
    find<QLineEdit>("m_edNTPSyncInterval")->setText("2");
    find<QAbstractButton>("m_rdNTPServer")->click();
    EXPECT_FALSE(server->isEnabled());
    m_window->SaveNtpSettings();
    EXPECT_EQ(number(kConfig, "AnnounceFlags"), 5u);
    EXPECT_EQ(number(kServer, "Enabled"), 1u);
    EXPECT_EQ(number(kClient, "Enabled"), 0u);
    EXPECT_EQ(number(kClient, "SpecialPollInterval"), 7200u);

    open();
    EXPECT_TRUE(isOn("m_rdNTPServer"));
    find<QAbstractButton>("m_rdNTPClient")->click();
    EXPECT_TRUE(find("m_edNTPServerAdd")->isEnabled());
    find<QAbstractButton>("m_rdDisable")->click();
    m_window->SaveNtpSettings();
    EXPECT_EQ(number(kConfig, "AnnounceFlags"), 10u);
    EXPECT_EQ(number(kServer, "Enabled") + number(kClient, "Enabled"), 0u);
    EXPECT_EQ(calls(), "stop\nstart\nstop\n");
}

TEST_F(TimePage, ADesktopSystemServesNoTime) {
    const struct {
        uint32_t major, minor, productType, suiteMask, processor, r2;
        int version;
    } systems[] = {
        {4, 0, 1, 0, 9, 0, 0},  {5, 0, 3, 0, 0, 0, 1}, {5, 1, 1, 0, 0, 0, 2},
        {5, 2, 1, 0, 9, 0, 2},  {5, 2, 1, 0, 9, 1, 3}, {5, 2, 1, 0x2000, 9, 0, 3},
        {5, 2, 3, 0, 9, 0, 3},  {5, 3, 1, 0, 9, 0, 5}, {6, 0, 1, 0, 9, 0, 4},
        {6, 0, 3, 0, 9, 0, 5},  {6, 1, 3, 0, 9, 0, 5}, {6, 2, 1, 0, 9, 0, 5},
        {10, 0, 1, 0, 9, 0, 5}, {6, 1, 1, 0, 9, 0, 6},
    };
    EXPECT_EQ(QMainDialog::GetOSVersion(), 0);
    const std::string key = "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion";
    store().createKey(kMachine, key);
    for (const auto& system : systems) {
        set(key, "CurrentMajorVersionNumber", system.major);
        set(key, "CurrentMinorVersionNumber", system.minor);
        set(key, "ProductType", system.productType);
        set(key, "SuiteMask", system.suiteMask);
        set(key, "ProcessorArchitecture", system.processor);
        set(key, "ServerR2", system.r2);
        EXPECT_EQ(QMainDialog::GetOSVersion(), system.version)
            << system.major << '.' << system.minor;
    }
    set(kConfig, "AnnounceFlags", 5);
    set(kServer, "Enabled", 1);
    open();
    EXPECT_FALSE(find("m_rdNTPServer")->isEnabled());
    EXPECT_TRUE(isOn("m_rdNTPClient"));
}

}  // namespace
