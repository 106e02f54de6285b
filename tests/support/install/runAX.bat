@echo off
cd zezuza
start zezuza.exe -d
