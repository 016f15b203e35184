import { setImmediate as settled } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { type OpenLink, openLinkInArgv, openLinkScheme, parseOpenLink } from './open-link.ts';
import { createOpenLinks } from './open-links.ts';

const OURS = 'mika-on-every-computer';
const THEIRS = 'somebody-elses-account';

test.each<[string, OpenLink | undefined]>([
  [`noriva://open?link=${OURS}`, { id: OURS }],
  [`noriva://open/?from=mail&link=${OURS}`, { id: OURS }],
  [`noriva://open?link=${OURS.slice(1)}`, {}],
  [`noriva://open?link=${OURS.slice(1)}%2F`, {}],
  ['noriva://open', {}],
  [`noriva://other?link=${OURS}`, undefined],
  [`noriva-staging://open?link=${OURS}`, undefined],
  [`https://open?link=${OURS}`, undefined],
  [`noriva://open?link=${OURS}&more=`.padEnd(200, 'x'), { id: OURS }],
  [`noriva://open?link=${OURS}&more=`.padEnd(201, 'x'), undefined],
  ['noriva', undefined],
])('%s', (url, link) => {
  expect(parseOpenLink(url, openLinkScheme('Noriva Dev'))).toEqual(link);
});

test('takes the first argument of its scheme, whether or not it can be read', () => {
  const link = `noriva-staging://open?link=${OURS}`;
  const scheme = openLinkScheme('Noriva Staging');
  expect(openLinkInArgv(['Noriva.exe', '--hidden', link], scheme)).toEqual({ id: OURS });
  expect(openLinkInArgv(['Noriva.exe', 'noriva-staging://other', link], scheme)).toBeUndefined();
  expect(openLinkInArgv(['Noriva.exe'], scheme)).toBeUndefined();
});

/** The core as links find it, with an account that one of the two links belongs to. */
function core() {
  const state = { signedIn: true, generation: 1, switches: true };
  const happened: string[] = [];
  const links = createOpenLinks({
    show: () => happened.push('shown'),
    signedIn: () => state.signedIn,
    generation: () => state.generation,
    async compare(id) {
      happened.push(`compared ${id}`);
      return { sameAccount: id === OURS };
    },
    async askToSwitch() {
      happened.push('asked');
      return state.switches;
    },
    signOut: async () => happened.push('signed out'),
  });
  return { links, state, happened };
}

test('a link that started the application waits for the end of the launch', async () => {
  const { links, happened } = core();
  links.open({ id: OURS });
  links.reconcile();
  await settled();
  expect(happened).toEqual([]);
  links.start();
  await settled();
  expect(happened).toEqual(['shown', `compared ${OURS}`]);
});

test('a link to another account signs out only when the person wants to switch', async () => {
  const { links, state, happened } = core();
  links.start();
  state.switches = false;
  links.open({ id: THEIRS });
  await settled();
  links.reconcile();
  expect(happened).toEqual(['shown', `compared ${THEIRS}`, 'asked']);
  state.switches = true;
  links.open({ id: THEIRS });
  await settled();
  expect(happened.slice(3)).toEqual(['shown', `compared ${THEIRS}`, 'asked', 'signed out']);
});

test('of the links that come while nobody is signed in, the last waits for the next sign-in', async () => {
  const { links, state, happened } = core();
  links.start();
  state.signedIn = false;
  links.open({ id: THEIRS });
  links.open({ id: OURS });
  links.open({});
  await settled();
  expect(happened).toEqual(['shown', 'shown', 'shown']);
  state.signedIn = true;
  links.reconcile();
  await settled();
  expect(happened.slice(3)).toEqual([`compared ${OURS}`]);
});

test('nobody is signed out for a link that was compared under an earlier sign-in', async () => {
  const { links, state, happened } = core();
  links.start();
  links.open({ id: THEIRS });
  state.generation += 1;
  await settled();
  expect(happened).toEqual(['shown', `compared ${THEIRS}`]);
});

test('a link that cannot be compared is dropped, and the next one followed', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const compare = vi
    .fn()
    .mockRejectedValueOnce(new TypeError('fetch failed'))
    .mockResolvedValue({ sameAccount: true });
  const links = createOpenLinks({
    show: () => undefined,
    signedIn: () => true,
    generation: () => 1,
    compare,
    askToSwitch: async () => false,
    signOut: async () => undefined,
  });
  links.start();
  links.open({ id: THEIRS });
  links.open({ id: OURS });
  await settled();
  expect(compare.mock.calls).toEqual([[THEIRS], [OURS]]);
});
