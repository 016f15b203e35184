/*
 * Checks the session menu as plain data, without a window or a page. One context with a single
 * session and one with two are built once and varied by spreading, so a test changes just the
 * fields it is about. The first tests build menus and look at their ids, at what is greyed and at
 * whether the window's own normalizing leaves them as they are. The last one goes the other way:
 * it hands ids to the chooser with recording actions and compares which action ran, and with what.
 */
import { expect, test } from 'vitest';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { type MenuEntry, normalizeMenu } from '../../../main/shell/windows/window-records.ts';
import { chooseSession, type SessionMenuContext, SHARE_GROUP, sessionMenu } from './session-menu.ts';

const session = (id: string, fields: Partial<LibrarySession> = {}): LibrarySession => ({
  id,
  title: id,
  tags: ['Team'],
  ...fields,
});
/**
 * With 'Team' this makes a vocabulary of 31 tags, and the thread titles below run to 300
 * characters each, so the menus are tried with long lists and long labels.
 */
const TAGS = Array.from({ length: 30 }, (_, place) => `Tag ${place}`);
const THREADS = Array.from({ length: 5 }, (_, place) => ({
  sessionId: `t${place}`,
  provider: 'claude' as const,
  title: 'Long '.repeat(60),
}));

/**
 * The 'waiting' stage is what makes the transcribe item appear. Each optional part is switched on,
 * so the first test can expect the full list of ids.
 */
const ONE: SessionMenuContext = {
  sessions: [session('a', { processing: { stage: 'waiting' } })],
  vocabulary: ['Team', ...TAGS],
  facts: { hasTranscript: true, hasNotes: true, hasAudio: true },
  copyKey: true,
  canOpenElsewhere: true,
  canAsk: true,
  handTo: [{ provider: 'claude' }, { provider: 'codex' }],
  recentThreads: THREADS,
  shareAsTask: true,
  copyLink: { ready: true, options: true },
};
/**
 * One session of the two is pinned, and the first test still expects 'pin', not 'unpin'.
 */
const TWO = { ...ONE, sessions: [session('a'), session('b', { pinned: true })], copyLink: undefined };

/**
 * Top level only: what is inside a submenu stays out of the list.
 */
const idsOf = (menu: readonly MenuEntry[]) => menu.flatMap((entry) => (entry.separator ? [] : entry.id));
/**
 * Looks one level down as well, which is where the export kinds are.
 */
const itemOf = (menu: readonly MenuEntry[], id: string) =>
  menu
    .flatMap((entry) => (entry.separator ? [] : [entry, ...(entry.submenu ?? [])]))
    .find((entry) => !entry.separator && entry.id === id);

test('one session has every item, several only what can be done with all, and the system takes both menus', () => {
  expect(idsOf(sessionMenu(ONE)).join(' ')).toBe(
    'open:tab open:window transcribe send-to pin tags copy:notes copy:transcript share-link export share-task rename delete',
  );
  expect(idsOf(sessionMenu(TWO)).join(' ')).toBe('send-to pin tags export delete');
  // Normalizing has to change nothing, so a menu that it would cut or correct fails here.
  for (const menu of [sessionMenu(ONE), sessionMenu(TWO)]) expect(normalizeMenu(menu)).toEqual(menu);
});

test('what isn’t ready yet is grey, and says when it will be', () => {
  const bare = { ...ONE, facts: { hasTranscript: false, hasNotes: false, hasAudio: false } };
  const menu = sessionMenu({ ...bare, copyLink: { ready: false, options: false } }, SHARE_GROUP);
  for (const id of ['copy:notes', 'link']) {
    expect(itemOf(menu, id)).toMatchObject({ enabled: false, sublabel: 'When the notes are ready' });
  }
  expect(itemOf(menu, 'export:transcript')).toMatchObject({ enabled: false });
  expect(itemOf(menu, 'export:audio')).toBeUndefined();
  // With several sessions the audio item stays although the facts deny audio, as those facts are
  // not asked then.
  expect(itemOf(sessionMenu({ ...TWO, facts: bare.facts }), 'export:audio')).toMatchObject({
    label: 'Audio of 2…',
  });
});

// The number in a tag id is a place in the vocabulary: 0 is 'Team', which both sessions have, so
// choosing it removes it; 1 is 'Tag 0', which neither has, so it is added.
test.each([
  ['tag:0', 'tag {"add":[],"remove":["Team"]}'],
  ['tag:1', 'tag {"add":["Tag 0"],"remove":[]}'],
  ['tag:new', 'tag "new"'],
  ['send:noriva', 'sendTo {"kind":"noriva"}'],
  ['unpin', 'pin false'],
  ['open:window', 'open "window"'],
  ['copy:transcript', 'copy "transcript"'],
  ['export:summary', 'export "summary"'],
  ['share-link', 'shareLink'],
  ['delete', 'delete'],
  ['unheard of', ''],
])('%s is %s', (id, done) => {
  // Stays empty when no action runs, which is what the unknown id expects.
  let called = '';
  const call = (name: string) => (given?: unknown) => {
    called = given === undefined ? name : `${name} ${JSON.stringify(given)}`;
  };
  chooseSession(id, TWO, {
    open: call('open'),
    transcribe: call('transcribe'),
    sendTo: call('sendTo'),
    tag: call('tag'),
    pin: call('pin'),
    copy: call('copy'),
    copyLink: call('copyLink'),
    shareLink: call('shareLink'),
    export: call('export'),
    shareAsTask: call('shareAsTask'),
    rename: call('rename'),
    delete: call('delete'),
  });
  expect(called).toBe(done);
});
