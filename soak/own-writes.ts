/**
 * Writes that can be recognised: each holds a word that nothing else does. What the application has taken must be on
 * the back end once, whatever happened on its way. So must what was only typed when the application ended.
 */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { Translate } from '../catalogs/translator.ts';
import { once } from '../e2e/agents/example-project.ts';
import { textOf } from '../main/base/values/stored-values.ts';
import { eventText, type SessionEvent, turnMetadata } from '../main/conversation/events/session-event.ts';
import type { AccountRecords } from '../standins/services/back-end/account-records.ts';
import { type Day, startAgain } from './day.ts';
import type { Ending } from './endings.ts';
import {
  isSignedIn,
  mainWindow,
  mainWindows,
  openPlace,
  type PLACES,
  signIn,
  textsOf,
  unfoldList,
} from './way-in.ts';

/** Begins each of the words. */
export const MARK = 'kelpie';

/** Whose account they are written into. */
const MIKA = 'user_mika';
const PATIENCE_MS = 20_000;
/** A crash costs the last letters at most. */
const KEPT_WITHIN_MS = 2_000;

interface Screen {
  window: Page;
  t: Translate;
}

interface Kind {
  name: string;
  place: keyof typeof PLACES;
  /** Fails unless the screen takes the word into its field. */
  type: (screen: Screen, word: string) => Promise<void>;
  /** Fails unless the word leaves its field. */
  finish: (screen: Screen, word: string) => Promise<void>;
  /** It stays in its field until somebody sends it. Others are handed over when the field goes, and lost by a crash. */
  isKept?: true;
  /** Whatever the account holds of this kind. */
  storedIn: (account: AccountRecords) => { id: string; text: unknown }[];
}

const MESSAGE: Kind = {
  name: 'message',
  place: 'noriva',
  isKept: true,
  async type(screen, word) {
    await messageBox(screen).click();
    await screen.window.keyboard.insertText(`Say ${word}`);
    await messageBox(screen).getByText(word).waitFor();
  },
  async finish(screen, word) {
    const field = messageBox(screen);
    await field.getByText(word).waitFor();
    await field.press('Enter');
    await field.getByText(word).waitFor({ state: 'detached' });
  },
  // It may be addressed to other threads, and then stands under one id in each of them and in the chat.
  storedIn: ({ chatTasks, events }) => [
    ...chatTasks.map(({ id, payload }) => ({
      id: textOf(payload.sourceMessageId) ?? id,
      text: payload.message,
    })),
    ...Object.values(events).flat().flatMap(toAgent),
  ],
};

const KINDS: Kind[] = [
  MESSAGE,
  {
    name: 'to-do',
    place: 'todos',
    type: typeTodo,
    finish: addTodo,
    storedIn: ({ todos }) => todos.map(({ id, title }) => ({ id, text: title })),
  },
  {
    name: 'note',
    place: 'todos',
    async type(screen, word) {
      await typeTodo(screen, word);
      await addTodo(screen, word);
      await noteOf(screen, word).fill(word);
    },
    finish: (screen, word) => noteOf(screen, word).blur(),
    storedIn: ({ todos }) => todos.map(({ id, payload }) => ({ id, text: payload.note })),
  },
];

function toAgent(event: SessionEvent) {
  const turn = turnMetadata(event);
  if (!turn || turn.role === 'agent') return [];
  return [{ id: textOf(turn.messageId) ?? turn.taskId, text: eventText(event.content) }];
}

function messageBox({ window, t }: Screen) {
  return window.getByRole('textbox', { name: t('chat.message-noriva') }).filter({ visible: true });
}

function noteOf({ window, t }: Screen, title: string) {
  const detail = window.getByRole('region', { name: title, exact: true });
  return detail.getByRole('textbox', { name: t('todos.note') });
}

async function typeTodo({ window, t }: Screen, title: string): Promise<void> {
  await window
    .getByRole('button', { name: t('todos.new'), exact: true })
    .filter({ visible: true })
    .click();
  await window.keyboard.type(title);
}

async function addTodo({ window }: Screen, title: string): Promise<void> {
  await window.keyboard.press('Enter');
  await window.getByRole('row').filter({ hasText: title }).waitFor();
}

/** A message that was stopped in time is its author's again: in a message box, or in its chat as one to try again. */
export function unsentIn(window: Page): Promise<string> {
  return window.evaluate(async () => {
    const { drafts, library } = globalThis.window.noriva;
    const { parts } = await library.chatChanges();
    const chats: [place: number, chat: { id: string }][] = parts.flatMap((part) => JSON.parse(part));
    const details = await Promise.all(
      chats.map(([, { id }]) => library.getSession(id).catch(() => undefined)),
    );
    const pending = details.flatMap((detail) =>
      detail && 'pending' in detail ? (detail.pending ?? []) : [],
    );
    return JSON.stringify([await drafts.read(), pending.filter(({ refused }) => refused)]);
  });
}

