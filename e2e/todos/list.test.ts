/*
 * Three tests drive the to-do list through the running application: one leaves it and returns, one
 * works it with the pointer, one with the keys. All go through openTodos first. The two long ones
 * act in the window and then poll the account on the services' side, because a change arrives
 * there some time after the click or key. Within each of them the steps build on one another: a
 * to-do written, moved or tagged early is selected, filtered or deleted later, so steps can't be
 * reordered freely.
 */
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from '../application.ts';
import { lengthenOffers, mainWindow, quit, signedInWindow } from '../person.ts';
import { phoneOf } from '../phone.ts';

/**
 * With a string the whole name has to match. Playwright ignores `exact` for a regular expression,
 * so /^Today/ matches any name that begins that way.
 */
const button = (place: Locator | Page, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true });

async function openTodos(window: Page) {
  await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).first().click();
  const view = window.getByRole('region', { name: 'To Do', exact: true });
  // Callers look for rows straight away, so the view is handed out only once its grid is there.
  await view.getByRole('grid').waitFor();
  return view;
}

test('whoever comes back to the to-dos finds them where they were, below what needs them', async ({
  start,
}) => {
  const window = await signedInWindow(await start());
  const view = await openTodos(window);
  await button(view, /need you$/).waitFor();
  const place = (name: string) => window.getByRole('navigation').getByRole('button', { name }).first();
  await place('Files').click();
  // The view has to be gone first, or the click back would find the old one still standing.
  await view.waitFor({ state: 'detached' });
  // Click and reading happen inside the page with only a microtask between them. No timer or
  // answer from the network can slip in, so the text must come from what the page already holds. A
  // waiting locator would also accept a list that loads late.
  const atOnce = await place('To Do').evaluate(async (row: HTMLElement) => {
    row.click();
    await Promise.resolve();
    return document.querySelector('main')?.textContent;
  });
  expect(atOnce).toContain('need you');
});

