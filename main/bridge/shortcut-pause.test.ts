/*
 * Drives the pause with fake shortcut services and event emitters as pages, and reads the outcome
 * from two flags that the fakes set. A pause ends either by a call with false or by an event of
 * the page that took it.
 */
import { EventEmitter } from 'node:events';
import { beforeEach, describe, expect, test } from 'vitest';
import { createShortcutPause } from './shortcut-pause.ts';

const frame = { url: 'file:///page', parent: null };
let paused: { general: boolean; dictation: boolean };
let dictates: boolean;

/** As the services behave: each keeps whether it is paused. */
function shortcuts() {
  return createShortcutPause({
    general: {
      pauseShortcuts(on) {
        paused.general = on;
      },
    },
    dictationKeys: {
      pauseShortcuts(on, taken) {
        // While nobody can dictate, no release is handed out, so the page's end has to bring back
        // the general shortcuts without one.
        paused.dictation = on && dictates;
        if (!paused.dictation) return;
        taken?.(() => {
          paused.dictation = false;
        });
      },
    },
  });
}

/**
 * Pages are told apart by object, not by id, so a test must keep the one it paused with to emit on
 * it.
 */
const page = (id: number) => Object.assign(new EventEmitter(), { id });

beforeEach(() => {
  paused = { general: false, dictation: false };
  dictates = true;
});

test('a recording field pauses both kinds of shortcuts until it says so', () => {
  const pause = shortcuts();
  const from = { senderFrame: frame, sender: page(1) };
  // The argument is checked before anything is paused or noted, so both flags stay as they were.
  expect(() => pause(from, ['yes'])).toThrow('Invalid pause.');
  expect(paused).toEqual({ general: false, dictation: false });
  pause(from, [true]);
  expect(paused).toEqual({ general: true, dictation: true });
  pause(from, [false]);
  expect(paused).toEqual({ general: false, dictation: false });
});

describe.each(['destroyed', 'did-navigate'])('when its page is %s', (event) => {
  test.each([true, false])('all come back, whether or not anybody can dictate (%s)', (canDictate) => {
    dictates = canDictate;
    const pause = shortcuts();
    const sender = page(1);
    pause({ senderFrame: frame, sender }, [true]);
    expect(paused.general).toBe(true);
    sender.emit(event);
    expect(paused).toEqual({ general: false, dictation: false });
  });

  // The second pause replaces the first as the current recording, so the end of the first page
  // finds another page there and releases nothing.
  test('the recording of another window goes on', () => {
    const pause = shortcuts();
    const [first, second] = [page(1), page(2)];
    pause({ senderFrame: frame, sender: first }, [true]);
    pause({ senderFrame: frame, sender: second }, [true]);
    first.emit(event);
    expect(paused).toEqual({ general: true, dictation: true });
  });
});

test('a page is watched once, however many keys it records', () => {
  const pause = shortcuts();
  const sender = page(1);
  // Even turns pause and odd ones resume, so the same page starts ten recordings but gets a single
  // listener.
  for (let time = 0; time < 20; time += 1) pause({ senderFrame: frame, sender }, [time % 2 === 0]);
  expect(sender.listenerCount('destroyed')).toBe(1);
});
