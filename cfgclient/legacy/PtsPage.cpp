#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using namespace zunp_client;

namespace {

// The server of pictures and number plates. The page also shows the settings of the picture
// service and of the EAS, which are loaded and saved on their own.
class PtsSettings : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override;
    void load() override;
    void save() override;

  private:
    void prepareTexts();
    void prepareInputs();
    void loadPlate();
    void loadClearTime();
    void saveAddresses();

    QDataPtsConfig& m_pts = *CDataCenter::Instance()->GetPtsConfig();
    QDataRecogConfig& m_recognition = *CDataCenter::Instance()->GetRecogConfig();
    const FieldEdits m_edits = {
        {m_pts.kPCSCommRefreshTime, ui.m_lineEditRefreshTime},
        {m_pts.kRtpPacketLen, ui.m_lineEditPTSRTPPacketSize},
        {m_pts.kRtpPacketBufSize, ui.m_lineEditPTSRTPPacketBuffSize},
        {m_pts.kRtpPortBegin, ui.m_lineEditPTSRTPPortBegin},
        {m_pts.kRtpPortEnd, ui.m_lineEditPTSRTPPortEnd},
        {m_pts.kPicWidth, ui.m_lineEditPicWidth},
        {m_pts.kPicHeight, ui.m_lineEditPicHeight},
        {m_pts.kMaxReserveDay, ui.m_lineEditMaxReserveDay},
        {m_pts.kMaxRtpSession, ui.m_lineEditMaxRtpSession},
    };
    const FieldEdits m_neighbours = {{m_recognition.kNeib, ui.m_lineEditLocalSecordWord}};
    static constexpr int64_t kMiB = 1 << 20;
};

void PtsSettings::prepare() {
    prepareTexts();
    prepareInputs();
    m_window.InitPicPathTable(ui.m_tableViewPicPath, &m_state.pictureFolderRows);
    m_window.LoadEASConfig();
    m_window.LoadPicServerConfig();
}

void PtsSettings::prepareTexts() {
    styleIntroduction(*ui.m_labelPTSIntrodu);
    setTexts({{ui.navigation.at(ui.PTSPage), "  &PTS Config"},
              {ui.m_labelPTSIntrodu, "Introduction:\nThis page will config PTS."},
              {ui.m_groupBoxPTSID, "PTS ID"},
              {ui.m_groupBoxPTSListenInfo, "PTS ListenInfo"},
              {ui.m_groupBoxRefreshTime, "RefreshTime"},
              {ui.m_groupBoxRTPInfo, "RTPInfo"},
              {ui.m_groupBoxPicInfo, "PicInfo"},
              {ui.m_groupBoxOtherServer, "Other Sever Info"},
              {ui.m_groupBoxPicFileInfo, "Picture File Info"},
              {ui.m_groupBoxPicSavePath, "Picture Save Path"},
              {ui.m_labelPTSID, "PTS ID:"},
              {ui.m_labelPTSListenPort, "PTS Listen Port:"},
              {ui.m_labelRefreshTime, "Refresh Time:"},
              {ui.m_labelSecond, "Second"},
              {ui.m_labelPTSRTPPacketSize, "RTP Packet Length:"},
              {ui.m_labelPTSRTPPacketBuffSize, "RTP Packet Buff Size:"},
              {ui.m_labelPTSRTPPortRange, "RTP Port Range:"},
              {ui.m_labelPTSHint, "->"},
              {ui.m_labelPicSaveRootPath, "PicSave Root Path:"},
              {ui.m_labelIdentifyLibNum, "IdentifyLib Num:"},
              {ui.m_labelIdentifyLibType, "IdentifyLib Type:"},
              {ui.m_labelLocalFirstWord, "LocalFirstWord:"},
              {ui.m_labelLocalSecordWord, "LocalSecordWords:"},
              {ui.m_labelPicWidth, "Picture Width:"},
              {ui.m_labelPixelW, "Pixel"},
              {ui.m_labelPicHeight, "Picture Heigth:"},
              {ui.m_labelPixelH, "Pixel"},
              {ui.m_labelEASID, "EAS ID:"},
              {ui.m_labelPicServicePort, "PicService Port:"},
              {ui.m_labelMaxReserveDay, "MaxReserveDay:"},
              {ui.m_labelDay, "Day"},
              {ui.m_labelClearTime, "ClearTime:"},
              {ui.m_labelReserveDiskSpace, "ReserveDiskSpace:"},
              {ui.m_labelM, "M"},
              {ui.m_labelMaxRtpSession, "MaxRtpSession:"},
              {ui.m_checkBoxPTSStart, "&Start"},
              {ui.m_checkBoxEASStart, "&EAS Start"},
              {ui.m_checkBoxBindToolStart, "&BindTool Start"},
              {ui.m_checkBoxConfigServer, "&Config Server"}});
    setToolTips({{ui.m_checkBoxPTSStart, "Do you want to Start PTS ?"},
                 {ui.m_checkBoxEASStart, "Do you want to Start EAS ?"},
                 {ui.m_checkBoxBindToolStart, "Do you want to Start BindTool ?"},
                 {ui.m_checkBoxConfigServer, "Do you want to Start Config Server ?"}});
}

