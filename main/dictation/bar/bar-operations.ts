/** What the bar's page may ask. Input that fails its check does nothing, or is answered with a no. */
import { UUID_IN_ANY_CASE } from '../../base/values/ids.ts';
import { isFiniteNumber, oneOf } from '../../base/values/stored-values.ts';
import { DICTATION_PERMISSIONS } from '../dictation-permissions.ts';
import type { DictationPrefs } from '../dictation-prefs.ts';
import { RING_ACTIONS } from '../ring-settings.ts';
import { BAR_OPEN_TARGETS, type BarConfig, type BarOpenTarget } from './bar-bridge.ts';
import type { BarOperations, BarWindow, DictationBarDeps } from './bar-deps.ts';
import { BAR_EXTENTS, type BarDock, type BarExtent, isBarDock } from './bar-layout.ts';
import { fullMenu, microphoneMenu } from './bar-menu.ts';

/** The bar whose page asks. */
interface AskingBar {
  window: () => Pick<BarWindow, 'setFocusable' | 'setInteractive' | 'popUp'>;
  config: () => BarConfig;
  hide: () => void;
  resize: (extent: BarExtent) => void;
  dockAt: (dock: BarDock) => void;
}

const LONGEST_ID = 100;

const isId = (value: unknown): value is string =>
  typeof value === 'string' && value.length >= 1 && value.length <= LONGEST_ID;

export function barOperations(deps: DictationBarDeps, bar: AskingBar): BarOperations {
  const { dictation } = deps;
  const { history, afterBarClick } = dictation;
  const store = (change: Partial<DictationPrefs>) => !dictation.setPrefs(change).problem;

  function open(target: BarOpenTarget): void {
    dictation.hostChosen();
    deps.open(target);
  }

  return {
    requests: {
      getState: dictation.state,
      getConfig: bar.config,
      permissions: dictation.permissions,
      async allow(input) {
        const which = oneOf(DICTATION_PERMISSIONS, input);
        if (!which) return;
        // The system asks only once. After that, only its settings can change the answer.
        const willAsk =
          which === 'microphone' && dictation.settings().permissions?.[which] === 'notDetermined';
        if (willAsk) dictation.requestPermission(which);
        else await dictation.openSettings(which);
      },
      start: dictation.start,
      stop: () => afterBarClick(dictation.stop),
      cancel: dictation.cancel,
      undo: dictation.undoFromBar,
      latest: history.latest,
      historyText: (id) => (isId(id) ? (history.get(id)?.text ?? null) : null),
      retry(id) {
        if (isId(id)) afterBarClick(() => history.retry(id, 'focus'));
        return isId(id);
      },
      copy(id) {
        if (isId(id)) history.copy(id);
      },
      open(input) {
        const target = oneOf(BAR_OPEN_TARGETS, input);
        if (target) open(target);
      },
      async meetingNotes() {
        await deps.meetingNotes.start();
      },
      menu: (which) =>
        bar
          .window()
          .popUp(which === 'microphone' ? microphoneMenu(deps) : fullMenu(deps, { hide: bar.hide, open })),
      ringState: () => dictation.settings().ring ?? null,
      async ringAction(input) {
        const action = oneOf(RING_ACTIONS, input);
        if (action) await dictation.ring(action);
      },
      ringConnect: (deviceId) =>
        typeof deviceId === 'string' &&
        UUID_IN_ANY_CASE.test(deviceId) &&
        store({ ring: { enabled: true, deviceId } }),
      ringAutoSend: (isOn) => typeof isOn === 'boolean' && store({ ringAutoSend: isOn }),
      ringSetupActive(isActive) {
        if (typeof isActive === 'boolean') bar.window().setFocusable(isActive);
      },
      dismissRingSetup: () => store({ ringSetup: { ...bar.config().ringSetup, dismissed: true } }),
    },
    messages: {
      setInteractive: (isInteractive) => bar.window().setInteractive(isInteractive === true),
      setExtent(input) {
        const extent = oneOf(BAR_EXTENTS, input);
        if (extent) bar.resize(extent);
      },
      setDock(dock) {
        if (isBarDock(dock)) bar.dockAt(dock);
      },
      press(at) {
        if (isFiniteNumber(at)) dictation.barPress(at);
      },
    },
  };
}
