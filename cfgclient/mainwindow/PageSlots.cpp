#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/FieldEdits.h"

// The map, controller and ID pages.

void QMainDialog::ON_ComboBox_EmapEngine_SelChanged(int) {
    auto& map = *zunp_client::CDataCenter::Instance()->GetEMapConfig();
    const int zoomLevel[] = {map.kScalesLevel, map.kGoogleMapLevel};  // of each engine
    int engine = ui.m_comboBoxGisEngine->currentIndex();
    if (engine != 0 && engine != 1) return;
    loadEdits(map, {{zoomLevel[engine], ui.m_lineEditScalesLevel}});
}

void QMainDialog::ON_ComboBox_EmapMode_SelChanged(int) {
    int mode = ui.m_comboBoxGisMode->currentIndex();
    if (mode != 0 && mode != 1) return;
    for (QWidget* widget : std::initializer_list<QWidget*>{
             ui.m_groupBoxPoint, ui.m_labelPointX, ui.m_lineEditPointX, ui.m_labelPointY,
             ui.m_lineEditPointY, ui.m_labelScalesLevel, ui.m_lineEditScalesLevel,
             ui.m_comboBoxGisEngine, ui.m_labelGisEngine})
        widget->setVisible(mode == 1);
}

// All controller models, with the switches of their services.
void QMainDialog::ON_Checkbox_AllSel_Clicked() {
    for (QGroupBox* models : {ui.m_groupBoxMCD_ALARM, ui.m_groupBoxMCD_DOOR})
        for (QCheckBox* box : models->findChildren<QCheckBox*>())
            if (box->isEnabled()) box->setChecked(ui.checkBox_AllSel->isChecked());
}

void QMainDialog::ShowIDRows(bool show) {
    const std::pair<QWidget*, QWidget*> optional[] = {
        {ui.m_LableVMSID, ui.m_lineEditVMS_ID},
        {ui.m_LableADSID, ui.m_lineEditADS_ID},
        {ui.m_LableADPID, ui.m_lineEditADP_ID},
        {ui.m_LableASCID, ui.m_lineEditASC_ID},
        {ui.m_LableAPPMAILID, ui.m_lineEditAPPMAIL_ID},
        {ui.m_LableAPPMATRIXID, ui.m_lineEditAPPMATRIX_ID},
        {ui.m_LableAPPSMSID, ui.m_lineEditAPPSMS_ID},
        {ui.m_LableAPPSSID, ui.m_lineEditAPPSS_ID},
    };
    for (auto [label, edit] : optional) {
        label->setVisible(show);
        edit->setVisible(show);
    }
    for (QWidget* never : std::initializer_list<QWidget*>{
             ui.m_LablePTSID, ui.m_lineEditPTS_ID, ui.m_LableEASID, ui.m_lineEditEAS_ID,
             ui.m_LableMCDID_POWER, ui.m_lineEditMCD_ID_POWER})
        never->hide();
}
