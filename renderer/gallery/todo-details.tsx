/*
 * Shows the parts of a to-do's detail page: due day, subtasks, files, a note that is saved slowly,
 * and a body whose note hasn't been read. Due, Steps and SlowSave keep their values in local
 * state, so they respond to clicks although nothing is stored. The attachments and the unread body
 * are fixed, and their handlers do nothing.
 */
import { useState } from 'react';
import type { FileReference } from '../../main/conversation/message/handed-context.ts';
import type { LibraryTodo } from '../../main/library/todos/todo.ts';
import { TodoAttachments } from '../attachments/todo-attachments.tsx';
import type { Upload } from '../attachments/uploads.ts';
import type { TodoFiles } from '../attachments/use-todo-files.ts';
import { Button } from '../kit/controls/button.tsx';
import { dayOf } from '../kit/formats/due-day.ts';
import { EditableText } from '../kit/properties/editable-text.tsx';
import { t } from '../kit/translator.ts';
import { DuePicker } from '../todos/detail/properties/due-picker.tsx';
import { Pie } from '../todos/detail/subtasks/pie.tsx';
import { SubtaskList } from '../todos/detail/subtasks/subtask-list.tsx';
import { TodoBody } from '../todos/detail/todo-body.tsx';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './todo-details.module.css';

const nothing = () => {};

function Due() {
  // Months count from 0, so this is 20 August 2026. Picking may give null for no day, while the
  // picker takes undefined, hence the conversion below.
  const [due, setDue] = useState<string | null>(() => dayOf(new Date(2026, 7, 20)));
  return (
    <div className={styles.popover}>
      <DuePicker due={due ?? undefined} onPick={setDue} />
    </div>
  );
}

/**
 * The day 24 hours before the module loaded, so what is due then is late whenever the gallery is
 * opened.
 */
const YESTERDAY = dayOf(new Date(Date.now() - 86_400_000));
/**
 * Both have the same past day, which sets a late step that is done beside a late one that is open.
 */
const STEPS: LibraryTodo[] = [
  { id: 'done', title: words.title, state: 'done', due: YESTERDAY, executionQueued: false },
  { id: 'late', title: words.longTitle, state: 'open', due: YESTERDAY, executionQueued: false },
];

function Steps() {
  const [steps, setSteps] = useState(STEPS);
  // The count makes the id: the first added step gets '2', the next '3'. They stay unique because
  // steps are never removed here; with removal, an id could come twice and toggle would change
  // both.
  const add = (title: string) =>
    setSteps([...steps, { id: String(steps.length), title, state: 'open', executionQueued: false }]);
  // Replaces the one matching step and keeps the others as they are, in a new array so that React
  // sees the change.
  const toggle = (id: string, done: boolean) =>
    setSteps(steps.map((step) => (step.id === id ? { ...step, state: done ? 'done' : 'open' } : step)));
  return (
    <div className={styles.column}>
      <SubtaskList subtasks={steps} chatOf={() => undefined} onToggle={toggle} onOpen={nothing} onAdd={add} />
      <p className={styles.pies}>
        {[0, 1, 2, 3, 4].map((done) => (
          <Pie key={done} done={done} total={4} />
        ))}
      </p>
    </div>
  );
}

/**
 * The name doubles as the id, so names within one set of files must differ.
 */
const file = (name: string, mime = ''): FileReference => ({ id: name, name, mime, bytes: 48_000 });
const upload = (name: string, status: Upload['status']): Upload => ({
  ...file(name),
  kind: 'device',
  path: name,
  status,
});

/**
 * The numbers are written by hand and have to agree: 2 shown and 3 uploads make the count of 5,
 * with the file being removed left out, and 5 of 10 isn't full. The uploads cover one under way,
 * one failed and one offline.
 */
const FILES: TodoFiles = {
  holder: 'todo',
  shown: [file(`${words.longTitle}.pdf`), file('berths.csv', 'text/csv')],
  uploads: [upload('map.png', 'uploading'), upload('notes.md', 'failed'), upload('photos.zip', 'offline')],
  enabled: true,
  notes: ["film.mov is over 20 MB, so it wasn't added."],
  count: 5,
  max: 10,
  full: false,
  maxBytes: 0,
  sending: false,
  removing: file('old map.png'),
  add: async () => {},
  pick: async () => {},
  remove: nothing,
  undo: nothing,
};

/**
 * The second panel starts from the same files but is full at 10 of 10, without uploads, notes or a
 * removal to undo.
 */
function Attachments() {
  return (
    <>
      <div className={styles.column}>
        <TodoAttachments files={FILES} />
      </div>
      <div className={styles.column}>
        <TodoAttachments
          files={{ ...FILES, uploads: [], notes: [], removing: undefined, full: true, count: 10 }}
        />
      </div>
    </>
  );
}

/**
 * The first button brings the news of what was saved last, the second that somebody else has changed it, and the third
 * that it couldn't be saved.
 */
function SlowSave() {
  const [saved, setSaved] = useState(words.title);
  // Holds the text last sent and the way to refuse it. Before anything is sent it holds the saved
  // text and a refusal that does nothing, so every button can be pressed from the start.
  const [sent, setSent] = useState({ text: saved, refuse: nothing });
  // The promise stays open until the third button answers it with false. Saving doesn't answer it:
  // that news comes only through the new value. A second send replaces the refusal, so the button
  // then reaches the latest one alone.
  const send = (text: string) => new Promise((answer) => setSent({ text, refuse: () => answer(false) }));
  return (
    <div className={styles.column}>
      <EditableText label={t('todos.note')} multiline value={saved} onCommit={send} />
      <Button onClick={() => setSaved(sent.text)}>{t('common.save')}</Button>
      <Button onClick={() => setSaved(words.sentence)}>{words.person}</Button>
      <Button onClick={sent.refuse}>{t('common.cancel')}</Button>
    </div>
  );
}

/** What the list knows of a to-do whose note is still being read. */
function NotReadYet() {
  // The item has no state and no note, only what is given here, and read={false} tells the body
  // that more is to come.
  const item: LibraryTodo = { id: 'todo', title: words.title, due: YESTERDAY, executionQueued: false };
  return (
    <div className={styles.column}>
      <TodoBody detail={{ item }} read={false} save={nothing} onOwner={nothing} />
    </div>
  );
}

export const specimens: Specimens = {
  'Before its note is there': NotReadYet,
  'When it is due': Due,
  'Its subtasks': Steps,
  'Its files': Attachments,
  'A text that is saved slowly': SlowSave,
};
