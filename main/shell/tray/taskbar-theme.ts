/** Whether the Windows taskbar is dark or light, which the system tells nobody who doesn't look for it. */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { registryTool } from '../system-clock.ts';

const PERSONALIZATION = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Themes\Personalize`;
const VALUE = 'SystemUsesLightTheme';
const ANSWER = /^\s*SystemUsesLightTheme\s+REG_DWORD\s+0x([01])\s*$/im;

const runProgram = promisify(execFile);

export async function readTaskbarDark(signal: AbortSignal): Promise<boolean> {
  if (!process.env.SystemRoot) throw new Error('SystemRoot is unavailable');
  const { stdout } = await runProgram(registryTool(), ['query', PERSONALIZATION, '/v', VALUE], {
    encoding: 'utf8',
    timeout: 5000,
    maxBuffer: 16 * 1024,
    windowsHide: true,
    signal,
  });
  const light = ANSWER.exec(stdout)?.[1];
  if (light === undefined) throw new Error('Windows did not report its taskbar theme');
  return light === '0';
}

/** What Windows sends to every window after a change of settings, and of the theme. */
const SETTING_CHANGED = 26;
const THEME_CHANGED = 794;

export interface TaskbarThemeWatch {
  /** Hears what Windows tells its windows. The watch ends with it. */
  window: {
    hookWindowMessage(message: number, listener: () => void): unknown;
    once(event: 'closed', listener: () => void): unknown;
  };
  /** Told the first value, and then each that differs. */
  changed: (dark: boolean) => void;
  failed: (failure: unknown) => void;
  read?: (signal: AbortSignal) => Promise<boolean>;
}

export function watchWindowsTrayTheme({
  window,
  changed,
  failed,
  read = readTaskbarDark,
}: TaskbarThemeWatch): void {
  const ended = new AbortController();
  let pending = false;
  let reading = false;
  let reported: boolean | undefined;

  async function refresh(): Promise<void> {
    pending = true;
    if (reading) return;
    reading = true;
    while (pending && !ended.signal.aborted) {
      pending = false;
      await readOnce();
    }
    reading = false;
  }

  /** What was read before the latest change may be wrong already. */
  async function readOnce(): Promise<void> {
    const isOvertaken = () => pending || ended.signal.aborted;
    try {
      const dark = await read(ended.signal);
      if (isOvertaken() || dark === reported) return;
      reported = dark;
      changed(dark);
    } catch (failure) {
      if (!isOvertaken()) failed(failure);
    }
  }

  window.hookWindowMessage(SETTING_CHANGED, refresh);
  window.hookWindowMessage(THEME_CHANGED, refresh);
  window.once('closed', () => ended.abort());
  void refresh();
}
