/** The one context menu of all to-dos: the list opens it for its rows, a detail opens parts of it. */
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';
import { type LibraryTodo, PRIORITIES, type Priority } from '../../../main/library/todos/todo.ts';
import type { OwnerChoice } from '../../../main/library/todos/todo-owner.ts';
import type { Doer, Ownership } from '../../../main/library/todos/todo-ownership.ts';
import type { MenuEntry, MenuItem } from '../../../main/shell/windows/window-records.ts';
import { quickDays } from '../../kit/formats/due-day.ts';
import { leadOf, REMINDER_LEADS, type ReminderLead } from '../../kit/formats/reminders.ts';
import {
  greyedUnless,
  joinGroups,
  menuLabel,
  OPEN_ELSEWHERE,
  openChoice,
  titleCase,
} from '../../kit/menus/menu-items.ts';
import { sendToChoice, sendToMenuItems } from '../../kit/menus/send-to-items.ts';
import { tagChoice, tagsItem } from '../../kit/tags/tags.ts';
import type { RecentThread } from '../../kit/threads/recent-threads.ts';
import type { AgentChoice, RecipientPick } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';

/**
 * What is left out isn't offered. chooseTodo needs the same context that the menu was built from,
 * because some ids mean something only within it: 'tag:1' is a place in the vocabulary.
 */
export interface TodoMenuContext {
  /** The chosen ones. */
  todos: readonly LibraryTodo[];
  /** The tags to offer, in their order. */
  vocabulary?: readonly string[];
  canOpenElsewhere?: boolean;
  canOpenSession?: boolean;
  /** One to-do may go to the product AI or an agent. */
  canAsk?: boolean;
  /** Several may go together. */
  canMultiSend?: boolean;
  canWrite?: boolean;
  /**
   * For a single to-do one agent here is enough to offer Send to, even without canAsk. For
   * several, canMultiSend alone decides.
   */
  handTo?: readonly AgentChoice[];
  recentThreads?: readonly RecentThread[];
  /** Who does the one that is chosen. */
  owner?: Ownership;
  shareWith?: boolean;
  copySessionLink?: boolean;
  copyTodo?: boolean;
  /** Where to-dos can become steps of others: which of that is possible just now. */
  subtasks?: { make: boolean; out: boolean; under: boolean };
}

/** What is offered but has no action does nothing. */
export interface TodoMenuActions {
  open?: (where: 'tab' | 'window') => unknown;
  openSession?: () => unknown;
  toggleDone?: () => unknown;
  ask?: () => unknown;
  /**
   * Called only where sendTo is missing; the same goes for ask.
   */
  handTo?: (provider: ConversationProvider) => unknown;
  /**
   * Where it's given, it gets each pick from Send to, whatever the kind.
   */
  sendTo?: (pick: RecipientPick) => unknown;
  /**
   * Null takes the due day away; remind and priority use null in the same way.
   */
  due?: (day: string | null) => unknown;
  remind?: (lead: ReminderLead | null) => unknown;
  priority?: (priority: Priority | null) => unknown;
  owner?: (choice: OwnerChoice | 'someone-else') => unknown;
  tag?: (choice: 'new' | TagChange) => unknown;
  shareWith?: () => unknown;
  copySessionLink?: () => unknown;
  copyTodo?: () => unknown;
  makeSubtask?: () => unknown;
  moveOut?: () => unknown;
  moveUnder?: () => unknown;
  delete?: () => unknown;
}

/**
 * The order here is the order of the groups in the full menu. The group type comes from this list,
 * so a new name also needs its builder in GROUP_ITEMS.
 */
const GROUPS = ['open', 'state', 'ask', 'organise', 'share', 'delete'] as const;
export type TodoMenuGroup = (typeof GROUPS)[number];

/**
 * Labels are translated once, as the module loads, and not again for each menu.
 */
export const PRIORITY_LEVELS = PRIORITIES.map((value) => ({ value, label: t(`todos.priority.${value}`) }));

