import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;
let page: Page;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());
afterEach(() => page.close());

async function openList(
  name: string,
): Promise<{ place: Locator; list: Locator; row: (title: string) => Locator }> {
  page = await gallery.look('lists');
  const place = page.getByRole('region', { name, exact: true });
  const list = place.getByRole('listbox').first();
  return { place, list, row: (title) => list.getByRole('option', { name: new RegExp(`^${title} `) }) };
}

/** The numbers that the titles of the selected rows begin with, of those that are drawn. */
async function selectedIn(list: Locator): Promise<number[]> {
  const titles = await list.getByRole('option', { selected: true }).allInnerTexts();
  return titles.map((title) => Number.parseInt(title, 10));
}

const hasFocus = (element: Locator) => element.evaluate((own) => own === document.activeElement);
const endOf = (element: Locator) => element.evaluate((own) => own.getBoundingClientRect().right);

test('rows are selected by clicks and keys, and the bar counts them', async () => {
  const { place, list, row } = await openList('Ten thousand rows');
  await row('3').click();
  expect(await hasFocus(list)).toBe(true);
  await row('5').click({ modifiers: ['Shift'] });
  expect(await selectedIn(list)).toEqual([3, 4, 5]);
  await row('4').click({ modifiers: ['ControlOrMeta'] });
  expect(await selectedIn(list)).toEqual([3, 5]);
  expect(await place.getByRole('toolbar').innerText()).toContain('2 selected');
  expect(await endOf(place.getByRole('toolbar'))).toBeLessThanOrEqual(await endOf(list));

  await page.keyboard.press('Escape');
  expect(await selectedIn(list)).toEqual([5]);
  expect(await place.getByRole('toolbar').count()).toBe(0);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Shift+ArrowDown');
  expect(await selectedIn(list)).toEqual([6, 7]);
  await page.keyboard.press('Enter');
  expect(await selectedIn(list)).toEqual([7]);

  await page.keyboard.press('ControlOrMeta+a');
  expect(await place.getByRole('toolbar').innerText()).toContain('10000 selected');
  await place.getByRole('button', { name: 'Clear selection' }).press('Enter');
  expect(await place.getByRole('toolbar').count()).toBe(0);
  expect(await hasFocus(list)).toBe(true);
  await row('8').click();
  await page.keyboard.press('Delete');
  expect(await row('8').count()).toBe(0);
  expect(await selectedIn(list)).toEqual([]);

  // Whoever clears up goes on where the last ones were.
  await page.keyboard.press('ArrowDown');
  expect(await selectedIn(list)).toEqual([9]);
  await page.keyboard.press('Shift+ArrowDown');
  await page.keyboard.press('Delete');
  await page.keyboard.press('Shift+ArrowDown');
  expect(await selectedIn(list)).toEqual([11]);
  await page.keyboard.press('Delete');
  await page.keyboard.press('ArrowUp');
  expect(await selectedIn(list)).toEqual([7]);
});

test('in Select mode plain clicks add and take away, until it is left', async () => {
  const { place, list, row } = await openList('Ten thousand rows');
  await place.getByRole('button', { name: 'List options' }).last().click();
  expect(await selectedIn(list)).toEqual([]);
  await row('2').click();
  await row('4').click();
  await row('2').click();
  expect(await selectedIn(list)).toEqual([4]);
  expect(await place.getByRole('toolbar').innerText()).toContain('1 selected');
  await place.getByRole('button', { name: 'Cancel' }).click();
  await row('2').click();
  expect(await selectedIn(list)).toEqual([2]);
});

test('only the rows in sight are drawn, and the keys reach all the others', async () => {
  const { list, row } = await openList('Ten thousand rows');
  expect(await list.getByRole('option').count()).toBeLessThan(40);
  await row('2').click();
  await page.keyboard.press('End');
  expect(await selectedIn(list)).toEqual([10_000]);
  await expect.poll(() => row('10000').isVisible()).toBe(true);
  const room = await list.boundingBox();
  const last = await row('10000').boundingBox();
  expect((last?.y ?? 0) + (last?.height ?? 0)).toBeLessThanOrEqual((room?.y ?? 0) + (room?.height ?? 0));
  await page.keyboard.press('ArrowUp');
  expect(await selectedIn(list)).toEqual([9999]);
  expect(await hasFocus(list)).toBe(true);
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight / 2));
  await expect.poll(() => row('5000').count()).toBe(1);
  expect(await list.getByRole('option').count()).toBeLessThan(40);
});

