import { expect, test } from 'vitest';
import { deferred } from '../../base/deferred.ts';
import { uploadBytes } from '../../files/uploads/upload-file.ts';
import { type Connected, cutOff, refusal, startSynced } from '../library.fixture.ts';

const film = { name: 'film.mp4', mime: 'video/mp4', bytes: Buffer.from('a film') };
const upload = ({ api, library }: Pick<Connected, 'api' | 'library'>) =>
  uploadBytes({ ...api, whileArriving: library.whileArriving }, film);

test('of a file that a lost line kept from arriving, no record stays once there is a line', async () => {
  const computer = await startSynced();
  const { library, line, account } = computer;
  const before = account.files.length;
  line.meddler = ({ route }, pass) => (route === 'POST /base/files' ? pass() : cutOff());
  await expect(upload(computer)).rejects.toThrow();
  expect(account.files).toHaveLength(before + 1);
  line.meddler = undefined;
  await library.syncAll();
  expect(account.files).toHaveLength(before);
  expect((await library.listFiles()).map(({ name }) => name)).not.toContain(film.name);
  line.sent.length = 0;
  await library.syncAll();
  expect(line.sentTo(/files\/url/)).toEqual([]);
});

test.each([
  ['before', 200],
  ['after', 200],
  ['after', 404],
])(
  'an application that ends %s the bytes are there, in a storage that says %i, leaves no record without them',
  async (moment, status) => {
    const computer = await startSynced();
    const { line, account, restart } = computer;
    const before = account.files.length;
    const [sent, late] = [deferred(), deferred()];
    line.meddler = async ({ route }, pass) => {
      if (!route.startsWith('PUT /files')) return pass();
      if (moment === 'after') await pass();
      sent.resolve();
      await late.promise;
      return cutOff();
    };
    const uploading = expect(upload(computer)).rejects.toThrow();
    await sent.promise;
    const again = await restart();
    again.line.meddler = ({ route }, pass) =>
      status === 404 && route.startsWith('GET /files/') ? Promise.resolve(refusal(status)) : pass();
    await again.library.syncAll();
    expect(account.files).toHaveLength(moment === 'after' ? before + 1 : before);
    late.resolve();
    await uploading;
  },
);

test('a catch-up meanwhile leaves a file that is on its way', async () => {
  const computer = await startSynced();
  const { library, line, account } = computer;
  const before = account.files.length;
  line.meddler = async ({ route }, pass) => {
    if (route.startsWith('PUT /files')) await library.syncAll();
    return pass();
  };
  await upload(computer);
  await library.syncAll();
  expect(account.files).toHaveLength(before + 1);
});
