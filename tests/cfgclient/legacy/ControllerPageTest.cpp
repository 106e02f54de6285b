#include "cfgclient/backend/documents/ControllerModels.h"
#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

using ControllerPage = LegacyPageTest;

TEST_F(ControllerPage, ASaveChangesWhatTheUserChanged) {
    m_window->InitMcdPage();
    m_window->SaveMcdConfig();
    EXPECT_EQ(changes(), "");
    EXPECT_EQ(find<QLineEdit>("m_lineEditMCDID_DOOR")->text(), "10002");
    EXPECT_TRUE(find<QCheckBox>("m_checkBoxHENGTONG")->isChecked());
    EXPECT_FALSE(find<QCheckBox>("m_checkBoxNV")->isChecked());

    find<QCheckBox>("m_checkBoxBayModbus")->setChecked(true);
    find<QCheckBox>("m_checkBoxHENGTONG")->setChecked(false);
    m_window->SaveMcdConfig();
    EXPECT_EQ(changes(),
              "MCD.xml: <SDK type=\"ALARM\" id=\"0x036A02,0x036A03\" "
              "model=\"AC_Bay_MODBUS_SDK\">AC_Bay_MODBUS_SDK</SDK>\nMCD.xml: has fewer lines\n");

    find<QCheckBox>("m_cb_door")->setChecked(true);
    m_window->SaveMcdConfig();
    EXPECT_TRUE(IsModuleStarted(QDataServerConfig::kMcdDoor));
    EXPECT_FALSE(IsModuleStarted(QDataServerConfig::kMcdAlarm));
}

// The page finds the boxes by their order. Each bears the name of its model's SDK, but for the
// spelling.
TEST_F(ControllerPage, EveryBoxStandsForItsModel) {
    auto* controllers = CDataCenter::Instance()->GetMcdConfig();
    auto plain = [](QString name) {
        return name.remove(QRegularExpression("^m_check(Box)?|^[AD]C_|_SDK|_")).toLower();
    };
    const std::pair<int, std::span<const CDeviceModel>> lists[] = {
        {QDataMcdConfig::kAlarm, g_alarmHostModels},
        {QDataMcdConfig::kDoor, g_doorControllerModels}};
    for (auto [service, models] : lists) {
        for (const CDeviceModel& model : models) {
            controllers->SetModelList(service, {{model.model, true}});
            controllers->SetModelList(QDataMcdConfig::kDoor - service, {});
            m_window->LoadMcdModelList();
            QStringList checked;
            for (QCheckBox* box : find("MCD")->findChildren<QCheckBox*>())
                if (box->isChecked()) checked << plain(box->objectName());
            EXPECT_EQ(checked.join(' '), plain(model.sdkName));
        }
    }
}

TEST_F(ControllerPage, AllModelsAreChosenAtOnce) {
    m_window->InitMcdPage();
    m_window->InitMcdPage();
    m_window->showPage(find("MCD"));
    press("checkBox_AllSel");
    m_window->SaveMcdConfig();
    QDataMcdConfig::Models models;
    CDataCenter::Instance()->GetMcdConfig()->GetModelList(QDataMcdConfig::kDoor, models);
    EXPECT_EQ(models.size(), g_doorControllerModels.size());
    EXPECT_FALSE(find<QCheckBox>("m_cb_power")->isChecked());
}

}  // namespace
