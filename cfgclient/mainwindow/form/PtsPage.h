#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <QTimeEdit>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The page of the PTS module, which receives and stores pictures; the only one with tabs.
struct PtsPage {
    QWidget* PTSPage;
    QLabel *m_labelPTSIntrodu, *m_labelPTSID, *m_labelPTSListenPort, *m_labelRefreshTime,
        *m_labelSecond, *m_labelPTSRTPPacketSize, *m_labelPTSRTPPacketBuffSize,
        *m_labelPTSRTPPortRange, *m_labelPTSHint, *m_labelPicSaveRootPath, *m_labelIdentifyLibNum,
        *m_labelIdentifyLibType, *m_labelLocalFirstWord, *m_labelLocalSecordWord, *m_labelPicWidth,
        *m_labelPixelW, *m_labelPicHeight, *m_labelPixelH, *m_labelEASID, *m_labelPicServicePort,
        *m_labelMaxReserveDay, *m_labelDay, *m_labelClearTime, *m_labelReserveDiskSpace, *m_labelM,
        *m_labelMaxRtpSession;
    QTabWidget* m_tabWidgetPTS;
    QWidget *BasicInfo, *PicFileInfo;
    QGroupBox *m_groupBoxPTSID, *m_groupBoxPTSListenInfo, *m_groupBoxRefreshTime,
        *m_groupBoxRTPInfo, *m_groupBoxPicInfo, *m_groupBoxOtherServer, *m_groupBoxPicFileInfo,
        *m_groupBoxPicSavePath, *m_groupBoxDownPicConfig;
    QLineEdit *m_lineEditPTSID, *m_lineEditPTSListenPort, *m_lineEditRefreshTime,
        *m_lineEditPTSRTPPacketSize, *m_lineEditPTSRTPPacketBuffSize, *m_lineEditPTSRTPPortBegin,
        *m_lineEditPTSRTPPortEnd, *m_lineEditPicSaveRootPath, *m_lineEditLocalSecordWord,
        *m_lineEditPicWidth, *m_lineEditPicHeight, *m_lineEditEASID, *m_lineEditPicServicePort,
        *m_lineEditMaxReserveDay, *m_lineEditReserveDiskSpace, *m_lineEditMaxRtpSession;
    QCheckBox *m_checkBoxPTSStart, *m_checkBoxEASStart, *m_checkBoxConfigServer,
        *m_checkBoxBindToolStart, *m_checkBoxDownPic;
    QComboBox *m_comboBoxIdentifyLibNum, *m_comboBoxIdentifyLibType, *m_comboBoxLocalFirstWord1,
        *m_comboBoxLocalFirstWord2;
    QTimeEdit* m_timeEditClearTime;
    QTableView* m_tableViewPicPath;
    QPushButton *m_pushButtonPicPathAdd, *m_pushButtonPicPathDel;

    void buildPts(FormBuilder& builder);

  private:
    void buildPtsBasics(FormBuilder& builder);
    void buildPtsPictures(FormBuilder& builder);
};