/** With everything there is to offer it's as long as a menu may be: another entry would keep it from opening. */
export function todoMenu(context: TodoMenuContext, groups: readonly TodoMenuGroup[] = GROUPS): MenuEntry[] {
  // Groups follow the order that the caller gives. A group without entries leaves no separator
  // behind.
  return joinGroups(groups.map((group) => GROUP_ITEMS[group](context)));
}

const GROUP_ITEMS: Record<TodoMenuGroup, (context: TodoMenuContext) => MenuEntry[]> = {
  // Opening needs exactly one to-do, and the session entry also needs that to-do to have a source
  // session.
  open: ({ todos, canOpenElsewhere, canOpenSession }) => [
    ...(canOpenElsewhere && todos.length === 1 ? OPEN_ELSEWHERE : []),
    ...offered(canOpenSession && onlyOne(todos)?.sourceSessionId, {
      id: 'open:session',
      label: t('menu.ctx.open-session'),
    }),
  ],
  // The id is 'done' under both labels, so the action isn't told which one the user saw. One open
  // to-do among done ones is enough for Mark as Done.
  state: ({ todos }) => [
    {
      id: 'done',
      label: allDone(todos) ? t('menu.ctx.reopen') : t('menu.ctx.mark-done'),
      accelerator: 'CommandOrControl+Return',
    },
  ],
  ask: askItems,
  organise: organiseItems,
  share: ({ todos, copyTodo, copySessionLink, shareWith }) => {
    const one = onlyOne(todos);
    const isMineToShare = (one?.type ?? 'todo') === 'todo' && one?.state === 'open';
    return [
      ...offered(copyTodo, {
        id: 'copy-todo',
        label: one ? t('menu.ctx.copy-todo') : t('menu.ctx.copy-todos', { count: todos.length }),
        accelerator: 'CommandOrControl+C',
      }),
      ...offered(copySessionLink && one?.sourceSessionId, {
        id: 'link',
        label: t('menu.ctx.copy-session-link'),
      }),
      ...offered(shareWith && isMineToShare, { id: 'share-with', label: t('menu.ctx.share-with') }),
    ];
  },
  delete: ({ todos }) => [
    {
      id: 'delete',
      label:
        todos.length === 1 ? t('menu.ctx.delete-todo') : t('menu.ctx.delete-todos', { count: todos.length }),
      accelerator: 'Backspace',
    },
  ],
};

/**
 * One to-do and several follow different conditions: canAsk or a non-empty handTo for one,
 * canMultiSend for more. The ids made here are read back by sendToChoice in chooseTodo.
 */
function askItems(context: TodoMenuContext): MenuEntry[] {
  const { todos, canAsk, canMultiSend, canWrite, handTo = [], recentThreads } = context;
  const isOne = todos.length === 1;
  if (!(isOne ? canAsk || handTo.length > 0 : canMultiSend)) return [];
  // 'tovra' takes a single to-do only, so it drops out once several are chosen.
  const agents = isOne ? handTo : handTo.filter(({ provider }) => provider !== 'tovra');
  return sendToMenuItems(agents, { threads: recentThreads, allowWriteFirst: canWrite });
}

function organiseItems({ todos, owner, vocabulary = [], subtasks }: TodoMenuContext): MenuEntry[] {
  // One 'share' among the chosen hides dates, reminders, priority and owner for all of them, while
  // tags stay.
  const isPlain = todos.every(({ type }) => type !== 'share');
  // Reminders count back from the due day. If even one of the chosen has none, Remind is shown but
  // greyed.
  const dated = todos.every(({ due }) => due);
  return [
    ...(isPlain
      ? [
          { id: 'due', label: t('menu.ctx.due-date'), submenu: dueItems() },
          { id: 'remind', label: t('menu.ctx.remind'), submenu: remindItems(todos), ...greyedUnless(dated) },
          { id: 'priority', label: t('menu.ctx.priority'), submenu: priorityItems(todos) },
          ...(owner && todos.length === 1
            ? [{ id: 'owner', label: t('menu.ctx.who-does-it'), submenu: ownerItems(owner) }]
            : []),
        ]
      : []),
    tagsItem(vocabulary, todos),
    ...(subtasks
      ? [
          {
            id: 'make-subtask',
            label: t('menu.ctx.make-subtask'),
            accelerator: 'Alt+CommandOrControl+Right',
            ...greyedUnless(subtasks.make),
          },
          {
            id: 'move-out',
            label: t('menu.ctx.move-out'),
            accelerator: 'Alt+CommandOrControl+Left',
            ...greyedUnless(subtasks.out),
          },
          { id: 'move-under', label: t('menu.ctx.move-under'), ...greyedUnless(subtasks.under) },
        ]
      : []),
  ];
}

