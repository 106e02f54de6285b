#include <QMetaProperty>
#include <QTimeEdit>
#include <sstream>

#include "platform/windows/Paths.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"
#include "tests/support/XmlTexts.h"

using namespace zunp_client;

namespace {

constexpr char kGbk[] = "\xb1\xa8\xbe\xaf";  // "报警" as Chinese Windows writes it

bool isNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

// The files of a server on which every value differs from all others, some are no text of the
// client's code page, and one in `kParts` of the elements that a file can do without is missing.
class OddServer {
  public:
    static constexpr int kParts = 4;
    explicit OddServer(int missingPart) : m_missingPart(missingPart) {}

    std::string xml(const std::string& sample) {
        pugi::xml_document dom;
        EXPECT_TRUE(dom.load_string(sample.c_str()));
        change(dom);
        std::ostringstream out;
        dom.save(out, "\t", pugi::format_indent);
        return out.str();
    }
    // Of lines key=value; other text stays.
    std::string lines(const std::string& sample) {
        std::istringstream in(sample);
        std::string out;
        for (std::string line; std::getline(in, line);) {
            const size_t equals = line.find('=');
            const bool hasValue = equals != line.npos && line[0] != '#' && line[0] != ';';
            if (hasValue) line.insert(equals + 1, std::to_string(++m_number) + kGbk);
            out += line + "\n";
        }
        return out;
    }

  private:
    // The number of a list's entries has to stay true.
    static bool isCount(const std::string& name) { return name.ends_with("Num"); }

    std::string unique(const std::string& old) {
        const std::string number = std::to_string(++m_number);
        if (isNumber(old)) return number;
        const size_t colon = old.rfind(':');
        if (colon != old.npos && isNumber(old.substr(colon + 1)))
            return "10.1.1." + number + ":" + number;
        return old.substr(0, 8) + number + (m_number % 2 ? kGbk : "");
    }

    void change(pugi::xml_node node) {
        for (pugi::xml_node child = node.first_child(); child;) {
            pugi::xml_node next = child.next_sibling();
            const bool isLeaf = child.first_child().type() != pugi::node_element;
            if (child.type() == pugi::node_element && isLeaf && !isCount(child.name())) {
                const bool hasAttributes = !child.first_attribute().empty();
                if (!hasAttributes && ++m_leaf % kParts == m_missingPart)
                    node.remove_child(child);
                else if (child.first_child())
                    child.text().set(unique(child.child_value()).c_str());
            }
            if (!isLeaf) change(child);
            child = next;
        }
        for (pugi::xml_attribute attribute : node.attributes())
            if (node.type() == pugi::node_element && !std::string_view(attribute.name()).empty())
                attribute.set_value(unique(attribute.value()).c_str());
    }

    const int m_missingPart;
    int m_leaf = 0;
    int m_number = 10000;
};

class UntouchedSave : public LegacyPageTest {
  protected:
    // Loads the server's files and shows them on every page.
    void logInTo(OddServer server) {
        for (const auto& [id, path] : m_paths) {
            const std::string text = read(path);
            windows::writeFileWhole(path, isXml(text)         ? server.xml(text)
                                          : isKeyValues(path) ? server.lines(text)
                                                              : text);
        }
        opt_net::loadDocuments(m_paths);
        m_window->OnUpdateMainWindow();
        for (const PageEntry& entry : legacyPages()) page(entry.id).init();
    }
    void save() {
        for (const PageEntry& entry : legacyPages())
            if (entry.id != PageId::IeToolPackage) page(entry.id).save();
        press("m_pushButtonSave");  // there is no agent: the files change, and stay here
    }
    // Returns the former value.
    QVariant set(const char* name, const QVariant& value) {
        QWidget* input = find(name);
        const QMetaProperty property = input->metaObject()->userProperty();
        const QVariant old = property.read(input);
        EXPECT_TRUE(property.write(input, value)) << name;
        return old;
    }
    // All values of all files, by their places.
    Texts values() {
        Texts all;
        for (const auto& [id, path] : m_paths) {
            const std::string name = path.substr(m_folder.path().size());
            if (name == "/runAX.bat") continue;  // which every save writes for this installation
            const std::string text = read(path);
            if (isXml(text)) {
                for (const auto& [place, value] : textsOf(text))
                    if (!place.ends_with("ProductLine0"))  // which is the client's, too
                        all[name + place] = value;
                continue;
            }
            std::istringstream in(text);
            int number = 0;
            for (std::string line; std::getline(in, line);)
                if (!line.empty() && line[0] != '#')
                    all[name + ":" + std::to_string(++number)] = line;
        }
        return all;
    }
    static std::string difference(const Texts& before, const Texts& after) {
        std::string changes;
        for (const auto& [place, value] : after)
            if (!before.contains(place))
                changes += place + " is new: " + value + "\n";
            else if (before.at(place) != value)
                changes += place + ": " + before.at(place) + " -> " + value + "\n";
        for (const auto& [place, value] : before)
            if (!after.contains(place)) changes += place + " is gone\n";
        return changes;
    }

    ShownMessages m_messages;

