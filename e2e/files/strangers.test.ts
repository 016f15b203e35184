import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { changeFile } from '../../standins/services/back-end/library/files.ts';
import { test } from '../application.ts';
import { addChatOf } from '../chat/card-stories.ts';
import { feedOf, openChat } from '../chat/long-chat.ts';
import { dragOnto } from '../composer/writing.ts';
import { signedInWindow } from '../person.ts';

const SVG = 'xmlns="http://www.w3.org/2000/svg" width="120" height="80"';

/** A thousand characters that ask for a million squares. */
function heavyPicture(): string {
  const groups = Array.from(
    { length: 10 },
    (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(4)}</g>`,
  );
  return `<svg ${SVG}><defs><rect id="g0" width="1" height="1"/>${groups.join('')}</defs><use href="#g10"/></svg>`;
}

test('what strangers send is harmless: a picture that never ends, a script in a picture, a link that pretends', async ({
  start,
  services,
  home,
}) => {
  const harbour = `<svg ${SVG}><rect width="120" height="80" fill="teal"/><script>document.documentElement.append('ran')</script></svg>`;
  const pictures = { 'harbour.svg': harbour, 'squares.svg': heavyPicture(), 'invoice.svg': harbour };
  for (const [name, picture] of Object.entries(pictures)) writeFileSync(join(home, name), picture);
  const link = '[https://bank.example](https://elsewhere.example/ "https://bank.example")';
  addChatOf(services, 'The bank', [{ you: 'Where do I pay?', reply: link }]);
  const application = await start();
  const window = await signedInWindow(application);
  await window.getByRole('navigation').getByRole('button', { name: 'Files' }).first().click();
  const list = window.getByRole('listbox', { name: 'Files' });
  const drag = await dragOnto(list, { files: Object.keys(pictures).map((name) => join(home, name)) });
  await drag.drop();
  // Until then the rows move as further ones come.
  await window.getByRole('status').getByText('Added 3 files.').waitFor();
  for (const name of Object.keys(pictures)) await list.getByRole('option', { name }).waitFor();

  await list.getByRole('option', { name: 'squares.svg' }).click();
  const viewer = (name: string) => window.getByRole('region', { name });
  await viewer('squares.svg').getByText('Noriva cannot show this file here.').waitFor();
  await list.getByRole('option', { name: 'harbour.svg' }).click();
  await viewer('harbour.svg').getByText('120 × 80').waitFor();

  // Called a PDF by whoever sent it, it opens in a frame.
  services.visit('user_mika', (asked) => {
    const { id } = asked.account.files.find(({ name }) => name === 'invoice.svg') ?? expect.unreachable();
    changeFile(asked, id, {
      mimeType: 'application/pdf',
      metadata: { fileAliasName: 'Invoice 4711.svg ' },
    });
  });
  await list.getByRole('option', { name: 'Invoice 4711.svg' }).click();
  const frame = window.frameLocator('iframe');
  await frame.locator('image').waitFor();
  expect(await frame.getByText('ran').count()).toBe(0);

  await openChat(window, 'The bank');
  await feedOf(window).getByTitle('https://elsewhere.example/').waitFor();
});
