import { expect, test } from 'vitest';
import type { MeetingNotesState } from '../../meetings/meeting-notes-state.ts';
import type { ExperimentsState } from './experiments-state.ts';
import { createFeaturePush, type FeaturePushDeps } from './feature-push.ts';

const NOTES: MeetingNotesState = {
  transcribe: 'live',
  devices: { microphone: null, meetingAudio: 'all' },
  inputs: [],
};

function core(overrides: Partial<FeaturePushDeps> = {}) {
  const told: string[] = [];
  const sent: ExperimentsState[] = [];
  const tell = (what: string) => () => void told.push(what);
  let flags: ExperimentsState['flags'] = {};
  const push = createFeaturePush({
    experiments: { flags: () => flags },
    tovraAccess: { state: () => undefined },
    announcements: { items: () => [] },
    needsYou: { refreshSettings: tell('needs-you settings') },
    syncMeetingShortcut: tell('meeting shortcut'),
    experimentsChanged(state) {
      told.push('windows');
      sent.push(state);
    },
    refreshMenus: tell('menus'),
    dictation: { canRun: () => true, sync: tell('dictation') },
    meetingCapture: { isOn: () => false, reconcile() {}, state: () => NOTES },
    ...overrides,
  });
  const setFlags = (next: ExperimentsState['flags']) => {
    flags = next;
  };
  const during = () => {
    told.length = 0;
    push.pushExperiments();
    return [...told];
  };
  return { ...push, setFlags, during, sent, told };
}

test('the services follow each time, the windows and menus only what is new', () => {
  const { during, setFlags, sent } = core();
  expect(during()).toEqual(['dictation', 'meeting shortcut', 'windows', 'menus']);
  expect(during()).toEqual(['dictation']);
  setFlags({ context_layer: true });
  expect(during()).toEqual(['dictation', 'needs-you settings', 'meeting shortcut', 'windows', 'menus']);
  setFlags({ context_layer: true, 'experimental.dictation': true });
  expect(during()).toEqual(['dictation', 'meeting shortcut', 'windows', 'menus']);
  expect(sent.at(-1)).toEqual({
    meetingCapture: false,
    announcements: [],
    flags: { context_layer: true, 'experimental.dictation': true },
  });
});

test('a computer that cannot dictate offers no dictation', () => {
  const { experimentsState, setFlags } = core({ dictation: { canRun: () => false, sync: () => {} } });
  setFlags({ 'experimental.dictation': true });
  expect(experimentsState().flags).toEqual({ 'experimental.dictation': false });
});

test('what is pushed again from within is sent once', () => {
  let isOn = false;
  const { pushExperiments, sent } = core({
    meetingCapture: {
      isOn: () => isOn,
      state: () => NOTES,
      reconcile() {
        if (isOn) return;
        isOn = true;
        pushExperiments();
      },
    },
  });
  pushExperiments();
  expect(sent).toEqual([expect.objectContaining({ meetingCapture: true, meetingNotes: NOTES })]);
});