void PtsSettings::prepareInputs() {
    QStringList letters;
    for (char letter = 'A'; letter <= 'Z'; ++letter) letters += QChar(letter);
    const struct {
        QComboBox* list;
        QStringList entries;
        int chosen;
    } lists[] = {
        {ui.m_comboBoxIdentifyLibNum, {"1", "2", "3", "4", "5", "6"}, 0},
        {ui.m_comboBoxIdentifyLibType, {"0：禁用后端识别", "1: 启用后端识别"}, 1},
        {ui.m_comboBoxLocalFirstWord1, plateProvinces(), QMainDialog::GetLocalFirstWordIndex("浙")},
        {ui.m_comboBoxLocalFirstWord2, letters, 0},
    };
    for (const auto& [list, entries, chosen] : lists) {
        list->clear();
        list->addItems(entries);
        list->setCurrentIndex(chosen);
    }
    enable(false, {ui.m_lineEditPTSID, ui.m_lineEditEASID});
    for (QLineEdit* number : {ui.m_lineEditPTSID, ui.m_lineEditEASID, ui.m_lineEditReserveDiskSpace,
                              ui.m_lineEditPTSRTPPacketSize, ui.m_lineEditPTSRTPPacketBuffSize,
                              ui.m_lineEditPicWidth, ui.m_lineEditPicHeight})
        input::limit(number, input::kNumber);
    for (QLineEdit* number :
         {ui.m_lineEditPTSListenPort, ui.m_lineEditPTSRTPPortBegin, ui.m_lineEditPTSRTPPortEnd,
          ui.m_lineEditPicServicePort, ui.m_lineEditMaxRtpSession, ui.m_lineEditMaxReserveDay,
          ui.m_lineEditRefreshTime})
        input::limit(number, input::kPort);
}

void PtsSettings::load() {
    loadEdits(m_pts, {{m_pts.kServerId, ui.m_lineEditPTSID}});
    loadEdits(m_pts, m_edits);
    loadEdits(m_recognition, m_neighbours);
    auto value = [this](int field, QWidget* input) { return readField(m_pts, field, {input}); };
    showText(*ui.m_lineEditPTSListenPort,
             m_window.GetPortFromAddress(value(m_pts.kListenInfo, ui.m_lineEditPTSListenPort)));
    showChoice(*ui.m_comboBoxIdentifyLibNum,
               toInteger(value(m_pts.kIdentifyDLLNum, ui.m_comboBoxIdentifyLibNum).c_str()) - 1);
    showChoice(*ui.m_comboBoxIdentifyLibType,
               toInteger(value(m_pts.kIdentifyType, ui.m_comboBoxIdentifyLibType).c_str()));
    const std::string reserved = value(m_pts.kReserveDiskSpace, ui.m_lineEditReserveDiskSpace);
    showText(*ui.m_lineEditReserveDiskSpace, reserved,
             std::to_string(atoll(reserved.c_str()) / kMiB));
    showChecked(*ui.m_checkBoxDownPic, value(m_pts.kDownPicture, ui.m_checkBoxDownPic) != "0");
    showChecked(*ui.m_checkBoxPTSStart, IsModuleStarted(QDataServerConfig::kPts));
    loadPlate();
    loadClearTime();

    m_state.pictureFolders.clear();
    m_state.pictureFoldersChanged = false;
    setLocked(!m_pts.CanStore(m_pts.kStoragePaths),
              {ui.m_pushButtonPicPathAdd, ui.m_pushButtonPicPathDel});
    m_pts.GetStoragePaths(m_pts.kStoragePaths, m_state.pictureFolders);
    m_window.UpdatePicPathTable(ui.m_tableViewPicPath, m_state.pictureFolderRows,
                                m_state.pictureFolders);
}

