/*
 * Draws to-do rows in the looks a list can give them: due, late, done, nested, worked on, picked
 * and dragged. Row supplies a complete set of plain props, and each specimen passes only what
 * makes its row different. Days are counted from one moment taken when the module loads, and that
 * same moment goes to every row as today, so a row meant to be late stays late.
 */
import { type ComponentProps, useId } from 'react';
import type { LibraryTodo } from '../../main/library/todos/todo.ts';
import { dayOf } from '../kit/formats/due-day.ts';
import rowStyles from '../kit/lists/rows.module.css';
import { t } from '../kit/translator.ts';
import { BlockCaption, DoneCap } from '../todos/list/rows/captions.tsx';
import { TodoRow } from '../todos/list/rows/todo-row.tsx';
import type { TodoChat } from '../work/todo-chat/todo-chat.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './todo-rows.module.css';

type RowProps = ComponentProps<typeof TodoRow>;

const nothing = () => {};
const measure = () => nothing;
const today = new Date();
/**
 * Date carries days over the ends of months: 2 March with -3 gives 27 February, or 28 in a leap
 * year. Counting calendar days rather than milliseconds keeps a change of clocks from shifting the
 * result.
 */
const inDays = (days: number) =>
  dayOf(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days));

/**
 * Rows find their chat by the key here, not by sessionId, which differs for finished ('new'). The
 * second specimen draws one row for each key, so a new entry shows up there by itself.
 */
const chats: Record<string, TodoChat> = {
  asks: { sessionId: 'asks', provider: 'claude', status: t('todos.needs-you'), needsYou: true },
  works: { sessionId: 'works', provider: 'codex', status: t('work.working'), working: true },
  finished: {
    sessionId: 'new',
    provider: 'noriva',
    status: t('work.finished'),
    finished: true,
    unseen: true,
  },
  failed: { sessionId: 'failed', provider: 'noriva', status: t('work.failed'), failed: true },
};

function Row({ todo, ...props }: Omit<Partial<RowProps>, 'todo'> & { todo?: Partial<LibraryTodo> }) {
  // Gives each row an id of its own, since most specimens name none.
  const id = useId();
  return (
    <TodoRow
      todo={{ id, title: words.title, state: 'open', executionQueued: false, ...todo }}
      place={1}
      measure={measure}
      chatOf={({ executionSessionId = '' }) => chats[executionSessionId]}
      today={today}
      isStep={false}
      isSelected={false}
      isPicking={false}
      isDraggable={false}
      isDragged={false}
      actions={{ click: nothing, openMenu: nothing, tick: nothing, step: nothing, fold: nothing }}
      {...props}
      due={props.due ?? todo?.due}
    />
  );
}

function Grid({ children }: Pick<ComponentProps<'div'>, 'children'>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
    <div className={`${rowStyles.rows} ${styles.list}`} role="grid" aria-label={t('todos.list')} tabIndex={0}>
      {children}
    </div>
  );
}

const step: LibraryTodo = { id: 'step', title: words.title, state: 'done', executionQueued: false };
/**
 * Everything long at once: a title and a source that may not fit, two tags and a day three days
 * past. It is used both with steps and while picking.
 */
const many = {
  title: words.longTitle,
  due: inDays(-3),
  sourceTitle: words.longTitle,
  tags: ['Ferry', 'Tour'],
};

/**
 * The first list mixes rows and captions in one grid, as a real list would: an open block, a
 * parent with its steps, then the done rows under their cap.
 */
export const specimens: Specimens = {
  'To-dos as they are listed': () => (
    <Grid>
      <BlockCaption measure={measure} label={t('todos.due-soon')} />
      <Row todo={{ priority: 'high', due: inDays(0), sourceTitle: words.title }} isSelected />
      <Row
        todo={{ ...many, attachments: [{ id: 'file', name: 'a.pdf', mime: 'application/pdf', bytes: 1 }] }}
        steps={[step, { ...step, state: 'open' }]}
        fold="open"
        owner={t('todos.owner.waiting-on', { name: words.person })}
      />
      <Row isStep todo={{ due: inDays(1) }} />
      <Row isStep todo={{ state: 'done' }} />
      <Row partOf={words.longTitle} />
      <Row todo={{ shareWith: words.person }} />
      <Row toggle={{ done: true, collapsing: false }} />
      <DoneCap measure={measure} count={12} isOpen onToggle={nothing} />
      <Row todo={{ state: 'done', due: inDays(-3) }} />
    </Grid>
  ),
  'To-dos that somebody works on': () => (
    <Grid>
      {Object.keys(chats).map((executionSessionId) => (
        <Row key={executionSessionId} todo={{ executionSessionId, title: words.longTitle }} />
      ))}
    </Grid>
  ),
  'To-dos that are picked and dragged': () => (
    <Grid>
      <Row isPicking isSelected />
      <Row isPicking todo={many} />
      <Row isDragged />
      <Row drop="after" />
    </Grid>
  ),
};
