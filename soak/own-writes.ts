/**
 * Writes that can be recognised: each holds a word that nothing else does. What the application has taken must be on
 * the back end once, whatever happened on its way.
 */
import type { Page } from 'playwright-core';
import type { Translate } from '../catalogs/translator.ts';
import { eventText, type SessionEvent, turnMetadata } from '../main/conversation/events/session-event.ts';
import type { AccountRecords } from '../standins/services/back-end/account-records.ts';
import type { Services } from '../standins/services/services.ts';
import type { Day } from './day.ts';
import { openPlace, type PLACES, textsOf } from './way-in.ts';

/** Begins each of the words. */
export const MARK = 'kelpie';

/** Whose account they are written into. */
const MIKA = 'user_mika';
const PATIENCE_MS = 10_000;

interface Screen {
  window: Page;
  t: Translate;
}

interface Kind {
  name: string;
  place: keyof typeof PLACES;
  /** Fails unless the screen takes the word. */
  write: (screen: Screen, word: string) => Promise<void>;
  /** Whatever the account holds of this kind. */
  storedIn: (account: AccountRecords) => { id: string; text: unknown }[];
}

const KINDS: Kind[] = [
  {
    name: 'to-do',
    place: 'todos',
    write: addTodo,
    storedIn: ({ todos }) => todos.map(({ id, title }) => ({ id, text: title })),
  },
  {
    name: 'note',
    place: 'todos',
    async write(screen, word) {
      const { window, t } = screen;
      await addTodo(screen, word);
      const detail = window.getByRole('region', { name: word, exact: true });
      const note = detail.getByRole('textbox', { name: t('todos.note') });
      await note.fill(word);
      await note.blur();
    },
    storedIn: ({ todos }) => todos.map(({ id, payload }) => ({ id, text: payload.note })),
  },
  {
    name: 'message',
    place: 'chat',
    async write({ window, t }, word) {
      const field = window.getByRole('textbox', { name: t('chat.message-noriva') }).filter({ visible: true });
      await field.click();
      await window.keyboard.insertText(`Say ${word}`);
      await field.press('Enter');
      await field.getByText(word).waitFor({ state: 'detached' });
    },
    // The chat may have been led to a coding agent, who then got the message.
    storedIn: ({ chatTasks, events }) => [
      ...chatTasks.map(({ id, payload }) => ({ id, text: payload.message })),
      ...Object.values(events).flat().flatMap(toAgent),
    ],
  },
];

function toAgent(event: SessionEvent) {
  const turn = turnMetadata(event);
  return turn && turn.role !== 'agent' ? [{ id: turn.taskId, text: eventText(event.content) }] : [];
}

async function addTodo({ window, t }: Screen, title: string): Promise<void> {
  const button = (name: string) =>
    window.getByRole('button', { name, exact: true }).filter({ visible: true });
  const [another, folded] = [button(t('todos.new')), button(t('app.show-list'))];
  await another.or(folded).waitFor();
  if (await folded.isVisible()) await folded.click();
  await another.click();
  await window.keyboard.type(title);
  await window.keyboard.press('Enter');
  await window.getByRole('row').filter({ hasText: title }).waitFor();
}

interface OwnWrite {
  kind: Kind;
  word: string;
  /** It may have been taken where the screen has only failed to show so. */
  isTaken: boolean;
}

export function createOwnWrites(day: Day) {
  const writes: OwnWrite[] = [];

  return {
    /** Answers what was written, in words. */
    async writeOne(window: Page): Promise<string> {
      const kind = day.dice.pick(KINDS);
      if (!kind) return '';
      const write: OwnWrite = { kind, word: `${MARK}-${writes.length}-`, isTaken: false };
      writes.push(write);
      window.setDefaultTimeout(PATIENCE_MS);
      try {
        await openPlace(window, day, kind.place);
        await kind.write({ window, t: await textsOf(window) }, write.word);
        write.isTaken = true;
        return `${kind.name} ${write.word}`;
      } catch (failure) {
        return `${kind.name} ${write.word} not taken: ${String(failure).split('\n')[0]}`;
      }
    },
    taken: () => writes.filter(({ isTaken }) => isTaken).length,
    all: () => writes.length,
    /** Those that the account doesn't hold as often as it must, in words. */
    astray({ accountOf }: Services): string[] {
      const account = accountOf(MIKA);
      return writes.flatMap(({ kind, word, isTaken }) => {
        // A reply to it quotes it.
        const isIt = (text: string) => text.includes(word) && !text.startsWith('> ');
        const found = kind.storedIn(account).filter(({ text }) => isIt(String(text)));
        if (found.length === 1 || (found.length === 0 && !isTaken)) return [];
        return `The ${kind.name} ${word} is on the back end ${found.length} times. ${JSON.stringify(found)}`;
      });
    },
  };
}

export type OwnWrites = ReturnType<typeof createOwnWrites>;
