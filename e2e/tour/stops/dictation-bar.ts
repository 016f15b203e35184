/**
 * The dictation bar in its states and docks. Most of them pass in a few seconds, or need a ring that misbehaves: so the
 * real page in its real window is told them in the core's name, and they stay while they are looked at.
 */
import type { Page } from 'playwright-core';
import type { Translate } from '../../../catalogs/translator.ts';
import { BAR_EVENTS } from '../../../main/dictation/bar/bar-bridge.ts';
import { BAR_DOCKS, type BarDock, type BarExtent } from '../../../main/dictation/bar/bar-layout.ts';
import {
  type DictationState,
  IDLE_STATE,
  MAX_DICTATION_MS,
} from '../../../main/dictation/dictation-state.ts';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import type { RunningApplication } from '../../../standins/desktop/driver/driver.ts';
import { dictationBar, dragTo, openTools, placeOf, untilSized } from '../../dictation/dictation-bar.ts';
import type { Stop } from '../stop.ts';

/**
 * What a scene gets to work with. control acts on the computer and the application around the bar;
 * tell sends the bar's page an event under its channel name, as the core would.
 */
interface Stage {
  bar: Page;
  control: RunningApplication['control'];
  t: Translate;
  tell: (event: keyof typeof BAR_EVENTS, payload?: unknown) => Promise<void>;
}

type Scene = (stage: Stage) => Promise<unknown>;

/** Each begins on a page that was loaded anew, with no ring to be invited to. */
function stop(name: string, dock: BarDock, extent: BarExtent, scene?: Scene): Stop {
  // The dock is part of the name, as in bar-handle-right, so one state can be shown at several
  // edges.
  return {
    name: `bar-${name}-${dock}`,
    async reach({ application, t }) {
      const { control } = application;
      const bar = await dictationBar(application);
      // Away from the bar, since a pointer left on it by the last stop would keep it from coming
      // to rest.
      await bar.mouse.move(0, 0);
      // Both are settled before the reload, so that the new page starts at this edge and without
      // the invitation to set up a ring.
      await bar.evaluate(async (edge) => {
        window.dictationBar.setDock(edge);
        await window.dictationBar.dismissRingSetup();
      }, dock);
      await bar.reload();
      // The scene may only begin once the bar is small and in place; otherwise its own change of
      // size could be mistaken for this one.
      await untilSized(bar, dock, 'rest');
      await placeOf(bar).waitFor();
      await scene?.({
        bar,
        control,
        t,
        tell: (event, payload) => control('tellPage', bar.url(), BAR_EVENTS[event], payload),
      });
      // A bar being dragged has no docked size to wait for, so that scene alone decides when it is
      // ready.
      if (extent !== 'drag') await untilSized(bar, dock, extent);
      return bar;
    },
    async leave({ application }) {
      // The setup scene leaves the microphone denied, and the next stop would find the bar asking
      // for it.
      await application.control('change', { microphone: 'granted' });
      // The drag stop is pictured with the button still held down.
      await (await dictationBar(application)).mouse.up();
    },
  };
}

/**
 * The state is worked out when the scene is played, not when the list is built, so that its times
 * count from the moment the stop is reached. What a scene doesn't name comes from the idle state.
 */
const dictating =
  (state: (now: number) => Partial<DictationState>): Scene =>
  ({ tell }) =>
    tell('onState', { ...IDLE_STATE, ...state(Date.now()) });

const SPEAKING = { phase: 'listening', trigger: 'bar', level: 0.9 } as const;
const holding = dictating(() => ({ ...SPEAKING, trigger: 'hold' }));
const handsFree = dictating(() => SPEAKING);
/**
 * Begun so long ago that 28 seconds are left: with a limit of 300 seconds, it would have started
 * 272 seconds before now.
 */
const nearLimit = dictating((now) => ({ ...SPEAKING, startedAt: now - MAX_DICTATION_MS + 28_000 }));
/**
 * Pressed but not yet certain to be dictation, so there is no level as there is for speaking.
 */
