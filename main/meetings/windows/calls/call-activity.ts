/** What each program has been doing with sound, from scan to scan, and when that amounts to a call. */
import type { MeetingAppSetting } from '../../meeting-app.ts';
import type { CallApp } from './call-apps.ts';

/** A call that comes back within this time is the same call. */
export const GRACE_MS = 5_000;

export interface CallEntry {
  app: CallApp;
  input: boolean;
  output: boolean;
  inputEndpoints?: string[];
}

export interface CallActivity {
  app: CallApp;
  input: boolean;
  /** It has recorded and played at one scan. */
  twoWay: boolean;
  inputEndpoints?: string[];
  /** When its microphone first opened, and what was set for it then. */
  since?: number;
  setting?: MeetingAppSetting;
  /** It was offered as a second call already. */
  askedAbout?: boolean;
}

export type Call = CallActivity & { since: number };

export function createActivities(setting: (id: string) => MeetingAppSetting) {
  const active = new Map<string, CallActivity>();
  const recentlyStopped = new Map<string, { activity: CallActivity; stoppedAt: number }>();

  return {
    isActive: (id: string) => active.has(id),
    activeIds: () => [...active.keys()],

    /** Those that count as calls, the oldest first. */
    calls: (): Call[] =>
      [...active.values()]
        .filter(isCall)
        .sort((one, other) => one.since - other.since || one.app.id.localeCompare(other.app.id)),

    expire(now: number): void {
      for (const [id, { stoppedAt }] of recentlyStopped) {
        if (now - stoppedAt > GRACE_MS) recentlyStopped.delete(id);
      }
    },

    /** Gives those that a scan no longer shows. */
    stopAllBut(heard: ReadonlyMap<string, CallEntry>, now: number): CallActivity[] {
      const stopped = [...active.values()].filter(({ app }) => !heard.has(app.id));
      for (const activity of stopped) {
        active.delete(activity.app.id);
        recentlyStopped.set(activity.app.id, { activity, stoppedAt: now });
      }
      return stopped;
    },

    hear({ app, input, output, inputEndpoints }: CallEntry, now: number) {
      const appeared = !active.has(app.id);
      const earlier = active.get(app.id) ?? recentlyStopped.get(app.id)?.activity;
      const activity: CallActivity = { twoWay: false, ...earlier, app, input };
      if (input) activity.inputEndpoints = inputEndpoints;
      if (input && output) activity.twoWay = true;
      const opened = input && activity.since === undefined;
      if (opened) {
        activity.since = now;
        activity.setting = setting(app.id);
      }
      recentlyStopped.delete(app.id);
      active.set(app.id, activity);
      return { activity, appeared, opened };
    },

    clear(): void {
      active.clear();
      recentlyStopped.clear();
    },
  };
}

/** One entry for each program, however many copies of it run. A browser that only plays is somebody's music. */
export function mergeEntries(entries: readonly CallEntry[]): Map<string, CallEntry> {
  const merged = new Map<string, CallEntry>();
  for (const { app, input, output, inputEndpoints = [] } of entries) {
    const earlier = merged.get(app.id);
    merged.set(app.id, {
      app,
      input: input || earlier?.input === true,
      output: output || earlier?.output === true,
      inputEndpoints: [...(earlier?.inputEndpoints ?? []), ...inputEndpoints],
    });
  }
  for (const [id, { app, input, output }] of merged) {
    if (!input && (app.kind === 'browser' || !output)) merged.delete(id);
  }
  return merged;
}

function isCall(activity: CallActivity): activity is Call {
  const { app, input, twoWay, since, setting } = activity;
  if (since === undefined || (app.kind === 'browser' && !input)) return false;
  return setting === 'always' || (setting === 'ask' && twoWay);
}