test('to-dos are written, ticked off, put in order, dated, tagged and deleted with the pointer', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  // Looks the to-do up anew at each call, so that a poll sees an entry that has been replaced
  // meanwhile.
  const stored = (title: string) => account.todos.find((todo) => todo.title === title);
  const stateOf = (title: string) => stored(title)?.state;
  const MANUAL = ['船長のために紙の説明書を作る', 'Take pictures of the tablet in the sun'];

  const window = await signedInWindow(await start({ platform: 'darwin' }));
  await lengthenOffers(window);
  const view = await openTodos(window);
  const row = (title: string) => view.getByRole('row').filter({ hasText: title });
  const undo = button(view.getByRole('status'), 'Undo');
  // Each click waits for its item to appear, so a path such as 'Due Date', 'Tomorrow' leads
  // through a submenu.
  async function choose(...items: string[]) {
    for (const item of items) await window.getByRole('menu').getByText(item, { exact: true }).click();
  }

  await button(view, 'New to-do').click();
  await window.keyboard.type('Buy rope');
  // Escape closes what is open over the draft, and only then leads back to its title.
  await button(window, 'Due: None').click();
  const calendar = window.getByRole('dialog', { name: 'Due' });
  await calendar.waitFor();
  await window.keyboard.press('Escape');
  // The second Escape is meant for the draft. Pressed before the calendar has gone, it could still
  // land there.
  await calendar.waitFor({ state: 'detached' });
  await window.keyboard.press('Escape');
  await window.keyboard.press('Enter');
  await row('Buy rope').and(view.locator('[aria-selected=true]')).waitFor();
  await expect.poll(() => stateOf('Buy rope')).toBe('open');

  // A slip is taken back before anything was sent.
  await button(view, 'Mark Dentist as done').dblclick();
  // The slip's offer must be gone, so that the Undo clicked further down belongs to the next
  // completion.
  await undo.waitFor({ state: 'detached' });
  await button(view, 'Mark Dentist as done').click();
  await row('Dentist').waitFor({ state: 'detached' });
  // The clicked circle has gone, and the keys are still the list's.
  expect(await view.locator('[role=grid]:focus').count()).toBe(1);
  // Waiting for 'done' in the account makes the undo reverse a change that was already stored,
  // unlike the double click above.
  await expect.poll(() => stateOf('Dentist')).toBe('done');
  await undo.click();
  await row('Dentist').waitFor();
  await expect.poll(() => stateOf('Dentist')).toBe('open');

  // What belongs to it goes along, and comes back.
  await button(view, `Mark ${MANUAL[0]} as done`).click();
  await view.getByRole('status').getByText('Done · 3 to-dos').waitFor();
  await expect.poll(() => MANUAL.map(stateOf)).toEqual(['done', 'done']);
  await undo.click();
  await expect.poll(() => MANUAL.map(stateOf)).toEqual(['open', 'open']);

  await button(view, 'Sort').click();
  await choose('Group by date added');
  // In groups nothing can be dragged, and the system's menu tells the page a moment after it has closed.
  await row('Dentist').and(view.locator('[draggable=true]')).waitFor();
  // Four pixels below the row's upper edge means dropping before it, which is why Dentist is
  // expected first afterwards. The drop alone also turns the sort mode to 'custom'.
  await row('Dentist').dragTo(row('Decide whether people'), { targetPosition: { x: 80, y: 4 } });
  await expect.poll(() => account.todoModes.sort_mode).toBe('custom');
  await expect.poll(() => view.getByRole('row').first().textContent()).toContain('Dentist');

  // A row that is held above the others brings the start of the list back into view.
  const scrolled = () => view.getByRole('grid').evaluate(({ scrollTop }) => scrollTop);
  // The low window makes the list overflow, so hovering over a row further down scrolls it.
  // Without an offset above 0 the poll for 0 would prove nothing.
  await window.setViewportSize({ width: 1180, height: 520 });
  await row('Shoulder exercises').hover();
  expect(await scrolled()).toBeGreaterThan(0);
  await window.mouse.down();
  const title = view.getByRole('heading', { name: 'To Do' });
  await expect
    .poll(async () => {
      // Going between x 4 and 5 gives a real pointer movement in every round of the poll. `force`
      // skips Playwright's check that the heading itself would receive the pointer.
      for (const x of [4, 5]) await title.hover({ position: { x, y: 4 }, force: true });
      return scrolled();
    })
    .toBe(0);
  await window.mouse.up();

  await row('Buy rope').click({ button: 'right' });
  await choose('Due Date', 'Tomorrow');
  await row('Buy rope').getByText('Due tomorrow').waitFor();
  await row('Buy rope').click();
  await row('Dentist').click({ modifiers: ['Meta'] });
  await view.getByText('2 to-dos selected').waitFor();
  const bar = view.getByRole('toolbar', { name: 'Selection' });
  await button(bar, 'Tags').click();
  await choose('New Tag…');
  const newTag = window.getByRole('dialog').getByRole('textbox');
  await newTag.fill('Errands');
  // The phone has one for it, too, in the meantime.
  const { id = '', payload } = stored('Dentist') ?? {};
  const phone = phoneOf(services);
  await phone.updateInboxItem(id, { payload: { ...payload, tags: ['Private', 'Teeth'] } });
  const filter = view.getByRole('group', { name: 'Filter to-dos', includeHidden: true });
  // The open dialog covers the page, hence `includeHidden` and 'attached' instead of visible. The
  // wait makes sure the phone's tag has reached the window before Enter is pressed.
  await filter.getByText('Teeth').first().waitFor({ state: 'attached' });
  await newTag.press('Enter');
  // The new tag joins the tags as they are now, not as they were when the menu opened: Private and
  // Teeth from the phone, then Errands.
  await expect.poll(() => stored('Dentist')?.payload.tags).toEqual(['Private', 'Teeth', 'Errands']);
  await phone.updateInboxItem(id, { payload: { ...payload, tags: ['Private', 'Errands'] } });
  await button(filter, 'Errands').click();
  await view.getByText('2 of 11 to-dos').waitFor();
  await expect.poll(() => stored('Buy rope')?.payload.tags).toEqual(['Errands']);

  // What is refused goes back, and says why.
  services.disturb('PATCH /sessions/inbox-items/{itemId}', { status: 400 });
  await button(bar, 'Due date').click();
  await button(window.getByRole('dialog', { name: 'Due date' }), /^Today/).click();
  await view.getByRole('alert').getByText('couldn’t save your change').waitFor();

  await button(bar, 'Delete').click();
  await button(window.getByRole('alertdialog', { name: 'Delete 2 to-dos?' }), 'Delete 2').click();
  // Deleting keeps the entry in the account and sets its state to 'dismissed', so it can still be
  // found by title.
  await expect.poll(() => stateOf('Buy rope')).toBe('dismissed');
  // This row was hidden by the Errands filter. Once both to-dos with that tag are deleted, it must
  // come back without anybody resetting the filter.
  await row('Decide whether people').waitFor();

  // Whoever has gone elsewhere by then hears it there.
  await window.getByRole('navigation').getByRole('button', { name: 'Files' }).first().click();
  await view.waitFor({ state: 'detached' });
  services.disturb('PATCH /sessions/inbox-items/{itemId}/state', { status: 400 });
  // The view is gone, so the change is made through the page's library. The id goes in as an
  // argument because the function runs in the page and can't see this test's variables.
  await window.evaluate(
    (exercises) => globalThis.window.noriva.library.setTodoDone(exercises, true),
    stored('Shoulder exercises')?.id ?? '',
  );
  await window.getByText('couldn’t save your change to “Shoulder exercises”').waitFor();
});