const ringPressed = dictating(() => ({ phase: 'listening', source: 'ring', provisional: true }));
const ringSpeaking = dictating(() => ({ ...SPEAKING, source: 'ring', trigger: 'ring' }));
/**
 * A minute to undo, long enough for the message to stay while it is looked at.
 */
const cancelled = dictating((now) => ({ phase: 'cancelled', undoUntil: now + 60_000 }));

/**
 * A real dictation from key to result, not a told state. The words are spoken while the key goes
 * down, and the handle comes back when all is done.
 */
async function dictate({ bar, control }: Stage, words: string): Promise<void> {
  await Promise.all([control('say', words), control('holdDictationKey')]);
  await control('releaseDictationKey');
  await bar.locator('[data-shell="handle"]').waitFor();
}

const noTextField: Scene = async (stage) => {
  await dictate(stage, 'Please send the quay plans to Jonas before the harbour meeting.');
  // The edge is fixed here and has to agree with the one given to this stop in the list.
  await untilSized(stage.bar, 'right', 'rest');
  // The notice refers to its text by the id in the history. That is why something must really be
  // dictated first: the words awaited below are looked up from that entry.
  const latest = await stage.bar.evaluate(() => window.dictationBar.latest());
  await dictating(() => ({ notice: { kind: 'noTextField', historyId: latest?.id } }))(stage);
  await stage.bar.getByRole('status').getByText('quay plans').waitFor();
};

const needsMicrophone: Scene = async ({ bar, control }) => {
  await control('change', { microphone: 'denied' });
  await bar.evaluate(async () => {
    // Each round waits for an answer from outside the page, so the loop doesn't block it. It ends
    // when the denial has arrived there; a reload before that could still find the microphone
    // granted.
    while ((await window.dictationBar.permissions())?.microphone !== 'denied');
  });
  // Started again with the permission missing, the page opens its setup by itself.
  await bar.reload();
  await bar.getByRole('dialog').waitFor();
};

const readyToTry: Scene = async (stage) => {
  await needsMicrophone(stage);
  // Nothing is clicked: the setup is expected to notice the permission and move on to its next
  // step, which aria-current marks.
  await stage.control('change', { microphone: 'granted' });
  await stage.bar.locator('[aria-current]').getByText(stage.t('dictation-bar.setup.try.title')).waitFor();
};

const allSet: Scene = async (stage) => {
  await readyToTry(stage);
  await dictate(stage, 'Hello.');
  await stage.bar.getByText(stage.t('dictation-bar.setup.done.title')).waitFor();
};

/**
 * One ring with a name and an address, and one with neither, so that the picker is seen with both.
 */
const FOUND = [
  { id: 'a', name: 'Mika’s ring', mac: 'C4:12:7E:05:9A:31', rssi: -48 },
  { id: 'b', name: '', rssi: 127 },
];
const RING: RingSettings = {
  supported: true,
  enabled: false,
  deviceId: null,
  status: 'disconnected',
  devices: FOUND,
  scanSequence: 0,
  attempts: 0,
};
/**
 * Refers to the first ring found above by its id. The status is still disconnected; scenes that
 * need another one set it.
 */
const CHOSEN = { ...RING, enabled: true, deviceId: 'a' };

/**
 * Lays the given changes over the plain ring, tells the page and then opens the setup, so that it
 * opens on the step that fits the ring.
 */
const ringSetup =
  (ring: Partial<RingSettings>): Scene =>
  async ({ bar, tell }) => {
    // Read first and spread below, so that only the support for sending changes and the dock and
    // the rest stay as they are.
    const config = await bar.evaluate(() => window.dictationBar.getConfig());
    await tell('onRingChange', { ...RING, ...ring });
    await tell('onRingSetupOpen');
    await tell('onConfig', { ...config, ringAutoSendSupported: true });
  };

const ringNearby: Scene = async ({ bar, tell }) => {
  const config = await bar.evaluate(() => window.dictationBar.getConfig());
  await tell('onRingChange', CHOSEN);
  // Takes back the dismissal that every stop begins with; only then does the page invite to a ring
  // that isn't connected.
  await tell('onConfig', { ...config, ringSetup: { connected: false, dismissed: false } });
};

