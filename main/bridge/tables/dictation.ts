/*
 * Declares the requests that run dictation, read and change its settings, ask for permissions and
 * work with past dictations. `start`, `stop`, `cancel` and `undo` answer nothing: a page follows
 * the effect through the `dictation.onState` event and uses `getState` for the state at its
 * opening. The history has an event of its own that carries no data, so a page has to call
 * `history.list` again to see what changed.
 */
import type {
  DictationHistoryRow,
  HistoryPage,
  HistoryQuery,
  ReplayTarget,
} from '../../dictation/dictation-history.ts';
import type { DictationPermission, DictationPermissions } from '../../dictation/dictation-permissions.ts';
import type { DictationPrefs } from '../../dictation/dictation-prefs.ts';
import type { DictationSettings, PrefsChanged } from '../../dictation/dictation-settings.ts';
import type { DictationState } from '../../dictation/dictation-state.ts';
import type { RingAction } from '../../dictation/ring-settings.ts';
import { request } from './operation.ts';

/**
 * `setPrefs` takes a partial record, so a page sends just the preferences that change.
 * `pauseShortcuts` takes a flag, so the page reports both the start and the end of recording a
 * key. In the history, `get`, `useOriginal` and `audio` may answer null, and a page must allow for
 * that even with an id that it got from the list. `history.list` works without a query, yet its
 * count is 1, because optional parameters count.
 */
export const dictation = {
  getSettings: request<() => DictationSettings>(0),
  ring: request<(action: RingAction) => void>(1),
  openRingSetup: request<() => void>(0),
  setPrefs: request<(change: Partial<DictationPrefs>) => PrefsChanged>(1),
  /** While a page records a key, so that the key does nothing else. */
  pauseShortcuts: request<(paused: boolean) => void>(1),
  getState: request<() => DictationState>(0),
  start: request<() => void>(0),
  stop: request<() => void>(0),
  cancel: request<() => void>(0),
  undo: request<() => void>(0),
  permissions: request<() => DictationPermissions | null>(0),
  requestPermission: request<(which: DictationPermission) => void>(1),
  openSettings: request<(which: DictationPermission) => void>(1),
  history: {
    list: request<(query?: HistoryQuery) => HistoryPage>(1),
    get: request<(id: string) => DictationHistoryRow | null>(1),
    delete: request<(id: string) => void>(1),
    clear: request<() => void>(0),
    /** Whether it began. */
    retry: request<(id: string, target: ReplayTarget) => boolean>(2),
    pasteAgain: request<(id: string) => void>(1),
    copy: request<(id: string) => void>(1),
    /** The text before it was cleaned up. */
    useOriginal: request<(id: string) => string | null>(1),
    /** A WAV file. */
    audio: request<(id: string) => Uint8Array | null>(1),
  },
};