/**
 * The day itself is in the id, as in 'due:2026-03-12', so the choice still means the day that was
 * shown even if midnight passes while the menu is open.
 */
function dueItems(): MenuEntry[] {
  return [
    ...quickDays().map(({ day, label }) => ({ id: `due:${day}`, label: titleCase(label) })),
    { separator: true },
    { id: 'due:none', label: t('menu.ctx.no-due-date') },
  ];
}

function remindItems(todos: readonly LibraryTodo[]): MenuEntry[] {
  // Nothing is ticked where the to-dos differ, or where they share a moment of their own: 'own' is
  // the key of no entry.
  const chosen = shared(todos, leadKeyOf);
  return [{ key: 'none', label: t('menu.ctx.none') }, ...REMINDER_LEADS].map(({ key, label }) => ({
    id: `remind:${key}`,
    label: titleCase(label),
    checked: key === chosen,
  }));
}

function priorityItems(todos: readonly LibraryTodo[]): MenuEntry[] {
  // A to-do without a priority counts as 'none', so None is ticked when no chosen one has any. Low
  // and high together tick nothing.
  const chosen = shared(todos, ({ priority = 'none' }) => priority);
  return [{ value: 'none', label: t('menu.ctx.none') }, ...PRIORITY_LEVELS].map(({ value, label }) => ({
    id: `priority:${value}`,
    label,
    checked: value === chosen,
  }));
}

function ownerItems(owner: Ownership): MenuEntry[] {
  const { doer } = owner;
  // The doer's entry appears only when there is a doer, and is ticked only when the kind is
  // 'others'.
  return [
    { id: 'owner:me', label: t('menu.ctx.me'), checked: owner.kind === 'mine' },
    ...(doer ? [{ id: 'owner:doer', label: doerLabel(doer), checked: owner.kind === 'others' }] : []),
    { separator: true },
    { id: 'owner:other', label: t('menu.ctx.someone-else') },
  ];
}

/**
 * Turns an entry's id back into a call. Tags, recipients and places to open are tried first by the
 * helpers that know those ids; what they don't claim is split at the colon or looked up whole in
 * PLAIN. An id that nothing knows, or whose action is missing, does nothing.
 */
export function chooseTodo(id: string, context: TodoMenuContext, actions: TodoMenuActions): unknown {
  const { todos, vocabulary = [], recentThreads, owner } = context;
  const tag = tagChoice(id, vocabulary, todos);
  if (tag) return actions.tag?.(tag);
  const pick = sendToChoice(id, recentThreads);
  if (pick) return sendTo(pick, actions);
  const where = openChoice(id);
  if (where) return actions.open?.(where);

  // 'due:2026-03-12' gives 'due' and the day. An id without a colon, such as 'delete', has an
  // empty value and goes on to PLAIN.
  const [kind, value = ''] = id.split(':');
  if (kind === 'due') return actions.due?.(value === 'none' ? null : value);
  // 'none' is the key of no lead, so the search finds nothing and null is passed on. Priority
  // works likewise.
  if (kind === 'remind') return actions.remind?.(REMINDER_LEADS.find(({ key }) => key === value) ?? null);
  if (kind === 'priority') return actions.priority?.(PRIORITIES.find((level) => level === value) ?? null);
  if (kind === 'owner') {
    if (value === 'me') return actions.owner?.({ kind: 'me' });
    if (value === 'other') return actions.owner?.('someone-else');
    // The id says only 'doer', so who that is comes from the context. Without a doer there is no
    // call.
    return owner?.doer && actions.owner?.(doerChoice(owner.doer));
  }
  return PLAIN[id]?.(actions);
}

