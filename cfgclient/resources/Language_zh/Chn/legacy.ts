<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN" sourcelanguage="en">
<context>
<name>QMainDialog</name>
<message><source>  &amp;DB Config</source><translation>数据库配置</translation></message>
<message><source>Introduction:
This page will config the DataBase Info.</source><translation>说明：
本页配置数据库信息。</translation></message>
<message><source>  &amp;ID Config</source><translation>ID 配置</translation></message>
<message><source>ID Config PushButton</source><translation>配置各模块的 ID</translation></message>
<message><source> ID Info</source><translation>模块 ID</translation></message>
<message><source>CMS Info</source><translation>CMS 信息</translation></message>
<message><source>Introduction:
This page will config ID.</source><translation>说明：
本页配置各模块的 ID。</translation></message>
<message><source>IP:</source><translation>IP：</translation></message>
<message><source>CMS Port:</source><translation>CMS 端口：</translation></message>
<message><source>SS ID:</source><translation>SS ID：</translation></message>
<message><source>ARS ID:</source><translation>ARS ID：</translation></message>
<message><source>Mail ID:</source><translation>邮件 ID：</translation></message>
<message><source>VMS ID:</source><translation>VMS ID：</translation></message>
<message><source>ADS ID:</source><translation>ADS ID：</translation></message>
<message><source>Matrix ID:</source><translation>矩阵 ID：</translation></message>
<message><source>SMS ID:</source><translation>短信 ID：</translation></message>
<message><source>AppSS ID:</source><translation>存储 ID：</translation></message>
<message><source>PTS ID:</source><translation>PTS ID：</translation></message>
<message><source>EAS ID:</source><translation>EAS ID：</translation></message>
<message><source>PCPS ID:</source><translation>PCPS ID：</translation></message>
<message><source>ADP ID:</source><translation>ADP ID：</translation></message>
<message><source>SNAP ID:</source><translation>抓图 ID：</translation></message>
<message><source>CMSIP can't be 0 or empty.</source><translation>请输入 CMS 的 IP 地址。</translation></message>
<message><source>ID can't be 0 or empty.</source><translation>ID 不能为空或 0。</translation></message>
<message><source>ID conflicts.</source><translation>有两个 ID 相同。</translation></message>
<message><source>Start or Stop this module</source><translation>启动或停止本模块</translation></message>
<message><source>Enable Or Disable IVS Picture Storage</source><translation>启用或停用智能分析图片存储</translation></message>
<message><source>Please Input the port Num</source><translation>请输入端口号</translation></message>
<message><source>MTS Config Button</source><translation>配置 MTS</translation></message>
<message><source>Please input the MTS Port.</source><translation>请输入 MTS 端口。</translation></message>
<message><source>Introduction:
This page will config SS.</source><translation>说明：
本页配置 SS。</translation></message>
<message><source>  &amp;SS Config</source><translation>SS 配置</translation></message>
<message><source>&amp;SS ID</source><translation>SS ID</translation></message>
<message><source>&amp;SS Config</source><translation>SS 配置</translation></message>
<message><source>SS ID:      </source><translation>SS ID：</translation></message>
<message><source>Protocal:</source><translation>协议：</translation></message>
<message><source>Domain Protocal:</source><translation>域间协议：</translation></message>
<message><source>min          </source><translation>分钟</translation></message>
<message><source>Record Span :</source><translation>录像时长：</translation></message>
<message><source>Port Range  :</source><translation>端口范围：</translation></message>
<message><source>SS Addr</source><translation>SS 地址</translation></message>
<message><source>SS IP:</source><translation>SS IP：</translation></message>
<message><source>SS Port:</source><translation>SS 端口：</translation></message>
<message><source>Do you want to Start SS ?</source><translation>是否启动 SS？</translation></message>
<message><source>  &amp;PTS Config</source><translation>PTS 配置</translation></message>
<message><source>Introduction:
This page will config PTS.</source><translation>说明：
本页配置图片与车牌识别服务器。</translation></message>
<message><source>PTS ID</source><translation>PTS ID</translation></message>
<message><source>PTS ListenInfo</source><translation>PTS 监听</translation></message>
<message><source>RefreshTime</source><translation>刷新时间</translation></message>
<message><source>RTPInfo</source><translation>RTP 信息</translation></message>
<message><source>PicInfo</source><translation>图片信息</translation></message>
<message><source>Other Sever Info</source><translation>其他服务</translation></message>
<message><source>Picture File Info</source><translation>图片文件</translation></message>
<message><source>Picture Save Path</source><translation>图片存储目录</translation></message>
<message><source>PTS Listen Port:</source><translation>PTS 监听端口：</translation></message>
<message><source>Refresh Time:</source><translation>刷新间隔：</translation></message>
<message><source>Second</source><translation>秒</translation></message>
<message><source>RTP Packet Length:</source><translation>RTP 包长度：</translation></message>
<message><source>RTP Packet Buff Size:</source><translation>RTP 包缓冲：</translation></message>
<message><source>RTP Port Range:</source><translation>RTP 端口范围：</translation></message>
<message><source>PicSave Root Path:</source><translation>图片根目录：</translation></message>
<message><source>IdentifyLib Num:</source><translation>识别库数量：</translation></message>
<message><source>IdentifyLib Type:</source><translation>识别方式：</translation></message>
<message><source>LocalFirstWord:</source><translation>本地车牌：</translation></message>
<message><source>LocalSecordWords:</source><translation>邻近省份：</translation></message>
<message><source>Picture Width:</source><translation>图片宽度：</translation></message>
<message><source>Pixel</source><translation>像素</translation></message>
<message><source>Picture Heigth:</source><translation>图片高度：</translation></message>
<message><source>PicService Port:</source><translation>图片服务端口：</translation></message>
<message><source>MaxReserveDay:</source><translation>保留时间：</translation></message>
<message><source>Day</source><translation>天</translation></message>
<message><source>ClearTime:</source><translation>清理时间：</translation></message>
<message><source>ReserveDiskSpace:</source><translation>预留空间：</translation></message>
<message><source>M</source><translation>MB</translation></message>
<message><source>MaxRtpSession:</source><translation>最大 RTP 会话：</translation></message>
<message><source>&amp;EAS Start</source><translation>启用 EAS(&amp;E)</translation></message>
<message><source>&amp;BindTool Start</source><translation>启用绑定工具(&amp;B)</translation></message>
<message><source>&amp;Config Server</source><translation>启用配置服务(&amp;C)</translation></message>
<message><source>Do you want to Start PTS ?</source><translation>是否启用 PTS</translation></message>
<message><source>Do you want to Start EAS ?</source><translation>是否启用 EAS</translation></message>
<message><source>Do you want to Start BindTool ?</source><translation>是否启用绑定工具</translation></message>
<message><source>Do you want to Start Config Server ?</source><translation>是否启用配置服务</translation></message>
<message><source>  &amp;EMap Config</source><translation>电子地图</translation></message>
<message><source>Emap Info</source><translation>地图信息</translation></message>
<message><source>Center Position of Map:</source><translation>地图中心</translation></message>
<message><source>Introduction:
This page will config EMap.</source><translation>说明：
本页配置电子地图。</translation></message>
<message><source>Map Url:</source><translation>地图地址：</translation></message>
<message><source>Map Zoom:</source><translation>缩放级别：</translation></message>
<message><source>longitude:</source><translation>经度：</translation></message>
<message><source>latitude:</source><translation>纬度：</translation></message>
<message><source>Shortest Path Url:</source><translation>最短路径地址：</translation></message>
<message><source>OutNet Ip:</source><translation>外网 IP：</translation></message>
<message><source>Gis Mode:</source><translation>地图模式：</translation></message>
<message><source>Map Server:</source><translation>地图服务：</translation></message>
<message><source>Show Level:</source><translation>显示级别：</translation></message>
<message><source>Show Level Des</source><translation>显示级别说明</translation></message>
<message><source>Min Level:</source><translation>最小级别：</translation></message>
<message><source>Max Level:</source><translation>最大级别：</translation></message>
<message><source>1-Raster Graph</source><translation>栅格图</translation></message>
<message><source>2-Mixed Graph</source><translation>混合图</translation></message>
<message><source>tiandi</source><translation>天地图</translation></message>
<message><source>google</source><translation>谷歌</translation></message>
<message><source>  &amp;FTP Config</source><translation>FTP 配置</translation></message>
<message><source>Introduction:
This page will config FTP.</source><translation>说明：
本页配置 FTP 目录。</translation></message>
<message><source>Do you want to Start ADS ?</source><translation>是否启动 ADS？</translation></message>
<message><source>  &amp;APPSnap Config</source><translation>抓图配置</translation></message>
<message><source>Introduction:
This page will config APPSNAP.</source><translation>说明：
本页配置抓图应用。</translation></message>
<message><source>SNAP &amp;ID</source><translation>抓图 ID</translation></message>
<message><source>SANP ID:</source><translation>抓图 ID：</translation></message>
<message><source>&amp;SNAP Config</source><translation>抓图配置</translation></message>
<message><source>UserName:</source><translation>用户名：</translation></message>
<message><source>PassWord:</source><translation>密码：</translation></message>
<message><source>APPSnap Config Button</source><translation>配置抓图应用</translation></message>
<message><source>Do you want to Start SNAP ?</source><translation>是否启动抓图应用？</translation></message>
<message><source>  APP&amp;SMS Config</source><translation>短信配置</translation></message>
<message><source>Introduction:
This page will config SMS.</source><translation>说明：
本页配置短信应用。</translation></message>
<message><source>&amp;SMS Config</source><translation>短信配置</translation></message>
<message><source>SMS &amp;ID</source><translation>短信 ID</translation></message>
<message><source>Limit Day    :</source><translation>每日上限：</translation></message>
<message><source>Limit Hour   :</source><translation>每小时上限：</translation></message>
<message><source>Same Interval:</source><translation>相同短信间隔：</translation></message>
<message><source>SMS SN       :</source><translation>短信猫序列号：</translation></message>
<message><source>SMS COM      :</source><translation>串口：</translation></message>
<message><source>SMS Protocal :</source><translation>协议：</translation></message>
<message><source>SMS ID       :</source><translation>短信 ID：</translation></message>
<message><source>Do you want to Start SMS ?</source><translation>是否启动短信应用？</translation></message>
<message><source>Introduction:
This page will config APPSS &amp;&amp; APPMatrix.</source><translation>说明：
本页配置存储应用和矩阵应用。</translation></message>
<message><source>APPSS&amp;Matrix Config</source><translation>存储/矩阵配置</translation></message>
<message><source>APP&amp;SS ID</source><translation>存储应用 ID</translation></message>
<message><source>APP&amp;Matrix ID</source><translation>矩阵应用 ID</translation></message>
<message><source>APPSS ID:</source><translation>存储 ID：</translation></message>
<message><source>APPMatix ID:</source><translation>矩阵 ID：</translation></message>
<message><source>Auto</source><translation>自动</translation></message>
<message><source>MainStream</source><translation>主码流</translation></message>
<message><source>SubStream</source><translation>子码流</translation></message>
<message><source>  &amp;ARS Config</source><translation>ARS 配置</translation></message>
<message><source>&amp;ARS Config</source><translation>ARS 配置</translation></message>
<message><source>ARS &amp;ID</source><translation>ARS ID</translation></message>
<message><source>ARS Addr</source><translation>ARS 地址</translation></message>
<message><source>Introduction:
This page will config ARS.</source><translation>说明：
本页配置 ARS。</translation></message>
<message><source>Listen IP:</source><translation>监听 IP：</translation></message>
<message><source>Stream Type:</source><translation>码流类型：</translation></message>
<message><source>ARS IP:</source><translation>ARS IP：</translation></message>
<message><source>ARS Config Button</source><translation>配置 ARS</translation></message>
<message><source>Do you want to Start ARS ?</source><translation>是否启动 ARS？</translation></message>
<message><source>  &amp;PCPS Config</source><translation>PCPS 配置</translation></message>
<message><source>&amp;PCPS Config</source><translation>PCPS 配置</translation></message>
<message><source>PCPS &amp;ID</source><translation>PCPS ID</translation></message>
<message><source>Introduction:
This page will config PCPS.</source><translation>说明：
本页配置 PCPS。</translation></message>
<message><source>PCPS Config Button</source><translation>配置 PCPS</translation></message>
<message><source>Do you want to Start PCPS ?</source><translation>是否启动 PCPS？</translation></message>
<message><source>Please input ASC ID.</source><translation>请输入 ASC ID。</translation></message>
<message><source>Please input PES ID.</source><translation>请输入 PES ID。</translation></message>
<message><source>Please input PES IP.</source><translation>请输入 PES IP。</translation></message>
<message><source>Please input PES Port.</source><translation>请输入 PES 端口。</translation></message>
<message><source>The Email addr must have @!</source><translation>邮件地址必须包含 @。</translation></message>
<message><source>The Email addr must have .!</source><translation>邮件地址必须包含“.”。</translation></message>
<message><source>The format of Email addr is error!</source><translation>邮件地址格式不正确。</translation></message>
<message><source>ARS port must between 1024 and 65535!</source><translation>ARS 端口必须在 1024 到 65535 之间。</translation></message>
<message><source>PCPS port must between 1024 and 65535!</source><translation>PCPS 端口必须在 1024 到 65535 之间。</translation></message>
<message><source>Length of SS record time must between 10 and 60 mins.</source><translation>SS 录像时长必须在 10 到 60 分钟之间。</translation></message>
<message><source>Length of MTS RTP packet must between 128 and 4096.</source><translation>MTS 的 RTP 包大小必须在 128 到 4096 之间。</translation></message>
<message><source>MTS port must between 1024 and 65535!</source><translation>MTS 端口必须在 1024 到 65535 之间。</translation></message>
<message><source>Start port of MTS should be smaller than end port!</source><translation>MTS 的起始端口不能大于结束端口。</translation></message>
<message><source>SS port must between 1024 and 65535!</source><translation>SS 端口必须在 1024 到 65535 之间。</translation></message>
<message><source>Start port of SS should be smaller than end port!</source><translation>SS 的起始端口不能大于结束端口。</translation></message>
<message><source>RTP start port of SS must great than end RTP port of MTS!</source><translation>SS 的 RTP 起始端口不能小于 MTS 的 RTP 结束端口。</translation></message>
<message><source>The length of plat name must less than 32!</source><translation>平台名称不能超过 32 个字符。</translation></message>
<message><source>Emap MaxLevel must larger then MinLevel!</source><translation>地图的最大级别不能小于最小级别。</translation></message>
<message><source>Introduction:
This page will config Disk.</source><translation>说明：
本页配置磁盘。</translation></message>
</context>
<context>
<name>QMailDialog</name>
<message><source>Enable/Disable ?</source><translation>启用或停用</translation></message>
<message><source>CfgdeskTool</source><translation>平台配置工具</translation></message>
<message><source>The Email addr must have @!</source><translation>邮件地址必须包含 @。</translation></message>
<message><source>The Email addr must have .!</source><translation>邮件地址必须包含“.”。</translation></message>
<message><source>The format of Email addr is error!</source><translation>邮件地址格式不正确。</translation></message>
<message><source>&amp;Enable</source><translation>启用(&amp;E)</translation></message>
<message><source>From Addr     </source><translation>发件人地址</translation></message>
<message><source>SMT Addr      </source><translation>SMTP 服务器</translation></message>
<message><source>Listen Port   </source><translation>端口</translation></message>
<message><source>User Name     </source><translation>用户名</translation></message>
<message><source>Pass Word     </source><translation>密码</translation></message>
<message><source>Send Interval </source><translation>发送间隔</translation></message>
<message><source>Email</source><translation>邮件</translation></message>
<message><source>Modem SN      </source><translation>短信猫序列号</translation></message>
<message><source>COM Port      </source><translation>串口</translation></message>
<message><source>Control       </source><translation>流控</translation></message>
<message><source>COM Protocal  </source><translation>串口协议</translation></message>
<message><source>Count/hour    </source><translation>每小时条数</translation></message>
<message><source>Count/Day     </source><translation>每日条数</translation></message>
<message><source>Same Interval </source><translation>相同短信间隔</translation></message>
<message><source>Short Message</source><translation>短信</translation></message>
<message><source>Mail Config</source><translation>邮件和短信配置</translation></message>
<message><source>Introduction:
This page will config Disk.</source><translation>说明：
本页配置磁盘。</translation></message>
</context>
<context>
<name>QLoginDialog</name>
<message><source>CMS filefolder create failed!</source><translation>无法创建文件夹 CMS。</translation></message>
<message><source>DMS filefolder create failed!</source><translation>无法创建文件夹 DMS。</translation></message>
<message><source>MTD filefolder create failed!</source><translation>无法创建文件夹 MTS。</translation></message>
<message><source>SS filefolder create failed!</source><translation>无法创建文件夹 SS。</translation></message>
<message><source>VMS filefolder create failed!</source><translation>无法创建文件夹 VMS。</translation></message>
<message><source>ARS filefolder create failed!</source><translation>无法创建文件夹 ARS。</translation></message>
<message><source>MGW filefolder create failed!</source><translation>无法创建文件夹 MGW。</translation></message>
<message><source>ADS filefolder create failed!</source><translation>无法创建文件夹 ADS。</translation></message>
<message><source>ASC filefolder create failed!</source><translation>无法创建文件夹 ASC。</translation></message>
<message><source>PES filefolder create failed!</source><translation>无法创建文件夹 PES。</translation></message>
<message><source>MCD_ALARM filefolder create failed!</source><translation>无法创建文件夹 MCD_ALARM。</translation></message>
<message><source>MCD_DOOR filefolder create failed!</source><translation>无法创建文件夹 MCD_DOOR。</translation></message>
<message><source>MCD_POWER filefolder create failed!</source><translation>无法创建文件夹 MCD_POWER。</translation></message>
<message><source>APPMial filefolder create failed!</source><translation>无法创建文件夹 APPMAIL。</translation></message>
<message><source>APPSS filefolder create failed!</source><translation>无法创建文件夹 APPSS。</translation></message>
<message><source>APPSMS filefolder create failed!</source><translation>无法创建文件夹 APPSMS。</translation></message>
<message><source>APPMATRIX filefolder create failed!</source><translation>无法创建文件夹 APPMATRIX。</translation></message>
<message><source>Unit filefolder create failed!</source><translation>无法创建文件夹 Util。</translation></message>
<message><source>ADP filefolder create failed!</source><translation>无法创建文件夹 ADP。</translation></message>
<message><source>PTS filefolder create failed!</source><translation>无法创建文件夹 PTS。</translation></message>
<message><source>PicService filefolder create failed!</source><translation>无法创建文件夹 PicService。</translation></message>
<message><source>PCS filefolder create failed!</source><translation>无法创建文件夹 PCS。</translation></message>
<message><source>EAS filefolder create failed!</source><translation>无法创建文件夹 EAS。</translation></message>
<message><source>WEBCLIENT filefolder create failed!</source><translation>无法创建文件夹 WEBCLIENT。</translation></message>
<message><source>StayupService filefolder create failed!</source><translation>无法创建文件夹 StayupService。</translation></message>
<message><source>DBScript filefolder create failed!</source><translation>无法创建文件夹 DBScript。</translation></message>
<message><source>EMap filefolder create failed!</source><translation>无法创建文件夹 EMap。</translation></message>
<message><source>BindTool filefolder create failed!</source><translation>无法创建文件夹 BindTool。</translation></message>
<message><source>PCPS filefolder create failed!</source><translation>无法创建文件夹 PCPS。</translation></message>
<message><source>FileZilla Server filefolder create failed!</source><translation>无法创建文件夹 FileZilla Server。</translation></message>
<message><source>IEConfig filefolder create failed!</source><translation>无法创建文件夹 IEConfig。</translation></message>
<message><source>APPSNAP filefolder create failed!</source><translation>无法创建文件夹 APPSNAP。</translation></message>
<message><source>AlarmPushPath filefolder create failed!</source><translation>无法创建文件夹 APP_AlarmPush。</translation></message>
<message><source>QrtDMSPath filefolder create failed!</source><translation>无法创建文件夹 QRT_DMS。</translation></message>
<message><source>QrtFTSPath filefolder create failed!</source><translation>无法创建文件夹 QRT_FTS。</translation></message>
<message><source>QrtSGSPath filefolder create failed!</source><translation>无法创建文件夹 QRT_SGS。</translation></message>
<message><source>QrtWebPath filefolder create failed!</source><translation>无法创建文件夹 QRT_WEB。</translation></message>
<message><source>Introduction:
This page will config Disk.</source><translation>说明：
本页配置磁盘。</translation></message>
</context>
</TS>