interface OwnWrite {
  kind: Kind;
  word: string;
  /** It may have been taken where the screen has only failed to show so. */
  isTaken: boolean;
}

export function createOwnWrites(day: Day) {
  const writes: OwnWrite[] = [];

  /** Answers the write once it stands in its field. */
  async function begin(window: Page): Promise<OwnWrite> {
    const kind = day.dice.pick(KINDS) ?? MESSAGE;
    const write: OwnWrite = { kind, word: `${MARK}-${writes.length}-`, isTaken: false };
    writes.push(write);
    window.setDefaultTimeout(PATIENCE_MS);
    await openPlace(window, day, kind.place);
    await unfoldList(window);
    await kind.type({ window, t: await textsOf(window) }, write.word);
    return write;
  }

  async function finish(write: OwnWrite, window: Page): Promise<void> {
    window.setDefaultTimeout(PATIENCE_MS);
    await write.kind.finish({ window, t: await textsOf(window) }, write.word);
    write.isTaken = true;
  }

  /** Each window keeps its own. */
  async function windowWith({ kind, word }: OwnWrite): Promise<Page | undefined> {
    for (const begun = Date.now(); Date.now() - begun < 2 * PATIENCE_MS; await setTimeout(500)) {
      for (const window of await mainWindows(day)) {
        if (!(await isSignedIn(window))) {
          // Her sign-in may have ended by itself. Nobody could sign in while requests fail.
          day.services.calm();
          await signIn(window);
          await once(() => isSignedIn(window));
        }
        await openPlace(window, day, kind.place);
        if (
          (await messageBox({ window, t: await textsOf(window) })
            .getByText(word)
            .count()) > 0
        )
          return window;
      }
    }
    return undefined;
  }

  return {
    /** Answers what was written, in words. */
    async writeOne(window: Page): Promise<string> {
      const write = await begin(window);
      await finish(write, window);
      return `wrote the ${write.kind.name} ${write.word}`;
    },

    /** Something ends while she writes, and she goes on where she was. */
    async breakOff(window: Page, { name, end, isCrash }: Ending): Promise<string> {
      const write = await begin(window);
      const { kind, word } = write;
      day.faults.note(`${name} while she writes the ${kind.name} ${word}`);
      if (isCrash) await setTimeout(KEPT_WITHIN_MS);
      await end(day, window);
      if (day.hasEnded()) await startAgain(day);
      if (!kind.isKept) {
        write.isTaken = !isCrash;
        return 'she goes on';
      }
      const kept = await windowWith(write);
      if (kept) await finish(write, kept);
      else
        await day.faults.add(`The ${kind.name} ${word} was gone after this: ${name}.`, await mainWindow(day));
      return `${kept ? 'found' : 'lost'} ${word}`;
    },

    /** Messages that a window shows more than once, in words. */
    async doubled(window: Page): Promise<string[]> {
      const drawn = await window.getByRole('main').first().ariaSnapshot();
      // A thread may be named after it, too.
      const said = Array.from(drawn.matchAll(/- (?:text|paragraph): (.*)/g), ([, text = '']) => text);
      const isTwice = ({ word }: OwnWrite) => {
        // Where other words stood in the field before it, a reply repeats all but the first.
        const texts = said.filter((text) => text.includes(`Say ${word}`));
        return new Set(texts).size < texts.length;
      };
      return writes.filter(isTwice).map(({ word }) => `A window shows the message ${word} more than once.`);
    },

    taken: () => writes.filter(({ isTaken }) => isTaken).length,
    all: () => writes.length,
    /** Those that the account doesn't hold as often as it must, in words. */
    async astray(): Promise<string[]> {
      const account = day.services.accountOf(MIKA);
      const unsent = (await Promise.all((await mainWindows(day)).map(unsentIn))).join();
      return writes.flatMap(({ kind, word, isTaken }) => {
        // A reply to it quotes it.
        const isIt = (text: string) => text.includes(word) && !text.startsWith('> ');
        const all = kind.storedIn(account).filter(({ text }) => isIt(String(text)));
        // Noriva passes on to an agent what a message says of its work, and no more of it.
        const isPart = (text: string) =>
          all.some((other) => other.text !== text && String(other.text).includes(text));
        const found = all.filter(({ text }) => !isPart(String(text)));
        const times = new Set(found.map(({ id }) => id)).size;
        if (times === 1 || (times === 0 && (!isTaken || unsent.includes(word)))) return [];
        return `The ${kind.name} ${word} is on the back end ${times} times. ${JSON.stringify(found)}`;
      });
    },
  };
}

export type OwnWrites = ReturnType<typeof createOwnWrites>;