const ringPicker: Scene = async (stage) => {
  const { bar, t, tell } = stage;
  await ringSetup({})(stage);
  await bar.getByRole('button', { name: t('dictation.settings.ring.connect'), exact: true }).click();
  // Told after the click, with scanSequence up from 0 to 1, so that the devices come as the result
  // of a scan.
  await tell('onRingChange', { ...RING, scanSequence: 1 });
  // Waits for the first ring in the list and chooses it, so the picture shows a selection.
  await bar.getByRole('radio').first().check();
};

/** With the computer's own ring, from the scan to the first words. */
const ringTried: Scene = async ({ bar, control, t, tell }) => {
  await tell('onRingSetupOpen');
  await bar.getByRole('button', { name: t('dictation.settings.ring.connect'), exact: true }).click();
  await bar.getByText(t('dictation.ring.ui.try-detail')).waitFor();
  // Speaking and pressing go together, because the words must fall in the time the ring is held.
  await Promise.all([control('say', 'On my way to the harbour.'), control('pressRing')]);
  await control('releaseRing');
  // The switch belongs to the step after the first words, so its arrival shows that they were
  // understood.
  await bar.getByRole('switch').waitFor();
};

/**
 * The ring is still chosen and enabled, only paused, and the bar stays at its resting size.
 */
const ringLost: Scene = ({ tell }) => tell('onRingChange', { ...CHOSEN, status: 'paused' });

/**
 * Handle, tools and hands-free are shown at every dock, the other states at one each. Where a stop
 * is limited to one system, only is added to the finished stop. The scene for reconnecting is
 * wrapped in a function, so that its retry time lies 30 seconds after the stop is reached and not
 * after this list was built.
 */
export const DICTATION_BAR: Stop[] = [
  ...BAR_DOCKS.flatMap((dock) => [
    stop('handle', dock, 'rest'),
    stop('tools', dock, 'hover', ({ bar }) => openTools(bar)),
    stop('hands-free', dock, 'capsule', handsFree),
  ]),
  stop('hold', 'right', 'capsule', holding),
  stop('near-limit', 'bottom', 'capsule', nearLimit),
  stop('ring-pressed', 'bottom', 'capsule', ringPressed),
  stop('ring-speaking', 'right', 'capsule', ringSpeaking),
  stop(
    'processing',
    'bottom',
    'capsule',
    dictating(() => ({ phase: 'finishing' })),
  ),
  stop(
    'auto-send',
    'right',
    'hover',
    dictating((now) => ({ autoSend: { until: now + 3_000 } })),
  ),
  stop('cancelled', 'bottom', 'message', cancelled),
  stop('no-text-field', 'right', 'message', noTextField),
  stop(
    'accessibility',
    'left',
    'message',
    dictating(() => ({ ...SPEAKING, notice: { kind: 'accessibility' } })),
  ),
  stop('drag', 'right', 'drag', ({ bar }) => dragTo(bar, 640, 700)),
  stop('setup', 'right', 'panel', needsMicrophone),
  stop('setup-try', 'bottom', 'panel', readyToTry),
  { ...stop('setup-done', 'right', 'panel', allSet), only: 'darwin' },
  stop('ring-lost', 'left', 'rest', ringLost),
  stop('ring-nearby', 'right', 'panel', ringNearby),
  // On a Mac the real ring would answer the scan too.
  { ...stop('ring-picker', 'left', 'panel', ringPicker), only: 'win32' },
  stop('ring-reconnecting', 'right', 'panel', (stage) =>
    ringSetup({ ...CHOSEN, status: 'reconnecting', reason: 'timeout', nextRetryAt: Date.now() + 30_000 })(
      stage,
    ),
  ),
  stop('ring-try', 'bottom', 'panel', ringSetup({ ...CHOSEN, status: 'ready' })),
  { ...stop('ring-send', 'right', 'panel', ringTried), only: 'darwin' },
];
