#include "cfgclient/mainwindow/form/PtsPage.h"

void PtsPage::buildPts(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(PTSPage)));
    page.layout()->setSpacing(4);
    page.banner("widget_13", NAMED(m_labelPTSIntrodu), "");
    page.layout()->addWidget(builder.create(PTSPage, NAMED(m_tabWidgetPTS)));
    buildPtsBasics(builder);
    buildPtsPictures(builder);
    m_tabWidgetPTS->addTab(BasicInfo, QString());
    m_tabWidgetPTS->addTab(PicFileInfo, QString());
}

void PtsPage::buildPtsBasics(FormBuilder& builder) {
    FormColumn page = scrolledColumn(builder, builder.create(nullptr, NAMED(BasicInfo)));
    const Look label = fixedAtLeast(120, 12);
    const Look edit = fixedAtLeast(130, 20);
    page.setLooks({label, edit});
    page.group(NAMED(m_groupBoxPTSID), "GroupBox")
        .row(10)
        .field(NAMED(m_labelPTSID), "TextLabel", NAMED(m_lineEditPTSID))
        .add(NAMED(m_checkBoxPTSStart), "CheckBox")
        .fill();
    page.group(NAMED(m_groupBoxPTSListenInfo), "GroupBox")
        .row(10)
        .field(NAMED(m_labelPTSListenPort), "TextLabel", NAMED(m_lineEditPTSListenPort))
        .fill();
    page.group(NAMED(m_groupBoxRefreshTime), "GroupBox")
        .row(10)
        .field(NAMED(m_labelRefreshTime), "TextLabel", NAMED(m_lineEditRefreshTime))
        .add(NAMED(m_labelSecond), "TextLabel")
        .fill();
    FormColumn rtp = page.group(NAMED(m_groupBoxRTPInfo), "GroupBox");
    rtp.row(10)
        .field(NAMED(m_labelPTSRTPPacketSize), "TextLabel", NAMED(m_lineEditPTSRTPPacketSize))
        .add(NAMED(m_labelPTSRTPPacketBuffSize), "TextLabel")
        .add(NAMED(m_lineEditPTSRTPPacketBuffSize), nullptr, fixedAtLeast(120, 20))
        .fill();
    rtp.row(10)
        .field(NAMED(m_labelPTSRTPPortRange), "TextLabel", NAMED(m_lineEditPTSRTPPortBegin))
        .add(NAMED(m_labelPTSHint), "TextLabel")
        .add(NAMED(m_lineEditPTSRTPPortEnd), nullptr, edit)
        .fill();
    FormColumn pictures = page.group(NAMED(m_groupBoxPicInfo), "GroupBox");
    pictures.row(10)
        .add(NAMED(m_labelPicSaveRootPath), "TextLabel", label)
        .add(NAMED(m_lineEditPicSaveRootPath))
        .fill();
    pictures.row(10)
        .add(NAMED(m_labelIdentifyLibNum), "TextLabel", label)
        .add(NAMED(m_comboBoxIdentifyLibNum), nullptr, fixedAtLeast(60, 18))
        .add(NAMED(m_labelIdentifyLibType), "TextLabel")
        .add(NAMED(m_comboBoxIdentifyLibType), nullptr, fixedAtLeast(110, 18))
        .fill();
    pictures.row(10)
        .add(NAMED(m_labelLocalFirstWord), "TextLabel", label)
        .add(NAMED(m_comboBoxLocalFirstWord1), nullptr, fixedAtLeast(60, 18))
        .add(NAMED(m_comboBoxLocalFirstWord2), nullptr, fixedAtLeast(60, 18))
        .add(NAMED(m_labelLocalSecordWord), "TextLabel")
        .add(NAMED(m_lineEditLocalSecordWord), nullptr, fixedAtLeast(110, 20))
        .fill();
    pictures.row(10)
        .field(NAMED(m_labelPicWidth), "TextLabel", NAMED(m_lineEditPicWidth))
        .add(NAMED(m_labelPixelW), "TextLabel")
        .fill();
    pictures.row(10)
        .field(NAMED(m_labelPicHeight), "TextLabel", NAMED(m_lineEditPicHeight))
        .add(NAMED(m_labelPixelH), "TextLabel")
        .fill();
    FormColumn neighbours = page.group(NAMED(m_groupBoxOtherServer), "GroupBox");
    neighbours.row(10)
        .field(NAMED(m_labelEASID), "TextLabel", NAMED(m_lineEditEASID))
        .add(NAMED(m_checkBoxEASStart), "CheckBox")
        .fill();
    neighbours.row(10)
        .field(NAMED(m_labelPicServicePort), "TextLabel", NAMED(m_lineEditPicServicePort))
        .add(NAMED(m_checkBoxConfigServer), "CheckBox")
        .add(NAMED(m_checkBoxBindToolStart), "CheckBox")
        .fill();
}

void PtsPage::buildPtsPictures(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(PicFileInfo)));
    const Look label = fixedAtLeast(130, 12);
    const Look edit = fixedAtLeast(130, 20);
    page.setLooks({label, edit});
    page.fill(9);
    FormColumn keeping = page.group(NAMED(m_groupBoxPicFileInfo), "GroupBox");
    keeping.row(10)
        .field(NAMED(m_labelMaxReserveDay), "TextLabel", NAMED(m_lineEditMaxReserveDay))
        .add(NAMED(m_labelDay), "TextLabel")
        .fill();
    keeping.row(10)
        .add(NAMED(m_labelClearTime), "TextLabel", label)
        .add(NAMED(m_timeEditClearTime))
        .fill();
    keeping.row(10)
        .field(NAMED(m_labelReserveDiskSpace), "TextLabel", NAMED(m_lineEditReserveDiskSpace))
        .add(NAMED(m_labelM), "TextLabel")
        .fill();
    keeping.row(10)
        .field(NAMED(m_labelMaxRtpSession), "TextLabel", NAMED(m_lineEditMaxRtpSession))
        .fill();
    page.fill(8);

    auto* paths = page.group(NAMED(m_groupBoxPicSavePath), "GroupBox")
                      .row()
                      .add(NAMED(m_tableViewPicPath))
                      .layout();
    auto* buttons = new QVBoxLayout;
    buttons->setContentsMargins(5, 0, 10, 0);
    const Look button = atLeast(60, 20).across(QSizePolicy::Minimum).down(QSizePolicy::Fixed);
    buttons->addWidget(
        builder.create(m_groupBoxPicSavePath, NAMED(m_pushButtonPicPathAdd), "   Add   ", button));
    buttons->addWidget(
        builder.create(m_groupBoxPicSavePath, NAMED(m_pushButtonPicPathDel), "  Delete ", button));
    paths->addLayout(buttons);
    page.space(20);
    page.group(NAMED(m_groupBoxDownPicConfig), "DownPicture config")
        .row()
        .add(NAMED(m_checkBoxDownPic), "DownPicture when cutting");
    page.space(20);
}
