/*
 * Shows the tasks that contacts have sent, and lets the user accept or decline each or block its
 * sender. Every answer passes through one shared answering state, so a single request runs at a
 * time and an answered task stays locked while it is still listed. Blocking takes two steps: the
 * first click swaps the task's buttons for a confirmation, and the second sends it. Sender names
 * are looked up among the user's people before the contacts.
 */
import { useState } from 'react';
import { firstCodePoints } from '../../main/base/values/text.ts';
import type { Contact, SharedTask, TaskAction } from '../../main/library/people/contact.ts';
import type { Person } from '../../main/library/people/person.ts';
import { useApi } from '../kit/api.tsx';
import { Button } from '../kit/controls/button.tsx';
import { InlineError } from '../kit/feedback/inline-error.tsx';
import { formatListTime } from '../kit/formats/time.ts';
import { t } from '../kit/translator.ts';
import styles from './notifications-bell.module.css';
import { useAnswering } from './use-answering.ts';

interface SharedTasksProps {
  tasks: readonly SharedTask[];
  contacts: readonly Contact[];
  persons: readonly Person[];
  /**
   * Closes the popover around the list.
   */
  close: () => void;
}

/** What contacts would like the user to do. */
export function SharedTasks({ tasks, contacts, persons, close }: SharedTasksProps) {
  const api = useApi();
  const { isLocked, failed, answer } = useAnswering();
  /** The task whose sender is about to be blocked. */
  const [blockingId, setBlockingId] = useState<string>();

  // The popover closes when the one listed task has been answered. With two tasks it stays open
  // for the other. After a failure answer gives false, so it stays open too and the error can be
  // read.
  async function resolve(id: string, action: TaskAction) {
    const isOnly = tasks.length === 1;
    if ((await answer(id, () => api.contacts.resolveTask(id, action))) && isOnly) close();
  }

  return (
    <>
      <h4>{t('requests.tasks.section')}</h4>
      {tasks.map((task) => {
        // The name is used in the labels for screen readers as well, where it tells the same
        // buttons of several tasks apart.
        const name = senderName(task, persons, contacts);
        return (
          <article key={task.id} className={styles.task}>
            <small>{t('requests.tasks.from', { name, time: formatListTime(task.createdAt) })}</small>
            <strong>{task.title}</strong>
            {task.message && <p>{task.message}</p>}
            {task.context && <TaskContext text={task.context} />}
            {task.id === blockingId ? (
              <Blocking
                name={name}
                busy={isLocked(task.id)}
                onCancel={() => setBlockingId(undefined)}
                onBlock={() => resolve(task.id, 'block')}
              />
            ) : (
              <div className={styles.answers}>
                <Button
                  kind="link"
                  size="small"
                  disabled={isLocked(task.id)}
                  onClick={() => setBlockingId(task.id)}
                >
                  {t('requests.tasks.block', { name })}
                </Button>
                <Button
                  size="small"
                  aria-label={t('requests.tasks.decline-a11y', { name })}
                  disabled={isLocked(task.id)}
                  onClick={() => resolve(task.id, 'decline')}
                >
                  {t('requests.decline')}
                </Button>
                <Button
                  kind="primary"
                  size="small"
                  aria-label={t('requests.tasks.accept-a11y', { name })}
                  disabled={isLocked(task.id)}
                  onClick={() => resolve(task.id, 'accept')}
                >
                  {t('requests.accept')}
                </Button>
              </div>
            )}
          </article>
        );
      })}
      <p className={styles.note}>{t('requests.tasks.footnote')}</p>
      {failed && <InlineError>{t('requests.tasks.failed')}</InlineError>}
    </>
  );
}

/**
 * Asks for no more than the fields it compares and returns, so that it can be called with small
 * records.
 */
export function senderName(
  { senderUserId }: Pick<SharedTask, 'senderUserId'>,
  persons: readonly Pick<Person, 'linkedUserId' | 'displayName'>[],
  contacts: readonly Pick<Contact, 'contactUserId' | 'name'>[],
): string {
  // The next source is tried when nobody matches or the name is null or undefined. An empty name
  // would be kept, because ?? lets it through.
  return (
    persons.find(({ linkedUserId }) => linkedUserId === senderUserId)?.displayName ??
    contacts.find(({ contactUserId }) => contactUserId === senderUserId)?.name ??
    t('requests.tasks.someone')
  );
}

interface BlockingProps {
  name: string;
  /**
   * Locks the confirming button alone: the user can go back to the other buttons even while a
   * request runs.
   */
  busy: boolean;
  onCancel: () => void;
  onBlock: () => void;
}

/**
 * Stands in place of the three answer buttons, so that a sender can't be blocked with one click.
 */
function Blocking({ name, busy, onCancel, onBlock }: BlockingProps) {
  return (
    <>
      <p>{t('requests.tasks.block-body', { name })}</p>
      <div className={styles.answers}>
        <Button size="small" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button kind="danger" size="small" disabled={busy} onClick={onBlock}>
          {t('requests.tasks.block', { name })}
        </Button>
      </div>
    </>
  );
}

/**
 * Counted in code points, so that the cut doesn't split a character made of two UTF-16 units.
 */
const FOLDED_LENGTH = 160;

function TaskContext({ text }: { text: string }) {
  // Each task folds and unfolds by itself, and begins folded.
  const [isOpen, setOpen] = useState(false);
  const start = firstCodePoints(text, FOLDED_LENGTH);
  // A text within the limit comes back unchanged. With 160 code points there is nothing to unfold
  // and no button; with 161 the first 160 are shown, without spaces at their end and with an
  // ellipsis.
  const isLong = start !== text;
  return (
    <div className={styles.context}>
      <small>{t('requests.tasks.context')}</small>
      <p>{isLong && !isOpen ? `${start.trimEnd()}…` : text}</p>
      {isLong && (
        <Button kind="link" size="small" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {t(isOpen ? 'requests.tasks.context-less' : 'requests.tasks.context-more')}
        </Button>
      )}
    </div>
  );
}
