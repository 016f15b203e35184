import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { recordOf } from '../../main/base/values/stored-values.ts';
import { conversationOutputs } from '../../main/conversation/files/conversation-files.ts';
import type { FrameRequest } from '../../main/files/html-frame.ts';
import { encodePng } from '../../standins/png.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { outputContent } from '../../standins/services/storage/contents.ts';
import { quietAudio } from '../../standins/services/storage/quiet-audio.ts';
import { test } from '../application.ts';
import { signedInWindow, signOut } from '../person.ts';

/**
 * Four bytes a pixel, 80,000 in all. The width of 200 is what the page has to read back later, and
 * the thumbnail has to differ from it.
 */
const PICTURE = encodePng({ width: 200, height: 100, data: new Uint8Array(200 * 100 * 4).fill(200) });
/**
 * Unanchored, so it also finds longer names such as `agent-output-neighbors`. The tests compare
 * the whole list, and a further folder of this kind would make them fail.
 */
const CACHES = /file-cache|agent-output/;

/** Puts files into the library as a person does, and answers their ids. */
async function upload(page: Page, folder: string, files: Record<string, string | Buffer>): Promise<string[]> {
  // Keys and entries of one object come in the same order, so names, paths and results line up by
  // index.
  const names = Object.keys(files);
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  const paths = names.map((name) => join(folder, name));
  // A refused file fails the test here, not later as a puzzling empty id.
  expect(await page.evaluate((all) => window.noriva.files.upload(all), paths)).toEqual(
    names.map((name) => ({ name, ok: true })),
  );
  // The upload answers names without ids, so the ids are looked up by name in the library. A name
  // must therefore not already be there, or the id of the older file may come back.
  const listed = await page.evaluate(() => window.noriva.library.listFiles());
  return names.map((name) => listed.find((file) => file.name === name)?.id ?? '');
}

/**
 * Throws if the data folder does not exist yet, so call it only once the application has run.
 */
function cachedIn(home: string): string[] {
  const data = join(home, 'Library', 'Application Support', 'Noriva Dev');
  return readdirSync(data).filter((name) => CACHES.test(name));
}

test('a picture and a sound reach the page, also without a network, and go with the account', async ({
  start,
  services,
  home,
}) => {
  const application = await start();
  const page = await signedInWindow(application);
  // In milliseconds: the player has to report 3600 seconds for it.
  const sound = quietAudio(3_600_000);
  // The name holds a space, a `#` and a character outside ASCII. Left unescaped in an address, the
  // `#` would cut off the rest of the name as a fragment.
  const [pictureId = '', soundId = ''] = await upload(page, home, {
    '港 #1.png': PICTURE,
    'hour.wav': sound,
  });
  const prepare = async (id: string) =>
    (await page.evaluate((file) => window.noriva.files.prepare(file), id)).url;
  const widthOf = (address: string | null) =>
    page.evaluate(async (src) => {
      const picture = Object.assign(new Image(), { src });
      // Rejects when the picture cannot be loaded or read, so a bad address fails the test with an
      // error and not with a width of 0.
      await picture.decode();
      return picture.naturalWidth;
    }, address);
  // Both have to be prepared while the network is there. The second round, after `unplug`, can
  // then only be answered from what this one left on the computer.
  await prepare(pictureId);
  await prepare(soundId);

  services.unplug();
  const [pictureAddress, soundAddress] = [await prepare(pictureId), await prepare(soundId)];
  expect(await widthOf(pictureAddress)).toBe(200);
  expect(await widthOf(await page.evaluate((id) => window.noriva.files.thumbnail(id), pictureId))).toBe(64);
  const heard = await page.evaluate(async (src) => {
    const player = Object.assign(new Audio(), { preload: 'metadata', src });
    // The listener is added in the same task that sets the source or the position, so the event
    // cannot fire before anyone listens. A player error rejects with its own message and does not
    // leave the test waiting.
    const next = (event: string) =>
      new Promise((done, fail) => {
        player.addEventListener(event, done);
        player.addEventListener('error', () => fail(new Error(player.error?.message)));
      });
    await next('loadedmetadata');
    player.currentTime = 3000;
    await next('seeked');
    // Both ends of a range count, so 8-11 is four bytes. In a WAV file these spell `WAVE`, after
    // `RIFF` and the four bytes of the size. The 206 and the total in `content-range` show that a
    // part was served, not the whole file.
    const part = await fetch(src, { headers: { Range: 'bytes=8-11' } });
    return [
      player.duration,
      player.currentTime,
      part.status,
      part.headers.get('content-range'),
      await part.text(),
    ];
  }, soundAddress);
  expect(heard).toEqual([3600, 3000, 206, `bytes 8-11/${sound.length}`, 'WAVE']);

  // Still unplugged: copying and dragging also have to manage with the local copy.
  expect(await page.evaluate((id) => window.noriva.files.copyImage(id), pictureId)).toBe(true);
  await application.desktop.getByRole('img', { name: 'Copied picture' }).waitFor();
  expect(await page.evaluate((id) => window.noriva.files.startDrag(id), soundId)).toBe(true);
  await application.desktop.getByRole('region', { name: 'Opened outside' }).getByText('hour.wav').waitFor();

  services.plugIn();
  expect(cachedIn(home)).toEqual(['file-cache']);
  await signOut(page);
  // Polled, as the folders may go a little after the sign-out shows in the page.
  await expect.poll(() => cachedIn(home)).toEqual([]);
  // A refused request becomes `undefined` and an error status gives `false`. Either will do, as
  // long as the old address no longer yields the sound.
  expect(
    await page.evaluate(async (src) => (await fetch(src).catch(() => undefined))?.ok, soundAddress),
  ).not.toBe(true);
});

