/** Opening at login: the system's own switch, turned on once after the installation and left to the person then. */
import { isFirstTime } from '../../base/first-time.ts';
import { runsFromTemporaryLocation } from '../life/app-bundle.ts';

/** The argument with which Windows starts the application into the tray. */
export const LOGIN_ARGUMENT = '--hidden';

/** With which it opens again for somebody who is there, however it was opened first. */
export function argumentsToReopen(processArguments: readonly string[]): string[] {
  return processArguments.slice(1).filter((argument) => argument !== LOGIN_ARGUMENT);
}

export interface LoginItem {
  get: () => boolean;
  set: (open: boolean) => void;
}

/** The platform's application, as far as it opens at login. */
interface OpensAtLogin {
  getLoginItemSettings: (start: { args?: string[] }) => {
    openAtLogin: boolean;
    /** Only Windows says it: a person can turn off there what an application has turned on. */
    executableWillLaunchAtLogin?: boolean;
  };
  setLoginItemSettings: (item: { openAtLogin: boolean; args?: string[] }) => void;
}

export function loginItemSwitch(app: OpensAtLogin, platform: string): LoginItem {
  const start = platform === 'win32' ? { args: [LOGIN_ARGUMENT] } : {};
  return {
    get() {
      const { openAtLogin, executableWillLaunchAtLogin } = app.getLoginItemSettings(start);
      return openAtLogin && executableWillLaunchAtLogin !== false;
    },
    set: (openAtLogin) => app.setLoginItemSettings({ openAtLogin, ...start }),
  };
}

export interface EnableOnceOptions {
  isPackaged: boolean;
  platform: string;
  /** Where the application's program lies. */
  exePath: string;
  /** Says that this was done. */
  markerPath: string;
  set: LoginItem['set'];
}

/** Answers whether it turned the login item on now. */
export function enableLoginItemOnce({
  isPackaged,
  platform,
  exePath,
  markerPath,
  set,
}: EnableOnceOptions): boolean {
  if (!isPackaged) return false;
  // A copy that isn't in its place yet leaves no mark, and is asked again once it is.
  if (platform === 'darwin' && runsFromTemporaryLocation(exePath)) return false;
  if (!isFirstTime(markerPath)) return false;
  set(true);
  return true;
}

export interface StartOptions {
  platform: string;
  processArguments: readonly string[];
  /** What a Mac says of this start. */
  wasOpenedAtLogin: boolean;
}

export function openedAtLogin({ platform, processArguments, wasOpenedAtLogin }: StartOptions): boolean {
  return platform === 'win32' ? processArguments.includes(LOGIN_ARGUMENT) : wasOpenedAtLogin;
}
