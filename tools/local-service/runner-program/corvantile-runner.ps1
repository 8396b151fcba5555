# The runner program of a local service, for Windows: what corvantile-runner.sh is for the others.
$ErrorActionPreference = 'Stop'
$version = '@VERSION@'
$server = '@SERVER@'
$folder = Join-Path $HOME '.corvantile'
$config = Join-Path $folder 'config.yaml'
$task = 'Corvantile Runner'

function Stop-WithReason($reason) {
  [Console]::Error.WriteLine("corvantile-runner: $reason")
  exit 1
}

function Show-Usage {
  [Console]::Error.WriteLine(@"
Usage: corvantile-runner COMMAND
  register --server URL --token TOKEN   register this machine with a token from the application
  login [--server URL]                  register it by signing in with a browser
  run                                   keep it online until it is ended
  service install | start | stop | status | uninstall
                                        run in the background, also after the next sign-in
  --version
"@)
  exit 2
}

function Get-Configured($name) {
  if (-not (Test-Path $config)) { return '' }
  foreach ($line in Get-Content $config) { if ($line -match "^${name}: *(.*)$") { return $Matches[1] } }
  return ''
}

# Gives status (0 without an answer) and body.
function Send-Json($path, $fields) {
  $body = [Text.Encoding]::UTF8.GetBytes(($fields | ConvertTo-Json -Compress -Depth 4))
  try {
    $reply = Invoke-WebRequest -UseBasicParsing -Method Post -Uri "$server$path" -ContentType 'application/json' -Body $body -TimeoutSec 30
    $text = if ($reply.Content -is [byte[]]) { [Text.Encoding]::UTF8.GetString($reply.Content) } else { $reply.Content }
    return @{ status = [int]$reply.StatusCode; body = $text }
  } catch {
    if (-not $_.Exception.Response) { return @{ status = 0; body = "Nothing answers at $server" } }
    $said = "The service answered with status $([int]$_.Exception.Response.StatusCode)"
    if ($_.ErrorDetails -and $_.ErrorDetails.Message) {
      try { $said = ($_.ErrorDetails.Message | ConvertFrom-Json).message } catch { }
    }
    return @{ status = [int]$_.Exception.Response.StatusCode; body = $said }
  }
}

function Get-Machine {
  $arch = if ($env:PROCESSOR_ARCHITECTURE -eq 'ARM64') { 'arm64' } else { 'amd64' }
  $memory = (Get-CimInstance Win32_ComputerSystem).TotalPhysicalMemory
  return @{
    nodeId = [Net.Dns]::GetHostName() -replace '[^\w.-]', '-'
    version = $version
    host = @{ os = 'windows'; arch = $arch; cpu_cores = [Environment]::ProcessorCount; memory = [long]$memory }
  }
}

# What the service answers is this machine's configuration.
function Save-Registration($text) {
  New-Item -ItemType Directory -Force $folder | Out-Null
  [IO.File]::WriteAllText("$config.new", "$text`n")
  Move-Item -Force "$config.new" $config
  Write-Output "This machine is the runner $(Get-Configured 'node_id') of $(Get-Configured 'org_slug')."
}

function Start-Registration($token) {
  if ($token -notmatch '^[\w-]+$') { Stop-WithReason 'Give the registration token that the application shows: --token TOKEN' }
  $reply = Send-Json '/api/v1/runners/register' (@{ token = $token } + (Get-Machine))
  if ($reply.status -ne 200) { Stop-WithReason $reply.body }
  Save-Registration $reply.body
}

function Start-Login {
  $reply = Send-Json '/api/v1/runners/login' (Get-Machine)
  if ($reply.status -ne 200) { Stop-WithReason $reply.body }
  $login = $reply.body | ConvertFrom-Json
  Write-Output "Let this runner in with the application or a browser, at`n  $server$($login.route)"
  do {
    Start-Sleep 2
    $reply = Send-Json '/api/v1/runners/login/result' @{ authKey = $login.authKey }
  } while ($reply.status -eq 202 -or $reply.status -eq 0 -or $reply.status -ge 500)
  if ($reply.status -ne 200) { Stop-WithReason $reply.body }
  Save-Registration $reply.body
}

function Start-Run {
  if (-not (Test-Path $config)) { Stop-WithReason 'This machine is not registered yet: see corvantile-runner register' }
  $script:server = Get-Configured 'server'
  $key = Get-Configured 'key'
  $was = ''
  try {
    while ($true) {
      $reply = Send-Json '/api/v1/runners/presence' @{ key = $key; online = $true }
      if ($reply.status -eq 401) { Stop-WithReason $reply.body }
      $now = "Runner $(Get-Configured 'node_id') is online. Its pods run inside the local service."
      if ($reply.status -lt 200 -or $reply.status -ge 300) { $now = "$($reply.body). Trying again." }
      if ($now -ne $was) { Write-Output $now }
      $was = $now
      Start-Sleep 5
    }
  } finally {
    Send-Json '/api/v1/runners/presence' @{ key = $key; online = $false } | Out-Null
  }
}

# A task of the scheduler, as the application itself sets it up.
function Set-Service($order) {
  switch ($order) {
    'install' {
      $program = Join-Path $PSScriptRoot 'corvantile-runner.cmd'
      $action = New-ScheduledTaskAction -Execute 'conhost.exe' -Argument "--headless `"$program`" run"
      $trigger = New-ScheduledTaskTrigger -AtLogOn -User "$env:USERDOMAIN\$env:USERNAME"
      $settings = New-ScheduledTaskSettingsSet -AllowStartIfOnBatteries -DontStopIfGoingOnBatteries `
        -ExecutionTimeLimit ([TimeSpan]::Zero) -RestartCount 999 -RestartInterval (New-TimeSpan -Minutes 1)
      Register-ScheduledTask -Force -TaskName $task -Action $action -Trigger $trigger -Settings $settings | Out-Null
    }
    'start' {
      Stop-ScheduledTask -TaskName $task
      Start-ScheduledTask -TaskName $task
    }
    'stop' { Stop-ScheduledTask -TaskName $task }
    'status' { Write-Output "$((Get-ScheduledTask -TaskName $task).State)" }
    'uninstall' {
      Stop-ScheduledTask -TaskName $task
      Unregister-ScheduledTask -TaskName $task -Confirm:$false
    }
    default { Show-Usage }
  }
  if ($order -ne 'status') { Write-Output "Done: service $order" }
}

$command = $args[0]
$rest = @($args | Select-Object -Skip 1)
if ($command -eq 'register' -or $command -eq 'login') {
  $token = ''
  for ($at = 0; $at -lt $rest.Count; $at += 2) {
    if ($at + 1 -ge $rest.Count) { Show-Usage }
    switch ($rest[$at]) {
      '--server' { $server = $rest[$at + 1].TrimEnd('/') }
      '--token' { $token = $rest[$at + 1] }
      default { Show-Usage }
    }
  }
  if (-not $server) { Stop-WithReason 'Give the address of the service: --server URL' }
}
switch ($command) {
  '--version' { Write-Output "corvantile-runner $version" }
  'register' { Start-Registration $token }
  'login' { Start-Login }
  'run' { Start-Run }
  'service' { Set-Service $rest[0] }
  default { Show-Usage }
}
