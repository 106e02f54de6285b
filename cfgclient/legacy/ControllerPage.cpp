#include "cfgclient/backend/documents/ControllerModels.h"
#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using namespace zunp_client;

// The page of the controller services: which of them are started, and for which models of alarm
// hosts and door controllers they load drivers.
namespace {

// The boxes of a service's models. The form has them in the order of the table of models.
struct ModelBoxes {
    int service;  // of QDataMcdConfig
    std::span<const CDeviceModel> models;
    QList<QCheckBox*> boxes;
};

std::array<ModelBoxes, 2> modelBoxes(const Ui_QMainDialog& ui) {
    auto boxesOf = [](const QGroupBox* group, QCheckBox* enable) {
        QList<QCheckBox*> boxes = group->findChildren<QCheckBox*>();
        boxes.removeOne(enable);
        return boxes;
    };
    return {{{QDataMcdConfig::kAlarm, g_alarmHostModels,
              boxesOf(ui.m_groupBoxMCD_ALARM, ui.m_cb_alarm)},
             {QDataMcdConfig::kDoor, g_doorControllerModels,
              boxesOf(ui.m_groupBoxMCD_DOOR, ui.m_cb_door)}}};
}

class ControllerModelList : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void load() override {
        for (const ModelBoxes& list : modelBoxes(ui)) {
            QDataMcdConfig::Models chosen;
            m_controllers.GetModelList(list.service, chosen);
            setLocked(!m_controllers.CanStoreAt(list.service),
                      {list.boxes.begin(), list.boxes.end()});
            for (size_t i = 0; i < list.models.size(); ++i)
                list.boxes.at(i)->setChecked(chosen[list.models[i].model]);
        }
    }
    void save() override {
        for (const ModelBoxes& list : modelBoxes(ui)) {
            QDataMcdConfig::Models chosen;
            for (size_t i = 0; i < list.models.size(); ++i)
                if (list.boxes.at(i)->isChecked()) chosen[list.models[i].model] = true;
            m_controllers.SetModelList(list.service, chosen);
        }
    }

  private:
    QDataMcdConfig& m_controllers = *CDataCenter::Instance()->GetMcdConfig();
};

class ControllerPage : public ServicePage {
  public:
    explicit ControllerPage(const PageContext& context) : ServicePage(context), m_models(context) {}

    void prepare() override {
        styleIntroduction(*ui.m_labelMCDIntrodu);
        ui.m_groupBoxMCD_POWER->hide();
        ui.m_checkBoxMCDStart->hide();
        for (const Service& service : m_services) service.id->setEnabled(false);
        ui.checkBox_AllSel->setChecked(false);
        QObject::connect(ui.checkBox_AllSel, SIGNAL(clicked()), &m_window,
                         SLOT(ON_Checkbox_AllSel_Clicked()), Qt::UniqueConnection);
    }
    void load() override {
        for (const Service& service : m_services) {
            std::string id;
            CDataCenter::Instance()->GetMcdConfig()->GetValueAt(QDataMcdConfig::kServerId, id,
                                                                service.index);
            showText(*service.id, id);
            showChecked(*service.enable, IsModuleStarted(service.serverType));
        }
        m_models.load();
    }
    void save() override {
        for (const Service& service : m_services)
            if (isChanged(service.enable))
                SetModuleStarted(service.serverType, service.enable->isChecked());
        m_models.save();
    }

  private:
    struct Service {
        int index;  // of QDataMcdConfig
        int serverType;
        QLineEdit* id;
        QCheckBox* enable;
    };
    const Service m_services[3] = {
        {QDataMcdConfig::kAlarm, QDataServerConfig::kMcdAlarm, ui.m_lineEditMCDID_ALARM,
         ui.m_cb_alarm},
        {QDataMcdConfig::kDoor, QDataServerConfig::kMcdDoor, ui.m_lineEditMCDID_DOOR, ui.m_cb_door},
        {QDataMcdConfig::kPower, QDataServerConfig::kMcdPower, ui.m_lineEditMCDID_POWER,
         ui.m_cb_power},
    };
    ControllerModelList m_models;
};

}  // namespace

std::unique_ptr<ServicePage> createControllerPage(const PageContext& context) {
    return std::make_unique<ControllerPage>(context);
}

std::unique_ptr<ServicePage> createControllerModelList(const PageContext& context) {
    return std::make_unique<ControllerModelList>(context);
}
