<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN" sourcelanguage="en">
<context>
<name>QLoginDialog</name>
<message><source>QLoginDialog</source><translation>登录</translation></message>
<message><source>Login</source><translation>登录</translation></message>
<message><source>Cfgdesk Tool</source><translation>平台配置工具</translation></message>
<message><source>CfgdeskTool</source><translation>平台配置工具</translation></message>
<message><source>Server IP:</source><translation>服务器地址：</translation></message>
<message><source>Port:</source><translation>端口：</translation></message>
<message><source>Exit</source><translation>退出</translation></message>
<message><source>Exit this system</source><translation>退出本系统</translation></message>
<message><source>IP Can not be Null!</source><translation>请选择服务器地址。</translation></message>
<message><source>Port Can not be Null!</source><translation>请输入端口。</translation></message>
<message><source>IP is Error!</source><translation>服务器地址不正确。</translation></message>
<message><source>Port is Error!</source><translation>端口不正确。</translation></message>
<message><source>PLX net cut down</source><translation>与平台的网络连接已断开。</translation></message>
<message><source>It has another client,now it is exiting,please try it again later!</source><translation>已有其他客户端登录，本次登录已取消，请稍后重试。</translation></message>
</context>
<context>
<name>QWaitDialog</name>
<message><source>QWaitDialog</source><translation>请稍候</translation></message>
<message><source>Please wait</source><translation>请稍候</translation></message>
<message><source>Access %1!</source><translation>正在获取 %1 配置</translation></message>
<message><source>Access All Files!</source><translation>已获取全部配置文件</translation></message>
<message><source>Get Disk List!</source><translation>已获取磁盘列表</translation></message>
<message><source>Login completed!</source><translation>登录完成</translation></message>
<message><source>Net Error!</source><translation>网络错误！</translation></message>
<message><source>Logining</source><translation>正在登录</translation></message>
<message><source>Login Success!</source><translation>登录成功</translation></message>
<message><source>Save Config!</source><translation>保存完成</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Save config error,please check the net or config files</source><translation>保存配置失败，请检查网络或配置文件。</translation></message>
<message><source>The server has not confirmed these files, they may not have arrived. Please save again.</source><translation>服务器没有确认以下文件，它们可能没有送达。请重新保存。</translation></message>
<message><source>All files were sent, but this server doesn't confirm that it has stored them.</source><translation>所有文件均已发送，但该服务器不确认文件是否已保存。</translation></message>
<message><source>The server does not answer.</source><translation>服务器没有应答。</translation></message>
<message><source>The file %1 can't be written: %2</source><translation>无法写入文件 %1：%2</translation></message>
</context>
<context>
<name>QObject</name>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Can not find the server,please start the server!</source><translation>找不到配置服务程序，请先启动它。</translation></message>
</context>
<context>
<name>QCommon</name>
<message><source>Cfgdesk Tool</source><translation>平台配置工具</translation></message>
</context>
<context>
<name>QMessageBox</name>
<message><source>Ok</source><translation>确定</translation></message>
<message><source>Yes</source><translation>是</translation></message>
<message><source>No</source><translation>否</translation></message>
</context>
</TS>
