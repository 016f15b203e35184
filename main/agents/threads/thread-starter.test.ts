import { randomUUID } from 'node:crypto';
import { describe, expect, test, vi } from 'vitest';
import { keepWrite } from '../../account/stores/outbox-writes.ts';
import { deferred } from '../../base/deferred.ts';
import { present } from '../../base/values/stored-values.ts';
import { cutOff, diskFull, found, refusal, UNREACHABLE } from '../../library/library.fixture.ts';
import { HERE, NOT_SENT, pasted, SITE, startAgentWork } from '../agent-work.fixture.ts';

const CREATES = /^POST \/agents\/desktop\/conversations$/;
const MESSAGES = /\/messages$/;
const TODO_WRITES = /^(?!GET).*inbox/;

async function startThreads() {
  const work = await startAgentWork();
  const id = randomUUID();
  const known = work.account.sessions.map((session) => session.id);
  return {
    ...work,
    id,
    intent: {
      provider: 'claude',
      workspaceId: SITE.id,
      words: 'Add the tides',
      messageId: randomUUID(),
      id,
    } as const,
    /** The words in each conversation that the back end has got since. */
    made: () =>
      work.account.sessions
        .filter((session) => !known.includes(session.id))
        .map((session) => work.wordsIn(session.id)),
    shown: () => work.library.getAgentConversation(id),
  };
}

test.for(['a restart', 'Try again'])(
  'a start whose answer was lost shows at once, and exists once after %s',
  async (what) => {
    const work = await startThreads();
    const { threads, intent, id, line, made } = work;
    work.meddle(CREATES, (_, pass) => pass().then(cutOff));
    await expect(threads.start('r', intent, [pasted('a.txt')])).rejects.toThrow("Couldn't start the thread.");
    expect(await work.shown()).toMatchObject({
      starting: true,
      workspaceLabel: SITE.label,
      messages: [{ text: intent.words }],
    });

    line.meddler = undefined;
    const after = what === 'a restart' ? await work.restart() : work;
    if (after !== work) await Promise.all([after.threads.resume(), after.threads.resume()]);
    else expect(await threads.start('r', { ...intent, words: 'Other words' })).toEqual({ sessionId: id });
    await expect.poll(made).toEqual([[intent.words]]);
    expect([await after.keptStarts(), work.account.attachments.length]).toEqual([[], 1]);
  },
);

test.for(['one to-do', 'another agent', 'two to-dos'])(
  'what could not be handed over and is handed over again is done once: %s',
  async (what) => {
    const { threads, intent, account, line, made, keptStarts } = await startThreads();
    const [one, other] = account.todos.map(({ id, title }) => ({ id, title }));
    const handed = what === 'two to-dos' ? { todos: [found(one), found(other)] } : { todo: found(one) };
    function handTo(provider: 'claude' | 'codex') {
      const id = what === 'two to-dos' ? randomUUID() : undefined;
      const ids = present({ messageId: randomUUID(), id });
      return threads.start(randomUUID(), { provider, handOff: true, words: '', ...handed, ...ids });
    }
    const second = what === 'another agent' ? 'codex' : 'claude';
    line.meddler = async () => cutOff();
    await expect(handTo('claude')).rejects.toThrow();
    await expect(handTo(second)).rejects.toThrow();
    expect(await keptStarts()).toMatchObject([{ body: { provider: second } }]);

    line.meddler = undefined;
    await Promise.all([threads.start('another thread', intent), handTo(second)]);
    await threads.resume();
    await expect.poll(() => made().sort()).toEqual([[''], [intent.words]]);
  },
);

test('a to-do that is handed over by two presses is done once by each agent', async () => {
  const { threads, account, made } = await startThreads();
  const { id, title } = found(account.todos[0]);
  const handTo = (provider: 'claude' | 'codex') =>
    threads.start(randomUUID(), { provider, todo: { id, title }, words: '', messageId: randomUUID() });
  const [one, again, other] = await Promise.all([handTo('claude'), handTo('claude'), handTo('codex')]);
  expect([again, other]).toEqual([one, expect.not.objectContaining(one)]);
  await handTo('claude');
  await expect.poll(made).toEqual([[''], [''], ['']]);
});

