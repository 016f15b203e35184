/**
 * The applications that the settings list for meetings, as the scans teach them: their names, where they lie, and
 * the unknown ones that turn out to hold calls.
 */
import { entryOf } from '../../../base/values/stored-values.ts';
import type { MeetingAppRow, MeetingAppSetting } from '../../meeting-app.ts';
import type { CallEntry } from './call-activity.ts';
import { type AppSettings, appOf, appRows, exeId, identify, settingOf } from './call-apps.ts';
import type { AudioUse } from './mic-usage.ts';

export interface AppListDeps {
  listChanged: (apps: MeetingAppRow[]) => void;
  /** The host keeps the settings, and sends them all back. */
  store: (id: string, setting: MeetingAppSetting) => void;
}

export function createAppList({ listChanged, store }: AppListDeps) {
  let settings: AppSettings = {};
  /** Until the settings have arrived, nobody knows which of the programs heard are new. */
  let heardEarly: Set<string> | undefined = new Set();
  const listing = new Set<string>();
  const seen = new Map<string, string>();
  const names = new Map<string, string>();

  const announce = () => listChanged(appRows(settings, seen, names));
  const isStored = (id: string) => entryOf(settings, id) !== undefined;

  function heardBothWays(id: string): void {
    if (heardEarly) heardEarly.add(id);
    else if (!isStored(id) && !listing.has(id) && settingOf(settings, id) === 'ask') {
      listing.add(id);
      store(id, 'ask');
    }
  }

  /** Whether the list has changed by it. */
  function learn(program: AudioUse): boolean {
    const id = exeId(program.id);
    const isRenamed = program.name !== undefined && program.name !== names.get(id);
    if (program.name !== undefined) names.set(id, program.name);
    if (program.input && program.output) heardBothWays(id);
    const hasMoved =
      program.input && seen.get(id) !== program.id && identify(program, settings, names) !== undefined;
    if (hasMoved) seen.set(id, program.id);
    return hasMoved || (isRenamed && isStored(id));
  }

  return {
    announce,
    setting: (id: string) => settingOf(settings, id),

    setSettings(next: AppSettings): void {
      settings = next;
      for (const id of listing) if (isStored(id)) listing.delete(id);
      const waiting = heardEarly ?? [];
      heardEarly = undefined;
      for (const id of waiting) heardBothWays(id);
      announce();
    },

    add(path: string): void {
      const id = exeId(path);
      if (!id.endsWith('.exe')) return;
      seen.set(id, path);
      store(id, 'always');
    },

    /** Learns from one scan, and gives its programs as the detector reads them. */
    hear(programs: readonly AudioUse[]): CallEntry[] {
      if (programs.map(learn).includes(true)) announce();
      return programs.map((program) => {
        const { input, output, inputEndpoints } = program;
        return { app: appOf(program, settings, names), input, output, inputEndpoints };
      });
    },
  };
}
