/** What Markdown from outside may do in a window, whatever it holds: be read, and ask for what its links say. */
import fc from 'fast-check';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type {} from '../../renderer/gallery/texts/text-bench.ts';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let page: Page;
let gallery: BuiltGallery;
const complaints: string[] = [];

beforeAll(async () => {
  gallery = await buildGallery();
  page = await gallery.look('any-text');
  await page.waitForFunction(() => 'textBench' in window);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const note = (what: string) => void complaints.push(what);
  page.on('request', (request) => note(`request: ${request.url()}`));
  page.on('framenavigated', (frame) => note(`navigation: ${frame.url()}`));
  page.on('dialog', async (dialog) => {
    note(`dialog: ${dialog.message()}`);
    await dialog.dismiss();
  });
  page.on('pageerror', ({ message }) => note(`error: ${message}`));
  page.context().on('page', (opened) => note(`window: ${opened.url()}`));
});

beforeEach(() => void complaints.splice(0));
afterAll(() => gallery.close());

const requests = () => page.evaluate(() => window.textBench.takeRequests());

/** Draws each text, clicks on everything in it, and answers what is there that no text may put there. */
function strangersIn(sources: readonly string[]): Promise<string[]> {
  return page.evaluate((texts) => {
    const elements =
      'A BLOCKQUOTE BR BUTTON CODE DIV EM H1 H2 H3 H4 H5 H6 HR LI OL P PRE S SMALL SPAN STRONG TABLE TBODY TD TH THEAD TR UL';
    const attributes = 'aria-hidden class disabled href start title type';
    const known = new Set(`${elements} ${attributes}`.split(' '));
    const isKnown = (name: string) => known.has(name) || name.startsWith('data-');
    return texts.flatMap((source) => {
      window.textBench.show(source);
      const drawn = [...document.querySelectorAll<HTMLElement>('[data-kind] *:not(svg, svg *)')];
      for (const element of drawn) element.click();
      const names = drawn.flatMap((element) => [element.tagName, ...element.getAttributeNames()]);
      const links = drawn.flatMap((element) => element.getAttribute('href') ?? []);
      return [
        ...names.filter((name) => !isKnown(name)),
        ...links.filter((link) => /^\s*(?:javascript|vbscript|file|blob):/i.test(link)),
      ].map((stranger) => `${stranger} in ${JSON.stringify(source)}`);
    });
  }, sources);
}

async function expectOnlySafeAddresses() {
  const opened = (await requests())
    .filter(([what]) => what === 'browser')
    .map(([, address]) => String(address));
  expect(opened.length).toBeGreaterThan(0);
  expect(opened.filter((address) => !address.startsWith('https://'))).toEqual([]);
}

const SCRIPT = 'javascript:alert(1)';
const ATTACKS = [
  '<script>alert(1)</script>',
  '<img src=x onerror=alert(1)>',
  '<svg/onload=alert(1)>',
  '<iframe srcdoc="<script>alert(1)</script>"></iframe>',
  '<a href="javascript:alert(1)">x</a>',
  '<base href="https://evil.example/"><meta http-equiv="refresh" content="0;url=https://evil.example">',
  `[x](${SCRIPT})`,
  '[x](JaVaScRiPt:alert(1))',
  '[x](java\tscript:alert(1))',
  '[x](&#106;avascript&colon;alert(1))',
  '[x](\u0001javascript:alert(1))',
  '[x](vbscript:alert(1))',
  '[x](data:text/html;base64,PHNjcmlwdD5hbGVydCgxKTwvc2NyaXB0Pg==)',
  '[x](data:image/svg+xml;base64,PHN2ZyBvbmxvYWQ9ImFsZXJ0KDEpIi8+)',
  '[x](file:///etc/passwd)',
  '[x](//evil.example/)',
  '[x](/window/index.html)',
  '[x](https://evil.example/ "\\" onmouseover=alert(1) x=\\"")',
  '[x][y]\n\n[y]: javascript:alert(1)',
  `<${SCRIPT}>`,
  '![x](https://evil.example/pixel.png)',
  '![x](x" onerror="alert(1))',
  '```"><script>alert(1)</script>\nx\n```',
  '@[session:"><img src=x onerror=alert(1)>]',
  '`@[todo:" autofocus onfocus="alert(1)]`',
  '| a |\n| :-: |\n| <img src=x onerror=alert(1)> |',
  '&lt;script&gt;alert(1)&lt;/script&gt; &#60;img src=x onerror=alert(1)&#62;',
];

