/*
 * Tries the file routes and signed addresses through the application's own client, signed in as
 * Jonas. Each test gets new services, and the helper walks a whole upload: directory, file record,
 * put address, bytes. The tests then read the file back, misuse its address, and rename and
 * delete.
 */
import { beforeEach, expect, it } from 'vitest';
import type { QuarroApi } from '../../../../main/account/back-end/back-end-client.ts';
import { SYNC_FROM_START } from '../../../../main/account/back-end/sessions.ts';
import { network } from '../../network.ts';
import { JONAS, type Setting, startSetting } from '../client.fixture.ts';

/**
 * Has 23 letters but 25 bytes because of the umlauts, so a size counted in letters would show.
 */
const TEXT = 'Boote, Bücher und Bäume';

let setting: Setting;
let jonas: QuarroApi;

beforeEach(async () => {
  setting = await startSetting();
  jonas = setting.clientOf(JONAS);
});

async function upload(fileName: string): Promise<string> {
  // Runs again with a second upload, so the client has to bear that the directory exists already.
  await jonas.createRootDirectory();
  const file = await jonas.createFile({ fileName, mimeType: 'text/markdown', size: 1 });
  const address = await jonas.getFilePutUrl(file.id, 1);
  await jonas.uploadObject(address, new Blob([TEXT]), 'text/markdown');
  return file.id;
}

it('gives back what was sent to a signed address, whole or in part', async () => {
  // No directory has been made yet, hence the 404.
  await expect(jonas.createFile({ fileName: 'a', mimeType: 'text/plain', size: 1 })).rejects.toThrow('404');
  const id = await upload('notes.md');
  const { [id]: address = '' } = await jonas.getFileUrls([id, 'unknown']);
  expect(await jonas.downloadText(address, 1_000)).toBe(TEXT);
  expect(await jonas.downloadText(address, 5)).toBe('Boote');
  expect(await jonas.getDocumentContent(id)).toMatchObject({ content: TEXT });
  // The record was made with size 1; the upload has put the true byte count in its place.
  expect((await jonas.syncFiles(SYNC_FROM_START)).files).toMatchObject([
    { id, size: Buffer.byteLength(TEXT) },
  ]);
});

it('refuses an address that was changed or is over, and whoever shows a token', async () => {
  const id = await upload('notes.md');
  const { [id]: address = '' } = await jonas.getFileUrls([id]);
  const statusOf = async (url: string, init?: RequestInit) => (await network.fetch(url, init)).status;
  expect(await statusOf(address)).toBe(200);
  expect(await statusOf(address.replace(id, 'other'))).toBe(403);
  // The address was given out for reading, so it does not serve for writing.
  expect(await statusOf(address, { method: 'PUT', body: '' })).toBe(403);
  // The address alone carries the permission; a token beside it is refused.
  expect(await statusOf(address, { headers: { authorization: 'Bearer token' } })).toBe(400);
  // Twenty minutes outlast the address.
  setting.clock.pass(20 * 60 * 1000);
  expect(await statusOf(address)).toBe(403);
});

it('renames and deletes what it can', async () => {
  const [one, other] = [await upload('one.md'), await upload('other.md')];
  await expect(jonas.renameFile(one, 'other.md')).rejects.toThrow('409');
  await expect(jonas.renameFile(one, 'a/b')).rejects.toThrow('400');
  expect(await jonas.renameFile(one, 'third.md')).toMatchObject({ name: 'third.md' });
  setting.services.accountOf(JONAS).locked.push(other);
  // Each id gets its own status, so one locked file does not hold up the others.
  expect(await jonas.deleteFiles([one, other, 'unknown'])).toEqual({
    [one]: 204,
    [other]: 403,
    unknown: 404,
  });
  expect((await jonas.syncFiles(SYNC_FROM_START)).allFileIds).toEqual([other]);
});
