import { expect, it } from 'vitest';
import { GUIDE_ORIGINS } from '../../../main/shell/guide/guide-site.ts';
import { JONAS, startSetting } from '../back-end/client.fixture.ts';
import { network } from '../network.ts';
import { sessionToken } from '../sign-in/session-token.ts';

it('knows who reads the guide, leads old pages on, and lists the releases', async () => {
  const { clientOf, clock } = await startSetting();
  clientOf(JONAS);
  const headers = { authorization: `Bearer ${sessionToken(JONAS, `session of ${JONAS}`, clock.now())}` };
  const read = async (path: string, init?: RequestInit) => {
    const response = await network.fetch(new URL(path, GUIDE_ORIGINS[2]), init);
    return { url: response.url, text: await response.text() };
  };

  expect((await read('/app/', { headers })).text).toContain('Signed in as Jonas Weber');
  expect((await read('/app/')).text).toContain('Not signed in');
  const { url, text } = await read('/app/notes');
  expect(url).toMatch(/\/app\/recordings$/);
  expect(text).toContain('<h1>Recordings and notes</h1>');
  expect(JSON.parse((await read('/app/releases.json')).text)).toMatchObject({
    schema: 1,
    releases: { length: 6 },
  });
});