test('the keys do all of it, also without a network and across a restart', async ({ start, services }) => {
  const account = services.accountOf('user_mika');
  const stored = (title: string) => account.todos.find((todo) => todo.title === title);
  const parentOf = (title: string) => stored(title)?.metadata.parent;
  // Set before the start, so that the list opens in the order that the moves below change.
  account.todoModes.sort_mode = 'custom';

  const online = await start({ platform: 'darwin' });
  const window = await signedInWindow(online);
  const view = await openTodos(window);
  const row = (title: string) => view.getByRole('row').filter({ hasText: title });
  const current = () => view.locator('[aria-selected=true]').textContent();
  // Chains the presses, so each key is sent only after the one before it has been.
  const press = (...keys: string[]) =>
    keys.reduce((before, key) => before.then(() => window.keyboard.press(key)), Promise.resolve());
  /** The keys are with the list: nothing leads back to it first. */
  const asksToDelete = async (title: string) => {
    await expect.poll(current).toContain(title);
    await press('Backspace');
    await window.getByRole('alertdialog').waitFor();
    await press('Escape');
  };
  const order = async () => (await view.getByRole('row').allTextContents()).slice(0, 3).join();

  // The first one is shown without a choice, and stays so while another comes in, and on its way down.
  const note = view.getByRole('textbox', { name: 'Note' });
  // It takes no letters until the to-do has been read.
  await expect.poll(() => note.isEditable()).toBe(true);
  await note.click();
  await window.keyboard.type('By ');
  await window.evaluate(() => globalThis.window.noriva.library.createTodo('Sweep the pier'));
  await row('Sweep the pier').waitFor();
  // Both halves must end up in the same note, although a new to-do arrived between them.
  await window.keyboard.type('noon');
  await press('Meta+Enter');
  await expect
    .poll(() => stored('Decide whether people see their place in the queue')?.payload.note)
    .toBe('By noon');
  await press('Alt+Meta+ArrowDown');
  await expect.poll(order).toMatch(/^Write the release.*,Decide whether/);
  // Puts the to-do below the one above it, 'Write the release notes', which then counts 0 of 1
  // subtasks.
  await press('Alt+Meta+ArrowRight');
  await view.getByRole('img', { name: '0 of 1 subtasks done' }).waitFor();
  await expect.poll(() => parentOf('Decide whether people see their place in the queue')).toBeDefined();
  await row('Decide whether people').click();
  // From a subtask the left arrow goes to its parent, and from there it folds the parent. The
  // right arrow unfolds it again, and the down arrow steps into the subtask.
  await press('ArrowLeft');
  await expect.poll(current).toContain('Write the release notes');
  await press('ArrowLeft');
  await row('Decide whether people').waitFor({ state: 'detached' });
  await press('ArrowRight', 'ArrowDown');
  await expect.poll(current).toContain('Decide whether people');
  await press('Alt+Meta+ArrowLeft');
  await expect.poll(() => parentOf('Decide whether people see their place in the queue')).toBeUndefined();

  // In a field the key that completes only saves.
  await row('Dentist').click();
  await view.getByRole('textbox', { name: 'Note' }).fill('Second floor');
  await press('Meta+Enter');
  await expect.poll(() => stored('Dentist')?.payload.note).toBe('Second floor');
  expect(stored('Dentist')?.state).toBe('open');
  await press('Meta+c');
  await view.getByText('To-do copied').waitFor();
  await window.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  expect(await window.evaluate(() => navigator.clipboard.readText())).toContain('Second floor');
  // The same keys as in the note, but now the list has them, so they complete Dentist.
  await press('Meta+Enter');
  await button(view, 'Undo').press('Enter');
  await asksToDelete('Dentist');

  services.unplug();
  await press('Meta+Enter');
  await row('Dentist').waitFor({ state: 'detached' });
  await row('Shoulder exercises').click();
  await press('Shift+ArrowUp', 'Backspace');
  await button(window.getByRole('alertdialog', { name: 'Delete 2 to-dos?' }), 'Delete 2').waitFor();
  await press('Escape', 'Escape');
  await button(view, 'New to-do').click();
  // Without a title there is nothing to add yet. The key that completes adds it from any field.
  await press('Enter');
  await window.keyboard.type('Made on the ferry');
  await view.getByRole('textbox', { name: 'Note' }).fill('In the rain');
  await press('Meta+Enter');
  await row('Made on the ferry').waitFor();
  await asksToDelete('Made on the ferry');
  // The order is the back end's: without it a move goes back, and says why.
  const before = await order();
  await row('Write the release notes').click();
  await press('Alt+Meta+ArrowDown');
  // Comparing before the alert could catch the list before the move was even tried.
  await view.getByRole('alert').waitFor();
  expect(await order()).toBe(before);
  // Still unplugged: what was made and completed offline has to outlast the restart.
  await quit(online);

  const offline = await start({ platform: 'darwin' });
  const again = await openTodos(await mainWindow(offline));
  await again.getByRole('row').filter({ hasText: 'Made on the ferry' }).waitFor();
  // A count doesn't wait. It means something only because the row above has shown that the list is
  // filled.
  expect(await again.getByRole('row').filter({ hasText: 'Dentist' }).count()).toBe(0);
  services.plugIn();
  await expect
    .poll(() => [stored('Made on the ferry')?.payload.note, stored('Dentist')?.state])
    .toEqual(['In the rain', 'done']);
});
