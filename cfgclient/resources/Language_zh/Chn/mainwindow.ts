<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN" sourcelanguage="en">
<context>
<name>QMainDialog</name>
<message><source>QMainDialog</source><translation>平台配置工具</translation></message>
<message><source>Cfgdesk Tool</source><translation>平台配置工具</translation></message>
<message><source>CfgdeskTool</source><translation>平台配置工具</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Yes</source><translation>是</translation></message>
<message><source>No</source><translation>否</translation></message>
<message><source>To Sub Mode</source><translation>切换到子平台模式</translation></message>
<message><source>To Main Mode</source><translation>切换到主平台模式</translation></message>
<message><source>Wizard</source><translation>识别服务</translation></message>
<message><source>WizadDes</source><translation>配置向导</translation></message>
<message><source>&amp;Save</source><translation>保存(&amp;S)</translation></message>
<message><source>&amp;Exit</source><translation>退出(&amp;E)</translation></message>
<message><source>APPMail Config</source><translation>邮件配置</translation></message>
<message><source>APPSMS Config</source><translation>短信配置</translation></message>
<message><source>APPSS/MATRIX</source><translation>存储/矩阵</translation></message>
<message><source>APPSnap Config</source><translation>抓图配置</translation></message>
<message><source>Web Config</source><translation>Web 配置</translation></message>
<message><source>EMap Config</source><translation>电子地图配置</translation></message>
<message><source>ID Config</source><translation>ID 配置</translation></message>
<message><source>DB Config</source><translation>数据库配置</translation></message>
<message><source>Disk Config</source><translation>磁盘配置</translation></message>
<message><source>QSGS Config</source><translation>SGS 配置</translation></message>
<message><source>QDMS Config</source><translation>QRT DMS 配置</translation></message>
<message><source>QWeb Config</source><translation>QRT Web 配置</translation></message>
<message><source>QFTS Config</source><translation>QRT FTS 配置</translation></message>
<message><source>Save all the configuration</source><translation>保存全部配置</translation></message>
<message><source>Exit configuration tool</source><translation>退出配置工具</translation></message>
<message><source>Do you want to exit ?</source><translation>确定要退出吗？</translation></message>
<message><source>PLX net cut down</source><translation>与平台的网络连接已断开。</translation></message>
<message><source>SetupMode is SubMode,can't change!</source><translation>安装模式为子平台模式，不能切换。</translation></message>
<message><source>SGSConfig:local.root.path does not exist!</source><translation>SGS 配置：本地资源目录不存在。</translation></message>
<message><source>FTSConfig:local.root.path does not exist!</source><translation>FTS 配置：本地资源目录不存在。</translation></message>
<message><source>This change will take effect after the service program is restarted</source><translation>服务程序重新启动后，修改才会生效。</translation></message>
<message><source>Save config error,please check the net or config files</source><translation>保存配置失败，请检查网络或配置文件。</translation></message>
<message><source>Can not find Startup.bat.</source><translation>找不到启动脚本。</translation></message>
<message><source>Please select a item!</source><translation>请先选择一项。</translation></message>
<message><source>It is the last one ,can not delete!</source><translation>这是最后一项，不能删除。</translation></message>
<message><source>The folder path is existed!</source><translation>该目录已在列表中。</translation></message>
<message><source>Are you sure to format the disk ,if you choose yes ,you will lose all data?</source><translation>确定要格式化该磁盘吗？磁盘上的全部数据都会丢失。</translation></message>
<message><source>DB Server port must between 1024 and 65535!</source><translation>数据库服务器端口必须在 1024 和 65535 之间。</translation></message>
<message><source>openfile</source><translation>选择目录</translation></message>
<message><source>Availabe Disk</source><translation>可用磁盘</translation></message>
<message><source>Picture Storage Path</source><translation>图片存储目录</translation></message>
<message><source>SGS NetConfig</source><translation>SGS 网络配置</translation></message>
<message><source>Report IP</source><translation>上报地址</translation></message>
<message><source>Inner report IP </source><translation>内网上报地址</translation></message>
<message><source>local.root.path</source><translation>本地资源目录</translation></message>
<message><source>Browse</source><translation>浏览</translation></message>
<message><source>QRT_DMS Config</source><translation>QRT DMS 配置</translation></message>
<message><source>DevReportIP</source><translation>设备上报地址</translation></message>
<message><source>ClientReportIP</source><translation>客户端上报地址</translation></message>
<message><source>QRT_Web Config</source><translation>QRT Web 配置</translation></message>
<message><source>QRT FTS NetConfig</source><translation>QRT FTS 网络配置</translation></message>
<message><source>JDBC_URL</source><translation>数据库连接</translation></message>
<message><source>PLX_T_ADDRESS</source><translation>平台地址</translation></message>
<message><source>PLX_T_OUT_ADDRESS</source><translation>平台外网地址</translation></message>
<message><source>FILE_SERVER_PATH</source><translation>文件服务地址</translation></message>
<message><source>FILE_VISIT_PATH</source><translation>文件访问地址</translation></message>
<message><source>FILE_DELETE_PATH</source><translation>文件删除地址</translation></message>
<message><source>MESSAGE_PATH</source><translation>消息服务地址</translation></message>
<message><source>NTP</source><translation>时间同步</translation></message>
<message><source>Set As NTPServer</source><translation>设为 NTP 服务器</translation></message>
<message><source>Set As NTPClient</source><translation>设为 NTP 客户端</translation></message>
<message><source>Server Address:</source><translation>服务器地址：</translation></message>
<message><source>Sync Interval:</source><translation>同步间隔：</translation></message>
<message><source>Hours</source><translation>小时</translation></message>
<message><source>Disable</source><translation>停用</translation></message>
<message><source>  &amp;NTP Config</source><translation>  NTP 配置(&amp;N)</translation></message>
<message><source>BasicInfo</source><translation>基本信息</translation></message>
<message><source>PicFileInfo</source><translation>图片文件</translation></message>
<message><source>&amp;Start</source><translation>启用(&amp;S)</translation></message>
<message><source>&amp;Enable</source><translation>启用(&amp;E)</translation></message>
<message><source>&amp;Support?</source><translation>支持(&amp;S)</translation></message>
<message><source>ID:</source><translation>ID：</translation></message>
<message><source>-&gt;</source><translation>-&gt;</translation></message>
<message><source>&gt;</source><translation>&gt;</translation></message>
<message><source>&lt;</source><translation>&lt;</translation></message>
<message><source>AUTO</source><translation>自动</translation></message>
<message><source>RTSP</source><translation>RTSP</translation></message>
<message><source>NVTP</source><translation>NVTP</translation></message>
<message><source>UDP</source><translation>UDP</translation></message>
<message><source>ADS &amp;ID</source><translation>ADS ID(&amp;I)</translation></message>
<message><source>ADS ID     :</source><translation>ADS ID：</translation></message>
<message><source>ADS Config</source><translation>ADS 配置</translation></message>
<message><source>Queue Size :</source><translation>队列长度：</translation></message>
<message><source>ADS Addr</source><translation>ADS 地址</translation></message>
<message><source>first IP:</source><translation>首选 IP：</translation></message>
<message><source>ADS Port:</source><translation>ADS 端口：</translation></message>
<message><source>ADS IP:</source><translation>ADS IP：</translation></message>
<message><source>&amp;ASC ID</source><translation>ASC ID(&amp;A)</translation></message>
<message><source>ASC ID:</source><translation>ASC ID：</translation></message>
<message><source>&amp;ASC Config</source><translation>ASC 配置(&amp;A)</translation></message>
<message><source>ASC Capactiy:</source><translation>ASC 容量：</translation></message>
<message><source>Listen IP   :</source><translation>监听 IP：</translation></message>
<message><source>Listen Port:</source><translation>监听端口：</translation></message>
<message><source>&amp;ASC Addr</source><translation>ASC 地址(&amp;A)</translation></message>
<message><source>ASC IP:</source><translation>ASC IP：</translation></message>
<message><source>ASC Port:</source><translation>ASC 端口：</translation></message>
<message><source>PES ID</source><translation>PES ID</translation></message>
<message><source>PES ID:</source><translation>PES ID：</translation></message>
<message><source>&amp;PES Config</source><translation>PES 配置(&amp;P)</translation></message>
<message><source>PES Capactiy:</source><translation>PES 容量：</translation></message>
<message><source>PES Addr</source><translation>PES 地址</translation></message>
<message><source>PES IP:</source><translation>PES IP：</translation></message>
<message><source>PES Port:</source><translation>PES 端口：</translation></message>
<message><source>&amp;APP ID</source><translation>APP ID(&amp;A)</translation></message>
<message><source>&amp;APP Config</source><translation>APP 配置(&amp;A)</translation></message>
<message><source>Sender Addr   :</source><translation>发件人地址：</translation></message>
<message><source>SMTP          :</source><translation>SMTP 服务器：</translation></message>
<message><source>Port          :</source><translation>端口：</translation></message>
<message><source>User Name     :</source><translation>用户名：</translation></message>
<message><source>Password      :</source><translation>密码：</translation></message>
<message><source>Same Interval :</source><translation>重复间隔：</translation></message>
<message><source>DMS ID</source><translation>DMS ID</translation></message>
<message><source>DMS ID:</source><translation>DMS ID：</translation></message>
<message><source>IVS</source><translation>智能分析</translation></message>
<message><source>IVS Path:</source><translation>智能分析路径：</translation></message>
<message><source>IVS Enable</source><translation>启用智能分析</translation></message>
<message><source>DMS Addr</source><translation>DMS 地址</translation></message>
<message><source>DMS Port:</source><translation>DMS 端口：</translation></message>
<message><source>DMS IP:</source><translation>DMS IP：</translation></message>
<message><source>Sever Register Method</source><translation>服务注册方式</translation></message>
<message><source> Register Method:</source><translation> 注册方式：</translation></message>
<message><source>Common plat set</source><translation>公共平台设置</translation></message>
<message><source>whether have Common plat?</source><translation>是否有公共平台？</translation></message>
<message><source>Common DataBase Info</source><translation>公共数据库信息</translation></message>
<message><source>DataBase Type:</source><translation>数据库类型：</translation></message>
<message><source>DataBase Name:</source><translation>数据库名称：</translation></message>
<message><source>DataBase User:</source><translation>数据库用户：</translation></message>
<message><source>DataBase Password:</source><translation>数据库密码：</translation></message>
<message><source>DataBase Server IP:</source><translation>服务器 IP：</translation></message>
<message><source>DataBase Server Port:</source><translation>服务器端口：</translation></message>
<message><source>MTS ID</source><translation>MTS ID</translation></message>
<message><source>MTS ID:</source><translation>MTS ID：</translation></message>
<message><source>MTS Packet Size</source><translation>MTS 包大小</translation></message>
<message><source>RTP Packet Size:</source><translation>RTP 包大小：</translation></message>
<message><source>RTP Protocal:</source><translation>RTP 协议：</translation></message>
<message><source>Domain RTP Protocal:</source><translation>域间 RTP 协议：</translation></message>
<message><source>MTS Capacity</source><translation>MTS 容量</translation></message>
<message><source>Capacity:</source><translation>容量：</translation></message>
<message><source>MTS Port Range</source><translation>MTS 端口范围</translation></message>
<message><source>MTS Port:</source><translation>MTS 端口：</translation></message>
<message><source>MTS IP:</source><translation>MTS IP：</translation></message>
<message><source>Available Disk</source><translation>可用磁盘</translation></message>
<message><source>TXVD Disk</source><translation>TXVD 磁盘</translation></message>
<message><source>FTP Path</source><translation>FTP 目录</translation></message>
<message><source>Alarm Pic Saving Path:</source><translation>报警图片保存目录：</translation></message>
<message><source>Tag Video Saving Path:</source><translation>标签录像保存目录：</translation></message>
<message><source>Finance Path:</source><translation>金融业务目录：</translation></message>
<message><source>&amp;MCD ALARM SDK</source><translation>报警主机 SDK(&amp;M)</translation></message>
<message><source>MCD_ALARM ID:</source><translation>报警主机 ID：</translation></message>
<message><source>&amp;MCD DOOR SDK</source><translation>门禁 SDK(&amp;M)</translation></message>
<message><source>MCD_DOOR ID:</source><translation>门禁 ID：</translation></message>
<message><source>&amp;MCD_POWER ID</source><translation>动环 ID(&amp;M)</translation></message>
<message><source>MCD_POWER ID:</source><translation>动环 ID：</translation></message>
<message><source>AllSelect</source><translation>全选</translation></message>
<message><source>   Add   </source><translation>   添加   </translation></message>
<message><source>  Delete </source><translation>  删除 </translation></message>
<message><source>DownPicture config</source><translation>图片下载配置</translation></message>
<message><source>DownPicture when cutting</source><translation>抓图时下载图片</translation></message>
<message><source>Introduction:
This page will config Web Service.</source><translation>说明：
本页配置 Web 服务。</translation></message>
<message><source>Web Info</source><translation>Web 信息</translation></message>
<message><source>PlatName:</source><translation>平台名称：</translation></message>
<message><source>ExportResultNum:</source><translation>导出结果数：</translation></message>
<message><source>WebService Ip:</source><translation>Web 服务 IP：</translation></message>
<message><source>WebService Port:</source><translation>Web 服务端口：</translation></message>
<message><source>Support SmallResolution:</source><translation>支持小分辨率：</translation></message>
<message><source>IconStyle:</source><translation>图标样式：</translation></message>
<message><source>Introduction:
This page will config DMS IP Address and IVS.</source><translation>说明：
本页配置 DMS 的 IP 地址和智能分析。</translation></message>
<message><source>Introduction:
This page will config Mail.</source><translation>说明：
本页配置邮件服务。</translation></message>
<message><source>DMS Config</source><translation>DMS 配置</translation></message>
<message><source>CMS Config</source><translation>CMS 配置</translation></message>
<message><source>MTS Config</source><translation>MTS 配置</translation></message>
<message><source>SS Config</source><translation>SS 配置</translation></message>
<message><source>ARS Config</source><translation>ARS 配置</translation></message>
<message><source>ASC Config</source><translation>ASC 配置</translation></message>
<message><source>PES Config</source><translation>PES 配置</translation></message>
<message><source>MCD Config</source><translation>MCD 配置</translation></message>
<message><source>PTS Config</source><translation>PTS 配置</translation></message>
<message><source>PCPS Config</source><translation>PCPS 配置</translation></message>
<message><source>NTP Config</source><translation>NTP 配置</translation></message>
<message><source>FTP Config</source><translation>FTP 配置</translation></message>
<message><source>Introduction:
This page will config ADS.</source><translation>说明：
本页配置 ADS。</translation></message>
<message><source>Introduction:
This page will config ASC.</source><translation>说明：
本页配置 ASC。</translation></message>
<message><source>Introduction:
This page will config PES.</source><translation>说明：
本页配置 PES。</translation></message>
<message><source>Introduction:
This page will config CMS.</source><translation>说明：
本页配置 CMS。</translation></message>
<message><source>Introduction:
This page will config MTS.</source><translation>说明：
本页配置 MTS。</translation></message>
<message><source>Introduction:
This page will config MCD.</source><translation>说明：
本页配置 MCD。</translation></message>
<message><source>Introduction:
This page will config NTP.</source><translation>说明：
本页配置 NTP。</translation></message>
</context>
<context>
<name>QPicPathAddDialog</name>
<message><source>Picture Storage Add</source><translation>添加图片目录</translation></message>
<message><source>PicPathAddDialog</source><translation>添加图片目录</translation></message>
<message><source>Picture Save Path:</source><translation>图片目录：</translation></message>
<message><source>Browse</source><translation>浏览</translation></message>
<message><source>OK</source><translation>确定</translation></message>
<message><source>Cancel</source><translation>取消</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Folder can not be empty.</source><translation>请选择目录。</translation></message>
<message><source>Open Directory</source><translation>选择目录</translation></message>
</context>
</TS>
