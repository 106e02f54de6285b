#include "tests/cfgclient/mainwindow/MainWindowTest.h"

namespace {

TEST(PageTexts, TheCurrentAddressComesFirst) {
    const struct {
        const char* current;
        std::vector<std::string> list, arranged;
    } cases[] = {
        {"B", {"A", "NULL", "B", "C"}, {"B", "", "A", "C"}},
        {"X", {"NULL", "A", "NULL", "B"}, {"", "A", "", "B"}},
        {"A", {"A", "B"}, {"A", "B"}},
    };
    for (auto [current, list, arranged] : cases) {
        QMainDialog::ArrangeAddressList(current, list.data(), static_cast<int>(list.size()));
        EXPECT_EQ(list, arranged) << current;
    }
}

TEST(PageTexts, ChoicesAreTheirStoredCodes) {
    for (const char* code : {"0", "1", "2"}) {
        const QString shown[] = {QMainDialog::tr("Auto"), QMainDialog::tr("MainStream"),
                                 QMainDialog::tr("SubStream")};
        const int index = QMainDialog::StreamTypeIndex(code);
        EXPECT_EQ(QMainDialog::StreamTypeCode(shown[index].toStdString()), code);
    }
    for (const char* other : {"mainstream", "", "NULL"}) {
        EXPECT_EQ(QMainDialog::StreamTypeCode(other), "NULL");
        EXPECT_EQ(QMainDialog::StreamTypeIndex(other), -1);
    }
    EXPECT_EQ(QMainDialog::RtpProtocolIndex("NVTP"), 2);
    EXPECT_EQ(QMainDialog::RtpProtocolIndex("nvtp"), -1);
    EXPECT_TRUE(QMainDialog::IsEnableText(QMainDialog::EnableText(true)));
    EXPECT_FALSE(QMainDialog::IsEnableText("ENABLE"));
    EXPECT_EQ(QMainDialog::JoinAddress("10.0.0.1", ""), "NULL");
}

TEST_F(MainWindowTest, DisksMoveOnlyFromTablesThatHoldSome) {
    open();
    m_window->UpdateTransferButtons();  // before the page is set up
    EXPECT_FALSE(find("m_pushButtonTo")->isEnabled() || find("m_pushButtonBack")->isEnabled());
}

}  // namespace
