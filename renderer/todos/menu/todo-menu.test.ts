import { expect, it, test } from 'vitest';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { MAX_MENU_ITEMS, normalizeMenu } from '../../../main/shell/windows/window-records.ts';
import { quickDays } from '../../kit/formats/due-day.ts';
import { REMINDER_LEADS, remindAtFor } from '../../kit/formats/reminders.ts';
import { todo } from '../todos.fixture.ts';
import { chooseTodo, type TodoMenuActions, type TodoMenuContext, todoMenu } from './todo-menu.ts';

const [atDueTime] = REMINDER_LEADS;

/**
 * One to-do with a session and a due day, so that entries for a single to-do appear as well. The
 * long title and name try the limits on labels, and the 30 tags fill the tag submenu.
 */
const FULL: TodoMenuContext = {
  todos: [todo('a', { sourceSessionId: 'session', due: '2026-03-12' })],
  vocabulary: Array.from({ length: 30 }, (_, place) => `tag ${place}`),
  canOpenElsewhere: true,
  canOpenSession: true,
  canAsk: true,
  canWrite: true,
  handTo: [{ provider: 'claude' }, { provider: 'tovra' }],
  recentThreads: [{ sessionId: 'thread', provider: 'claude', title: 'Long '.repeat(100) }],
  owner: { kind: 'others', doer: { name: 'Very long '.repeat(20) } },
  shareWith: true,
  copySessionLink: true,
  copyTodo: true,
  subtasks: { make: true, out: false, under: true },
};

/**
 * A separator becomes '-'. An entry counts as off only when enabled is false, not when it's
 * missing, and off hides a tick.
 */
function shown(items: readonly MenuEntry[]): string[] {
  return items.flatMap((item) => {
    if (item.separator) return '-';
    const sign = item.enabled === false ? '(off) ' : item.checked ? '✓ ' : '';
    return [`${sign}${item.label}`];
  });
}

/**
 * Gives an empty list both for an id that isn't in the menu and for an entry without a submenu.
 */
function submenu(context: TodoMenuContext, id: string): string[] {
  return todoMenu(context).flatMap((item) =>
    !item.separator && item.id === id ? shown(item.submenu ?? []) : [],
  );
}

test('with all that there is to offer the menu still opens, however long the names in it are', () => {
  const menu = todoMenu(FULL);
  expect(menu).toHaveLength(MAX_MENU_ITEMS);
  // Equality means that normalizeMenu had nothing to shorten or drop. One more top-level entry in
  // FULL's menu would already break the length check above.
  expect(normalizeMenu(menu)).toEqual(menu);
  expect(shown(menu)).toMatchObject({ 0: 'Open in New Tab', 4: 'Mark as Done', 14: '(off) Move Out' });
});

test('several are offered what makes sense for all of them', () => {
  const done = todo('a', { state: 'done', priority: 'high', tags: ['Ferry'] });
  // Differs from the first in state, priority and due day: the label stays Mark as Done, no
  // priority is ticked and Remind is off. 'Ferry' and 'ferry' count as one tag, so that one is
  // ticked.
  const open = todo('b', { priority: 'low', tags: ['ferry'], due: '2026-03-12' });
  const context = { ...FULL, vocabulary: ['Ferry'], canMultiSend: true, todos: [done, open] };
  expect(shown(todoMenu(context))).toEqual([
    ...['Mark as Done', '-', 'Send to', '-', 'Due Date', '(off) Remind', 'Priority', 'Tags'],
    ...['Make Subtask', '(off) Move Out', 'Move Under…', '-', 'Copy 2 To-dos', '-', 'Delete 2 To-dos…'],
  ]);
  expect(submenu(context, 'priority')).toEqual(['None', 'Low', 'Normal', 'High']);
  expect(submenu(context, 'tags')).toEqual(['✓ Ferry', '-', 'New Tag…']);
  expect(submenu(context, 'send-to')).not.toContain('Tovra');
  expect(shown(todoMenu({ todos: [done, done] }, ['state']))).toEqual(['Reopen']);
  // A to-do of type 'share' has no due day, reminder, priority or owner to set, which leaves Tags
  // alone in its group.
  const words = todo('c', { type: 'share' });
  expect(shown(todoMenu({ todos: [words] }, ['organise']))).toEqual(['Tags']);
});

// The last row is a moment that matches no lead, so nothing is ticked, not even None.
it.each([
  [undefined, '✓ None'],
  [atDueTime && remindAtFor('2026-03-12', undefined, atDueTime), '✓ At Due Time'],
  ['2026-03-01T07:03:00Z', undefined],
])('a reminder at %s is ticked as %s', (remindAt, ticked) => {
  const context = { todos: [todo('a', { due: '2026-03-12', remindAt })] };
  expect(submenu(context, 'remind').find((label) => label.startsWith('✓'))).toBe(ticked);
});

// Fourteen ids go in and twelve calls come out. 'tag:99' lies beyond the 30 tags, and 'link' has
// no copySessionLink among the actions. As sendTo is missing too, the two send ids end at ask and
// handTo.
test('a choice leads to its action, and to nothing where there is none', () => {
  const chosen: unknown[] = [];
  const note =
    (name: string) =>
    (...given: unknown[]) =>
      chosen.push([name, ...given]);
  const actions: TodoMenuActions = {
    open: note('open'),
    due: note('due'),
    remind: note('remind'),
    priority: note('priority'),
    owner: note('owner'),
    tag: note('tag'),
    ask: note('ask'),
    handTo: note('hand to'),
    delete: note('delete'),
  };
  // The id and the expected call both take their day from here, so the test holds on whatever date
  // it runs.
  const [today] = quickDays();
  const ids = ['open:tab', `due:${today?.day}`, 'due:none', 'remind:at', 'remind:none', 'priority:high'];
  const more = [
    'owner:doer',
    'owner:other',
    'tag:1',
    'tag:99',
    'send:noriva',
    'send:agent:claude',
    'delete',
    'link',
  ];
  for (const id of [...ids, ...more]) chooseTodo(id, FULL, actions);
  expect(chosen).toEqual([
    ['open', 'tab'],
    ['due', today?.day],
    ['due', null],
    ['remind', atDueTime],
    ['remind', null],
    ['priority', 'high'],
    ['owner', { kind: 'name', name: FULL.owner?.doer?.name }],
    ['owner', 'someone-else'],
    ['tag', { add: ['tag 1'], remove: [] }],
    ['ask'],
    ['hand to', 'claude'],
    ['delete'],
  ]);
});
