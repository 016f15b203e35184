import { expect } from 'vitest';
import { numberOf, recordOf } from '../../main/base/values/stored-values.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { test } from '../application.ts';
import { addChatOf } from '../chat/card-stories.ts';
import { feedOf, openChat } from '../chat/long-chat.ts';
import { accountOf, signedInWindow } from '../person.ts';
import { phoneOf } from '../phone.ts';

function isWhollyInItsRow(tab: Element): boolean {
  const row = tab.closest('[data-tab-row]')?.getBoundingClientRect();
  return row !== undefined && tab.getBoundingClientRect().right <= row.right + 1;
}

test('what a chat mentions opens beside it, and the window keeps to the conversation that the person is in', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  const mentioned = [
    ['todo', namedId('todo winter proposal'), 'Write the winter proposal for Fjordhamn'],
    ['session', namedId('weekly planning'), 'Weekly planning'],
    ['file', account.files.find(({ name }) => name === 'Release 2.4.md')?.id, 'Release 2.4.md'],
  ] as const;
  const reply = mentioned.map(([kind, id]) => `@[${kind}:${id}]`).join(' and ');
  addChatOf(services, 'Loose ends', [{ you: 'What is left?', reply }]);
  const window = await signedInWindow(await start({ platform: 'darwin' }));
  const main = window.getByRole('main');
  const shows = (name: string) => main.getByRole('heading', { name }).first().waitFor();
  await openChat(window, 'Loose ends');

  for (const [kind, , name] of mentioned) {
    await feedOf(window).locator(`[data-reference="${kind}"]`).click();
    const tab = main.getByRole('tab', { name, selected: true });
    await expect.poll(() => tab.evaluate(isWhollyInItsRow)).toBe(true);
  }

  // A computer's session becomes a conversation in one step, and nothing else is reported on the way.
  const current = () => {
    const { version, target } = recordOf(account.settings.extras.ringTarget);
    return { version: numberOf(version) ?? 0, sessionId: recordOf(target).sessionId };
  };
  await expect.poll(current).toMatchObject({ sessionId: namedId('Loose ends') });
  const before = current();
  const sidebar = window.locator('[data-sidebar]');
  const more = sidebar.getByRole('button', { name: /^Show .*more/ });
  const session = sidebar.getByText('Replace the old fonts');
  await session.or(more).first().waitFor();
  if (!(await session.isVisible())) await more.last().click();
  await session.click();
  await shows('Replace the old fonts');
  await expect.poll(() => current().sessionId).not.toBe(before.sessionId);
  const opened = account.sessions.find(({ title }) => title === 'Replace the old fonts');
  expect(current()).toEqual({ version: before.version + 1, sessionId: opened?.id });
  await window.getByRole('button', { name: 'Back', exact: true }).click();
  await shows('Loose ends');

  // The person goes on at their phone.
  await expect.poll(current).toMatchObject({ sessionId: before.sessionId });
  await phoneOf(services).reportConversation('phone', { kind: 'shown', sessionId: opened?.id });
  await shows('Replace the old fonts');

  // Settings give the page back.
  await accountOf(window).click();
  await window.getByRole('menuitem', { name: 'Settings' }).click();
  await window.getByRole('button', { name: 'Back to Noriva AI' }).click();
  await shows('Replace the old fonts');
});
