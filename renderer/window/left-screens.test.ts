import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import { ApiContext, MemoryContext } from '../kit/api.tsx';
import { lateFailures } from '../kit/data/late-failures.ts';
import { createReadCache } from '../kit/data/read-cache.ts';
import { type Answers, fakeBridge, settle } from '../kit/page.fixture.ts';
import { useSessionCommands } from '../sessions/commands/use-session-commands.tsx';
import { useYourNotes } from '../sessions/detail/use-your-notes.ts';
import { useAttempts } from '../sessions/naming/use-attempts.ts';
import { tellRefusedTodos, useListNotice } from '../todos/writes/use-list-notice.ts';

const fail = (text: string) => () => Promise.reject(new Error(text));

type Act = () => unknown;

function Screen({ useAct, onDrawn }: { useAct: () => Act; onDrawn: (act: Act) => void }) {
  onDrawn(useAct());
  return null;
}

/** What the window hears while a screen is gone that had been asked to do something. */
async function heardAfter(useAct: () => Act, answers?: Answers): Promise<string[]> {
  let act: Act = () => expect.unreachable();
  const onDrawn = (drawn: Act) => {
    act = drawn;
  };
  const heard: string[] = [];
  const stop = lateFailures.add((problem) => heard.push(problem));
  const screen = createElement(Screen, { useAct, onDrawn });
  const memory = createElement(MemoryContext, { value: createReadCache() }, screen);
  // Drawn once, and never opened.
  renderToString(createElement(ApiContext, { value: fakeBridge(answers).api }, memory));
  act();
  await settle();
  stop();
  return heard;
}

test('the list of to-dos', async () => {
  const moving = () => {
    const { run } = useListNotice();
    return () => run(fail('Noriva could not be reached.'));
  };
  expect(await heardAfter(moving)).toEqual(['Noriva could not be reached.']);
});

test('the list of sessions', async () => {
  const saying = () => {
    const { say } = useSessionCommands({ all: [] });
    return () => say('Couldn’t rename the session.');
  };
  expect(await heardAfter(saying)).toEqual(['Couldn’t rename the session.']);
});

test('the speakers of a session', async () => {
  const naming = () => {
    const { attempt } = useAttempts();
    return () => attempt(fail('offline'));
  };
  expect(await heardAfter(naming)).toEqual(['Couldn’t save that. Check your connection and try again.']);
});

test('the notes of a session', async () => {
  const saving = () => {
    const { save } = useYourNotes({ id: 'session', title: 'Stand-up' });
    return () => save('Ask Jonas').catch(() => {});
  };
  const answers = { 'library.editYourNotes': fail('offline') };
  expect(await heardAfter(saving, answers)).toEqual(['Noriva couldn’t save your notes.']);
});

test('why a change of a to-do was refused that had waited for the line', () => {
  const { api, tell } = fakeBridge();
  const heard: string[] = [];
  const stops = [lateFailures.add((problem) => heard.push(problem)), tellRefusedTodos(api.library)];
  tell('libraryChanged', { kind: 'todos' });
  tell('libraryChanged', { kind: 'todos', notice: 'Noriva couldn’t save your change to “Dentist”.' });
  for (const stop of stops) stop();
  expect(heard).toEqual(['Noriva couldn’t save your change to “Dentist”.']);
});
