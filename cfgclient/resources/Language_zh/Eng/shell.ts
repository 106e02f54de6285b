<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
<name>QLoginDialog</name>
<message><source>QLoginDialog</source><translation>Login</translation></message>
<message><source>CfgdeskTool</source><translation>Cfgdesk Tool</translation></message>
<message><source>Exit this system</source><translation>Leave the program</translation></message>
<message><source>IP Can not be Null!</source><translation>Please choose the server address.</translation></message>
<message><source>Port Can not be Null!</source><translation>Please enter the port.</translation></message>
<message><source>IP is Error!</source><translation>The server address is not correct.</translation></message>
<message><source>Port is Error!</source><translation>The port is not correct.</translation></message>
<message><source>PLX net cut down</source><translation>The connection to the platform was lost.</translation></message>
<message><source>It has another client,now it is exiting,please try it again later!</source><translation>Another client is logged in. Please try again later.</translation></message>
</context>
<context>
<name>QWaitDialog</name>
<message><source>QWaitDialog</source><translation>Please wait</translation></message>
<message><source>Access %1!</source><translation>Fetching the %1 configuration</translation></message>
<message><source>Access All Files!</source><translation>All configuration files are here</translation></message>
<message><source>Get Disk List!</source><translation>The disk list is here</translation></message>
<message><source>Login completed!</source><translation>Login completed</translation></message>
<message><source>Net Error!</source><translation>Network error!</translation></message>
<message><source>Logining</source><translation>Logging in</translation></message>
<message><source>Login Success!</source><translation>Logged in</translation></message>
<message><source>Save Config!</source><translation>Saved</translation></message>
<message><source>Save config error,please check the net or config files</source><translation>The configuration was not saved. Please check the network and the configuration files.</translation></message>
</context>
<context>
<name>QObject</name>
<message><source>Can not find the server,please start the server!</source><translation>The configuration agent was not found. Please start it.</translation></message>
</context>
<context>
<name>QMessageBox</name>
<message><source>Ok</source><translation>OK</translation></message>
</context>
</TS>