/**
 * Keyed by the whole id, so 'open:session' gets here only if openChoice gave nothing for it. A new
 * entry without a value of its own needs a line here to have an effect.
 */
const PLAIN: Record<string, (actions: TodoMenuActions) => unknown> = {
  'open:session': (actions) => actions.openSession?.(),
  done: (actions) => actions.toggleDone?.(),
  'share-with': (actions) => actions.shareWith?.(),
  'copy-todo': (actions) => actions.copyTodo?.(),
  link: (actions) => actions.copySessionLink?.(),
  'make-subtask': (actions) => actions.makeSubtask?.(),
  'move-out': (actions) => actions.moveOut?.(),
  'move-under': (actions) => actions.moveUnder?.(),
  delete: (actions) => actions.delete?.(),
};

/**
 * Callers may take all picks in one sendTo, or just give ask and handTo. In the second case
 * 'noriva' goes to ask, an agent goes to handTo with its provider, and other kinds of pick do
 * nothing.
 */
function sendTo(pick: RecipientPick, actions: TodoMenuActions): unknown {
  if (actions.sendTo) return actions.sendTo(pick);
  if (pick.kind === 'noriva') return actions.ask?.();
  return pick.kind === 'agent' ? actions.handTo?.(pick.provider) : undefined;
}

export function allDone(todos: readonly LibraryTodo[]): boolean {
  // The check of the length matters: every is true for an empty list, which would then offer
  // Reopen.
  return todos.length > 0 && todos.every(({ state }) => state === 'done');
}

/** What all of them have in common; none where they differ. */
function shared(todos: readonly LibraryTodo[], told: (todo: LibraryTodo) => string): string | undefined {
  // The set folds equal answers together: 'high', 'high' leaves one, which is returned, while
  // 'high', 'low' leaves a second and gives undefined. An empty list gives undefined as well.
  const [first, ...others] = new Set(todos.map(told));
  return others.length === 0 ? first : undefined;
}

/** The entry of a reminder that counts back from the due day; a moment of its own has a key that no entry has. */
function leadKeyOf({ due, dueTime, remindAt }: LibraryTodo): string {
  // Without a due day there's nothing to count back from, so even a to-do with a reminder gets
  // 'none' here.
  if (!due || !remindAt) return 'none';
  return leadOf(due, dueTime, remindAt)?.key ?? 'own';
}

function doerLabel({ speakerNo, name = '' }: Doer): string {
  const speaker = t('menu.ctx.speaker', { number: speakerNo });
  // A speaker number wins over a name. The name is used only where there is no number, and goes
  // through menuLabel because it can be long.
  return speakerNo === undefined ? menuLabel(name, speaker) : speaker;
}

function doerChoice({ speakerNo, personId, name = '' }: Doer): OwnerChoice {
  // Number first, then person, then name. Comparing with undefined keeps a speaker number of 0
  // valid, which a plain truth check would lose.
  if (speakerNo !== undefined) return { kind: 'speaker', speakerNo };
  return personId === undefined ? { kind: 'name', name } : { kind: 'person', personId };
}

function onlyOne(todos: readonly LibraryTodo[]): LibraryTodo | undefined {
  return todos.length === 1 ? todos[0] : undefined;
}

/**
 * Returns a list so that callers can spread it and add nothing when the entry isn't offered. The
 * condition may be any value, such as a session id; an empty string counts as no.
 */
function offered(isOffered: unknown, item: MenuItem): MenuItem[] {
  return isOffered ? [item] : [];
}
