import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());
afterEach(() => Promise.all(gallery.browser.contexts().map((context) => context.close())));

/** In the smallest window. */
function look(group: string, { motion = false } = {}): Promise<Page> {
  const reducedMotion = motion ? 'no-preference' : 'reduce';
  return gallery.look(group, { viewport: { width: 820, height: 520 }, reducedMotion });
}

const specimen = (page: Page, name: string) => page.getByRole('region', { name, exact: true });
const hasFocus = (element: Locator) => element.evaluate((own) => own === document.activeElement);

test('every group is drawn without a complaint', async () => {
  const page = await gallery.open();
  const complaints: string[] = [];
  page.on('pageerror', ({ message }) => complaints.push(`${page.url()}: ${message}`));
  page.on('console', (said) => {
    if (said.type() === 'error') complaints.push(`${page.url()}: ${said.text()}`);
  });
  await page.reload();
  const titles = await page.getByRole('navigation').getByRole('button').allInnerTexts();
  expect(titles).toContain('Menus and sheets');
  for (const title of titles) {
    const group = title.toLowerCase().replaceAll(' ', '-');
    await page.goto(`?bare&group=${group}&language=ja-JP`);
    await page.getByRole('region').first().waitFor();
  }
  expect(complaints).toEqual([]);
});

test('a menu is used by the keyboard alone, and gives the focus back', async () => {
  const page = await look('menus-and-sheets');
  const trigger = specimen(page, 'Menu').getByRole('button', { name: 'More' });
  await trigger.focus();
  await page.keyboard.press('Enter');
  const menu = page.getByRole('menu', { name: 'More' });
  expect(await hasFocus(menu.getByRole('menuitem', { name: 'Edit' }))).toBe(true);
  await page.keyboard.press('ArrowDown');
  expect(await hasFocus(menu.getByRole('menuitem', { name: 'Notes' }))).toBe(true);
  await page.keyboard.press('d');
  await page.keyboard.press('Enter');
  await menu.waitFor({ state: 'detached' });
  expect(await hasFocus(trigger)).toBe(true);

  await trigger.click();
  await page.mouse.click(600, 20);
  await menu.waitFor({ state: 'detached' });
});

test('layers stay in the pane that clips them, however little room it has', async () => {
  const page = await look('menus-and-sheets');
  const triggers = specimen(page, 'Layers in a narrow pane').getByRole('button');
  const pane = await triggers.first().evaluate((trigger) => {
    const { left, top, right, bottom } = trigger.closest('div')?.getBoundingClientRect() ?? new DOMRect();
    return { left, top, right, bottom: Math.min(bottom, innerHeight) };
  });
  for (const place of [0, 1, 2, 3]) {
    await triggers.nth(place).press('Enter');
    const box = await page.locator('[role="menu"], [role="dialog"]').boundingBox();
    if (!box) throw new Error('No layer is open.');
    expect(box.x).toBeGreaterThanOrEqual(pane.left);
    expect(box.y).toBeGreaterThanOrEqual(pane.top);
    expect(box.x + box.width).toBeLessThanOrEqual(pane.right);
    expect(box.y + box.height).toBeLessThanOrEqual(pane.bottom);
    await page.keyboard.press('Escape');
  }
});

test('a locked panel closes only when its content says so', async () => {
  const page = await look('menus-and-sheets');
  const place = specimen(page, 'Popover that locks');
  const trigger = place.getByRole('button', { name: 'Save' });
  await trigger.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  const locked = page.getByRole('alertdialog', { name: 'Loading' });
  await page.keyboard.press('Escape');
  await page.mouse.click(600, 20);
  await trigger.first().click();
  expect(await locked.isVisible()).toBe(true);
  await locked.getByRole('button', { name: 'Close' }).click();
  expect(await locked.count()).toBe(0);
});

test('a sheet holds the focus, and Escape gives it back', async () => {
  const page = await look('menus-and-sheets');
  const opener = specimen(page, 'Sheets that ask').getByRole('button', { name: 'Danger' });
  await opener.click();
  const sheet = page.getByRole('alertdialog', { name: 'Sign out of Noriva?' });
  expect(await hasFocus(sheet.getByRole('button', { name: 'Sign out' }))).toBe(true);
  for (const _ of [1, 2, 3, 4]) {
    await page.keyboard.press('Tab');
    expect(await page.evaluate(() => document.activeElement?.closest('#root') ?? null)).toBeNull();
  }
  await page.keyboard.press('Escape');
  expect(await sheet.count()).toBe(0);
  expect(await hasFocus(opener)).toBe(true);
});

test('a sheet leaves as a lifeless copy, for a moment and only where motion is wanted', async () => {
  const copies = (page: Page) => page.locator('body > [data-leaving][inert]').count();
  for (const motion of [true, false]) {
    const page = await look('menus-and-sheets', { motion });
    await specimen(page, 'Sheets that ask').getByRole('button', { name: 'Primary' }).click();
    await page.keyboard.press('Escape');
    expect(await copies(page)).toBe(motion ? 1 : 0);
    await expect.poll(() => copies(page)).toBe(0);
  }
});

test('a name is saved once it differs, without the blanks around it', async () => {
  const page = await look('menus-and-sheets');
  const place = specimen(page, 'Sheets for a name');
  await place.getByRole('button', { name: 'Rename' }).click();
  const field = page.getByRole('textbox', { name: 'Name' });
  const save = page.getByRole('button', { name: 'Save' }).last();
  expect([await hasFocus(field), await save.isEnabled()]).toEqual([true, false]);
  await field.fill('   ');
  await field.press('Enter');
  expect([await field.isVisible(), await save.isEnabled()]).toEqual([true, false]);
  await field.fill('  Ferry plan ');
  await field.press('Enter');
  expect(await place.getByRole('status').innerText()).toBe('Ferry plan');
});

test('the thumb stands under the chosen segment, and a disabled switch is reached but stays', async () => {
  const page = await look('controls');
  const tabs = specimen(page, 'Segmented control').getByRole('tablist').first();
  await tabs.getByRole('tab', { name: 'Files' }).click();
  const thumb = await tabs.locator('span').first().boundingBox();
  const chosen = await tabs.getByRole('tab', { selected: true }).boundingBox();
  expect([thumb?.x, thumb?.width]).toEqual([chosen?.x, chosen?.width]);

  const disabled = specimen(page, 'Toggles').getByRole('switch', { disabled: true }).first();
  await disabled.press('Space');
  expect([await hasFocus(disabled), await disabled.getAttribute('aria-checked')]).toEqual([true, 'true']);
});

test('the Ask button asks whoever its menu picked last, unless it hands every pick on', async () => {
  const page = await look('asking');
  const buttons = specimen(page, 'Ask, or choose who does it');
  const asked = () => buttons.getByRole('status').textContent();
  async function pick(button: number, name: string) {
    await buttons.getByRole('button', { name: 'Choose who does it' }).nth(button).click();
    await page.getByRole('menuitem', { name }).click();
  }

  await pick(0, 'Claude Code');
  await page.reload();
  await pick(1, 'Noriva');
  expect(await asked()).toBe('send to noriva');
  await buttons.getByRole('button', { name: 'Ask Claude Code' }).click();
  expect(await asked()).toBe('claude');
  await pick(0, 'Noriva');
  await expect.poll(() => buttons.getByRole('button', { name: 'Ask Noriva' }).count()).toBe(3);
});