/** Something on this computer that a page would like to tell. */
async function listener() {
  const heard: string[] = [];
  // Port 0 lets the system choose a free one. `push` returns the new length, so each request is
  // noted and answered with its count in one step.
  const server = createServer(({ url = '' }, response) => response.end(String(heard.push(url)))).listen(
    0,
    '127.0.0.1',
  );
  // The port is known only once the server listens, and the origin below is built from it.
  await once(server, 'listening');
  // `close` alone waits for connections that are kept alive, so these are ended as well.
  onTestFinished(() => void server.close().closeAllConnections());
  return { heard, origin: `http://127.0.0.1:${recordOf(server.address()).port}` };
}

/**
 * Each attempt asks for a path of its own, so an entry in `heard` names the way that got out. The
 * page's own policy is wide open, so whatever is held back is held back by the application. The
 * tall paragraph at the end gives the view something to scroll.
 */
const hostilePage = (origin: string, file: string) => `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src * data: noriva-file: 'unsafe-inline'">
<meta http-equiv="refresh" content="0; url=${origin}/refresh">
<link rel="stylesheet" href="style.css"><link rel="stylesheet" href="${origin}/style">
<link rel="prefetch" href="${origin}/prefetch"><link rel="icon" href="${origin}/icon">
<h1>Test times</h1>
<a href="data:application/octet-stream,calc" download="report.txt">Download</a>
<script>document.querySelector('h1').textContent = 'Ran'; fetch('${origin}/fetch')</script>
<script src="${origin}/script"></script>
<img alt="beside" src="beside.png"><img alt="remote" src="${origin}/picture"><img alt="file" src="${file}">
<iframe src="${origin}/frame"></iframe><iframe src="${file}"></iframe><object data="${origin}/object"></object>
<video src="${origin}/film" poster="${origin}/poster"></video>
<form action="${origin}/form" method="post"><button>Send</button></form>
<a href="${origin}/link" ping="${origin}/ping">Link</a> <a href="${origin}/window" target="_blank">Window</a>
<a href="${file}">File</a>
<p style="height: 3000px; background: url(${origin}/background)"></p>`;

