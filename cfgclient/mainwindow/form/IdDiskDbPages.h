#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTableView>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The pages that span modules: identifiers, disks and the database.
struct IdDiskDbPages {
    QWidget* IDPage;
    QLabel *m_labelIDIntrodu, *m_LableCMSIP, *m_LableCMSPort, *m_LableMTSID, *m_LableSSID,
        *m_LableDMSID, *m_LableARSID, *m_LablePCPSID, *m_LablePESID, *m_LableSNAPID,
        *m_LableMCDID_ALARM, *m_LableMCDID_DOOR, *m_LableMCDID_POWER, *m_LableVMSID, *m_LableADSID,
        *m_LableASCID, *m_LableAPPMATRIXID, *m_LableAPPSSID, *m_LableAPPSMSID, *m_LableAPPMAILID,
        *m_LablePTSID, *m_LableEASID, *m_LableADPID;
    QGroupBox *m_groupBoxIDCMS, *m_groupBoxID;
    QLineEdit *m_lineEditCMS_IP, *m_lineEditCMS_Port, *m_lineEditMTS_ID, *m_lineEditSS_ID,
        *m_lineEditDMS_ID, *m_lineEditARS_ID, *m_lineEditPCPS_ID, *m_lineEditPES_ID,
        *m_lineEditSNAP_ID, *m_lineEditMCD_ID_ALARM, *m_lineEditMCD_ID_DOOR,
        *m_lineEditMCD_ID_POWER, *m_lineEditVMS_ID, *m_lineEditADS_ID, *m_lineEditASC_ID,
        *m_lineEditAPPMATRIX_ID, *m_lineEditAPPSS_ID, *m_lineEditAPPSMS_ID, *m_lineEditAPPMAIL_ID,
        *m_lineEditPTS_ID, *m_lineEditEAS_ID, *m_lineEditADP_ID;

    QWidget* DiskPage;
    QLabel *m_labelDiskIntrodu, *labelUnUsed, *labelSQF;
    QTableView *m_tableView, *m_tableViewTo;
    QPushButton *m_pushButtonTo, *m_pushButtonBack;

    QWidget* DataBasePage;
    QLabel *m_labelDataBaseIntrodu, *m_labelDBType, *m_labelDBName, *m_labelDBUser, *m_labelDBPwd,
        *m_labelDBServerIP, *m_labelDBServerPort;
    QGroupBox* m_groupBoxDBInfo;
    QComboBox* m_comboBoxDBType;
    QLineEdit *m_lineEditDBName, *m_lineEditDBUser, *m_lineEditDBPwd, *m_lineEditDBServerIP,
        *m_lineEditDBServerPort;

    void buildId(FormBuilder& builder);
    void buildDisk(FormBuilder& builder);
    void buildDatabase(FormBuilder& builder);
};
