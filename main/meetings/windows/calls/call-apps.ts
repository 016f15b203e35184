/** Which program is which on Windows, and what happens when it begins a call unless the person said otherwise. */
import { entryOf } from '../../../base/values/stored-values.ts';
import type { MeetingAppRow, MeetingAppSetting } from '../../meeting-app.ts';

export interface CallApp {
  /** The file name of its executable, in lower case. */
  id: string;
  name: string;
  kind: 'native' | 'browser';
  path: string;
}

export type AppSettings = Readonly<Record<string, MeetingAppSetting>>;
type ById = ReadonlyMap<string, string>;
type ListedApp = Omit<CallApp, 'path'>;

/** A program as the scan names it: `id` is the full path of its executable. */
interface Scanned {
  id: string;
  name?: string;
}

const KNOWN: readonly ListedApp[] = [
  { id: 'zoom.exe', name: 'Zoom', kind: 'native' },
  { id: 'ms-teams.exe', name: 'Microsoft Teams', kind: 'native' },
  { id: 'teams.exe', name: 'Microsoft Teams (classic)', kind: 'native' },
  { id: 'slack.exe', name: 'Slack', kind: 'native' },
  { id: 'ciscocollabhost.exe', name: 'Webex', kind: 'native' },
  { id: 'chrome.exe', name: 'Google Chrome', kind: 'browser' },
  { id: 'msedge.exe', name: 'Microsoft Edge', kind: 'browser' },
  { id: 'firefox.exe', name: 'Firefox', kind: 'browser' },
  { id: 'brave.exe', name: 'Brave', kind: 'browser' },
  { id: 'opera.exe', name: 'Opera', kind: 'browser' },
  { id: 'vivaldi.exe', name: 'Vivaldi', kind: 'browser' },
  { id: 'arc.exe', name: 'Arc', kind: 'browser' },
];

/** Programs that hold the microphone without being on a call. */
const DICTATION_APPS = ['wispr flow.exe', 'wispr flow helper.exe', 'superwhisper.exe'];

export function exeId(path: string): string {
  const slashed = path.replaceAll('\\', '/');
  return slashed.slice(slashed.lastIndexOf('/') + 1).toLowerCase();
}

export function settingOf(settings: AppSettings, id: string): MeetingAppSetting {
  const stored = entryOf(settings, id);
  if (stored) return stored;
  if (isKnown(id)) return 'always';
  return DICTATION_APPS.includes(id) ? 'never' : 'ask';
}

/** Which application a program is; nothing for one that is neither known nor in the person's list. */
export function identify({ id: path }: Scanned, settings: AppSettings, names: ById): CallApp | undefined {
  const id = exeId(path);
  const listed = [...KNOWN, ...addedApps(settings, names)].find((app) => app.id === id);
  return listed && { ...listed, path };
}

export function appOf(program: Scanned, settings: AppSettings, names: ById): CallApp {
  const id = exeId(program.id);
  return (
    identify(program, settings, names) ?? {
      id,
      name: program.name ?? withoutExtension(id),
      kind: 'native',
      path: program.id,
    }
  );
}

export function appRows(settings: AppSettings, paths: ById, names: ById): MeetingAppRow[] {
  const rowsOf = (apps: readonly ListedApp[], group: MeetingAppRow['group']) =>
    apps.map(({ id, name, kind }) => ({
      bundleId: id,
      name,
      path: paths.get(id) ?? null,
      kind,
      group,
      setting: settingOf(settings, id),
    }));
  return [...rowsOf(KNOWN, 'meeting'), ...rowsOf(addedApps(settings, names), 'other')];
}

function addedApps(settings: AppSettings, names: ById): ListedApp[] {
  return Object.keys(settings)
    .filter((id) => id.endsWith('.exe') && !isKnown(id))
    .sort()
    .map((id) => ({ id, name: names.get(id) ?? withoutExtension(id), kind: 'native' }));
}

function isKnown(id: string): boolean {
  return KNOWN.some((app) => app.id === id);
}

function withoutExtension(id: string): string {
  return id.replace(/\.exe$/, '');
}