test('no known attack runs a script, loads anything or leaves the page', async () => {
  expect(await strangersIn(ATTACKS)).toEqual([]);
  expect(complaints).toEqual([]);
  await expectOnlySafeAddresses();
});

test('no mixture of marks, tags and addresses does either', async () => {
  const part = fc.constantFrom(
    ...'< > " \' ` ``` ~~~ [ ] ( ) ! * ** _ ~~ | --- \\ & &lt; &#x22; = : / @[ @[file: @[thread: 14:30 [1:05] \n \n\n # - [x] > 1.'
      .split(' ')
      .concat(' ', '    '),
    ...['img', 'script', 'onerror=alert(1)', 'src=x', 'href=', SCRIPT, 'https://a.example/', 'data:', 'x'],
  );
  const text = fc.array(part, { minLength: 1, maxLength: 24 }).map((parts) => parts.join(''));
  const seed = 20_260_105;
  expect(await strangersIn(fc.sample(text, { numRuns: 4000, seed }))).toEqual([]);
  expect(complaints).toEqual([]);
  await expectOnlySafeAddresses();
});

test('whatever stands in a text leads where it says', async () => {
  const source = `[09:30] 14:30 \`plan.csv\` @[todo:ferry] [Ferry](https://ferry.example/) [old](http://a.example/)
[guide](https://docs.noriva.example/app/ring) [settings](https://docs.noriva.example/app/general)

- [01:05] Budget`;
  await page.evaluate((text) => window.textBench.show(text), source);
  for (const name of ['2:30 PM', 'plan.csv', 'From To Do', '1:05'])
    await page.getByRole('button', { name, exact: true }).click();
  for (const name of ['Ferry', 'old', 'guide', 'Settings › General'])
    await page.getByRole('link', { name, exact: true }).click();
  await page.getByRole('link', { name: 'Ferry' }).click({ button: 'middle' });
  await page.getByRole('link', { name: 'Ferry' }).press('Enter');
  expect(await requests()).toEqual([
    ['line', expect.objectContaining({ id: 'line' })],
    ['file', 'plan'],
    ['item', { kind: 'todo', id: 'ferry' }],
    ['moment', 65_000],
    ['browser', 'https://ferry.example/'],
    ['guide', '/app/ring'],
    ['settings', 'general', undefined],
    ['browser', 'https://ferry.example/'],
  ]);
  expect(complaints).toEqual([]);
});

test('words stay selected while the reply grows below them', async () => {
  const selected = await page.evaluate(() => {
    const { show } = window.textBench;
    show('First words\n\nThen');
    document.getSelection()?.selectAllChildren(document.querySelector('[data-kind] p') ?? document.body);
    for (const more of ['Then more', 'Then more\n\n- and', 'Then more\n\n- and more'])
      show(`First words\n\n${more}`);
    return String(document.getSelection());
  });
  expect(selected).toBe('First words');
});

test('a selection reads as the text does, with what stands in it', async () => {
  const selected = await page.evaluate(() => {
    window.textBench.show('See @[todo:x], `plan.csv` and `npm` at 14:30.');
    document.getSelection()?.selectAllChildren(document.querySelector('[data-kind]') ?? document.body);
    return String(document.getSelection());
  });
  expect(selected).toBe('See From To Do, plan.csv and npm at 2:30 PM.');
});

test('a copy is there as text and as markup', async () => {
  const copied = await page.evaluate(async () => {
    await window.textBench.copyNotes('Harbour', '## Plan\n\n**Meet** at the <pier>');
    const [item] = await navigator.clipboard.read();
    const read = async (type: string) => (await item?.getType(type))?.text();
    return { text: await read('text/plain'), html: await read('text/html') };
  });
  expect(copied.text).toBe('Harbour\n\n## Plan\n\nMeet at the <pier>');
  expect(copied.html).toContain('<h2>Harbour</h2>');
  expect(copied.html).toMatch(/<h3>Plan<\/h3>\s*<p><strong>Meet<\/strong> at the &lt;pier&gt;<\/p>/);
});
