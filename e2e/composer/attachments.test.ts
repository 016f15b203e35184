import { mkdirSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { eventText } from '../../main/conversation/events/session-event.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { dragOnto, drawnIn, pastePicture } from './writing.ts';

test('files are dropped and chosen, those refused say why, and a send that fails leaves it all in the field', async ({
  start,
  services,
  home,
}) => {
  const at = (name: string) => join(home, name);
  const [notes, prices, folder, film] = [at('notes.txt'), at('prices.csv'), at('photos'), at('film.mov')];
  for (const file of [notes, prices, film]) writeFileSync(file, 'Ferry, 120');
  truncateSync(film, 501 * 1024 * 1024);
  mkdirSync(folder);

  const application = await start();
  const window = await signedInWindow(application);
  const field = window.getByRole('textbox', { name: 'Message Noriva' });
  const notesShown = () => window.locator('form').getByRole('alert').allInnerTexts();
  const shows = (drawn: string) => expect.poll(() => drawnIn(field)).toBe(drawn);
  const open = (title: string) => window.getByRole('navigation').getByText(title).first().click();
  await field.pressSequentially('Compare ');

  const drag = await dragOnto(field, { files: [folder, notes, film] });
  await window.getByText('Up to 10 files, 500 MB each').waitFor();
  await drag.drop();
  await expect
    .poll(notesShown)
    .toEqual(["photos is a folder, so it wasn't added.", "film.mov is over 500 MB, so it wasn't added."]);

  await field.pressSequentially(' with ');
  await application.desktop.getByRole('menuitem', { name: 'Attach Files…' }).click();
  await application.desktop.getByLabel('Paths, one a line').fill(prices);
  await application.desktop.getByRole('button', { name: 'Attach', exact: true }).click();
  await field.getByRole('group', { name: 'prices.csv' }).waitFor();

  services.disturb('POST /base/files/put-url', { status: 400 });
  await field.press('Enter');
  await expect
    .poll(notesShown)
    .toEqual([expect.stringMatching(/^Couldn't upload (?:notes\.txt|prices\.csv)\. Try again\.$/)]);
  expect(await drawnIn(field)).toBe('Compare [notes.txt] with [prices.csv]|');

  // While the files go up, this chat's field is locked, and no other's; also after a look at another section.
  const upload = services.hold('POST /base/files/put-url');
  await window.keyboard.press('Enter');
  await window.keyboard.press('Enter');
  await upload.arrived;
  await open('Release notes for 2.4');
  await field.pressSequentially('Elsewhere');
  await shows('Elsewhere|');
  await open('To Do');
  await field.waitFor({ state: 'detached' });
  await open('Main chat');
  await window.getByRole('button', { name: 'Sending' }).waitFor();
  expect(await field.getAttribute('aria-readonly')).toBe('true');
  // Nor does it invite files that it wouldn't take.
  const late = await dragOnto(field, { files: [notes] });
  expect(await window.getByText('Up to 10 files, 500 MB each').count()).toBe(0);
  await late.drop();
  await field.focus();
  upload.release();
  await shows('|');
  const arrived = (start: string) => () =>
    Object.values(services.accountOf('user_mika').events)
      .flatMap((events) => events.map(({ content }) => eventText(content)))
      .filter((text) => text.startsWith(start));
  await expect
    .poll(arrived('Compare @'))
    .toEqual([expect.stringMatching(/^Compare @\[file:.+\] with @\[file:.+\]$/)]);

  // The field was locked while the files went up, and takes the next words without a click.
  await window.keyboard.type('And then?');
  await shows('And then?|');

  // A picture that is pasted beside the field begins a new thread, and the caret follows into its chat.
  await window.getByRole('main').getByRole('button', { name: 'New thread' }).click();
  await expect.poll(() => field.innerText()).not.toContain('And then?');
  await field.pressSequentially('What is ');

  // What was refused while the picture is still looked at stays named, and holds the message back.
  const picture = await window.evaluateHandle(() => {
    const { createImageBitmap } = globalThis;
    const look = { end() {} };
    const ended = new Promise<void>((end) => Object.assign(look, { end }));
    const slow = (image: ImageBitmapSource) => ended.then(() => createImageBitmap(image));
    Object.assign(globalThis, { createImageBitmap: slow });
    return look;
  });
  await pastePicture(window.locator('body'), 'image.png');
  await (await dragOnto(field, { files: [folder] })).drop();
  await expect.poll(notesShown).toEqual(["photos is a folder, so it wasn't added."]);
  await field.press('Enter');
  await picture.evaluate((look) => look.end());
  await shows('What is [Pasted image.png]|');
  expect(await notesShown()).toEqual(["photos is a folder, so it wasn't added."]);
  await window.keyboard.press('Enter');
  await expect.poll(arrived('What is @')).toEqual([expect.stringMatching(/^What is @\[file:.+\]$/)]);
  await shows('|');
  await window.keyboard.type('Thanks');
  await shows('Thanks|');

  // The plus menu finds a session by what was said in it, and Enter on the ticked row takes it out again.
  await window.getByRole('button', { name: 'Add to this message' }).click();
  await window.keyboard.type('winter');
  const found = window.getByRole('option', { name: /Fjordhamn: thinking about leaving.*winter/ });
  await found.click();
  await shows('Thanks[Fjordhamn: thinking about leaving]');
  await window.keyboard.press('Enter');
  await window.keyboard.press('Escape');
  await shows('Thanks|');
});
