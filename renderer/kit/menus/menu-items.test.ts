/*
 * Checks the menu builders as plain data, without opening a menu. `thread` makes the input, the
 * builders turn it into entries, and `labels` flattens those to strings, so that order and
 * separating lines are compared together. The ids are tested separately, by reading them back into
 * choices.
 */
import { expect, test } from 'vitest';
import { type MenuEntry, normalizeMenu } from '../../../main/shell/windows/window-records.ts';
import type { RecentThread } from '../threads/recent-threads.ts';
import type { AgentChoice } from '../threads/recipients.ts';
import { pinItem, titleCase } from './menu-items.ts';
import { panelFileMenu } from './panel-file-menu.ts';
import { sendToChoice, sendToMenuItems } from './send-to-items.ts';

/** Labels, with a dash for a line. */
function labels(items: readonly MenuEntry[] = []): string[] {
  return items.map((item) => (item.separator ? '-' : item.label));
}

const thread = (sessionId: string, more: Partial<RecentThread> = {}): RecentThread => ({
  sessionId,
  provider: 'noriva',
  title: `About ${sessionId}`,
  ...more,
});

test('a selection can be sent to the product AI, agents, threads, or with words of its own', () => {
  // With no agents, threads or writing entry, the empty groups are dropped and no line is left
  // behind.
  expect(labels(sendToMenuItems([])[0]?.submenu)).toEqual(['Noriva']);
  // A thread of another provider gets that provider's name in front, while one of "noriva" shows
  // its bare title. The blank title of "c" trims to nothing, so the label falls back to "Noriva".
  const threads = [
    thread('a'),
    thread('b', { provider: 'codex', title: 'Ferry' }),
    thread('c', { title: ' ' }),
  ];
  const agents: AgentChoice[] = [{ provider: 'claude' }, { provider: 'tovra' }, { provider: 'acp:gemini' }];
  const [item] = sendToMenuItems(agents, { threads, allowWriteFirst: true, enabled: false });
  expect(item).toMatchObject({ id: 'send-to', enabled: false });
  expect(labels(item?.submenu)).toEqual([
    'Noriva',
    '-',
    'Claude Code',
    'Tovra',
    'Gemini',
    '-',
    'About a',
    'Codex · Ferry',
    'Noriva',
    '-',
    'Add a note first…',
  ]);
});

test('whatever the threads are called and however many agents there are, the menu opens', () => {
  const agents = Array.from({ length: 13 }, (_, place): AgentChoice => ({ provider: `acp:agent${place}` }));
  // Each title has 500 characters, too long for a label, so it is cut and ends in "x…".
  const threads = ['a', 'b', 'c', 'd', 'e'].map((id) => thread(id, { title: `${id}${'x'.repeat(499)}` }));
  const items = sendToMenuItems(agents, { threads, allowWriteFirst: true });
  expect(normalizeMenu(items)).toEqual(items);
  const shown = labels(items[0]?.submenu);
  // One product entry, 13 agents, the writing entry and three lines make 18, which leaves room for
  // four of the five threads: 22.
  expect(shown).toHaveLength(22);
  expect(shown.filter((label) => label.endsWith('x…'))).toHaveLength(4);
});

test('a choice is read back only when it was on offer', () => {
  const threads = [thread('a')];
  expect(sendToChoice('send:noriva')).toEqual({ kind: 'noriva' });
  expect(sendToChoice('send:write')).toEqual({ kind: 'write' });
  // The provider's id has a colon of its own, so everything after the prefix must be kept.
  expect(sendToChoice('send:agent:acp:gemini')).toEqual({ kind: 'agent', provider: 'acp:gemini' });
  expect(sendToChoice('send:thread:a', threads)).toEqual({ kind: 'thread', thread: threads[0] });
  for (const id of ['send:agent:somebody', 'send:thread:b', 'open:tab'])
    expect(sendToChoice(id, threads)).toBeUndefined();
});

// An earlier version loses "Show in Finder" and both copy entries. Its second group is then empty,
// and a single line remains between the other two.
test.each([
  [
    { local: true, usable: true },
    [
      'Open with Default App',
      'Show in Finder',
      '-',
      'Copy Path',
      'Copy Relative Path',
      '-',
      'Use in Next Message',
    ],
  ],
  [
    { local: true, usable: true, earlier: true, keep: true, canShare: true },
    ['Open with Default App', '-', 'Save to Noriva', 'Share…'],
  ],
  [{ local: false, usable: false, keep: true }, ['Copy Relative Path']],
])('the menu of a file that is %o', (file, expected) => {
  expect(labels(panelFileMenu(file))).toEqual(expected);
});

test('small words of menus', () => {
  // The accented letter counts as a small letter too, and the comma doesn't end up in the way.
  expect(titleCase('Next week, été')).toBe('Next Week, Été');
  // `every` is true for an empty list, so an empty selection needs its own check to offer "pin".
  expect(pinItem([]).id).toBe('pin');
  expect(pinItem([{ pinned: true }, {}]).id).toBe('pin');
  expect(pinItem([{ pinned: true }]).id).toBe('unpin');
});
