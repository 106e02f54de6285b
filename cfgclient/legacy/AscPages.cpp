#include <algorithm>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using namespace zunp_client;

// The pages of ASC and PES. Their documents hold the module's own address, and a list of those at
// which it can be reached. The first row shows the own one, if the list has it.
namespace {

constexpr int kRows = 4;

struct Row {
    QLineEdit *host, *port;

    void show(const std::string& address) const {
        showText(*host, QMainDialog::GetIpFromAddress(address));
        showText(*port, QMainDialog::GetPortFromAddress(address));
    }
    bool isChanged() const { return isAnyChanged({host, port}); }
    std::string address() const { return QMainDialog::JoinAddress(host->text(), port->text()); }
};

struct Widgets {
    QLabel* introduction;
    QLineEdit* id;
    Row listen;
    Row rows[kRows];
    QCheckBox* start;
};

class AddressListPage : public ServicePage {
  public:
    AddressListPage(const PageContext& context, QDATAXmlBase& document, const Widgets& widgets,
                    int serverType)
        : ServicePage(context),
          m_document(document),
          m_widgets(widgets),
          m_serverType(serverType) {}

    void prepare() override {
        styleIntroduction(*m_widgets.introduction);
        m_widgets.id->setEnabled(false);
        for (const Row& row : m_widgets.rows) {
            input::limit(row.host, input::kIpv4);
            input::limit(row.port, input::kPort);
        }
    }

    void load() override {
        loadEdits(m_document, {{Fields::kASCUnitID, m_widgets.id}});
        std::vector<QWidget*> inputs;
        for (const Row& row : m_widgets.rows) inputs.insert(inputs.end(), {row.host, row.port});
        const std::string own = readField(m_document, Fields::kASC, inputs);
        std::string list[kRows];
        for (int i = 0; i < kRows; ++i) m_document.GetValue(Fields::kDMZ1 + i, list[i]);
        QMainDialog::ArrangeAddressList(own, list, kRows);
        m_widgets.listen.show(own);
        for (int i = 0; i < kRows; ++i) m_widgets.rows[i].show(list[i]);
        showChecked(*m_widgets.start, IsModuleStarted(m_serverType));
    }

    void save() override {
        saveOwnAddress();
        if (isChanged(m_widgets.start))
            SetModuleStarted(m_serverType, m_widgets.start->isChecked());
    }

  protected:
    using Fields = QDataAscConfig;  // those of QDataPesConfig are the same

    virtual void saveOwnAddress() = 0;

    QDATAXmlBase& m_document;
    const Widgets m_widgets;

  private:
    const int m_serverType;
};

class AscPage : public AddressListPage {
  public:
    explicit AscPage(const PageContext& context) : AscPage(context, context.ui) {}

    void prepare() override {
        AddressListPage::prepare();
        ui.m_groupBoxASCConfig->hide();
        ui.m_groupBoxASCAddr->hide();
        setToolTips({{ui.m_lineEditASCID, "Please input ASC ID."}});
    }
    void save() override {
        AddressListPage::save();
        if (auto login = changedDatabase(ui)) login->write(m_document, Fields::kDatabaseType);
    }

  private:
    AscPage(const PageContext& context, const Ui_QMainDialog& ui)
        : AddressListPage(context, *CDataCenter::Instance()->GetAscConfig(),
                          {.introduction = ui.m_labelASCIntrodu,
                           .id = ui.m_lineEditASCID,
                           .listen = {ui.m_lineEditASCListenIP, ui.m_lineEditASCListenPort},
                           .rows = {{ui.m_lineEditASCIP1, ui.m_lineEditASCPort1},
                                    {ui.m_lineEditASCIP2, ui.m_lineEditASCPort2},
                                    {ui.m_lineEditASCIP3, ui.m_lineEditASCPort3},
                                    {ui.m_lineEditASCIP4, ui.m_lineEditASCPort4}},
                           .start = ui.m_checkBoxASCStart},
                          QDataServerConfig::kAsc) {}

    void saveOwnAddress() override {
        const Row& first = m_widgets.rows[0];
        if (first.isChanged()) m_document.SetValue(Fields::kASC, first.address());
    }
};

class PesPage : public AddressListPage {
  public:
    explicit PesPage(const PageContext& context) : PesPage(context, context.ui) {}

    void prepare() override {
        AddressListPage::prepare();
        ui.m_groupBoxPESConfig->hide();
        setToolTips({{ui.m_lineEditPESID, "Please input PES ID."}});
        for (const Row& row : m_widgets.rows) {
            setToolTips({{row.host, "Please input PES IP."}, {row.port, "Please input PES Port."}});
            row.host->setEnabled(false);
        }
        ui.m_lineEditPESPort1->setEnabled(false);
    }

  private:
    PesPage(const PageContext& context, const Ui_QMainDialog& ui)
        : AddressListPage(context, *CDataCenter::Instance()->GetPesConfig(),
                          {.introduction = ui.m_labelPESIntrodu,
                           .id = ui.m_lineEditPESID,
                           .listen = {ui.m_lineEditPESListenIP, ui.m_lineEditPESListenPort},
                           .rows = {{ui.m_lineEditPESIP1, ui.m_lineEditPESPort1},
                                    {ui.m_lineEditPESIP2, ui.m_lineEditPESPort2},
                                    {ui.m_lineEditPESIP3, ui.m_lineEditPESPort3},
                                    {ui.m_lineEditPESIP4, ui.m_lineEditPESPort4}},
                           .start = ui.m_checkBoxPESStart},
                          QDataServerConfig::kPes) {}

    // On a server with several addresses the module listens at all of them.
    void saveOwnAddress() override {
        if (std::ranges::count_if(m_widgets.rows, &Row::isChanged) == 0) return;
        const auto hosts =
            std::count_if(std::begin(m_widgets.rows), std::end(m_widgets.rows),
                          [](const Row& row) { return !row.host->text().isEmpty(); });
        if (hosts == 0) return;  // the page knows of no address, but the module may have one
        m_document.SetValue(Fields::kASC, hosts > 1 ? QMainDialog::JoinAddress(
                                                          "0.0.0.0", ui.m_lineEditPESPort1->text())
                                                    : m_widgets.rows[0].address());
    }
};

}  // namespace

std::unique_ptr<ServicePage> createAscPage(const PageContext& context) {
    return std::make_unique<AscPage>(context);
}

std::unique_ptr<ServicePage> createPesPage(const PageContext& context) {
    return std::make_unique<PesPage>(context);
}
