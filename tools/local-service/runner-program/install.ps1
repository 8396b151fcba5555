# Installs the runner program of a local service for the signed-in user, and lets the shell find it.
$ErrorActionPreference = 'Stop'
$target = if ($env:CORVANTILE_BIN) { $env:CORVANTILE_BIN } else { Join-Path $env:LOCALAPPDATA 'Corvantile\bin' }
New-Item -ItemType Directory -Force $target | Out-Null
# The program has another name than its command: PowerShell would run it before the command, which most machines refuse.
[IO.File]::WriteAllText((Join-Path $target 'runner-program.ps1'), @'
@PROGRAM@
'@)
[IO.File]::WriteAllText((Join-Path $target 'corvantile-runner.cmd'), "@powershell.exe -NoProfile -ExecutionPolicy Bypass -File `"%~dp0runner-program.ps1`" %*`r`n")
$known = [Environment]::GetEnvironmentVariable('Path', 'User')
if (($known -split ';') -notcontains $target) {
  [Environment]::SetEnvironmentVariable('Path', "$target;$known", 'User')
}
if (($env:Path -split ';') -notcontains $target) { $env:Path = "$target;$env:Path" }
Write-Output "Installed $target\corvantile-runner.cmd"
