import { expect, test } from 'vitest';
import { openSignInPage } from './open-sign-in-page.ts';
import { BrowserUnavailableError } from './sign-in-errors.ts';

const PAGE = 'https://provider.example/sign-in';

/** Tries to open the page where only some addresses can be opened, and gives what was tried. */
async function tried(platform: string, canOpen: (address: string) => boolean, page = PAGE) {
  const addresses: string[] = [];
  const failure = await openSignInPage(page, {
    platform,
    async openExternal(address) {
      addresses.push(address);
      if (!canOpen(address)) throw new Error('No application knows how to open it.');
    },
  }).catch((error: unknown) => error);
  return { addresses, failure };
}

test('opens the default browser, and on Windows Edge when there is none', async () => {
  const edge = `microsoft-edge:${PAGE}`;
  const onlyEdge = (address: string) => address === edge;
  expect(await tried('win32', () => true)).toEqual({ addresses: [PAGE], failure: undefined });
  expect(await tried('win32', onlyEdge)).toEqual({ addresses: [PAGE, edge], failure: undefined });
  expect(await tried('darwin', onlyEdge)).toEqual({
    addresses: [PAGE],
    failure: new BrowserUnavailableError(),
  });
  expect((await tried('win32', () => false)).failure).toBeInstanceOf(BrowserUnavailableError);
});

test.each(['http://provider.example/', 'file:///etc/passwd', 'no address'])(
  'does not open %s',
  async (page) => {
    const { addresses, failure } = await tried('darwin', () => true, page);
    expect(addresses).toEqual([]);
    expect(failure).toHaveProperty('message', 'The sign-in page must use https.');
  },
);
