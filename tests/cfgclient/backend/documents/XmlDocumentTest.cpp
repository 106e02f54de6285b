#include "cfgclient/backend/documents/base/XmlDocument.h"

#include <cstring>

#include "cfgclient/backend/documents/ApplicationDocuments.h"
#include "cfgclient/backend/documents/ServerDocuments.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"

namespace {

using namespace zunp_client;

TEST(XmlDocument, AnswersUnknownIdsWithoutAChange) {
    DocumentFile<QDataAdsConfig> ads(sample("ADS/ADS.conf"));
    for (int id : {-1, 0, 21, 23, 1000}) {
        EXPECT_EQ(ads.SetValue(id, "x"), 0);
        EXPECT_EQ(ads.get(id), "unset");
    }
    EXPECT_EQ(ads.Reset(), -1);
    EXPECT_EQ(ads.Reserved1(), -1);
    EXPECT_EQ(ads.Reserved2(1, 2), -1);
}

TEST(XmlDocument, TakesTextsUpToOneLessThanTheirWidth) {
    DocumentFile<QDataAppConfig> app(sample("APP_Mail/APP.xml"));
    app.SetValue(4, "abc");
    app.SetValue(2, std::string(15, '7'));
    EXPECT_EQ(app.load(), 0);
    app.SetValue(4, "abc");
    EXPECT_EQ(app.rewrite(app.saved()), 0);
    EXPECT_EQ(app.get(4), "abc");

    app.SetValue(4, "abcd");
    EXPECT_EQ(app.get(4), "");
    app.SetValue(4, "");  // as a page does that shows the empty field
    EXPECT_NE(app.saved().find("outFormat=\"abc\""), std::string::npos);
    app.SetValue(4, "x");
    EXPECT_NE(app.saved().find("outFormat=\"x\""), std::string::npos);
    app.SetValue(4, "");
    EXPECT_NE(app.saved().find("outFormat=\"\""), std::string::npos);
}

TEST(XmlDocument, ReadsUpToAMissingSection) {
    std::string text = sample("ADP/ADP.conf");
    DocumentFile<QDataADPConfig> adp(
        replaced(replaced(text, "<ADPTcpInfo>", "<Other>"), "</ADPTcpInfo>", "</Other>"));
    EXPECT_EQ(adp.loadResult, 6);
    EXPECT_EQ(adp.get(1), "12001");
    EXPECT_EQ(adp.get(4), "");
    std::string before = adp.text();
    EXPECT_EQ(adp.Save(), 6);
    EXPECT_EQ(adp.text(), before);
}

TEST(XmlDocument, KeepsTheSpellingOfUnchangedNumbers) {
    std::string text = replaced(sample("PCPS/ARS.xml"), ">1<", ">auto<");
    text = replaced(text, "6101", "99999999999");
    DocumentFile<QDataPCPSConfig> ars(text);
    EXPECT_EQ(ars.get(10), "0");
    EXPECT_EQ(ars.saved(), text);
    ars.SetValue(10, "2");
    EXPECT_EQ(ars.saved(), replaced(text, "auto", "2"));
}

TEST(XmlDocument, FillsEmptyAndMissingElementsButNoAttributes) {
    DocumentFile<QDataSnapAppConfig> app("<APPConfig><APP/></APPConfig>");
    app.SetValue(1, "host");
    app.SetValue(2, "7");
    EXPECT_EQ(app.saved(),
              "<?xml version=\"1.0\"?>\n<APPConfig>\n\t<APP />\n\t<CMS>host</CMS>\n</APPConfig>\n");
}

TEST(XmlDocument, KeepsWhatIsNoneOfItsFields) {
    const std::string text =
        "<?xml version='1.0' encoding='utf-8' standalone='yes'?>\r\n<!DOCTYPE SNAPToolConfig>\r\n"
        "<SNAPToolConfig>\r\n  <!-- old: <CMSIp>1</CMSIp> -->\r\n"
        "  <CMSIp><!-- main -->2<!-- site --></CMSIp>\r\n"
        "  <?site a?>\r\n</SNAPToolConfig>\r\n<!-- end -->";
    DocumentFile<QDataSnapConfig> snap(text);
    EXPECT_EQ(snap.get(2), "2");
    EXPECT_EQ(snap.saved(), text);
    snap.SetValue(2, "3");
    EXPECT_EQ(snap.saved(),
              "<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?>\n"
              "<!DOCTYPE SNAPToolConfig>\n<SNAPToolConfig>\n\t<!-- old: <CMSIp>1</CMSIp> -->\n"
              "\t<CMSIp><!-- main -->3<!-- site --></CMSIp>\n\t<?site a?>\n</SNAPToolConfig>\n"
              "<!-- end -->\n");
    snap.SetValue(2, "2");
    EXPECT_NE(snap.saved().find(">2<"), text.npos);
}

TEST(XmlDocument, ReportsAFileThatCannotBeWritten) {
    DocumentFile<QDataSnapConfig> snap(sample("APP_SNAP/SNAP.xml"));
    std::filesystem::remove(snap.path());
    std::filesystem::create_directory(snap.path());
    EXPECT_EQ(snap.Save(), -1);
}

TEST(QDATAXmlBase, ReadsTheFileAsBytes) {
    const std::string text = sample("DMS/DMS.conf");
    DocumentFile<QDataDmsConfig> dms(text);
    std::string buffer(text.size(), '\0');
    int length = -1;
    EXPECT_EQ(dms.ReadFile(buffer.data(), static_cast<int>(buffer.size()), &length), 0);
    EXPECT_EQ(length, static_cast<int>(text.size()));
    EXPECT_EQ(buffer, text);
    EXPECT_EQ(dms.ReadFile(buffer.data(), 10, &length), 0);
    EXPECT_EQ(length, 10);
    EXPECT_EQ(dms.ReadFile(nullptr, 10, &length), -1);

    struct Chunks {
        std::string text;
        int calls = 0;
        int stopAt = 0;
        static int take(void* context, const char* data, int size) {
            auto* self = static_cast<Chunks*>(context);
            self->text.append(data, static_cast<size_t>(size));
            return ++self->calls == self->stopAt;
        }
    };
    Chunks small, big, stopped{{}, 0, 2};
    EXPECT_EQ(dms.ReadFileChunks(Chunks::take, &small, 100), 0);
    EXPECT_EQ(small.text, text);
    EXPECT_EQ(dms.ReadFileChunks(Chunks::take, &big, 1 << 20), 0);
    EXPECT_EQ(big.calls, 1);
    EXPECT_EQ(dms.ReadFileChunks(Chunks::take, &stopped, 100), 3);
    EXPECT_EQ(stopped.calls, 2);
    EXPECT_EQ(dms.ReadFileChunks(Chunks::take, &big, 0), -1);
    EXPECT_EQ(dms.ReadFileChunks(nullptr, nullptr, 10), -1);
    EXPECT_EQ(QDataDmsConfig().ReadFileChunks(Chunks::take, &big, 10), -1);
}

TEST(QDATAXmlBase, StepsOnTheDom) {
    pugi::xml_document dom;
    dom.load_string("<r><a n='5'>text</a><b/></r>");
    pugi::xml_node r = dom.child("r"), a = r.child("a"), b = r.child("b"), child;
    QDATAXmlBase base;
    char buffer[5] = "old";
    int number = 7;
    EXPECT_EQ(base.GetChildText(r, "a", buffer, 5), 0);
    EXPECT_STREQ(buffer, "text");
    EXPECT_EQ(base.GetChildText(r, "a", buffer, 4), 0);
    EXPECT_STREQ(buffer, "");
    EXPECT_EQ(base.GetChildText(r, "b", buffer, 5), -1);
    EXPECT_EQ(base.GetNodeText(a, buffer, 5), 0);
    EXPECT_STREQ(buffer, "text");
    EXPECT_EQ(base.GetNodeText(b, buffer, 5), 0);
    EXPECT_STREQ(buffer, "");
    EXPECT_EQ(base.GetNodeText({}, buffer, 5), -1);
    EXPECT_EQ(base.GetAttrInt(a, "n", &number), 0);
    EXPECT_EQ(number, 5);
    EXPECT_EQ(base.GetAttrInt(a, "m", &number), -1);
    EXPECT_EQ(base.GetNodeInt(a, &number), 0);
    EXPECT_EQ(number, 0);

    number = 12;
    EXPECT_EQ(base.SetNodeText(b, "x", 1), -1);
    EXPECT_EQ(base.SetNodeTextCreate(b, "xyz", 2), 1);
    EXPECT_EQ(base.SetNodeInt(b, &number), 0);
    EXPECT_EQ(base.SetChildText(r, child, "a", "new", 9, true), 1);
    EXPECT_EQ(base.SetChildText(r, child, "a", "", 0, true), -1);
    EXPECT_EQ(base.SetChildTextLen(r, "a", "first", 3), 0);
    EXPECT_EQ(base.SetChildInt(r, "c", &number), -1);
    EXPECT_EQ(base.SetAttrInt(a, "n", &number), 0);
    EXPECT_EQ(base.SetAttrText(a, "m", "x", 1), -1);
    EXPECT_EQ(base.AppendChildWithAttribute(r, "d", "v", 1, "k", true), -1);
    EXPECT_EQ(base.RemoveChild(r, {}), -1);
    EXPECT_EQ(base.RemoveChildByName({}, "b"), -2);
    EXPECT_EQ(base.RemoveChildByName(r, "z"), -1);
    std::ostringstream out;
    dom.save(out, "", pugi::format_raw | pugi::format_no_declaration);
    EXPECT_EQ(out.str(), "<r><a n=\"12\">fir</a><b>12</b><a>new</a><c>12</c><d k=\"v\">v</d></r>");
}

}  // namespace