test.for(['one to-do', 'two to-dos'])(
  'what was refused can be handed over anew once its thread was deleted elsewhere: %s',
  async (what) => {
    const { threads, account, api, meddle, line, made } = await startThreads();
    const known = new Set(account.sessions.map((session) => session.id));
    const [one, other] = account.todos.map(({ id, title }) => ({ id, title }));
    const handed = what === 'two to-dos' ? { todos: [found(one), found(other)] } : { todo: found(one) };
    const hand = () =>
      threads.start(
        randomUUID(),
        { provider: 'claude', ...handed, words: '', messageId: randomUUID() },
        [],
        true,
      );
    meddle(MESSAGES, () => refusal(400));
    await expect(hand()).rejects.toThrow(NOT_SENT);
    line.meddler = undefined;
    await api.deleteSessions(account.sessions.map(({ id }) => id).filter((id) => !known.has(id)));
    await hand();
    expect(made()).toEqual([['']]);
  },
);

test.for(['done', 'deleted'])(
  'a to-do that could not be handed over, and is %s by now, is not handed over later',
  async (what) => {
    const { threads, library, account, line, made, keptStarts } = await startThreads();
    const { id, title } = found(account.todos.find(({ state }) => state === 'open'));
    const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
    line.meddler = async () => cutOff();
    await expect(threads.start(randomUUID(), intent)).rejects.toThrow();
    await (what === 'done' ? library.setTodoDone(id, true) : library.deleteTodo(id));
    line.meddler = undefined;
    await threads.resume();
    expect([made(), await keptStarts()]).toEqual([[], []]);
  },
);

test('a to-do that could not be handed over, and that somebody else does by now, is not handed over later', async () => {
  const { threads, library, account, line, bodiesTo, keptStarts } = await startThreads();
  const { id, title } = found(account.todos.find(({ state }) => state === 'open'));
  const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
  const sources = [{ kind: 'file' as const, id: randomUUID() }];
  line.meddler = async () => cutOff();
  await expect(threads.start(randomUUID(), intent)).rejects.toThrow();
  await expect(
    threads.start('a message about it', { ...intent, messageId: randomUUID(), sources }),
  ).rejects.toThrow();
  line.meddler = undefined;
  line.sent.length = 0;
  await library.askNorivaTodo(id);
  expect(await keptStarts()).toMatchObject([{ key: 'a message about it' }]);
  await threads.resume();
  expect([bodiesTo(CREATES).length, await keptStarts()]).toEqual([1, []]);
});

test('a to-do that was done before it is handed over goes, though the line comes back meanwhile', async () => {
  const { threads, account, meddle, library, made } = await startThreads();
  const { id, title } = found(account.todos[0]);
  await library.setTodoDone(id, true);
  await library.landTodoWrites(id);
  const asked = deferred<void>();
  const slow = deferred<void>();
  meddle(CREATES, (_, pass) => {
    asked.resolve();
    return slow.promise.then(pass);
  });
  const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
  const handing = threads.start(randomUUID(), intent);
  await asked.promise;
  const resumed = threads.resume();
  setTimeout(slow.resolve, 50);
  await Promise.all([handing, resumed]);
  await expect.poll(made).toEqual([['']]);
});

test('a to-do that was refused for want of a computer goes to the one that is connected since', async () => {
  const { threads, account, status, made, keptStarts } = await startThreads();
  const { id, title } = found(account.todos[0]);
  const hand = () =>
    threads.start(randomUUID(), {
      provider: 'claude',
      handOff: true,
      todo: { id, title },
      words: '',
      messageId: randomUUID(),
    });
  status.thisMacId = 'removed';
  await expect(hand()).rejects.toThrow();
  status.thisMacId = HERE;
  await hand();
  await expect.poll(made).toEqual([['']]);
  expect(await keptStarts()).toEqual([]);
});

