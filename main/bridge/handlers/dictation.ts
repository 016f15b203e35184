/*
 * Checks dictation requests and passes them to the dictation service. Settings take a detour:
 * reading and changing them goes through shared settings, built from dictation, the general
 * settings and, where present, an account sync. Recordings in the history are named by UUID, and
 * listing them takes a checked page query. The handler that pauses shortcuts arrives ready-made
 * and is used as it is.
 */
import { present, recordOf } from '../../base/values/stored-values.ts';
import { type HistoryQuery, REPLAY_TARGETS } from '../../dictation/dictation-history.ts';
import { DICTATION_PERMISSIONS, type DictationPermission } from '../../dictation/dictation-permissions.ts';
import { type DictationPrefs, isPrefsPatch } from '../../dictation/dictation-prefs.ts';
import type { DictationSettings } from '../../dictation/dictation-settings.ts';
import { RING_ACTIONS } from '../../dictation/ring-settings.ts';
import { createSharedSettings, type DictationAccountSync } from '../../dictation/service/shared-settings.ts';
import type { ActivityCapture } from '../../library/records/activity-capture.ts';
import type { SearchHit } from '../../library/records/search-hit.ts';
import { fail, matching, oneOf, optional, uuid, wholeNumber } from '../checks/values.ts';
import { type Handlers, handle, type Later, type ServiceOf } from '../handler.ts';
import type { ShortcutPause, ShortcutPauseDeps } from '../shortcut-pause.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Dictation = typeof IpcInvoke.dictation;
type Operations = ServiceOf<Dictation>;

/**
 * The omitted operations are either declared again below in another form or, like the ring setup,
 * supplied through the deps.
 */
export interface DictationService
  extends Omit<
    Operations,
    'getSettings' | 'getState' | 'openRingSetup' | 'ring' | 'history' | 'pauseShortcuts'
  > {
  settings: () => DictationSettings;
  state: Operations['getState'];
  /**
   * May be absent, in which case the ring request still succeeds.
   */
  ring?: Operations['ring'];
  pauseShortcuts: ShortcutPauseDeps['dictationKeys']['pauseShortcuts'];
  /** One capture for each day with dictations. */
  activity: () => ActivityCapture[];
  /**
   * Search is added for callers inside the program; the handlers below offer pages no such
   * request.
   */
  history: Operations['history'] & { search: (text: string) => Later<SearchHit[]> };
}

/**
 * The general settings are needed for the shared settings, and pauseForRecording is the finished
 * handler for pauses.
 */
export interface DictationDeps extends ShortcutPause, Pick<ShortcutPauseDeps, 'general'> {
  dictation: DictationService;
  dictationAccountSync?: DictationAccountSync;
  openRingSetup?: () => void;
}

export function dictationHandlers({
  dictation,
  dictationAccountSync,
  general,
  openRingSetup,
  pauseForRecording,
}: DictationDeps): Handlers<Dictation> {
  // The methods are still called on this object, as in history.list(), so each keeps its own this.
  const { history } = dictation;
  // Both functions come from one instance, so reads and changes of the settings work on the same
  // three sources.
  const { getSettings, setPrefs } = createSharedSettings({ dictation, dictationAccountSync, general });
  // Where ring is absent, the optional call skips its arguments too, so the action isn't even
  // checked and the answer is undefined. openRingSetup likewise does nothing when absent.
  return {
    getSettings: handle(getSettings),
    ring: handle((action) => dictation.ring?.(oneOf(action, RING_ACTIONS, 'ring action'))),
    openRingSetup: handle(() => openRingSetup?.()),
    setPrefs: handle((change) => setPrefs(prefsPatch(change))),
    pauseShortcuts: pauseForRecording,
    getState: handle(() => dictation.state()),
    start: handle(() => dictation.start()),
    stop: handle(() => dictation.stop()),
    cancel: handle(() => dictation.cancel()),
    undo: handle(() => dictation.undo()),
    permissions: handle(() => dictation.permissions()),
    requestPermission: handle((which) => dictation.requestPermission(permission(which))),
    openSettings: handle((which) => dictation.openSettings(permission(which))),
    history: {
      list: handle((query) => history.list(historyQuery(query))),
      get: handle((id) => history.get(uuid(id))),
      delete: handle((id) => history.delete(uuid(id))),
      clear: handle(() => history.clear()),
      retry: handle((id, target) => history.retry(uuid(id), oneOf(target, REPLAY_TARGETS, 'target'))),
      pasteAgain: handle((id) => history.pasteAgain(uuid(id))),
      copy: handle((id) => history.copy(uuid(id))),
      useOriginal: handle((id) => history.useOriginal(uuid(id))),
      audio: handle((id) => history.audio(uuid(id))),
    },
  };
}

function permission(value: unknown): DictationPermission {
  return oneOf(value, DICTATION_PERMISSIONS, 'permission');
}

/**
 * A patch is taken or refused as a whole. An accepted one is passed on as the same object, not as
 * a copy.
 */
function prefsPatch(value: unknown): Partial<DictationPrefs> {
  return isPrefsPatch(value) ? value : fail('dictation settings');
}

/** The end time of the last row that the page has, and its id. */
const CURSOR = /^\d{1,16}:[0-9a-f-]{8,64}$/i;

function historyQuery(value: unknown): HistoryQuery {
  const query = recordOf(value);
  // A page may ask for 1 to 200 rows; 0 and 201 are refused, not moved into the range.
  const limit = optional(query.limit, (given) => wholeNumber(given, 1, 'limit', 200));
  // Only the form is checked: "1234:0a1b2c3d" passes, while "1234:abc" fails because the id needs
  // at least 8 characters. Whether such a row exists is not asked here.
  const cursor = optional(query.cursor, (given) => matching(given, CURSOR, 'cursor'));
  // Unlike the limit, the time may be 0 and is given no upper bound here.
  const before = optional(query.before, (given) => wholeNumber(given, 0, 'time'));
  // Each of the three may be absent, and an empty query is valid.
  return present<HistoryQuery>({ cursor, limit, before });
}
