<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
<name>QMainDialog</name>
<message><source>  &amp;DB Config</source><translation>Database</translation></message>
<message><source>Introduction:
This page will config the DataBase Info.</source><translation>The connection to the platform's database.</translation></message>
<message><source>DataBase Type:</source><translation>Type:</translation></message>
<message><source>DataBase Name:</source><translation>Name:</translation></message>
<message><source>DataBase User:</source><translation>User:</translation></message>
<message><source>DataBase Password:</source><translation>Password:</translation></message>
<message><source>DataBase Server IP:</source><translation>Server address:</translation></message>
<message><source>DataBase Server Port:</source><translation>Port:</translation></message>
<message><source>  &amp;ID Config</source><translation>IDs</translation></message>
<message><source>ID Config PushButton</source><translation>The IDs of the modules</translation></message>
<message><source> ID Info</source><translation>IDs of the modules</translation></message>
<message><source>CMS Info</source><translation>CMS</translation></message>
<message><source>Introduction:
This page will config ID.</source><translation>The modules' IDs, and the CMS that they belong to.</translation></message>
<message><source>CMSIP can't be 0 or empty.</source><translation>Please enter the address of the CMS.</translation></message>
<message><source>ID can't be 0 or empty.</source><translation>Every ID needs a number other than 0.</translation></message>
<message><source>ID conflicts.</source><translation>Two IDs are the same.</translation></message>
<message><source>Enable Or Disable IVS Picture Storage</source><translation>Whether pictures of the video analysis are stored</translation></message>
<message><source>Please Input the port Num</source><translation>The port of this address</translation></message>
<message><source>MTS Config Button</source><translation>The streaming server</translation></message>
<message><source>Please input the MTS Port.</source><translation>The port of this address</translation></message>
<message><source>  &amp;SS Config</source><translation>SS</translation></message>
<message><source>SS ID:      </source><translation>SS ID:</translation></message>
<message><source>Protocal:</source><translation>Protocol:</translation></message>
<message><source>Domain Protocal:</source><translation>Protocol between domains:</translation></message>
<message><source>min          </source><translation>min</translation></message>
<message><source>Record Span :</source><translation>Length of a recording:</translation></message>
<message><source>Port Range  :</source><translation>Ports:</translation></message>
<message><source>Do you want to Start SS ?</source><translation>Start this module on the server</translation></message>
<message><source>  &amp;PTS Config</source><translation>PTS</translation></message>
<message><source>Introduction:
This page will config PTS.</source><translation>The server of pictures and number plates.</translation></message>
<message><source>PTS ListenInfo</source><translation>Address</translation></message>
<message><source>RefreshTime</source><translation>Refresh</translation></message>
<message><source>RTPInfo</source><translation>RTP</translation></message>
<message><source>PicInfo</source><translation>Pictures</translation></message>
<message><source>Other Sever Info</source><translation>Other servers</translation></message>
<message><source>Picture File Info</source><translation>Storage</translation></message>
<message><source>Picture Save Path</source><translation>Folders</translation></message>
<message><source>PTS Listen Port:</source><translation>Port:</translation></message>
<message><source>Refresh Time:</source><translation>Every:</translation></message>
<message><source>Second</source><translation>seconds</translation></message>
<message><source>RTP Packet Length:</source><translation>Packet length:</translation></message>
<message><source>RTP Packet Buff Size:</source><translation>Packets kept:</translation></message>
<message><source>RTP Port Range:</source><translation>Ports:</translation></message>
<message><source>PicSave Root Path:</source><translation>Root folder:</translation></message>
<message><source>IdentifyLib Num:</source><translation>Recognizers:</translation></message>
<message><source>IdentifyLib Type:</source><translation>Recognition:</translation></message>
<message><source>LocalFirstWord:</source><translation>Local plates:</translation></message>
<message><source>LocalSecordWords:</source><translation>Neighbours:</translation></message>
<message><source>Pixel</source><translation>pixels</translation></message>
<message><source>Picture Heigth:</source><translation>Picture Height:</translation></message>
<message><source>PicService Port:</source><translation>Picture port:</translation></message>
<message><source>MaxReserveDay:</source><translation>Keep for:</translation></message>
<message><source>Day</source><translation>days</translation></message>
<message><source>ClearTime:</source><translation>Clear at:</translation></message>
<message><source>ReserveDiskSpace:</source><translation>Keep free:</translation></message>
<message><source>M</source><translation>MiB</translation></message>
<message><source>MaxRtpSession:</source><translation>RTP sessions:</translation></message>
<message><source>&amp;EAS Start</source><translation>Start &amp;EAS</translation></message>
<message><source>&amp;BindTool Start</source><translation>Start &amp;BindTool</translation></message>
<message><source>&amp;Config Server</source><translation>Start &amp;Config Server</translation></message>
<message><source>Do you want to Start PTS ?</source><translation>Whether the PTS runs</translation></message>
<message><source>Do you want to Start EAS ?</source><translation>Whether the EAS runs</translation></message>
<message><source>Do you want to Start BindTool ?</source><translation>Whether the bind tool runs</translation></message>
<message><source>Do you want to Start Config Server ?</source><translation>Whether the configuration agent runs</translation></message>
<message><source>  &amp;EMap Config</source><translation>Map</translation></message>
<message><source>Emap Info</source><translation>Map</translation></message>
<message><source>Center Position of Map:</source><translation>Centre</translation></message>
<message><source>Introduction:
This page will config EMap.</source><translation>The map of the web client.</translation></message>
<message><source>Map Zoom:</source><translation>Zoom:</translation></message>
<message><source>longitude:</source><translation>Longitude:</translation></message>
<message><source>latitude:</source><translation>Latitude:</translation></message>
<message><source>OutNet Ip:</source><translation>Outer address:</translation></message>
<message><source>Gis Mode:</source><translation>Mode:</translation></message>
<message><source>Map Server:</source><translation>Provider:</translation></message>
<message><source>1-Raster Graph</source><translation>Raster</translation></message>
<message><source>2-Mixed Graph</source><translation>Mixed</translation></message>
<message><source>  &amp;FTP Config</source><translation>FTP</translation></message>
<message><source>Introduction:
This page will config FTP.</source><translation>The folders of the FTP server.</translation></message>
<message><source>Do you want to Start ADS ?</source><translation>Start this module on the server</translation></message>
<message><source>  &amp;APPSnap Config</source><translation>Snapshots</translation></message>
<message><source>SANP ID:</source><translation>ID:</translation></message>
<message><source>&amp;SNAP Config</source><translation>Login</translation></message>
<message><source>UserName:</source><translation>User:</translation></message>
<message><source>PassWord:</source><translation>Password:</translation></message>
<message><source>APPSnap Config Button</source><translation>The application that takes snapshots</translation></message>
<message><source>Do you want to Start SNAP ?</source><translation>Whether this application is started</translation></message>
<message><source>  APP&amp;SMS Config</source><translation>SMS</translation></message>
<message><source>Limit Day    :</source><translation>Messages a day:</translation></message>
<message><source>Limit Hour   :</source><translation>Messages an hour:</translation></message>
<message><source>Same Interval:</source><translation>Time between like ones:</translation></message>
<message><source>SMS SN       :</source><translation>Modem's serial number:</translation></message>
<message><source>SMS COM      :</source><translation>COM port:</translation></message>
<message><source>SMS Protocal :</source><translation>Protocol:</translation></message>
<message><source>SMS ID       :</source><translation>ID:</translation></message>
<message><source>Do you want to Start SMS ?</source><translation>Whether this application is started</translation></message>
<message><source>Introduction:
This page will config APPSS &amp;&amp; APPMatrix.</source><translation>The storage and the matrix application.</translation></message>
<message><source>APPSS&amp;Matrix Config</source><translation>Storage, matrix</translation></message>
<message><source>APP&amp;SS ID</source><translation>Storage application</translation></message>
<message><source>APP&amp;Matrix ID</source><translation>Matrix application</translation></message>
<message><source>APPSS ID:</source><translation>ID:</translation></message>
<message><source>APPMatix ID:</source><translation>ID:</translation></message>
<message><source>Auto</source><translation>Automatic</translation></message>
<message><source>MainStream</source><translation>Main stream</translation></message>
<message><source>SubStream</source><translation>Sub stream</translation></message>
<message><source>  &amp;ARS Config</source><translation>ARS</translation></message>
<message><source>ARS Addr</source><translation>Addresses</translation></message>
<message><source>ARS Config Button</source><translation>The registration server</translation></message>
<message><source>Do you want to Start ARS ?</source><translation>Start this module on the server</translation></message>
<message><source>  &amp;PCPS Config</source><translation>PCPS</translation></message>
<message><source>PCPS Config Button</source><translation>The registration server for other platforms</translation></message>
<message><source>Do you want to Start PCPS ?</source><translation>Start this module on the server</translation></message>
<message><source>Please input ASC ID.</source><translation>The ID of this module</translation></message>
<message><source>Please input PES ID.</source><translation>The ID of this module</translation></message>
<message><source>Please input PES IP.</source><translation>An address of this module</translation></message>
<message><source>Please input PES Port.</source><translation>The port of this address</translation></message>
<message><source>The Email addr must have @!</source><translation>The mail address lacks an @.</translation></message>
<message><source>The Email addr must have .!</source><translation>The mail address lacks a dot.</translation></message>
<message><source>The format of Email addr is error!</source><translation>The mail address must not end in a dot.</translation></message>
<message><source>ARS port must between 1024 and 65535!</source><translation>The port of ARS must be between 1024 and 65535.</translation></message>
<message><source>PCPS port must between 1024 and 65535!</source><translation>The port of PCPS must be between 1024 and 65535.</translation></message>
<message><source>Length of SS record time must between 10 and 60 mins.</source><translation>SS recordings must be 10 to 60 minutes long.</translation></message>
<message><source>Length of MTS RTP packet must between 128 and 4096.</source><translation>The packet size of MTS must be between 128 and 4096.</translation></message>
<message><source>MTS port must between 1024 and 65535!</source><translation>The ports of MTS must be between 1024 and 65535.</translation></message>
<message><source>Start port of MTS should be smaller than end port!</source><translation>The first port of MTS is behind its last one.</translation></message>
<message><source>SS port must between 1024 and 65535!</source><translation>The ports of SS must be between 1024 and 65535.</translation></message>
<message><source>Start port of SS should be smaller than end port!</source><translation>The first port of SS is behind its last one.</translation></message>
<message><source>RTP start port of SS must great than end RTP port of MTS!</source><translation>The ports of SS must come behind those of MTS.</translation></message>
<message><source>The length of plat name must less than 32!</source><translation>The name of the platform can have 32 characters at most.</translation></message>
<message><source>Emap MaxLevel must larger then MinLevel!</source><translation>The lowest level of the map is above the highest one.</translation></message>
</context>
<context>
<name>QMailDialog</name>
<message><source>Enable/Disable ?</source><translation>Whether this application is started</translation></message>
<message><source>The Email addr must have @!</source><translation>The mail address lacks an @.</translation></message>
<message><source>The Email addr must have .!</source><translation>The mail address lacks a dot.</translation></message>
<message><source>The format of Email addr is error!</source><translation>The mail address must not end in a dot.</translation></message>
<message><source>From Addr     </source><translation>Sender</translation></message>
<message><source>SMT Addr      </source><translation>SMTP server</translation></message>
<message><source>Listen Port   </source><translation>Port</translation></message>
<message><source>User Name     </source><translation>User</translation></message>
<message><source>Pass Word     </source><translation>Password</translation></message>
<message><source>Send Interval </source><translation>Interval</translation></message>
<message><source>Modem SN      </source><translation>Modem's serial number</translation></message>
<message><source>COM Port      </source><translation>COM port</translation></message>
<message><source>Control       </source><translation>Flow control</translation></message>
<message><source>COM Protocal  </source><translation>Protocol</translation></message>
<message><source>Count/hour    </source><translation>Messages an hour</translation></message>
<message><source>Count/Day     </source><translation>Messages a day</translation></message>
<message><source>Same Interval </source><translation>Time between like ones</translation></message>
<message><source>Short Message</source><translation>Short messages</translation></message>
<message><source>Mail Config</source><translation>Mails and short messages</translation></message>
<message><source>CfgdeskTool</source><translation>Cfgdesk Tool</translation></message>
</context>
<context>
<name>QLoginDialog</name>
<message><source>CMS filefolder create failed!</source><translation>The folder CMS can't be created.</translation></message>
<message><source>DMS filefolder create failed!</source><translation>The folder DMS can't be created.</translation></message>
<message><source>MTD filefolder create failed!</source><translation>The folder MTS can't be created.</translation></message>
<message><source>SS filefolder create failed!</source><translation>The folder SS can't be created.</translation></message>
<message><source>VMS filefolder create failed!</source><translation>The folder VMS can't be created.</translation></message>
<message><source>ARS filefolder create failed!</source><translation>The folder ARS can't be created.</translation></message>
<message><source>MGW filefolder create failed!</source><translation>The folder MGW can't be created.</translation></message>
<message><source>ADS filefolder create failed!</source><translation>The folder ADS can't be created.</translation></message>
<message><source>ASC filefolder create failed!</source><translation>The folder ASC can't be created.</translation></message>
<message><source>PES filefolder create failed!</source><translation>The folder PES can't be created.</translation></message>
<message><source>MCD_ALARM filefolder create failed!</source><translation>The folder MCD_ALARM can't be created.</translation></message>
<message><source>MCD_DOOR filefolder create failed!</source><translation>The folder MCD_DOOR can't be created.</translation></message>
<message><source>MCD_POWER filefolder create failed!</source><translation>The folder MCD_POWER can't be created.</translation></message>
<message><source>APPMial filefolder create failed!</source><translation>The folder APPMAIL can't be created.</translation></message>
<message><source>APPSS filefolder create failed!</source><translation>The folder APPSS can't be created.</translation></message>
<message><source>APPSMS filefolder create failed!</source><translation>The folder APPSMS can't be created.</translation></message>
<message><source>APPMATRIX filefolder create failed!</source><translation>The folder APPMATRIX can't be created.</translation></message>
<message><source>Unit filefolder create failed!</source><translation>The folder Util can't be created.</translation></message>
<message><source>ADP filefolder create failed!</source><translation>The folder ADP can't be created.</translation></message>
<message><source>PTS filefolder create failed!</source><translation>The folder PTS can't be created.</translation></message>
<message><source>PicService filefolder create failed!</source><translation>The folder PicService can't be created.</translation></message>
<message><source>PCS filefolder create failed!</source><translation>The folder PCS can't be created.</translation></message>
<message><source>EAS filefolder create failed!</source><translation>The folder EAS can't be created.</translation></message>
<message><source>WEBCLIENT filefolder create failed!</source><translation>The folder WEBCLIENT can't be created.</translation></message>
<message><source>StayupService filefolder create failed!</source><translation>The folder StayupService can't be created.</translation></message>
<message><source>DBScript filefolder create failed!</source><translation>The folder DBScript can't be created.</translation></message>
<message><source>EMap filefolder create failed!</source><translation>The folder EMap can't be created.</translation></message>
<message><source>BindTool filefolder create failed!</source><translation>The folder BindTool can't be created.</translation></message>
<message><source>PCPS filefolder create failed!</source><translation>The folder PCPS can't be created.</translation></message>
<message><source>FileZilla Server filefolder create failed!</source><translation>The folder FileZilla Server can't be created.</translation></message>
<message><source>IEConfig filefolder create failed!</source><translation>The folder IEConfig can't be created.</translation></message>
<message><source>APPSNAP filefolder create failed!</source><translation>The folder APPSNAP can't be created.</translation></message>
<message><source>AlarmPushPath filefolder create failed!</source><translation>The folder APP_AlarmPush can't be created.</translation></message>
<message><source>QrtDMSPath filefolder create failed!</source><translation>The folder QRT_DMS can't be created.</translation></message>
<message><source>QrtFTSPath filefolder create failed!</source><translation>The folder QRT_FTS can't be created.</translation></message>
<message><source>QrtSGSPath filefolder create failed!</source><translation>The folder QRT_SGS can't be created.</translation></message>
<message><source>QrtWebPath filefolder create failed!</source><translation>The folder QRT_WEB can't be created.</translation></message>
</context>
</TS>
