import { expect, test, vi } from 'vitest';
import { fakeBridge, later } from '../page.fixture.ts';
import { copyLinkNotice } from './copy-session-link.ts';

/** Like the browser's, it is written to only from a window that has the focus; what is written may come later. */
function clipboard() {
  const held = { text: 'older', hasFocus: true };
  async function write([item]: [Record<string, Promise<Blob>>]) {
    if (!held.hasFocus) throw new Error('Document is not focused.');
    held.text = (await (await item['text/plain'])?.text()) ?? '';
  }
  const writeText = (text: string) => write([{ 'text/plain': Promise.resolve(new Blob([text])) }]);
  vi.stubGlobal('navigator', { clipboard: { write, writeText } });
  vi.stubGlobal(
    'ClipboardItem',
    class {
      constructor(parts: object) {
        Object.assign(this, parts);
      }
    },
  );
  return held;
}

test('a link that comes late is there for whoever has gone on to paste it, and a refusal leaves what was there', async () => {
  const held = clipboard();
  const link = later<object>();
  const { api } = fakeBridge({ 'library.shareSession': () => link.promise });
  const copying = copyLinkNotice(api, 's');
  held.hasFocus = false;
  link.answer({ url: 'https://noriva.test/s/1', transcript: true, audio: false });
  expect((await copying).error).toBe(false);
  expect(held.text).toBe('https://noriva.test/s/1');

  held.hasFocus = true;
  const refused = fakeBridge({
    'library.shareSession': async () => Promise.reject(new Error('Only the owner can share this.')),
  });
  expect(await copyLinkNotice(refused.api, 's')).toEqual({
    text: 'Only the owner can share this.',
    error: true,
  });
  expect(held.text).toBe('https://noriva.test/s/1');
});
