import { expect, test } from 'vitest';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { type Answers, fakeBridge } from '../../kit/page.fixture.ts';
import { contextLayerOf } from '../../kit/status/context-layer.ts';
import { deleteSessions, tagSessions } from './session-batches.ts';
import { exportSession, exportSessions } from './session-exports.ts';

const ids = (count: number) => Array.from({ length: count }, (_, place) => `s${place}`);
const sessions = (...titles: string[]): LibrarySession[] => titles.map((title) => ({ id: title, title }));

test('any number of sessions is deleted and tagged, and what one request kept is told', async () => {
  const { api, callsOf } = fakeBridge({
    'library.deleteSessions': (batch: string[]) => {
      if (batch.includes('s250')) throw new Error('offline');
      return { gone: batch.slice(1), deleted: 0, failed: 0 };
    },
    'library.tagSessions': () => ({ full: 2 }),
  });
  const { gone, failed } = await deleteSessions(api.library, ids(450));
  expect([gone.length, failed]).toEqual([248, 202]);
  expect(callsOf('library.deleteSessions').map(([batch]) => (batch as string[]).length)).toEqual([
    200, 200, 50,
  ]);
  expect(await tagSessions(api.library, ids(1001), { add: ['Team'], remove: [] })).toBe(6);
});

/** Each session says its title, unless it is silent. */
function exporter(answers: Answers) {
  const saying = (title: string): Partial<TranscriptTurn>[] =>
    title === 'silent' ? [] : [{ author: 'Mika', text: title, offsetMs: 0 }];
  const bridge = fakeBridge({
    'library.getSession': (id: string) => ({
      session: { id, title: id },
      notes: [],
      attachments: [],
      attachmentsDeleting: 0,
      transcript: { turns: saying(id), revision: '1' },
      ...(id !== 'silent' && { audioFileId: `audio of ${id}` }),
    }),
    ...answers,
  });
  const exported: string[] = [];
  const layer = contextLayerOf({});
  return {
    ...bridge,
    exported,
    exporting: { api: bridge.api, layer, exported: (id: string) => exported.push(id) },
  };
}

test.each([
  ['all are saved', ['a', 'b'], { saved: 2, failed: 0 }, undefined, ['a', 'b']],
  ['one has nothing', ['a', 'silent'], { saved: 1, failed: 0 }, '1 session had no transcript yet.', ['a']],
  [
    'one has nothing and one fails',
    ['a', 'b', 'silent'],
    { saved: 1, failed: 1 },
    '1 session had no transcript yet. 1 couldn’t be saved. Try again.',
    [],
  ],
  ['no folder is chosen', ['a', 'silent'], null, undefined, []],
  ['none has anything', ['silent'], null, 'None of them has a transcript yet.', []],
])('transcripts of several sessions, where %s', async (_, titles, outcome, said, reported) => {
  const { exporting, exported, callsOf } = exporter({ 'files.saveTexts': () => outcome });
  expect(await exportSessions(exporting, sessions(...titles), 'transcript')).toBe(said);
  expect(exported).toEqual(reported);
  const [files = []] = callsOf('files.saveTexts')[0] ?? [];
  expect((files as { name: string }[]).map(({ name }) => name)).toEqual(
    titles.filter((title) => title !== 'silent').map((title) => `${title}.txt`),
  );
});

test('more sessions than one folder takes are refused before any is read', async () => {
  const { exporting, calls } = exporter({});
  expect(await exportSessions(exporting, sessions(...ids(201)), 'audio')).toMatch(/^Up to 200 sessions/);
  expect(calls).toEqual([]);
});

test('one session’s recording is saved, or the failure is passed on', async () => {
  const [one, silent] = sessions('a', 'silent');
  if (!one || !silent) throw new Error('There are two.');
  const saved = exporter({ 'files.download': () => ({ saved: 1, failed: 0 }) });
  await exportSession(saved.exporting, one, 'audio');
  expect([saved.callsOf('files.download'), saved.exported]).toEqual([[[['audio of a']]], ['a']]);
  await expect(exportSession(saved.exporting, silent, 'audio')).rejects.toThrow('Couldn’t export the audio.');
  const failing = exporter({ 'files.download': () => ({ saved: 0, failed: 1 }) });
  await expect(exportSession(failing.exporting, one, 'audio')).rejects.toThrow('Couldn’t export the audio.');
});
