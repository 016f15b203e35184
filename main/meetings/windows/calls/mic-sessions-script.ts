/**
 * The scanner: once a second, one line of JSON with every program that has an active audio session.
 *
 * - It travels on the command line as UTF-16 in base64, which Windows ends at 32,767 characters: the script must stay
 *   under 12,000, which is why its interfaces name the members that aren't called by a letter only.
 * - Windows PowerShell compiles C# 5.
 * - Its output is in the console's code page, so everything beyond ASCII is escaped.
 * - A scan that fails prints nothing: an empty list would say that every call has ended.
 */
export const MIC_SESSIONS_SCRIPT = String.raw`
$ProgressPreference = 'SilentlyContinue'
$ErrorActionPreference = 'Stop'
Add-Type -TypeDefinition @'
using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Text;

[ComImport, Guid("BCDE0395-E52F-467C-8E3D-C4579291692E")] class MMDeviceEnumerator {}
[ComImport, Guid("A95664D2-9614-4F35-A746-DE8DB63617E6"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IMMDeviceEnumerator { IMMDeviceCollection EnumAudioEndpoints(int flow, int states); }
[ComImport, Guid("0BD7A1BE-7A1A-44DB-8397-CC5392387B5E"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IMMDeviceCollection { int GetCount(); IMMDevice Item(int index); }
[ComImport, Guid("D666063F-1587-4E43-81F1-B948E807363F"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IMMDevice {
  [PreserveSig] int Activate(ref Guid iid, int contexts, IntPtr options, [MarshalAs(UnmanagedType.IUnknown)] out object made);
  void A();
  [return: MarshalAs(UnmanagedType.LPWStr)] string GetId();
}
[ComImport, Guid("77AA99A0-1BD6-484F-8BC7-2C654C9A9B6F"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IAudioSessionManager2 { void A(); void B(); IAudioSessionEnumerator GetSessionEnumerator(); }
[ComImport, Guid("E2F5BB11-0570-40CA-ACDD-3AA01277DEE8"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IAudioSessionEnumerator { int GetCount(); [return: MarshalAs(UnmanagedType.IUnknown)] object GetSession(int index); }
[ComImport, Guid("BFB7FF88-7239-4FC9-8FA2-07C950BE9C6D"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IAudioSessionControl2 {
  int GetState();
  void A(); void B(); void C(); void D(); void E(); void F(); void G(); void H(); void I(); void J();
  uint GetProcessId();
}

public static class MicSessions {
  const int Render = 0, Capture = 1, Active = 1, AllContexts = 23, Owner = 4, ExStyle = -20, ToolWindow = 0x80, Cloaked = 14;
  const int AUDCLNT_E_DEVICE_INVALIDATED = unchecked((int)0x88890004);
  [StructLayout(LayoutKind.Sequential)] struct Rect { public int Left, Top, Right, Bottom; }
  class App {
    public string Path, Window; public bool Input, Output; public long Area;
    public List<string> Endpoints = new List<string>();
  }
  delegate bool EachWindow(IntPtr window, IntPtr unused);
  [DllImport("user32")] static extern bool EnumWindows(EachWindow each, IntPtr unused);
  [DllImport("user32")] static extern bool IsWindowVisible(IntPtr window);
  [DllImport("user32")] static extern bool IsIconic(IntPtr window);
  [DllImport("user32")] static extern IntPtr GetWindow(IntPtr window, int relation);
  [DllImport("user32")] static extern int GetWindowLong(IntPtr window, int index);
  [DllImport("user32")] static extern uint GetWindowThreadProcessId(IntPtr window, out uint pid);
  [DllImport("user32")] static extern bool GetWindowRect(IntPtr window, out Rect rect);
  [DllImport("user32")] static extern bool SetProcessDpiAwarenessContext(IntPtr context);
  [DllImport("dwmapi")] static extern int DwmGetWindowAttribute(IntPtr window, int attribute, out int value, int size);
  [DllImport("kernel32")] static extern IntPtr OpenProcess(int rights, bool inherit, uint pid);
  [DllImport("kernel32")] static extern bool CloseHandle(IntPtr handle);
  [DllImport("kernel32", CharSet = CharSet.Unicode)]
  static extern bool QueryFullProcessImageName(IntPtr process, int flags, StringBuilder path, ref int size);
  static Dictionary<string, string> names = new Dictionary<string, string>();

  public static void UsePhysicalPixels() {
    try { SetProcessDpiAwarenessContext(new IntPtr(-4)); } catch (EntryPointNotFoundException) {}
  }

  public static string Scan() {
    var apps = new List<App>();
    var microphones = new List<string>();
    var enumerator = (IMMDeviceEnumerator)new MMDeviceEnumerator();
    foreach (int flow in new[] { Render, Capture }) {
      var devices = enumerator.EnumAudioEndpoints(flow, Active);
      for (int i = 0, count = devices.GetCount(); i < count; i++) {
        var device = devices.Item(i);
        string microphone = null;
        if (flow == Capture) {
          microphone = device.GetId();
          if (string.IsNullOrEmpty(microphone)) throw new InvalidOperationException();
          microphones.Add(microphone);
        }
        AddSessions(device, microphone, apps);
      }
    }
    if (apps.Count > 0) AddWindows(apps);
    return "{\"apps\":[" + string.Join(",", apps.ConvertAll<string>(Describe)) + "],\"captureEndpoints\":" + Texts(microphones) + "}";
  }

  static void AddSessions(IMMDevice device, string microphone, List<App> apps) {
    var iid = typeof(IAudioSessionManager2).GUID;
    object manager;
    int result = device.Activate(ref iid, AllContexts, IntPtr.Zero, out manager);
    if (result == AUDCLNT_E_DEVICE_INVALIDATED) Marshal.ThrowExceptionForHR(result);
    if (result < 0) return;
    var sessions = ((IAudioSessionManager2)manager).GetSessionEnumerator();
    for (int i = 0, count = sessions.GetCount(); i < count; i++) {
      var session = (IAudioSessionControl2)sessions.GetSession(i);
      string path = session.GetState() == Active ? PathOf(session.GetProcessId()) : null;
      if (path == null) continue;
      var app = apps.Find(each => each.Path == path);
      if (app == null) apps.Add(app = new App { Path = path });
      if (microphone == null) { app.Output = true; continue; }
      app.Input = true;
      if (!app.Endpoints.Contains(microphone)) app.Endpoints.Add(microphone);
    }
  }

  static void AddWindows(List<App> apps) {
    var paths = new Dictionary<uint, string>();
    EnumWindows((window, unused) => {
      int cloaked; uint pid; Rect at;
      if (!IsWindowVisible(window) || IsIconic(window) || GetWindow(window, Owner) != IntPtr.Zero) return true;
      if ((GetWindowLong(window, ExStyle) & ToolWindow) != 0) return true;
      if (DwmGetWindowAttribute(window, Cloaked, out cloaked, 4) == 0 && cloaked != 0) return true;
      GetWindowThreadProcessId(window, out pid);
      if (!paths.ContainsKey(pid)) paths[pid] = PathOf(pid);
      string path = paths[pid];
      var app = apps.Find(each => each.Path == path);
      if (app == null || !GetWindowRect(window, out at)) return true;
      int width = at.Right - at.Left, height = at.Bottom - at.Top;
      if (width <= 0 || height <= 0 || (long)width * height <= app.Area) return true;
      app.Area = (long)width * height;
      app.Window = string.Format(System.Globalization.CultureInfo.InvariantCulture, "[{0},{1},{2},{3}]", at.Left, at.Top, width, height);
      return true;
    }, IntPtr.Zero);
  }

  static string PathOf(uint pid) {
    IntPtr process = pid == 0 ? IntPtr.Zero : OpenProcess(0x1000, false, pid);
    if (process == IntPtr.Zero) return null;
    try {
      int size = 1024;
      var path = new StringBuilder(size);
      return QueryFullProcessImageName(process, 0, path, ref size) && size > 0 ? path.ToString() : null;
    } finally { CloseHandle(process); }
  }

  static string NameOf(string path) {
    if (names.ContainsKey(path)) return names[path];
    string name = null;
    try {
      var version = FileVersionInfo.GetVersionInfo(path);
      name = string.IsNullOrWhiteSpace(version.FileDescription) ? version.ProductName : version.FileDescription;
    } catch (Exception) {}
    return names[path] = string.IsNullOrWhiteSpace(name) ? null : name.Trim();
  }

  static string Describe(App app) {
    return "{\"path\":" + Quote(app.Path) + ",\"name\":" + Quote(NameOf(app.Path))
      + ",\"input\":" + (app.Input ? "true" : "false") + ",\"output\":" + (app.Output ? "true" : "false")
      + (app.Endpoints.Count > 0 ? ",\"inputEndpoints\":" + Texts(app.Endpoints) : "")
      + (app.Window != null ? ",\"window\":" + app.Window : "") + "}";
  }

  static string Texts(List<string> texts) { return "[" + string.Join(",", texts.ConvertAll<string>(Quote)) + "]"; }

  static string Quote(string text) {
    if (text == null) return "null";
    var quoted = new StringBuilder("\"");
    foreach (char c in text) {
      if (c == '"' || c == '\\') quoted.Append('\\').Append(c);
      else if (c < ' ' || c > '~') quoted.Append('\\').Append('u').Append(((int)c).ToString("x4"));
      else quoted.Append(c);
    }
    return quoted.Append('"').ToString();
  }
}
'@
[MicSessions]::UsePhysicalPixels()
$parent = [int]$env:NORIVA_PARENT_PID
while (Get-Process -Id $parent -ErrorAction SilentlyContinue) {
  try {
    [Console]::Out.WriteLine([MicSessions]::Scan())
    [Console]::Out.Flush()
  } catch {}
  Start-Sleep -Seconds 1
}
`;
