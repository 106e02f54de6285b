<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN" sourcelanguage="en">
<context>
<name>QConfigWizardVotaDlg</name>
<message><source>Dialog</source><translation>识别服务器</translation></message>
<message><source>VotaWizard</source><translation>识别服务器</translation></message>
<message><source>IP:</source><translation>地址：</translation></message>
<message><source>Port:</source><translation>端口：</translation></message>
<message><source>OK</source><translation>确定</translation></message>
<message><source>Cancel</source><translation>取消</translation></message>
<message><source>Notice</source><translation>提示</translation></message>
<message><source>Ip or Port is empty, continue saving param to loacl!</source><translation>地址或端口为空，服务器配置不会改变。是否继续？</translation></message>
</context>
</TS>
