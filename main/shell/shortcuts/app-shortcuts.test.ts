import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createRecordFile } from '../../base/record-file.ts';
import { createShortcuts } from './app-shortcuts.ts';

/** A Mac's keyboard, which gives a key to one application at a time. */
function createKeyboard() {
  const held = new Map<string, () => void>();
  const heldByOthers = new Set<string>();
  return {
    held,
    heldByOthers,
    register(accelerator: string, press: () => void) {
      if (heldByOthers.has(accelerator) || held.has(accelerator)) return false;
      held.set(accelerator, press);
      return true;
    },
    unregister: (accelerator: string) => void held.delete(accelerator),
  };
}

let path: string;
beforeEach(() => {
  path = join(mkdtempSync(join(tmpdir(), 'shortcuts-')), 'general.json');
});

function run({ keyboard = createKeyboard(), clock = createHandClock() } = {}) {
  const done: string[] = [];
  const shortcuts = createShortcuts({
    platform: 'darwin',
    prefs: createRecordFile(path, (value): value is string | boolean => typeof value === 'string'),
    register: keyboard.register,
    unregister: keyboard.unregister,
    schedule: clock.schedule,
    actions: { open: () => done.push('open'), meeting: () => done.push('meeting') },
    onChange: () => done.push('changed'),
    heldElsewhere: (accelerator) => (accelerator === 'Control+Alt+P' ? 'Paste last dictation' : undefined),
  });
  return { keyboard, clock, shortcuts, done };
}

test('only what the application wants is held with the system', () => {
  const { keyboard, shortcuts, done } = run();
  expect(shortcuts.state()).toEqual({ open: { accelerator: 'Control+Alt+V', status: 'off' } });
  shortcuts.start();
  shortcuts.syncMeeting(true);
  keyboard.held.get('Control+Alt+V')?.();
  keyboard.held.get('Alt+Command+M')?.();
  expect(done.filter((each) => each !== 'changed')).toEqual(['open', 'meeting']);

  shortcuts.syncMeeting(false);
  expect([...keyboard.held.keys()]).toEqual(['Control+Alt+V']);
  expect(shortcuts.state()).not.toHaveProperty('meeting');
  shortcuts.dispose();
  expect(keyboard.held.size).toBe(0);
});

test('a key that another application lets go is taken within two minutes', () => {
  const { keyboard, clock, shortcuts, done } = run();
  keyboard.heldByOthers.add('Control+Alt+V');
  shortcuts.start();
  expect(shortcuts.status('open')).toBe('unavailable');
  clock.pass(120_000);
  keyboard.heldByOthers.clear();
  done.length = 0;
  clock.pass(119_999);
  expect(done).toEqual([]);
  clock.pass(1);
  expect([done, shortcuts.status('open')]).toEqual([['changed'], 'on']);
});

test.each([
  ['Command+Space', { kind: 'system', reason: 'spotlight' }],
  ['Command+K', { kind: 'needs-modifier' }],
  ['Alt+Command+N', { kind: 'menu', detail: 'New Window' }],
  ['Control+Alt+P', { kind: 'menu', detail: 'Paste last dictation' }],
  ['Alt+Command+M', { kind: 'other-row', row: 'meeting' }],
  ['Control+Alt+T', { kind: 'taken' }],
])('%s is refused, and the old key stays', (accelerator, problem) => {
  const { keyboard, shortcuts } = run();
  keyboard.heldByOthers.add('Control+Alt+T');
  shortcuts.start();
  shortcuts.syncMeeting(true);
  expect(shortcuts.set('open', accelerator)).toEqual({ problem });
  expect([...keyboard.held.keys()].toSorted()).toEqual(['Alt+Command+M', 'Control+Alt+V']);
  expect(() => readFileSync(path)).toThrow();
});

test('a chosen key is there after a restart, and so is none', () => {
  const first = run().shortcuts;
  first.start();
  expect(first.set('open', 'alt+ctrl+o')).toEqual({});
  // There are no meeting notes, so nothing is in the way of their key.
  expect(first.set('meeting', null)).toEqual({});
  expect(first.set('open', 'Alt+Command+M')).toEqual({});
  expect(() => first.set('open', 'Hyper+X')).toThrow('Not a key Noriva can use');

  const second = run().shortcuts;
  second.start();
  second.syncMeeting(true);
  expect(second.state()).toEqual({
    open: { accelerator: 'Alt+Command+M', status: 'on' },
    meeting: { accelerator: null, status: 'off' },
  });
  second.set('open', 'Control+Alt+V');
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ 'shortcut.meeting': '' });
});

test('while a new key is recorded the old one does nothing', () => {
  const { keyboard, shortcuts, done } = run();
  shortcuts.start();
  done.length = 0;
  shortcuts.pause(true);
  expect([keyboard.held.size, shortcuts.status('open')]).toEqual([0, 'on']);
  shortcuts.set('open', 'Control+Alt+V');
  expect([...keyboard.held.keys()]).toEqual(['Control+Alt+V']);
});
