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
    FormColumn page(builder, builder.create(nullptr, NAMED(BasicInfo)));
    const Look label = fixedAtLeast(120, 12);
    const Look edit = fixedAtLeast(130, 20);
    page.group(NAMED(m_groupBoxPTSID), "GroupBox")
        .row(10)
        .add(NAMED(m_labelPTSID), "TextLabel", label)
        .add(NAMED(m_lineEditPTSID), nullptr, edit)
        .add(NAMED(m_checkBoxPTSStart), "CheckBox")
        .fill();
    page.group(NAMED(m_groupBoxPTSListenInfo), "GroupBox")
        .row(10)
        .add(NAMED(m_labelPTSListenPort), "TextLabel", label)
        .add(NAMED(m_lineEditPTSListenPort), nullptr, edit)
        .fill();
    page.group(NAMED(m_groupBoxRefreshTime), "GroupBox")
        .row(10)
        .add(NAMED(m_labelRefreshTime), "TextLabel", label)
        .add(NAMED(m_lineEditRefreshTime), nullptr, edit)
        .add(NAMED(m_labelSecond), "TextLabel")
        .fill();
    FormColumn rtp = page.group(NAMED(m_groupBoxRTPInfo), "GroupBox");
    rtp.row(10)
        .add(NAMED(m_labelPTSRTPPacketSize), "TextLabel", label)
        .add(NAMED(m_lineEditPTSRTPPacketSize), nullptr, edit)
        .add(NAMED(m_labelPTSRTPPacketBuffSize), "TextLabel")
        .add(NAMED(m_lineEditPTSRTPPacketBuffSize), nullptr, fixedAtLeast(120, 20))
        .fill();
    rtp.row(10)
        .add(NAMED(m_labelPTSRTPPortRange), "TextLabel", label)
        .add(NAMED(m_lineEditPTSRTPPortBegin), nullptr, edit)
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
        .add(NAMED(m_labelPicWidth), "TextLabel", label)
        .add(NAMED(m_lineEditPicWidth), nullptr, edit)
        .add(NAMED(m_labelPixelW), "TextLabel")
        .fill();
    pictures.row(10)
        .add(NAMED(m_labelPicHeight), "TextLabel", label)
        .add(NAMED(m_lineEditPicHeight), nullptr, edit)
        .add(NAMED(m_labelPixelH), "TextLabel")
        .fill();
    FormColumn neighbours = page.group(NAMED(m_groupBoxOtherServer), "GroupBox");
    neighbours.row(10)
        .add(NAMED(m_labelEASID), "TextLabel", label)
        .add(NAMED(m_lineEditEASID), nullptr, edit)
        .add(NAMED(m_checkBoxEASStart), "CheckBox")
        .fill();
    neighbours.row(10)
        .add(NAMED(m_labelPicServicePort), "TextLabel", label)
        .add(NAMED(m_lineEditPicServicePort), nullptr, edit)
        .add(NAMED(m_checkBoxConfigServer), "CheckBox")
        .add(NAMED(m_checkBoxBindToolStart), "CheckBox")
        .fill();
}

void PtsPage::buildPtsPictures(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(PicFileInfo)));
    const Look label = fixedAtLeast(130, 12);
    const Look edit = fixedAtLeast(130, 20);
    page.fill(9);
    FormColumn keeping = page.group(NAMED(m_groupBoxPicFileInfo), "GroupBox");
    keeping.row(10)
        .add(NAMED(m_labelMaxReserveDay), "TextLabel", label)
        .add(NAMED(m_lineEditMaxReserveDay), nullptr, edit)
        .add(NAMED(m_labelDay), "TextLabel")
        .fill();
    keeping.row(10)
        .add(NAMED(m_labelClearTime), "TextLabel", label)
        .add(NAMED(m_timeEditClearTime))
        .fill();
    keeping.row(10)
        .add(NAMED(m_labelReserveDiskSpace), "TextLabel", label)
        .add(NAMED(m_lineEditReserveDiskSpace), nullptr, edit)
        .add(NAMED(m_labelM), "TextLabel")
        .fill();
    keeping.row(10)
        .add(NAMED(m_labelMaxRtpSession), "TextLabel", label)
        .add(NAMED(m_lineEditMaxRtpSession), nullptr, edit)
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
