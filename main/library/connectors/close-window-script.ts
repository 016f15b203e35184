/**
 * PowerShell that asks the authorization browser's window to close, once it is sure that the process id is still that
 * browser's. The paths come in the environment and never stand in the text: PowerShell also ends a quoted string at
 * typographic quotes, as in a user folder named "O’Neil".
 */
export const CLOSE_WINDOW_SCRIPT = `
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
Add-Type -Namespace Noriva -Name Window -MemberDefinition '[DllImport("user32.dll")] public static extern bool PostMessage(IntPtr window, uint message, IntPtr wParam, IntPtr lParam);'
$browserId = [int]$env:NORIVA_BROWSER_PID
$until = (Get-Date).AddSeconds(5)
while ((Get-Date) -lt $until) {
  $described = Get-CimInstance Win32_Process -Filter "ProcessId = $browserId"
  $running = Get-Process -Id $browserId -ErrorAction SilentlyContinue
  if (-not $described -or -not $running) { exit 0 }
  if ($described.ExecutablePath -ine $env:NORIVA_BROWSER_PATH -or -not "$($described.CommandLine)".Contains($env:NORIVA_BROWSER_PROFILE)) {
    throw 'Authorization browser ownership changed'
  }
  if ($running.MainWindowHandle -ne [IntPtr]::Zero) {
    if ([Noriva.Window]::PostMessage($running.MainWindowHandle, 0x0010, [IntPtr]::Zero, [IntPtr]::Zero)) { exit 0 }
    throw 'Authorization window could not close'
  }
  Start-Sleep -Milliseconds 100
}
throw 'Authorization window did not become available'
`;
