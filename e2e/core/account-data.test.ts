import { randomUUID } from 'node:crypto';
import { expect } from 'vitest';
import { CONNECTORS_CACHE_KEY } from '../../main/library/connectors/connectors.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';

test('a connector is connected in the browser, and people and settings reach the account', async ({
  start,
  services,
}) => {
  const application = await start();
  const page = await signedInWindow(application);
  const changes = await page.evaluateHandle(() => {
    const kinds: string[] = [];
    window.noriva.library.onChange(({ kind }) => kinds.push(kind));
    return kinds;
  });

  // The catalog is at hand before any screen has asked for it.
  await expect
    .poll(() => page.evaluate((key) => window.noriva.cache.get(key), CONNECTORS_CACHE_KEY))
    .toMatchObject({ popular: expect.arrayContaining(['gmail']) });

  const connecting = page.evaluate(async (attemptId) => {
    const { connectors } = window.noriva;
    const [zoom] = (await connectors.search('zoom')).connectors;
    const { authorizationUrl = '', ...link } = await connectors.authorize('zoom', false);
    const { state } = await connectors.finishAuthorization(attemptId, 'zoom', { ...link, authorizationUrl });
    return { state, logo: await connectors.logo(zoom?.logoUrl ?? '') };
  }, randomUUID());
  const browser = await application.page(/connect\.noriva\.example/);
  await browser.getByRole('button', { name: 'Allow' }).click();
  expect(await connecting).toEqual({
    state: 'connected',
    logo: expect.stringMatching(/^data:image\/png;base64,/),
  });

  await page.evaluate(async () => {
    const { people, account, todoSettings } = window.noriva;
    await people.create('Noor Haddad');
    await account.audio.set({ keepOn: 'device' });
    await account.audio.setPrivacyMode(true);
    await account.audio.setPrivacyMode(false);
    await todoSettings.setSort('priority');
  });
  expect(services.accountOf('user_mika')).toMatchObject({
    persons: expect.arrayContaining([expect.objectContaining({ displayName: 'Noor Haddad' })]),
    settings: { extras: { audioKeepOn: 'device' } },
    todoModes: { sort_mode: 'priority' },
  });
  await expect.poll(() => changes.jsonValue()).toEqual(expect.arrayContaining(['people', 'settings']));
});

test('a recording that another device deletes leaves the list', async ({ start, services }) => {
  const page = await signedInWindow(await start());
  // Only the ids, in no order of the list's: tags and pins come a moment after the rows.
  const recordings = async () =>
    (await page.evaluate(() => window.noriva.library.listSessions('recording'))).map(({ id }) => id).sort();
  await expect.poll(recordings).not.toHaveLength(0);
  await expect.poll(() => services.chat.connections('user_mika')).toBe(1);
  const [gone, ...others] = await recordings();

  // No pull tells of a deleted session: only the pushed notice does.
  const account = services.accountOf('user_mika');
  account.sessions = account.sessions.filter(({ id }) => id !== gone);
  await expect.poll(recordings).toEqual(others);
});
