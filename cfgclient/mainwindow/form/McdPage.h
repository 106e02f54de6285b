#pragma once

#include <QCheckBox>
#include <QLineEdit>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The page of the MCD module: its alarm, door and power parts, each with an identifier and a
// switch, and one check box for every device model.
struct McdPage {
    QWidget* MCD;
    QLabel *m_labelMCDIntrodu, *m_labelMCDID_ALARM, *m_labelMCDID_DOOR, *m_labelMCDID_POWER;
    QGroupBox *m_groupBoxMCD_ALARM, *m_groupBoxMCD_DOOR, *m_groupBoxMCD_POWER;
    QLineEdit *m_lineEditMCDID_ALARM, *m_lineEditMCDID_DOOR, *m_lineEditMCDID_POWER;
    QCheckBox *m_cb_alarm, *m_cb_door, *m_cb_power;
    QCheckBox *checkBox_AllSel, *m_checkBoxMCDStart;

    QCheckBox *m_checkBoxNORVALE_5120KT, *m_checkBoxNORVALE_SDK, *m_checkBoxHIK_DS19M00MN,
        *m_checkBoxHIK_DS19A08BN, *m_checkBoxMTA_Platform, *m_checkBoxHONEYWELL_IP2K,
        *m_checkBoxHONEYWELL_IPM, *m_checkBoxHONEYWELL_Doppio, *m_checkBoxSHIKE_CK239,
        *m_checkBoxSHIKE_General485, *m_checkBoxB42xFORCMSx, *m_checkBoxB42xFor7408,
        *m_checkBoxBOSCH_D6100, *m_checkINANTER_BM1600_8AV32, *m_checkBoxINANTER_BM1600_VARS_NT,
        *m_checkBoxCKNU, *m_checkBoxALEAN, *m_checkBoxTYL3000, *m_checkBLUESTAR_ALT0816NPLUS,
        *m_checkBoxAnBiao_CC300, *m_checkBoxPARADOX_IPR1000_Proxy, *m_checkBoxYingMa,
        *m_checkBoxIPMX, *m_checkCongWenPlatform, *m_checkBoxCongWen, *m_checkBoxFireRcv,
        *m_checkBoxHaiwan_Platform, *m_checkBoxChengAn_Platform, *m_checkBoxBayModbus;
    QCheckBox *m_checkBoxNV, *m_checkBoxHIK_ACS, *m_checkBoxNEWABEL_CHD428,
        *m_checkBoxNEWABEL_CHD805, *m_checkBoxNEWABEL_CHD806, *m_checkBoxNEWABEL_CHDBank,
        *m_checkBoxDONE_PLATFORM, *m_checkBoxHID_Platform, *m_checkBoxBKQ_1201A,
        *m_checkBoxUP_Platform, *m_checkBoxZHENXUN, *m_checkBoxHUANGZONG, *m_checkBoxZK_MODBUS,
        *m_checkBoxXinChen_SDK, *m_checkBoxReYong, *m_checkBoxHENGTONG;

    void buildMcd(FormBuilder& builder);

  private:
    void addAlarmModels(FormColumn& group);
    void addDoorModels(FormColumn& group);
};
