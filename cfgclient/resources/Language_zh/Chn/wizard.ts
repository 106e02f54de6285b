<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN" sourcelanguage="en">
<context>
<name>QConfigWizardDialog</name>
<message><source>QConfigWizardDialog</source><translation>配置向导</translation></message>
<message><source>Back</source><translation>上一步</translation></message>
<message><source>Next</source><translation>下一步</translation></message>
<message><source>Cancel</source><translation>取消</translation></message>
<message><source>Finish</source><translation>完成</translation></message>
<message><source>CfgdeskTool</source><translation>平台配置工具</translation></message>
<message><source>DB Server port must between 1024 and 65535!</source><translation>数据库服务器端口必须在 1024 和 65535 之间。</translation></message>
</context>
<context>
<name>QIntroductionDialog</name>
<message><source>QIntroductionDialog</source><translation>简介</translation></message>
<message><source>&lt;!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.0//EN" "http://www.w3.org/TR/REC-html40/strict.dtd"&gt;
&lt;html&gt;&lt;head&gt;&lt;meta name="qrichtext" content="1" /&gt;&lt;style type="text/css"&gt;
p, li { white-space: pre-wrap; }
&lt;/style&gt;&lt;/head&gt;&lt;body style=" font-family:'SimSun'; font-size:9pt; font-weight:400; font-style:normal;"&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:12pt; font-weight:600;"&gt;Welcome to the Configuration Wizard！&lt;/span&gt;&lt;/p&gt;
&lt;p style="-qt-paragraph-type:empty; margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px; font-family:'宋体'; font-size:14pt;"&gt;&lt;br /&gt;&lt;/p&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:10pt;"&gt;This wizard will guide you through the necessary configuration for platform services.Mainly including master/slave mode selection, internal/external network, database and disk storage configruation.&lt;/span&gt;&lt;/p&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:10pt;"&gt;TIP: If the platform service install with master mode, then it can be configured as master or slave mode; &lt;/span&gt;&lt;/p&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:10pt;"&gt;otherwise, it can only be configured as slave mode. &lt;/span&gt;&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</source><translation>&lt;p align="center"&gt;&lt;b&gt;&lt;span style="font-size:16px"&gt;欢迎使用配置向导&lt;/span&gt;&lt;/b&gt;&lt;/p&gt;&lt;p&gt;本向导引导您完成平台服务所需的配置，主要包括主、子平台模式，内外网，磁盘存储和数据库。&lt;/p&gt;&lt;p&gt;提示：以主平台模式安装的平台可以配置为主平台或子平台，否则只能配置为子平台。&lt;/p&gt;</translation></message>
<message><source>LoginTip</source><translation>登录提示</translation></message>
</context>
<context>
<name>QModeConfigDialog</name>
<message><source>QModeConfigDialog</source><translation>平台模式</translation></message>
<message><source>Mode Config</source><translation>模式配置</translation></message>
<message><source>Main Mode</source><translation>主平台</translation></message>
<message><source>Sub Mode</source><translation>子平台</translation></message>
<message><source>Auto Start?</source><translation>开机自动启动</translation></message>
<message><source>Show Console?</source><translation>显示控制台窗口</translation></message>
<message><source>IP:</source><translation>CMS IP：</translation></message>
<message><source>CMS Port:</source><translation>CMS 端口：</translation></message>
<message><source>MTS ID:</source><translation>MTS ID：</translation></message>
<message><source>SS ID:</source><translation>SS ID：</translation></message>
<message><source>DMS ID:</source><translation>DMS ID：</translation></message>
<message><source>ARS ID:</source><translation>ARS ID：</translation></message>
<message><source>PCPS ID:</source><translation>PCPS ID：</translation></message>
<message><source>PES ID:</source><translation>PES ID：</translation></message>
<message><source>SNAP ID:</source><translation>SNAP ID：</translation></message>
<message><source>VMS ID:</source><translation>VMS ID：</translation></message>
<message><source>ADS ID:</source><translation>ADS ID：</translation></message>
<message><source>APPSS ID:</source><translation>APPSS ID：</translation></message>
<message><source>APPSMS ID:</source><translation>APPSMS ID：</translation></message>
<message><source>APPMail ID:</source><translation>APPMail ID：</translation></message>
<message><source>APPMatrix ID:</source><translation>APPMatrix ID：</translation></message>
<message><source>MCD_ALARM ID:</source><translation>报警主机 ID：</translation></message>
<message><source>MCD_DOOR ID:</source><translation>门禁 ID：</translation></message>
<message><source>MCD_POWER ID:</source><translation>动环 ID：</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>CMSIP can't be 0 or empty.</source><translation>请输入 CMS 的 IP 地址。</translation></message>
<message><source>ID can't be 0 or empty.</source><translation>ID 不能为空或 0。</translation></message>
<message><source>ID conflicts.</source><translation>有两个 ID 相同。</translation></message>
<message><source>Can not find runAX.bat.</source><translation>找不到启动脚本 runAX.bat。</translation></message>
</context>
<context>
<name>QIpAddrConfigDialog</name>
<message><source>QIpAddrConfigDialog</source><translation>地址和端口</translation></message>
<message><source>I/External NetWork Config</source><translation>内外网配置</translation></message>
<message><source>Support I/External NetWork?</source><translation>平台同时支持内网和外网</translation></message>
<message><source>Addr Info</source><translation>服务器地址</translation></message>
<message><source>Server IP1:</source><translation>服务器 IP1：</translation></message>
<message><source>Server IP2:</source><translation>服务器 IP2：</translation></message>
<message><source>Server IP3:</source><translation>服务器 IP3：</translation></message>
<message><source>Server IP4:</source><translation>服务器 IP4：</translation></message>
<message><source>(Must fill in)</source><translation>（必填）</translation></message>
<message><source>Port Info</source><translation>端口信息</translation></message>
<message><source>DMS Port:</source><translation>DMS 端口：</translation></message>
<message><source>MTS Port:</source><translation>MTS 端口：</translation></message>
<message><source>SS Port:</source><translation>SS 端口：</translation></message>
<message><source>PES Port:</source><translation>PES 端口：</translation></message>
<message><source>ASC Port:</source><translation>ASC 端口：</translation></message>
<message><source>ADP Port:</source><translation>ADP 端口：</translation></message>
<message><source>ADS Port:</source><translation>ADS 端口：</translation></message>
<message><source>MGW Port:</source><translation>MGW 端口：</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Please Input the Ip1 Address</source><translation>请选择服务器 IP1。</translation></message>
<message><source>Please check the IP1 Address,whether it is right.</source><translation>服务器 IP1 不正确。</translation></message>
<message><source>Port is in used.</source><translation>有两个端口相同，或有端口未填写。</translation></message>
<message><source>CfgdeskTool</source><translation>平台配置工具</translation></message>
<message><source>port must between 1024 and 65535!</source><translation>端口必须在 1024 和 65535 之间。</translation></message>
</context>
<context>
<name>QDiskConfigDialog</name>
<message><source>QDiskConfigDialog</source><translation>磁盘</translation></message>
<message><source>DiskConfig</source><translation>磁盘配置</translation></message>
<message><source>Store Type</source><translation>存储类型</translation></message>
<message><source>SS StoreType:</source><translation>SS 存储类型：</translation></message>
<message><source>SS_Store</source><translation>TXVD 存储</translation></message>
<message><source>SS_CloudStore</source><translation>云存储</translation></message>
<message><source>ISCSI Disk</source><translation>iSCSI 磁盘</translation></message>
<message><source>Add</source><translation>添加</translation></message>
<message><source>Delete</source><translation>删除</translation></message>
<message><source>CreateISCSIDisk</source><translation>连接并格式化</translation></message>
<message><source>TXVD Disk</source><translation>虚拟磁盘</translation></message>
<message><source>CreateVirtualDisk</source><translation>创建磁盘文件</translation></message>
<message><source>SS Cloud Config</source><translation>云存储登录</translation></message>
<message><source>IP Info:</source><translation>IP：</translation></message>
<message><source>Port:</source><translation>端口：</translation></message>
<message><source>UserName:</source><translation>用户名：</translation></message>
<message><source>Password:</source><translation>密码：</translation></message>
<message><source>Addr</source><translation>地址</translation></message>
<message><source>UserName</source><translation>用户名</translation></message>
<message><source>Password</source><translation>密码</translation></message>
<message><source>TXVD Files</source><translation>磁盘文件</translation></message>
<message><source>Size</source><translation>大小（GB）</translation></message>
<message><source>1 - TXVD Store</source><translation>1 - TXVD 存储</translation></message>
<message><source>2 - Cloud Store</source><translation>2 - 云存储</translation></message>
<message><source>Cfgdesk Tool</source><translation>平台配置工具</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Please select a item!</source><translation>请先选择一项。</translation></message>
<message><source>The ISCSI Disk is existed!</source><translation>该 iSCSI 地址已在列表中。</translation></message>
<message><source>echo Prepare to add IPSAN disk.</source><translation>echo 正在添加 iSCSI 磁盘。</translation></message>
<message><source>echo Prepare to list the disk info, Please check the add status.</source><translation>echo 正在列出磁盘信息，请检查上面的添加结果。</translation></message>
<message><source>echo list disk info finished.</source><translation>echo 磁盘信息已列出。</translation></message>
<message><source>echo Prepare to create virtual disk</source><translation>echo 正在创建虚拟磁盘。</translation></message>
<message><source>echo Prepare to format the virtual disk, Please check the createDisk status, whether it is Virtual disk create successfully.</source><translation>echo 正在格式化虚拟磁盘，请检查上面的创建结果。</translation></message>
<message><source>echo Format the virtual disk finished, Please check the status, whether it is Format TXVD successfully.</source><translation>echo 操作完成，请检查上面的格式化结果。</translation></message>
<message><source>Save as...</source><translation>虚拟磁盘文件</translation></message>
<message><source>TXVD Files (*.tvd)</source><translation>虚拟磁盘 (*.tvd)</translation></message>
<message><source>The folder path is existed in the tableview!</source><translation>该文件已在列表中。</translation></message>
<message><source>The size of disk file must larger than 10G!</source><translation>虚拟磁盘至少需要 10 GB。</translation></message>
<message><source>The File is exit!</source><translation>该文件已存在。</translation></message>
<message><source>The tvd file is not exist,please create it!</source><translation>有虚拟磁盘文件不存在，请先创建。</translation></message>
</context>
<context>
<name>QISCSIDiskConfigDialog</name>
<message><source>QISCSIDiskConfigDialog</source><translation>iSCSI 磁盘</translation></message>
<message><source>ISCSIDiskConfigDialog</source><translation>添加 iSCSI 磁盘</translation></message>
<message><source>ISCSI Info</source><translation>地址和登录信息</translation></message>
<message><source>IP Info:</source><translation>IP：</translation></message>
<message><source>Port:</source><translation>端口：</translation></message>
<message><source>UserName:</source><translation>用户名：</translation></message>
<message><source>Password:</source><translation>密码：</translation></message>
<message><source>OK</source><translation>确定</translation></message>
<message><source>Cancel</source><translation>取消</translation></message>
</context>
<context>
<name>QDisksizeConfigDialog</name>
<message><source>QDisksizeConfigDialog</source><translation>磁盘大小</translation></message>
<message><source>DisksizeConfigDialog</source><translation>新建虚拟磁盘</translation></message>
<message><source>Disk Size</source><translation>磁盘大小</translation></message>
<message><source>Disk Size:</source><translation>大小：</translation></message>
<message><source>G</source><translation>GB</translation></message>
<message><source>OK</source><translation>确定</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Please input the size infto.</source><translation>请输入磁盘大小。</translation></message>
<message><source>The minimum size is 10G.</source><translation>磁盘至少需要 10 GB。</translation></message>
<message><source>The space is larger then total space.</source><translation>可用空间不足。</translation></message>
</context>
<context>
<name>QISCSIFormatDialog</name>
<message><source>QISCSIFormatDialog</source><translation>格式化磁盘</translation></message>
<message><source>ISCSIFormatDialog</source><translation>格式化磁盘</translation></message>
<message><source>Available Disk</source><translation>可用磁盘</translation></message>
<message><source>To Format Disk</source><translation>待格式化磁盘</translation></message>
<message><source>TXVD Disk</source><translation>TXVD 磁盘</translation></message>
<message><source>Add</source><translation>添加</translation></message>
<message><source>Delete</source><translation>移除</translation></message>
<message><source>Format</source><translation>格式化</translation></message>
<message><source>OK</source><translation>关闭</translation></message>
<message><source>Disk File</source><translation>磁盘</translation></message>
<message><source>TargetDisk File</source><translation>目标路径</translation></message>
<message><source>Size</source><translation>大小</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Cfgdesk Tool</source><translation>平台配置工具</translation></message>
<message><source>The disk path is existed!</source><translation>该磁盘已被选择。</translation></message>
<message><source>Please select a item!</source><translation>请先选择一项。</translation></message>
<message><source>Please add the disk to format!</source><translation>请先添加要格式化的磁盘。</translation></message>
<message><source>Are you sure to format the disk ,if you choose yes ,you will lose all data?</source><translation>确定要格式化这些磁盘吗？磁盘上的全部数据都会丢失。</translation></message>
<message><source>echo Prepare to Format IPSAN disk</source><translation>echo 正在格式化 iSCSI 磁盘。</translation></message>
<message><source>echo format disk finished.</source><translation>echo 磁盘格式化结束。</translation></message>
</context>
<context>
<name>ToolScript</name>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>A name or password holds a quotation mark or a line break, which the virtual-disk tool can't be given.</source><translation>名称或密码中含有引号或换行，无法传给虚拟磁盘工具。</translation></message>
<message><source>The file %1 can't be written.</source><translation>无法写入文件 %1。</translation></message>
</context>
<context>
<name>QFTPConfigDialog</name>
<message><source>QFTPConfigDialog</source><translation>FTP 目录</translation></message>
<message><source>FTP Path</source><translation>FTP 目录</translation></message>
<message><source>Alarm Pic Saving Path:</source><translation>报警图片目录：</translation></message>
<message><source>Tag Video Saving Path:</source><translation>标签录像目录：</translation></message>
<message><source>Finance Path:</source><translation>金融目录：</translation></message>
</context>
<context>
<name>QDataBaseConfigDialog</name>
<message><source>QDataBaseConfigDialog</source><translation>数据库</translation></message>
<message><source>   DBConfig</source><translation>数据库配置</translation></message>
<message><source>DataBaseType:</source><translation>数据库类型：</translation></message>
<message><source>DataBaseName:</source><translation>数据库名称：</translation></message>
<message><source>DataBaseUser:</source><translation>用户：</translation></message>
<message><source>DataBasePwd:</source><translation>密码：</translation></message>
<message><source>DataBaseIP:</source><translation>服务器 IP：</translation></message>
<message><source>DataBasePort:</source><translation>端口：</translation></message>
</context>
</TS>