test('nor is it done twice where only the answer to its message was lost', async () => {
  const { threads, account, line, meddle, made } = await startThreads();
  const { id, title } = found(account.todos[0]);
  const hand = () => {
    const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
    return threads.start(randomUUID(), intent, [], true);
  };
  meddle(MESSAGES, (_, pass) => pass().then(cutOff));
  await expect(hand()).rejects.toThrow(NOT_SENT);
  line.meddler = undefined;
  await hand();
  expect(made()).toEqual([['']]);
});

test.for(['by the person', 'by itself'])(
  'nor where a weak line let its thread through and not its message, when it was tried again %s',
  async (who) => {
    const { threads, account, line, meddle, made } = await startThreads();
    const { id, title } = found(account.todos[0]);
    const hand = () => {
      const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
      return threads.start(randomUUID(), intent, [], true);
    };
    meddle(/./, cutOff);
    for (let press = 0; press < 2; press++) await expect(hand()).rejects.toThrow();
    meddle(MESSAGES, cutOff);
    await (who === 'by itself' ? threads.resume() : expect(hand()).rejects.toThrow(NOT_SENT));
    await line.quiet();
    line.meddler = undefined;
    await hand();
    expect(made()).toEqual([['']]);
  },
);

test.for(['went by itself meanwhile', 'is still on its way'])(
  'a to-do that could not be handed over, and is handed over much later: its message %s',
  async (what) => {
    const { threads, account, clock, line, meddle, made, keptSends } = await startThreads();
    const { id, title } = found(account.todos[0]);
    const hand = () => {
      const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
      return threads.start(randomUUID(), intent, [], true);
    };
    const isStuck = what === 'is still on its way';
    meddle(isStuck ? MESSAGES : /./, cutOff);
    await expect(hand()).rejects.toThrow();
    if (!isStuck) {
      line.meddler = undefined;
      await threads.resume();
      await expect.poll(made).toEqual([['']]);
      await expect.poll(keptSends).toEqual([]);
    }
    clock.pass(600_000);
    await line.quiet();
    line.meddler = undefined;
    await hand();
    expect(made().flat()).toEqual(isStuck ? [''] : ['', '']);
  },
);

test('a to-do that could not be handed over can be once the thread of that was deleted', async () => {
  const { threads, account, library, line, meddle, made } = await startThreads();
  const known = new Set(account.sessions.map((session) => session.id));
  const { id, title } = found(account.todos[0]);
  const hand = () => {
    const intent = { provider: 'claude', todo: { id, title }, words: '', messageId: randomUUID() } as const;
    return threads.start(randomUUID(), intent, [], true);
  };
  meddle(MESSAGES, cutOff);
  await expect(hand()).rejects.toThrow(NOT_SENT);
  await library.deleteSessions(account.sessions.map((each) => each.id).filter((each) => !known.has(each)));
  line.meddler = undefined;
  await hand();
  expect(made()).toEqual([['']]);
});

test('the pages follow when the back end gives another id', async () => {
  const { threads, api, intent, id, renamed, shown } = await startThreads();
  const made = await api.createAgentConversation({
    provider: 'claude',
    deviceId: 'device-macbook',
    clientRequestId: 'r',
  });
  expect(await threads.start('r', intent)).toEqual(made);
  expect([renamed, await shown()]).toEqual([[[id, made.sessionId]], undefined]);
});

test('a start that needs a folder leaves nothing behind', async () => {
  const { threads, intent, meddle, keptStarts, shown } = await startThreads();
  meddle(CREATES, () => refusal(409, 'workspace_required'));
  expect(await threads.start('r', intent)).toHaveProperty('needsFolder');
  expect([await keptStarts(), await shown()]).toEqual([[], undefined]);
});

