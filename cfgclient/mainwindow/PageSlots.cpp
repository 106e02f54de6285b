#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"

// The map page and the controller page.

void QMainDialog::ON_ComboBox_EmapEngine_SelChanged(int) {
    constexpr int kZoomLevelField[] = {7, 21};  // of each engine
    int engine = ui.m_comboBoxGisEngine->currentIndex();
    if (engine != 0 && engine != 1) return;
    std::string level;
    zunp_client::CDataCenter::Instance()->GetEMapConfig()->GetValue(kZoomLevelField[engine], level);
    ui.m_lineEditScalesLevel->setText(QCommon::StdStringToQString(level));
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
            box->setChecked(ui.checkBox_AllSel->isChecked());
}