void PtsSettings::loadPlate() {
    const QString plate = QCommon::StdStringToQString(
        readField(*CDataCenter::Instance()->GetWebServiceConfig(), QDataWebServiceConfig::kCarNum,
                  {ui.m_comboBoxLocalFirstWord1, ui.m_comboBoxLocalFirstWord2}));
    showChoice(*ui.m_comboBoxLocalFirstWord1,
               m_window.GetLocalFirstWordIndex(QCommon::QStringToStdString(plate.left(1))));
    showChoice(*ui.m_comboBoxLocalFirstWord2, plate.size() > 1 ? plate[1].unicode() - 'A' : -1);
}

// A number of the form hhmmss.
void PtsSettings::loadClearTime() {
    const int number =
        toInteger(readField(m_pts, m_pts.kClearTime, {ui.m_timeEditClearTime}).c_str());
    const QTime time(number / 10000, number % 10000 / 100, number % 100);
    if (time.isValid()) ui.m_timeEditClearTime->setTime(time);
    markLoaded(*ui.m_timeEditClearTime);
}

void PtsSettings::save() {
    saveEdits(m_pts, m_edits);
    saveEdits(m_recognition, m_neighbours);
    saveAddresses();
    if (isChanged(ui.m_comboBoxIdentifyLibNum))
        m_pts.SetValue(m_pts.kIdentifyDLLNum,
                       ui.m_comboBoxIdentifyLibNum->currentText().toStdString());
    if (isChanged(ui.m_comboBoxIdentifyLibType))
        m_pts.SetValue(m_pts.kIdentifyType,
                       std::to_string(ui.m_comboBoxIdentifyLibType->currentIndex()));
    const QTime time = ui.m_timeEditClearTime->time();
    if (isChanged(ui.m_timeEditClearTime))
        m_pts.SetValue(m_pts.kClearTime,
                       std::to_string(time.hour() * 10000 + time.minute() * 100 + time.second()));
    QLineEdit& reserved = *ui.m_lineEditReserveDiskSpace;
    if (isChanged(&reserved))
        m_pts.SetValue(m_pts.kReserveDiskSpace,
                       isEdited(reserved) ? std::to_string(reserved.text().toLongLong() * kMiB)
                                          : storedText(reserved));
    m_pts.SetStoragePaths(m_pts.kStoragePaths, m_state.pictureFolders);
    if (isChanged(ui.m_checkBoxDownPic))
        m_pts.SetValue(m_pts.kDownPicture, ui.m_checkBoxDownPic->isChecked() ? "1" : "0");
    if (auto login = changedDatabase(ui)) login->write(m_pts, m_pts.kDatabaseType);
    if (isChanged(ui.m_checkBoxPTSStart))
        SetModuleStarted(QDataServerConfig::kPts, ui.m_checkBoxPTSStart->isChecked());
}

void PtsSettings::saveAddresses() {
    if (isChanged(ui.m_lineEditCMS_IP))
        m_pts.SetValue(m_pts.kBLS, QCommon::QStringToStdString(ui.m_lineEditCMS_IP->text()) + ":" +
                                       NextCmsPort());
    if (!isChanged(ui.m_lineEditPTSListenPort)) return;
    m_pts.SetValue(m_pts.kRtpListenIP, "0.0.0.0");
    m_pts.SetValue(m_pts.kListenInfo,
                   "0.0.0.0:" + QCommon::QStringToStdString(ui.m_lineEditPTSListenPort->text()));
}

}  // namespace

std::unique_ptr<ServicePage> createPtsPage(const PageContext& context) {
    return std::make_unique<PtsSettings>(context);
}
