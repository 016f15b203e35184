/** Two people take turns on one computer, over a slow and faulty line that still carries what the other has begun. */
import { setImmediate as turnOfOthers } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { allWrites } from '../account/stores/outbox-writes.ts';
import { storiesOf } from '../base/fixtures/stories.fixture.ts';
import type { SignIn } from './computer.fixture.ts';
import { cutOff, seeded, startAccount } from './library.fixture.ts';
import { LibraryError } from './library-error.ts';

const STEPS = 200;
const PEOPLE = ['user_mika', 'user_jonas'];

test.each(storiesOf(4))('nothing of one reaches the other, and no words are lost: story %i', async (seed) => {
  const { next, among } = seeded(seed);
  const { services, clock, computer } = await startAccount();
  let person: SignIn | undefined;
  let signIns = 0;
  const { library, line, outbox, signOut } = computer({ signedIn: () => person });

  function signIn(personId: string): void {
    signIns += 1;
    person = { id: `sign-in ${signIns}`, personId };
    services.signIn.clients.push({ tokens: [], sessions: [person] });
    signOut();
  }
  function leave(): void {
    person = undefined;
    signOut();
  }
  async function wait(): Promise<void> {
    for (let turns = Math.floor(next() * 12); turns > 0; turns -= 1) await turnOfOthers();
  }

  line.meddler = async (_sent, pass) => {
    await wait();
    if (next() < 0.1) cutOff();
    const answer = await pass();
    await wait();
    return next() < 0.1 ? cutOff() : answer;
  };
  const written: { by: string; title: string }[] = [];
  const underWay: Promise<unknown>[] = [];
  const begin = (work: Promise<unknown>) =>
    underWay.push(work.catch((failure) => expect(failure).toBeInstanceOf(LibraryError)));

  async function write(by: string, title: string): Promise<void> {
    await library.createTodo(title);
    written.push({ by, title });
  }
  async function rename(by: string): Promise<void> {
    const rows = await library.listSessions('chat');
    if (rows.length > 0) await library.renameSession(among(rows).id, `Renamed by ${by}`);
  }

  for (let step = 0; step < STEPS; step += 1) {
    clock.pass(20);
    const chance = next();
    if (!person) signIn(signIns % 2 === 0 ? 'user_mika' : 'user_jonas');
    else if (chance < 0.08) leave();
    else if (chance < 0.5) begin(write(person.personId, `Of ${person.personId}, ${step}`));
    else if (chance < 0.7) begin(library.syncAll().catch(() => undefined));
    else if (chance < 0.9) begin(rename(person.personId));
    else await wait();
    if (next() < 0.3) await turnOfOthers();
  }
  await Promise.all(underWay);
  await line.quiet();

  line.meddler = undefined;
  for (const each of PEOPLE) {
    signIn(each);
    for (let round = 0; round < 2; round += 1) {
      await library.syncAll();
      await line.quiet();
    }
    expect(allWrites(await outbox())).toEqual([]);
  }
  expect(new Set(written.map(({ by }) => by)).size).toBe(2);
  for (const each of PEOPLE) {
    const { todos, sessions } = services.accountOf(each);
    const titles = todos.map(({ title }) => title).filter((title) => title.startsWith('Of '));
    expect(titles.filter((title) => !title.startsWith(`Of ${each}`))).toEqual([]);
    expect(titles).toHaveLength(new Set(titles).size);
    expect(titles).toEqual(
      expect.arrayContaining(written.filter(({ by }) => by === each).map(({ title }) => title)),
    );
    const renamed = sessions.map(({ title }) => title).filter((title) => title.startsWith('Renamed by'));
    expect(renamed.filter((title) => !title.endsWith(each))).toEqual([]);
  }
});
