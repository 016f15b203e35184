/*
 * Checks which entries the file menu offers for one file, a recording and several files, and which
 * action a chosen id leads to. Menus are compared as one line of labels, so order and separators
 * are tested along with the words. The last test passes ids straight to `chooseFile`, with actions
 * that write down their calls.
 */
import { expect, test } from 'vitest';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { chooseFile, type FileMenuActions, type FileMenuContext, fileMenu, moreGroups } from './file-menu.ts';

/**
 * Has the one tag of the vocabulary and no session; CALL is the reverse. Between them they cover
 * both sides of the tag and session cases.
 */
const TIDES: LibraryFile = { id: 'tides', name: 'Tides.pdf', tags: ['Sea'] };
const CALL: LibraryFile = { id: 'call', name: 'Call.wav', sessionId: 'session' };

function context(files: LibraryFile[], more: Partial<FileMenuContext> = {}): FileMenuContext {
  return { files, vocabulary: ['Sea'], quickLook: true, agents: [], threads: [], ...more };
}

const labels = (items: readonly MenuEntry[] = []) =>
  items.map((item) => (item.separator ? '-' : item.label)).join(', ');

test.each<[string, FileMenuContext, string]>([
  [
    'one file',
    context([TIDES]),
    'Preview, Open with Default App, Show in Finder, -, Open in New Tab, Open in New Window, -, Send to, -, Tags, -, Download…, -, Rename…, -, Delete File…',
  ],
  [
    'a recording, without previews',
    context([CALL], { quickLook: false }),
    'Open with Default App, Show in Finder, -, Open in New Tab, Open in New Window, Open Session, -, Send to, -, Tags, -, Download…, -, Rename…, -, Delete File…',
  ],
  ['two files', context([TIDES, CALL]), 'Send to, -, Tags, -, Download 2 Files…, -, Delete 2 Files…'],
])('the menu of %s', (_, given, expected) => {
  expect(labels(fileMenu(given))).toBe(expected);
});

test('a button beside the other ways to open a file offers the rest', () => {
  const without = context([TIDES]);
  expect(labels(fileMenu(without, moreGroups(without)))).toMatch(
    /^Open in New Tab, .*, -, Tags, .*Delete File…$/,
  );
  // One agent is enough for `moreGroups` to keep the group with Send to, which the empty list
  // above leaves out.
  const withAgents = context([TIDES], { agents: [{ provider: 'claude' }] });
  expect(labels(fileMenu(withAgents, moreGroups(withAgents)))).toContain('Send to');
});

test('it offers these too where there is no room for them beside it', () => {
  const given = context([TIDES]);
  expect(labels(fileMenu(given, moreGroups(given, true)))).toMatch(
    /^Preview, Open with Default App, Show in Finder, -/,
  );
});

test('what is chosen does what it says', () => {
  const done: unknown[][] = [];
  const note =
    (name: string) =>
    (...about: unknown[]) =>
      void done.push([name, ...about]);
  // Every action notes its name and arguments in `done`, so a wrong call, a missing one or one too
  // many changes the list.
  const actions: FileMenuActions = {
    preview: note('preview'),
    open: note('open'),
    reveal: note('reveal'),
    openElsewhere: note('openElsewhere'),
    openSession: note('openSession'),
    sendTo: note('sendTo'),
    tag: note('tag'),
    download: note('download'),
    rename: note('rename'),
    delete: note('delete'),
  };
  const choose = (id: string, files = [TIDES]) => chooseFile(id, context(files), actions);
  // `constructor` is a name that plain objects inherit. It must lead to no action, so the expected
  // list has nothing for it after `delete`.
  for (const id of ['open:tab', 'open:session', 'send:noriva', 'tag:0', 'tag:new', 'delete', 'constructor'])
    choose(id);
  // The same id now adds the tag: CALL lacks Sea, so not all of the chosen files have it, whereas
  // TIDES alone had it and lost it.
  choose('tag:0', [TIDES, CALL]);
  expect(done).toEqual([
    ['openElsewhere', 'tab'],
    ['openSession'],
    ['sendTo', { kind: 'noriva' }],
    ['tag', { add: [], remove: ['Sea'] }],
    ['tag', 'new'],
    ['delete'],
    ['tag', { add: ['Sea'], remove: [] }],
  ]);
});
