#include <QTimeEdit>
#include <functional>

#include "platform/windows/Paths.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

namespace {

class LockedInputs : public LegacyPageTest {
  protected:
    // Shows the files of a server, in what `change` makes of them.
    void logInTo(const std::function<std::string(const std::string& text)>& change) {
        for (const auto& [id, path] : m_paths)
            windows::writeFileWhole(path, change(m_texts.at(id)));
        opt_net::loadDocuments(m_paths);
        m_window->OnUpdateMainWindow();
        for (const PageEntry& entry : legacyPages())
            if (entry.id != PageId::Eas && entry.id != PageId::PicServer)  // parts of the PTS's
                page(entry.id).init();
        save();
    }
    std::string save() {
        for (PageId id : {PageId::Sgs, PageId::QrtDms, PageId::QrtWeb, PageId::QrtFts})
            page(id).save();
        for (const PageEntry& entry : legacyPages())
            if (entry.id != PageId::IeToolPackage) page(entry.id).save();
        return changes();
    }

    // What the user can change on any page, but for the settings of this computer.
    std::vector<QWidget*> usable() {
        std::vector<QWidget*> inputs;
        for (QWidget* input : find("stackedWidget")->findChildren<QWidget*>()) {
            const bool holdsValue =
                qobject_cast<QLineEdit*>(input) || qobject_cast<QComboBox*>(input) ||
                qobject_cast<QCheckBox*>(input) || qobject_cast<QTimeEdit*>(input);
            const bool isPart = qobject_cast<QTimeEdit*>(input->parentWidget());
            if (!holdsValue || isPart || find("NtpPage")->isAncestorOf(input)) continue;
            QWidget* sheet = input;
            while (!qobject_cast<QStackedWidget*>(sheet->parentWidget()))
                sheet = sheet->parentWidget();
            if (input->isEnabled() && input->isVisibleTo(sheet)) inputs.push_back(input);
        }
        return inputs;
    }
    static void change(QWidget* input) {
        if (auto* edit = qobject_cast<QLineEdit*>(input))
            edit->setText(edit->text() == "7" ? "8" : "7");
        if (auto* list = qobject_cast<QComboBox*>(input))
            list->setCurrentIndex(list->currentIndex() == 0 ? 1 : 0);
        if (auto* box = qobject_cast<QCheckBox*>(input)) box->toggle();
        if (auto* time = qobject_cast<QTimeEdit*>(input)) time->setTime(time->time().addSecs(61));
    }

    const std::map<int, std::string> m_texts = [this] {
        std::map<int, std::string> texts;
        for (const auto& [id, path] : m_paths) windows::readFileWhole(path, texts[id]);
        return texts;
    }();
    ShownMessages m_messages;
};

TEST_F(LockedInputs, WhatCanBeChangedIsSaved) {
    auto whole = [](const std::string& text) { return text; };
    logInTo(whole);
    const auto all = usable();
    EXPECT_GT(all.size(), 150);
    for (auto server : {+[](const std::string&) { return std::string(); },
                        +[](const std::string& text) { return text.substr(0, text.size() / 2); }}) {
        logInTo(server);
        const auto inputs = usable();
        EXPECT_LT(inputs.size(), all.size() / 2);
        for (QWidget* input : inputs) {
            // One only ticks others, one is told to all modules that there are.
            if (find("checkBox_AllSel") == input || find("m_lineEditCMS_IP") == input) continue;
            change(input);
            EXPECT_NE(save(), "") << input->objectName().toStdString();
        }
        EXPECT_FALSE(find("m_pushButtonPicPathAdd")->isEnabled());
        logInTo(whole);
        EXPECT_EQ(usable(), all);
        EXPECT_TRUE(find("m_pushButtonPicPathAdd")->isEnabled());
    }
}

// Some inputs go to several files, and a server may have only one of them.
TEST_F(LockedInputs, NothingIsLockedThatIsSaved) {
    logInTo(std::identity());
    const auto all = usable();
    for (const auto& [id, lacking] : m_texts) {
        logInTo([&](const std::string& text) { return &text == &lacking ? "" : text; });
        const auto inputs = usable();
        for (QWidget* input : all) {
            if (std::ranges::count(inputs, input) != 0) continue;
            change(input);
            EXPECT_EQ(save(), "") << input->objectName().toStdString();
        }
    }
}

// Nobody can fill in what is locked.
TEST_F(LockedInputs, AreNotChecked) {
    logInTo([](const std::string&) { return std::string(); });
    find<QLineEdit>("m_lineEditCMS_IP")->setText("10.1.1.5");
    EXPECT_TRUE(m_window->CheckInput()) << m_messages.take().toStdString();
}

}  // namespace
