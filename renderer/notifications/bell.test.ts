/*
 * Checks which speaker and reason the bell picks for a recording, how long a put-off reminder
 * stays away, and whose name a shared task carries. Most cases hand made-up records and a fixed
 * moment straight to pure functions. One case draws the naming hook itself, with the clock, the
 * browser's storage and the read cache all replaced, to follow it across two draws.
 */
import { createElement, useState } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { CONTEXT_LAYER } from '../../main/account/feature-flags.ts';
import type { NamingRecording } from '../../main/library/people/speakers.ts';
import { ApiContext, MemoryContext } from '../kit/api.tsx';
import { createReadCache, remember } from '../kit/data/read-cache.ts';
import { fakeBridge } from '../kit/page.fixture.ts';
import { CLOSED, EXPERIMENTS_KEY } from '../kit/status/experiments.ts';
import { namingItems, rowDetail, standingDismissals, withDismissal } from './naming-items.ts';
import { senderName } from './shared-tasks.tsx';
import { useNamingSection } from './use-naming-section.tsx';

/**
 * The layer each case starts from: guesses from mentions are on (phase2), those from voices are
 * off (phase3). A case overrides just the phase it is about.
 */
const LAYER = { phase1: true, phase2: true, phase3: false, phase4: false };
/**
 * Months count from zero, so this is noon on 5 March 2026, local time.
 */
const NOW = new Date(2026, 2, 5, 12);
const DAY_MS = 86_400_000;

const voice = { name: 'Priya', isSelf: false, source: 'voice' };
const mention = { name: 'Elin', isSelf: false, source: 'mention' };

function recording(
  unnamed: NamingRecording['unnamedSpeakers'],
  more: Partial<NamingRecording> = {},
): NamingRecording {
  // Neither date names a moment, so the expected row texts hold no time, just what is missing.
  return {
    sessionId: 's',
    title: 'Planning',
    createdAt: 'unknown',
    transcriptUpdatedAt: 'unknown',
    speakerCount: 3,
    selfIdentified: false,
    unnamedSpeakers: unnamed,
    ...more,
  };
}

test.each<[string, NamingRecording, Partial<typeof LAYER>, string | undefined]>([
  [
    'a guess comes first',
    recording([{ speakerNo: 1 }, { speakerNo: 2, suggestion: mention }]),
    {},
    '2 guess: Speaker 2 might be Elin',
  ],
  [
    'a guess may be the user',
    recording([{ speakerNo: 4, suggestion: { ...mention, isSelf: true } }]),
    {},
    '4 guess: Speaker 4 might be you',
  ],
  [
    'guesses are off',
    recording([{ speakerNo: 2, suggestion: mention }]),
    { phase2: false },
    '2 self: 3 speakers',
  ],
  [
    'a voice is recognised',
    recording([{ speakerNo: 2, suggestion: voice }]),
    { phase3: true },
    '2 guess: Speaker 2 might be Priya',
  ],
  [
    'voices are off',
    recording([{ speakerNo: 2, suggestion: voice }], { selfIdentified: true }),
    {},
    '2 unnamed: 1 speaker without a name',
  ],
  ['everybody has a name', recording([]), {}, undefined],
])('%s', (_, session, layer, said) => {
  // With nobody left to name there is no item, and the expectation then compares undefined with
  // undefined.
  const [item] = namingItems([session], { ...LAYER, ...layer }, new Set());
  expect(item && `${item.speakerNo} ${item.reason}: ${rowDetail(item, NOW)}`).toBe(said);
});

test('"Not now" holds for a week, and is forgotten with the next one', () => {
  const now = NOW.getTime();
  // The middle entry is exactly seven days old. The test for standing is "less than seven days",
  // so it is already over, while six days still holds.
  const said = { today: now, 'last week': now - 7 * DAY_MS, 'six days ago': now - 6 * DAY_MS };
  expect([...standingDismissals(said, now)]).toEqual(['today', 'six days ago']);
  expect(Object.keys(withDismissal(said, 's', now))).toEqual(['today', 'six days ago', 's']);
  expect(namingItems([recording([{ speakerNo: 1 }])], LAYER, new Set(['s']))).toEqual([]);
});

/** Draws itself a second time at once. */
function Reminders({ onDrawn }: { onDrawn: (isThere: boolean) => void }) {
  const [isAgain, setAgain] = useState(false);
  // The callback runs after the hook has read the clock, so a change it makes to the time counts
  // from the next draw on.
  onDrawn(useNamingSection(() => {}, 0) !== undefined);
  // Setting state while drawing makes React draw the component again at once, also in
  // renderToString, which runs no effects.
  if (!isAgain) setAgain(true);
  return null;
}

test('a reminder that was put off comes back in a window that stays open', () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(NOW.getTime());
  // Any key yields the same record: session s was put off at this very moment.
  vi.stubGlobal('localStorage', { getItem: () => JSON.stringify({ s: NOW.getTime() }) });
  const memory = createReadCache();
  // The cache is filled beforehand, since a render to a string doesn't wait for a read to finish.
  remember(memory, 'naming', [recording([{ speakerNo: 1 }])]);
  remember(memory, EXPERIMENTS_KEY, { ...CLOSED, flags: { [CONTEXT_LAYER]: true } });
  const reminded: boolean[] = [];
  const onDrawn = (isThere: boolean) => {
    reminded.push(isThere);
    // At the first draw the dismissal is 0 ms old and holds. At the second it is a full week old,
    // so the reminder is back: false, then true.
    clock.mockReturnValue(NOW.getTime() + 7 * DAY_MS);
  };
  const reminders = createElement(MemoryContext, { value: memory }, createElement(Reminders, { onDrawn }));
  renderToString(createElement(ApiContext, { value: fakeBridge().api }, reminders));
  expect(reminded).toEqual([false, true]);
});

test('a task is from whoever the user calls by that account', () => {
  const task = { senderUserId: 'u' };
  const contacts = [{ contactUserId: 'u', name: 'Elin Berg' }];
  // The user's own name for the person wins over the one on the contact, and without either the
  // general word is used.
  expect(senderName(task, [{ linkedUserId: 'u', displayName: 'Elin' }], contacts)).toBe('Elin');
  expect(senderName(task, [], contacts)).toBe('Elin Berg');
  expect(senderName(task, [], [])).toBe('Someone');
});
