@echo off
net use Z: \\192.168.1.60\pictures