  private:
    static std::string read(const std::string& path) {
        std::string text;
        EXPECT_TRUE(windows::readFileWhole(path, text)) << path;
        return text;
    }
    static bool isXml(const std::string& text) { return text.starts_with('<'); }
    static bool isKeyValues(const std::string& path) {
        return path.ends_with(".properties") || path.ends_with(".ini");
    }
};

// Each server's files lack what those of the one before had.
TEST_F(UntouchedSave, LeavesEveryValueOfEveryServer) {
    for (int part = 0; part < OddServer::kParts; ++part) {
        logInTo(OddServer(part));
        const Texts before = values();
        save();
        EXPECT_EQ(difference(before, values()), "");
    }
}

TEST_F(UntouchedSave, ChangesOnePlaceForOneInput) {
    logInTo(OddServer(0));
    const struct {
        const char* input;
        QVariant value;
        const char* place;
    } changes[] = {
        {"m_editQrtWebVisitPath", "http://10.1.1.3/报警", "basic.properties"},
        {"m_editQrtDmsDevIp", "10.1.1.4", "DevReportIP"},
        {"m_lineEditMTSCapcity", "77", "Capcity"},
        {"m_lineEditMTSPort2", "5555", "RtspUrlAddr2"},
        {"m_lineEditReserveDiskSpace", "12", "ReserveDiskSpace"},
        {"m_comboBoxStreamType", "SubStream", "StreamType"},
        {"m_timeEditClearTime", QTime(4, 5, 6), "ClearTime"},
        {"m_checkBoxDownPic", false, "DownPicture"},
    };
    for (const auto& change : changes) {
        const Texts before = values();
        set(change.input, change.value);
        save();
        const std::string changed = difference(before, values());
        EXPECT_EQ(std::ranges::count(changed, '\n'), 1) << change.input << '\n' << changed;
        EXPECT_NE(changed.find(change.place), changed.npos) << changed;
    }
}

TEST_F(UntouchedSave, TakesBackAChangeThatWasSaved) {
    logInTo(OddServer(OddServer::kParts));  // which lacks nothing
    const Texts before = values();
    for (const char* edit :
         {"m_editQrtWebVisitPath", "m_lineEditMTSPort2", "m_lineEditARSListenPort",
          "m_lineEditSSPortTo", "m_lineEditADSPort2", "m_lineEditReserveDiskSpace"}) {
        const QVariant old = set(edit, "5555");
        save();
        EXPECT_NE(difference(before, values()), "") << edit;
        set(edit, old);
        save();
        EXPECT_EQ(difference(before, values()), "") << edit;
    }
}

TEST_F(UntouchedSave, AFolderThatIsTakenBackIsNotLookedFor) {
    logInTo(OddServer(OddServer::kParts));
    save();
    m_messages.take();
    const Texts before = values();
    const QVariant old = set("m_editQrtFtsLocalPath", "/no/such/folder");
    save();
    EXPECT_TRUE(m_messages.take().contains("local.root.path does not exist"));
    set("m_editQrtFtsLocalPath", old);
    save();
    EXPECT_FALSE(m_messages.take().contains("local.root.path does not exist"));
    EXPECT_EQ(difference(before, values()), "");
}

TEST_F(UntouchedSave, TheAddressOfTheRecognitionServerKeepsOtherChanges) {
    logInTo(OddServer(OddServer::kParts));
    set("m_editQrtDelPath", "http://10.1.1.3/deleted");
    set("m_editSGSLocalPath", "\\no\\such\\folder");
    press("m_btnVotaWizard");
    set("m_editVotaIP", "10.1.1.9");
    set("m_editVotaPort", "8090");
    press("m_btnVotaOk");
    EXPECT_EQ(find<QLineEdit>("m_editQrtDmsDevIp")->text(), "10.1.1.9");
    EXPECT_EQ(find<QLineEdit>("m_editQrtDelPath")->text(), "http://10.1.1.9/deleted");
    save();
    EXPECT_TRUE(m_messages.take().contains("SGSConfig:local.root.path does not exist"));
}

TEST_F(UntouchedSave, ModulesFollowTheAddressOfAnotherServerMode) {
    logInTo(OddServer(OddServer::kParts));
    auto* address = find<QLineEdit>("m_lineEditCMS_IP");
    address->setText("10.1.1.3");
    save();
    const QString shown = address->text();
    find<QAbstractButton>("pushButton_ModeChange")->click();
    EXPECT_NE(address->text(), shown);
    save();
    std::string stored;
    CDataCenter::Instance()->GetSsConfig()->GetValue(QDataSsConfig::kBLS, stored);
    EXPECT_TRUE(stored.starts_with(address->text().toStdString() + ":")) << stored;
}

TEST_F(UntouchedSave, AServerWithoutAModuleShowsNothingOfTheOneBefore) {
    logInTo(OddServer(OddServer::kParts));
    EXPECT_NE(find<QLineEdit>("m_lineEditDBName")->text(), "");
    for (const auto& [id, path] : m_paths) windows::writeFileWhole(path, "");
    opt_net::loadDocuments(m_paths);
    for (const PageEntry& entry : legacyPages()) page(entry.id).init();
    for (const char* edit : {"m_lineEditDBName", "m_lineEditMTSPort2", "m_lineEditDMSPort1"})
        EXPECT_EQ(find<QLineEdit>(edit)->text(), "") << edit;
}

}  // namespace
