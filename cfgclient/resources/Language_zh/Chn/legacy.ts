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
</context>
</TS>