test.for(['outbox', 'library'])('a start that the %s has no room for leaves nothing behind', async (full) => {
  const { threads, intent, outbox, library, keptStarts, shown } = await startThreads();
  if (full === 'outbox') vi.spyOn(await outbox(), 'saveRecords').mockImplementation(diskFull);
  else vi.spyOn(library, 'add').mockImplementation(async () => diskFull());
  await expect(threads.start('r', intent)).rejects.toThrow('could not keep this message');
  expect([await keptStarts(), await shown()]).toEqual([[], undefined]);
});

describe('the first message', () => {
  test('quotes through the create, or in its own composition where it carries to-dos', async () => {
    const { threads, intent, chat, account, bodiesTo } = await startThreads();
    const quoting = { ...intent, id: undefined, parent: chat, replyTo: randomUUID() };
    const { id, title } = found(account.todos[0]);
    await threads.start('one', quoting, [], true);
    await threads.start('two', { ...quoting, todos: [{ id, title }] }, [], true);
    const source = { sessionId: chat, messageId: intent.messageId };
    expect(bodiesTo(CREATES).map((body) => body.source)).toEqual([
      { ...source, replyTo: { messageId: quoting.replyTo } },
      source,
    ]);
    expect(bodiesTo(MESSAGES)).toMatchObject([
      { sourceSessionId: chat },
      {
        composition: {
          parts: [{ kind: 'mention' }, { kind: 'text' }, { id }],
          quotes: [{ messageId: quoting.replyTo }],
        },
      },
    ]);
  });

  test('is the agent sends’ alone once they keep it', async () => {
    const { threads, intent, meddle, keptStarts, keptSends } = await startThreads();
    meddle(MESSAGES, () => refusal(503));
    await expect(threads.start('r', intent, [], true)).rejects.toThrow(NOT_SENT);
    expect([await keptStarts(), await keptSends()]).toMatchObject([[], [{ failure: 'unknown' }]]);
  });

  test('stays the first when the process ended while its answer was awaited', async () => {
    const work = await startThreads();
    const { threads, sends, intent, id, outbox, keptStarts, keptSends, made } = work;
    const answer = deferred();
    work.meddle(MESSAGES, () => answer.promise.then(cutOff));
    const starting = threads.start('r', intent, [], true).catch(() => undefined);
    await expect.poll(keptSends).toHaveLength(1);
    const start = found((await keptStarts())[0]);
    await sends.send(id, 'Then the moon');
    answer.resolve();
    await starting;
    await work.line.quiet();
    keepWrite(await outbox(), start);
    work.clock.pass(1_000);

    const after = await work.restart();
    await after.threads.resume();
    await after.sends.resume();
    expect([made(), await after.keptStarts()]).toEqual([[[intent.words, 'Then the moon']], []]);
  });

  test('can be sent again with its pasted files after it was refused', async () => {
    const { threads, intent, chat, account, line, meddle, bodiesTo, keptStarts, made } = await startThreads();
    const start = () => threads.start('r', { ...intent, parent: chat }, [pasted('a.txt')], true);
    meddle(MESSAGES, () => refusal(400));
    await expect(start()).rejects.toMatchObject({ refused: true });
    line.meddler = undefined;
    await threads.resume();
    expect([await keptStarts(), made()]).toMatchObject([[{ failure: 'refused' }], [[]]]);

    await start();
    expect(made()).toEqual([[intent.words]]);
    expect(bodiesTo(MESSAGES).at(-1)?.attachmentIds).toEqual(account.attachments.map(({ id }) => id));
  });
});

