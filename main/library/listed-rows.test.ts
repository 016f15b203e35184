import { expect, onTestFinished, test } from 'vitest';
import { chooseLanguage, t } from '../../catalogs/app-language.ts';
import { found, startSynced } from './library.fixture.ts';
import { listingRows } from './listed-rows.ts';

test('a listed row stays the very same record until something changes that it shows', async () => {
  const { library, line, account, fileId, sessionId } = await startSynced();
  const listed = async () =>
    (
      await Promise.all([
        library.listSessions('recording'),
        library.listSessions('chat'),
        library.listFiles(),
        library.listTodos(['open', 'working', 'waiting', 'done']),
      ])
    ).flat();
  async function changedBy(act: () => unknown): Promise<string[]> {
    const before = new Set<object>(await listed());
    await act();
    return (await listed()).filter((row) => !before.has(row)).map(({ id }) => id);
  }
  const file = fileId('Waiting list, three screens.png');
  const session = found(found(account.files.find(({ id }) => id === file)).sessionId);
  const itsTodos = account.todos.filter(({ sourceSessionId }) => sourceSessionId === session);
  const chat = sessionId('Noriva AI Chat');

  // What the list of chats learns from their logs comes a moment after it.
  await listed();
  await line.quiet();
  expect(await changedBy(() => {})).toEqual([]);
  expect(await changedBy(() => library.tagFiles([file], { add: ['Quay'], remove: [] }))).toEqual([file]);
  expect(await changedBy(() => library.pinSessions([session], true))).toEqual([session]);
  expect(await changedBy(() => library.markRead(chat, '2100-01-01T00:00:00.000Z'))).toEqual([chat]);
  expect((await changedBy(() => library.renameSession(session, 'Quay'))).toSorted()).toEqual(
    [session, file, ...itsTodos.map(({ id }) => id)].toSorted(),
  );
});

test('a row without a title is called so in the language that is spoken now', () => {
  onTestFinished(() => chooseLanguage('en-US'));
  const listed = listingRows((_row: object) => ({ title: t('ui.untitled') }));
  const row = {};
  expect(listed(row).title).toBe('Untitled');
  chooseLanguage('ja-JP');
  expect(listed(row).title).toBe('無題');
});