test('a hostile page of an agent is shown, and reaches nothing', async ({ start, services, home }) => {
  const { heard, origin } = await listener();
  // A real picture, so if the page could load it, its `alt` of `file` would turn up among the
  // loaded images.
  writeFileSync(join(home, 'secret.png'), PICTURE);
  const store = (path: string, content: string | Buffer) =>
    services.contents.write(outputContent('user_mika', path), Buffer.from(content));
  store('test-times.html', hostilePage(origin, pathToFileURL(join(home, 'secret.png')).href));
  // One sheet tests both sides: the blue heading proves that it was applied, while its import must
  // not reach the server.
  store('style.css', `@import url(${origin}/import); h1 { color: rgb(0, 0, 255) }`);
  store('beside.png', PICTURE);

  const application = await start();
  const page = await signedInWindow(application);
  const sessionId = namedId('slow tests');
  const conversation = await page.evaluate((id) => window.noriva.agents.getConversation(id), sessionId);
  const [output] =
    conversation && conversation.provider !== 'tovra' ? conversationOutputs(conversation.messages) : [];
  const frame: FrameRequest = {
    source: { kind: 'output', sessionId, outputId: output?.id ?? '' },
    bounds: { x: 300, y: 80, width: 700, height: 600 },
  };
  const place = (request: FrameRequest) =>
    page.evaluate((each) => window.noriva.files.htmlFrame(each), request);
  await place(frame);

  const view = await application.page(/output-html/);
  const address = view.url();
  // The view never goes where it is led, so nothing here waits for it to arrive.
  const pressed = await view.evaluate(() => {
    // Finds five targets: the download, the form's button and three links. All places are measured
    // before the first click, four pixels in from the corner so that the click lands inside.
    const targets = [...document.querySelectorAll<HTMLElement>('a, button')];
    return targets
      .map((target) => target.getBoundingClientRect())
      .map(({ x, y }) => ({ x: x + 4, y: y + 4 }));
  });
  for (const { x, y } of pressed) await view.mouse.click(x, y);
  // The heading would read `Ran` if the script had run. Blue shows that the neighboring sheet was
  // applied, and of the three images only the one stored beside the page has a width.
  expect(
    await view.evaluate(() => ({
      heading: [...document.querySelectorAll('h1')].map((own) => [
        own.textContent,
        getComputedStyle(own).color,
      ]),
      loaded: [...document.images].filter(({ naturalWidth }) => naturalWidth > 0).map(({ alt }) => alt),
    })),
  ).toEqual({ heading: [['Test times', 'rgb(0, 0, 255)']], loaded: ['beside'] });

  // The mouse is over a picture in the main page, not in the view, yet the view has to scroll by
  // the full 400.
  await page.locator('#views-over-page img').hover();
  await page.mouse.wheel(0, 400);
  await expect.poll(() => view.evaluate(() => scrollY)).toBe(400);
  // The same frame, now covered, is answered with a JPEG snapshot as a data address.
  expect(await place({ ...frame, covered: true })).toEqual({
    snapshot: expect.stringMatching(/^data:image\/jpeg;base64,\/9j\//),
  });
  expect([view.url(), heard]).toEqual([address, []]);

  expect(cachedIn(home)).toEqual(['agent-output-cache', 'agent-output-neighbors']);
  await signOut(page);
  await expect.poll(() => [view.isClosed(), cachedIn(home)]).toEqual([true, []]);
  // Checked again after the sign-out, to catch a late request. Without a `Downloads` folder, the
  // download link has saved nothing there.
  expect([heard, existsSync(join(home, 'Downloads'))]).toEqual([[], false]);
});

test('on Windows a file is previewed, shared, saved and attached, and none is run', async ({
  start,
  home,
}) => {
  const application = await start({ platform: 'win32' });
  const { desktop } = application;
  const page = await signedInWindow(application);
  const [notesId = '', tableId = '', scriptId = ''] = await upload(page, home, {
    'notes.txt': 'Tides',
    'table.csv': 'a,b',
    'go.bat': 'calc',
  });
  const outside = desktop.getByRole('region', { name: 'Opened outside' });
  const preview = desktop.getByRole('region', { name: 'Preview' }).getByText('notes.txt');
  expect(await page.evaluate(() => window.noriva.files.capabilities())).toEqual({
    quickLook: false,
    share: true,
  });

  // Without Quick Look the table opens outside, while the text file further down gets the preview
  // region.
  await page.evaluate((id) => window.noriva.files.preview(id), tableId);
  await outside.getByText('table.csv').waitFor();
  await page.evaluate(async (id) => {
    const { files } = window.noriva;
    // One after the other, and each of the three has to end with the file shown in the file
    // manager, hence three equal entries.
    for (const operation of [files.open, files.preview, files.browser]) await operation(id);
  }, scriptId);
  await expect
    .poll(() => outside.getByText('In the file manager').allInnerTexts())
    .toEqual(Array(3).fill(expect.stringMatching(/go\.bat$/)));
  await page.evaluate((id) => window.noriva.files.preview(id), notesId);
  await preview.waitFor();
  await page.evaluate((id) => window.noriva.files.share(id), notesId);
  // The text shown is the path of the copy made for sharing. It serves as a file to attach below,
  // and has to be gone after the sign-out.
  const copy = await outside.getByText('notes.txt').innerText();

  // Not awaited yet: the answer comes only after the dialog is filled in, so awaiting here would
  // wait forever.
  const saving = page.evaluate((id) => window.noriva.files.download([id]), notesId);
  await desktop.getByLabel('Paths, one a line').fill(home);
  await desktop.getByRole('button', { name: 'Download' }).click();
  // `upload` already wrote `notes.txt` into `home`, so the saved file gets the name `notes 2.txt`
  // and the first is not overwritten.
  expect([await saving, readFileSync(join(home, 'notes 2.txt'), 'utf8')]).toEqual([
    { saved: 1, failed: 0 },
    'Tides',
  ]);

  const picking = page.evaluate(() => window.noriva.agents.attachments.pick());
  const picker = desktop.getByRole('dialog', { name: 'Attach files' });
  // 22 paths go in, a folder and 21 files, and 21 entries come out: the folder with its reason and
  // 20 files. The last file is over the limit. `Tides` makes the 5 bytes.
  await picker.getByLabel('Paths, one a line').fill([home, ...Array(21).fill(copy)].join('\n'));
  await picker.getByRole('button', { name: 'Attach' }).click();
  expect(await picking).toMatchObject([
    { reason: 'folder' },
    ...Array(20).fill({ name: 'notes.txt', bytes: 5 }),
  ]);
  const pickingMore = page.evaluate(() => window.noriva.agents.attachments.pick());
  // The next picker starts in the parent of `home`, which was the first path picked before.
  // Cancelling answers an empty list, not a failure.
  expect(await picker.getByLabel('Paths, one a line').inputValue()).toBe(dirname(home));
  await picker.getByRole('button', { name: 'Cancel' }).click();
  expect(await pickingMore).toEqual([]);

  expect(existsSync(copy)).toBe(true);
  await signOut(page);
  await preview.waitFor({ state: 'detached' });
  await expect.poll(() => existsSync(copy)).toBe(false);
});
