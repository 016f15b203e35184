/*
 * Visits the files section as a list, as a grid, and with one file of each kind open in its
 * viewer. Each stop opens the section itself, so none depends on what was on screen before. The
 * two list shapes go through `layOutAs`, and the viewers are built by one function that differs in
 * the name to find and in the content that proves the file has loaded. The layout outlives a stop,
 * which is why the last one sets the list again.
 */
import type { Locator } from 'playwright-core';
import type { Stop, Visit } from '../stop.ts';

async function openSection({ window, t }: Visit) {
  await window
    .getByRole('navigation')
    .getByRole('button', { name: t('tabs.files') })
    .first()
    .click();
  // The button for the layout and the rows are looked for next, so the section has to be there
  // first.
  await window.getByRole('listbox', { name: t('files.title') }).waitFor();
}

async function layOutAs(visit: Visit, layout: 'files.list' | 'files.grid') {
  // The layout is chosen even if it is set already; the stops do not ask which one is on.
  const { window, t } = visit;
  await openSection(visit);
  await window.getByRole('button', { name: t('files.view-and-sort') }).click();
  await window.getByRole('menuitemcheckbox', { name: t(layout) }).click();
}

/** A file of the section, once its viewer shows what is in it. */
function viewer(kind: string, name: string, content: (file: Locator) => Locator): Stop {
  return {
    name: `file-${kind}`,
    async reach(visit) {
      const { window } = visit;
      await openSection(visit);
      // Matches a part of the row's name, so whatever else the row says does no harm. The viewer's
      // region below is matched exactly.
      const row = window.getByRole('option', { name });
      const list = window.getByRole('listbox');
      // Not all rows of a long list are there.
      await list.press('Home');
      // `isVisible` answers at once instead of waiting, so each turn looks, then moves down one
      // row. Starting from the top, the walk comes past each row. The name must be one in the
      // list, as nothing else ends the loop.
      while (!(await row.isVisible())) await list.press('ArrowDown');
      await row.click();
      // `content` is handed the viewer's region but may leave it through `file.page()`, as the
      // HTML file does to find its picture in `#views-over-page`.
      await content(window.getByRole('region', { name, exact: true })).waitFor();
      return window;
    },
  };
}

export const FILES: Stop[] = [
  {
    name: 'files-list',
    async reach(visit) {
      const { window } = visit;
      await layOutAs(visit, 'files.list');
      // The newest file is a recording until its summary has been written.
      await window.getByRole('option', { name: '.wav' }).first().click();
      // The player is the sign that the recording itself is open, not just its row chosen.
      await window.locator('audio').waitFor();
      return window;
    },
  },
  viewer('note', 'Release 2.4.md', (file) => file.getByText('The new calendar')),
  viewer('picture', 'Fjordhamn at seven.jpg', (file) => file.getByText('1280 × 800')),
  viewer('sound', 'Fog horn.mp3', (file) => file.locator('audio')),
  viewer('film', 'Berths from above.webm', (file) => file.locator('video')),
  viewer('pdf', 'Winter storage.pdf', (file) => file.locator('iframe')),
  viewer('page', 'How to find your berth.html', (file) => file.page().locator('#views-over-page img')),
  viewer('code', 'price_of_stay.py', (file) => file.locator('span[style]', { hasText: 'def' })),
  viewer('json', 'harbours.json', (file) => file.getByText('harbours: ')),
  viewer('sheet', 'Berth prices.xlsx', (file) => file.getByRole('gridcell', { name: 'Catamaran' })),
  viewer('document', 'Welcome letter.docx', (file) => file.getByRole('img', { name: 'Twelve berths' })),
  viewer('archive', 'Old exports.zip', (file) => file.getByRole('cell', { name: 'bookings.csv' })),
  {
    name: 'files-selected',
    async reach(visit) {
      const { window } = visit;
      await layOutAs(visit, 'files.grid');
      const tiles = window.getByRole('option');
      await tiles.first().click();
      // The plain click before it sets where the range begins; this one stretches it to the fourth
      // tile, index 3.
      await tiles.nth(3).click({ modifiers: ['Shift'] });
      return window;
    },
  },
  {
    name: 'files-grid',
    async reach(visit) {
      await layOutAs(visit, 'files.grid');
      await visit.window.getByRole('option').first().click();
      return visit.window;
    },
    // `files-selected` leaves the grid on, and this stop asks for it again, so the way back to the
    // list is needed once, here.
    leave: (visit) => layOutAs(visit, 'files.list'),
  },
];
