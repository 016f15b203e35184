import { afterAll, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());

test('a list over a preview is as high as it was made, keeps its row in sight and leaves the preview room', async () => {
  const page = await gallery.look('columns');
  const list = page.getByRole('listbox');
  const edge = page.getByRole('separator', { name: 'Resize list' });
  const height = async () => (await list.boundingBox())?.height;
  const dragTo = async (by: number) => {
    await edge.hover();
    await page.mouse.down();
    const { y = 0 } = (await edge.boundingBox()) ?? {};
    await page.mouse.move(200, y + by, { steps: 4 });
    await page.mouse.up();
  };
  const automatic = await height();

  await dragTo(-1000);
  expect(await height()).toBe(48);
  await edge.press('ArrowDown');
  expect(await height()).toBe(64);
  await dragTo(1000);
  expect(await height()).toBeLessThanOrEqual(480 - 200);
  await page.reload();
  expect(await height()).toBeGreaterThan(200);

  const last = page.getByRole('option').last();
  await last.click();
  await dragTo(-150);
  const row = await last.boundingBox();
  const box = await list.boundingBox();
  expect((row?.y ?? 0) + (row?.height ?? 0)).toBeLessThanOrEqual((box?.y ?? 0) + (box?.height ?? 0) + 1);
  await edge.dblclick();
  expect(await height()).toBe(automatic);
});

test('a detail that loads slowly is scrolled back once it can be, unless the user scrolls first', async () => {
  const page = await gallery.look('columns');
  const detail = page.getByRole('article');
  const press = (name: string) => page.getByRole('button', { name, exact: true }).press('Enter');
  const top = () => detail.evaluate(({ scrollTop }) => scrollTop);

  await detail.evaluate((element) => element.scrollTo(0, 600));
  await press('Back');
  await press('Forward');
  expect(await top()).toBe(0);
  // In the page, since a key would be the user's.
  const load = () => page.getByRole('button', { name: 'Show more' }).dispatchEvent('click');
  await load();
  await expect.poll(top).toBe(600);

  // On a slow computer somebody has gone on before the browser tells of the scroll.
  await page.evaluate(
    async (names) => {
      const buttons = [...document.querySelectorAll('button')];
      for (const name of names) {
        buttons.find(({ textContent }) => textContent === name)?.click();
        for (let turn = 0; turn < 10; turn++) await undefined;
      }
    },
    ['Back', 'Forward', 'Show more', 'Back', 'Forward', 'Show more'],
  );
  await expect.poll(top).toBe(600);

  await press('Back');
  await press('Forward');
  await page.keyboard.press('Shift');
  await load();
  await page.getByText('30 Harbour').last().waitFor({ state: 'attached' });
  expect(await top()).toBe(0);
});