describe('a to-do that was just changed', () => {
  async function handOver(answer: () => Response) {
    const work = await startThreads();
    const todo = { id: found(work.account.todos[0]).id, title: 'Tides' };
    const gate = deferred();
    work.meddle(TODO_WRITES, () => gate.promise.then(answer));
    const changing = work.library.updateTodo(todo.id, { title: todo.title }).catch(() => undefined);
    await expect.poll(() => work.line.sentTo(TODO_WRITES)).not.toEqual([]);
    const starting = work.threads.start('r', { ...work.intent, todo }).catch(({ message }) => message);
    await expect.poll(work.keptStarts).toHaveLength(1);
    gate.resolve();
    await changing;
    return { ...work, failure: await starting };
  }

  test('ends the start when the change is refused', async () => {
    const { failure, keptStarts, shown, made } = await handOver(() => refusal(400));
    expect(failure).toBe('Noriva couldn’t save your change to “Tides”.');
    expect([await keptStarts(), await shown(), made()]).toEqual([[], undefined, []]);
  });

  test('holds the start back until the change has arrived', async () => {
    const { failure, threads, line, bodiesTo, made } = await handOver(cutOff);
    expect([failure, made()]).toEqual([UNREACHABLE, []]);
    line.meddler = undefined;
    await threads.resume();
    await expect.poll(() => bodiesTo(MESSAGES)).toMatchObject([{ thread: 'direct' }]);
  });

  test('has arrived before an agent gets it among others', async () => {
    const { threads, library, account, line, intent } = await startThreads();
    const todos = account.todos.slice(0, 2).map(({ id, title }) => ({ id, title }));
    const { id } = found(todos[1]);
    const noteAtStart: unknown[] = [];
    line.meddler = async ({ route }, pass) => {
      if (TODO_WRITES.test(route)) await new Promise((resolve) => setTimeout(resolve, 50));
      if (CREATES.test(route)) noteAtStart.push(account.todos.find((todo) => todo.id === id)?.payload.note);
      return pass();
    };
    await library.updateTodo(id, { note: 'By Friday' });
    await threads.start('r', { ...intent, words: '', todos });
    expect(noteAtStart).toEqual(['By Friday']);
  });

  test('keeps nobody waiting for each of several on a line that is dead', async () => {
    const { threads, library, account, line, intent } = await startThreads();
    const todos = account.todos.slice(0, 5).map(({ id, title }) => ({ id, title }));
    line.meddler = async () => cutOff();
    for (const { id } of todos) await library.updateTodo(id, { note: 'By Friday' });
    await line.quiet();
    line.sent.length = 0;
    await expect(threads.start('r', { ...intent, words: '', todos })).rejects.toThrow();
    expect(line.sentTo(TODO_WRITES).length).toBeLessThan(todos.length);
  });

  test('has nothing made when the waiting thread is deleted', async () => {
    const { library, id, keptStarts, bodiesTo } = await handOver(cutOff);
    expect(await library.deleteSessions([id])).toMatchObject({ gone: [id] });
    expect([await keptStarts(), bodiesTo(CREATES)]).toEqual([[], []]);
  });
});

describe('a Delete', () => {
  test('waits for the create that is on its way, and the first message never goes', async () => {
    const { threads, library, intent, id, meddle, bodiesTo, keptStarts, made } = await startThreads();
    const answer = deferred();
    meddle(CREATES, (_, pass) => answer.promise.then(pass));
    const starting = threads.start('r', intent).catch((failure) => failure);
    await expect.poll(keptStarts).toMatchObject([{ body: { asked: true } }]);
    const deleting = library.deleteSessions([id]);
    await expect.poll(keptStarts).toMatchObject([{ body: { deleting: true } }]);
    answer.resolve();

    expect([await starting, await deleting]).toMatchObject([{ refused: true }, { gone: [id] }]);
    expect([made(), bodiesTo(MESSAGES), await keptStarts()]).toEqual([[], [], []]);
  });

  test('that can’t tell what was made fails, and only the user lets the start go on', async () => {
    const { threads, library, intent, id, line, meddle, made } = await startThreads();
    meddle(CREATES, cutOff);
    await expect(threads.start('r', intent)).rejects.toThrow();
    await expect(library.deleteSessions([id])).rejects.toThrow();
    line.meddler = undefined;
    await threads.resume();
    expect(made()).toEqual([]);
    await threads.start('r', intent, [], true);
    expect(made()).toEqual([[intent.words]]);
  });
});
