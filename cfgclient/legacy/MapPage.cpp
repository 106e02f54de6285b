#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"

using namespace zunp_client;

namespace {

// The electronic map. The main window shows the map's centre and zoom with the mixed mode only.
class MapPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override;
    void load() override;
    void save() override;

  private:
    // Each engine has a zoom level of its own; one edit shows that of the chosen one.
    FieldEdits zoomLevel() const {
        switch (ui.m_comboBoxGisEngine->currentIndex()) {
            case kTiandi:
                return {{m_map.kScalesLevel, ui.m_lineEditScalesLevel}};
            case kGoogle:
                return {{m_map.kGoogleMapLevel, ui.m_lineEditScalesLevel}};
            default:
                return {};
        }
    }

    enum Mode { kRaster, kMixed };
    enum Engine { kTiandi, kGoogle };
    QDataEMapConfig& m_map = *CDataCenter::Instance()->GetEMapConfig();
    const FieldEdits m_edits = {
        {m_map.kMapUrl, ui.m_lineEditMapUrl},       {m_map.kTargetPointX, ui.m_lineEditPointX},
        {m_map.kTargetPointY, ui.m_lineEditPointY}, {m_map.kFindPathUrl, ui.m_lineEditFindPathUrl},
        {m_map.kOutNetIp, ui.m_lineEditOutNetIp},   {m_map.kShowLev, ui.m_lineEditShowLevel},
        {m_map.kMinLevel, ui.m_lineEditMinLevel},   {m_map.kMaxLevel, ui.m_lineEditMaxLevel},
    };
};

void MapPage::prepare() {
    styleIntroduction(*ui.m_labelEMapIntrodu);
    setTexts({{ui.navigation.at(ui.EMapPage), "  &EMap Config"},
              {ui.m_groupBoxEmap, "Emap Info"},
              {ui.m_groupBoxPoint, "Center Position of Map:"},
              {ui.m_labelEMapIntrodu, "Introduction:\nThis page will config EMap."},
              {ui.m_labelMapUrl, "Map Url:"},
              {ui.m_labelScalesLevel, "Map Zoom:"},
              {ui.m_labelPointX, "longitude:"},
              {ui.m_labelPointY, "latitude:"},
              {ui.m_labelFindPathUrl, "Shortest Path Url:"},
              {ui.m_labelOutNetIp, "OutNet Ip:"},
              {ui.m_labelGisMode, "Gis Mode:"},
              {ui.m_labelGisEngine, "Map Server:"},
              {ui.m_labelShowLevel, "Show Level:"},
              {ui.m_labelShowLevelDes, "Show Level Des"},
              {ui.m_labeMinLevel, "Min Level:"},
              {ui.m_labeMaxLevel, "Max Level:"}});
    ui.m_comboBoxGisMode->clear();
    ui.m_comboBoxGisMode->addItems(
        {QMainDialog::tr("1-Raster Graph"), QMainDialog::tr("2-Mixed Graph")});
    ui.m_comboBoxGisEngine->clear();
    ui.m_comboBoxGisEngine->addItems({QMainDialog::tr("tiandi"), QMainDialog::tr("google")});
    input::limit(ui.m_lineEditOutNetIp, input::kIpv4);
    for (QLineEdit* level : {ui.m_lineEditScalesLevel, ui.m_lineEditShowLevel,
                             ui.m_lineEditMinLevel, ui.m_lineEditMaxLevel})
        input::limit(level, input::kPort);
    hide({ui.m_labelMapUrl, ui.m_lineEditMapUrl, ui.m_labelFindPathUrl, ui.m_lineEditFindPathUrl,
          ui.m_labelOutNetIp, ui.m_lineEditOutNetIp, ui.m_labelShowLevel, ui.m_lineEditShowLevel,
          ui.m_labelShowLevelDes, ui.m_labeMaxLevel, ui.m_lineEditMaxLevel, ui.m_labeMinLevel,
          ui.m_lineEditMinLevel});
}

void MapPage::load() {
    loadEdits(m_map, m_edits);
    const std::string mode = readField(m_map, m_map.kGisMode, {ui.m_comboBoxGisMode});
    // The web client is told the mode, too.
    if (CDataCenter::Instance()->GetWebServiceConfig()->CanStore(QDataWebServiceConfig::kGisMode))
        setLocked(false, {ui.m_comboBoxGisMode});
    const std::string engine = readField(m_map, m_map.kGisEngine, {ui.m_comboBoxGisEngine});
    const bool isRaster = toInteger(mode.c_str()) == 1;
    if (!isRaster || engine == "tiandi") ui.m_comboBoxGisEngine->setCurrentIndex(kTiandi);
    if (engine == "google_online") ui.m_comboBoxGisEngine->setCurrentIndex(kGoogle);
    markLoaded(*ui.m_comboBoxGisEngine);
    showChoice(*ui.m_comboBoxGisMode, isRaster ? kRaster : kMixed);
    loadEdits(m_map, zoomLevel());
}

void MapPage::save() {
    saveEdits(m_map, m_edits);
    saveEdits(m_map, zoomLevel());
    if (isChanged(ui.m_comboBoxGisMode)) m_map.EnterValue(m_map.kGisMode, shownMapMode(ui));
    if (isChanged(ui.m_comboBoxGisEngine))
        m_map.EnterValue(m_map.kGisEngine, ui.m_comboBoxGisEngine->currentIndex() == kTiandi
                                               ? "tiandi"
                                               : "google_online");
    if (auto login = changedDatabase(ui)) {
        login->writeJdbc(m_map);
        m_map.SetValue(m_map.kHibernateDialect, login->hibernateDialect());
    }
    if (!isChanged(ui.m_lineEditCMS_IP)) return;
    saveEdits(m_map, {{m_map.kServerIp, ui.m_lineEditCMS_IP}});
    m_map.SetValue(m_map.kPlxVersion, "KRTW");
}

}  // namespace

std::unique_ptr<ServicePage> createMapPage(const PageContext& context) {
    return std::make_unique<MapPage>(context);
}
