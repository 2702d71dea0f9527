@set QORV_NET_SERVER=localhost:5599
@start "" "%~dp0vantrel.exe"