test('a list that was scrolled far, narrowed to a few rows and widened again shows its first rows', async () => {
  const { place, list, row } = await openList('Ten thousand rows');
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight / 2));
  await row('5000').waitFor();
  await place.getByRole('searchbox').fill('7777');
  await expect.poll(() => list.getByRole('option').count()).toBe(1);
  await list.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
  await place.getByRole('searchbox').fill('');
  await row('2').waitFor();
});

test('arrows move the list from anywhere but where they mean something else', async () => {
  const { place, list, row } = await openList('Ten thousand rows');
  await row('3').click();
  const filter = place.getByRole('searchbox');
  await filter.press('ArrowDown');
  expect(await selectedIn(list)).toEqual([3]);
  await filter.evaluate((field) => field.blur());
  await page.keyboard.press('ArrowDown');
  expect(await selectedIn(list)).toEqual([4]);
  expect(await hasFocus(list)).toBe(true);
});

test('whoever listens to the page hears which row the keys are at', async () => {
  const { list, row } = await openList('Ten thousand rows');
  await row('3').click();
  const activeRow = async () => {
    const id = await list.getAttribute('aria-activedescendant');
    return page.locator(`[id="${id}"]`).innerText();
  };
  expect(await activeRow()).toMatch(/^3 /);
  await page.keyboard.press('End');
  await expect.poll(activeRow).toMatch(/^10000 /);
});

test('a selection follows what is filtered, and the page keeps what it shows', async () => {
  const { place, list, row } = await openList('Ten thousand rows');
  await row('3').click();
  await row('5').click({ modifiers: ['Shift'] });
  const filter = place.getByRole('searchbox');
  await filter.fill('4 harbour');
  await expect.poll(() => selectedIn(list)).toEqual([4]);
  await filter.fill('');
  expect(await selectedIn(list)).toEqual([4]);
});

test('in a grid the arrows go to the tiles beside and below', async () => {
  const { list, row } = await openList('Tiles in a grid');
  const columns = await list.evaluate((grid) => getComputedStyle(grid).gridTemplateColumns.split(' ').length);
  await row('1').click();
  await page.keyboard.press('ArrowRight');
  expect(await selectedIn(list)).toEqual([2]);
  await page.keyboard.press('ArrowDown');
  expect(await selectedIn(list)).toEqual([2 + columns]);
});

test('one of many tags is found and picked by the keyboard alone', async () => {
  page = await gallery.look('lists');
  const bar = page
    .getByRole('region', { name: /^Tags of a list/ })
    .getByRole('group')
    .nth(1);
  await bar.getByRole('button', { name: 'more tags' }).press('Enter');
  await page.keyboard.type('through 12');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  expect(await bar.getByRole('button', { pressed: true }).innerText()).toBe('Harbour walk-through 12');
});

test('the tags of a list that was hidden as it opened find their room once it shows', async () => {
  page = await gallery.open();
  await page.addInitScript(() => {
    const hidden = new CSSStyleSheet();
    hidden.replaceSync('[role=group] { display: none !important }');
    document.adoptedStyleSheets = [hidden];
  });
  await page.goto('?bare&group=lists');
  const place = page.getByRole('region', { name: /^Tags of a list/ });
  await place.waitFor();
  await page.evaluate(() => {
    document.adoptedStyleSheets = [];
  });
  const bar = place.getByRole('group').nth(1);
  await bar.getByRole('button', { name: 'more tags' }).waitFor();
});

test('a tag that was begun can be given up, and the next one begins where it did', async () => {
  page = await gallery.look('lists');
  const place = page.getByRole('region', { name: 'Tags of an item' });
  const add = place.getByRole('button', { name: 'Add tag' });
  await add.press('Enter');
  await page.keyboard.type('Pier');
  await page.keyboard.press('Escape');
  expect(await hasFocus(add)).toBe(true);
  await page.keyboard.press('Enter');
  await page.keyboard.type(' Quay ');
  await page.keyboard.press('Enter');
  expect(await place.getByRole('button').evaluateAll((all) => all.map((each) => each.ariaLabel))).toEqual([
    'Remove tag Ferry',
    'Remove tag Harbour walk-through',
    'Remove tag Quay',
  ]);
});
