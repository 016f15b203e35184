import type { TextKey } from '../../../catalogs/translator.ts';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { meetingsAreOn } from '../../meetings/floating-panel.ts';
import { accountOf, JONAS } from '../../person.ts';
import { makeBusy, sidebarOf, TRIP, threadIn } from '../../sidebar/busy-account.ts';
import type { Stop, Visit } from '../stop.ts';
import { signIn } from '../walk.ts';

const JONAS_NAME = 'Jonas Weber';

const RING: RingSettings = {
  supported: true,
  enabled: true,
  deviceId: 'ring',
  status: 'ready',
  devices: [],
  scanSequence: 1,
  attempts: 0,
  battery: 62,
  firmware: '1.4.2',
};

/** What each says to a new account, once it knows that there is nothing. */
const EMPTY_SECTIONS = [
  ['sessions', 'sessions.empty.title'],
  ['todos', 'todos.empty-title'],
  ['automations', 'automations.empty'],
  ['files', 'files.empty-title'],
  ['dictation', 'dictation.select.change-shortcuts'],
] as const;

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

const press = ({ window, t }: Visit, label: TextKey) =>
  sidebarOf(window)
    .getByRole('button', { name: t(label) })
    .first()
    .click();

/** For what only an installed copy or another account would hear from the core. */
const tell = ({ application, window }: Visit, channel: string, value: unknown) =>
  application.control('tellPage', window.url(), channel, value);

async function asNewJonas(visit: Visit): Promise<void> {
  const { window, t } = visit;
  if (await accountOf(window, JONAS_NAME).isVisible()) return;
  await signIn(visit, JONAS, JONAS_NAME);
  await sidebarOf(window).getByText(t('learn-desktop.title')).first().waitFor();
}

async function asBusyMika(visit: Visit): Promise<void> {
  const { window, services } = visit;
  if (await accountOf(window).isVisible()) return;
  if (await accountOf(window, JONAS_NAME).isVisible())
    await window.evaluate(() => globalThis.window.noriva.auth.signOut());
  makeBusy(services);
  await signIn(visit);
  await threadIn(window, TRIP).waitFor();
}

async function withRingAndUpdate(visit: Visit): Promise<void> {
  const { window, t } = visit;
  await asBusyMika(visit);
  const general = await window.evaluate(() => globalThis.window.noriva.general.get());
  await tell(visit, 'generalChanged', { ...general, update: { status: 'ready', version: '2.4.0' } });
  if (!(await pairRing(visit))) await tell(visit, 'dictationRingChanged', RING);
  await sidebarOf(window)
    .getByRole('status')
    .getByText(t('dictation.ring.ui.connected'), { exact: true })
    .waitFor();
}

/** Answers whether this system has rings at all. */
function pairRing({ window }: Visit): Promise<boolean> {
  return window.evaluate(async () => {
    const { dictation } = globalThis.window.noriva;
    const ring = async () => (await dictation.getSettings()).ring;
    if (!navigator.platform.startsWith('Mac')) return false;
    while (!(await ring())?.supported) await new Promise(requestAnimationFrame);
    if ((await ring())?.enabled) return true;
    await dictation.ring('scan');
    while (!(await ring())?.devices[0]) await new Promise(requestAnimationFrame);
    await dictation.setPrefs({ ring: { enabled: true, deviceId: (await ring())?.devices[0]?.id ?? null } });
    return true;
  });
}

async function setTree(visit: Visit, isOn: boolean): Promise<void> {
  const experiments = await visit.window.evaluate(() => window.noriva.experiments.get());
  const flags = { ...experiments.flags, 'experimental.proposals': isOn };
  await tell(visit, 'experimentsChanged', { ...experiments, flags });
}

/** Each of them signs in for itself, since the accounts are changed first. */
function stop(name: string, reach: (visit: Visit) => Promise<unknown>, leave?: Stop['leave']): Stop {
  return {
    name: `sidebar-${name}`,
    signedOut: true,
    reach: (visit) => reach(visit).then(() => visit.window),
    leave,
  };
}

export const SIDEBAR: Stop[] = [
  stop('empty', asNewJonas),
  stop(
    'first-steps',
    async (visit) => {
      await asNewJonas(visit);
      await press(visit, 'learn-desktop.title');
    },
    pressEscape,
  ),
  ...EMPTY_SECTIONS.map(([section, words]) =>
    stop(`empty-${section}`, async (visit) => {
      await asNewJonas(visit);
      await press(visit, `tabs.${section}`);
      await visit.window.getByRole('main').getByText(visit.t(words)).waitFor();
    }),
  ),
  stop('busy', async (visit) => {
    await asBusyMika(visit);
    await threadIn(visit.window, TRIP).click();
  }),
  stop(
    'new-thread',
    async (visit) => {
      await asBusyMika(visit);
      await press(visit, 'sidebar.new-thread');
    },
    pressEscape,
  ),
  stop(
    'lists',
    async (visit) => {
      await asBusyMika(visit);
      await setTree(visit, false);
      await sidebarOf(visit.window).getByText(visit.t('sidebar.all-topics-more')).scrollIntoViewIfNeeded();
    },
    (visit) => setTree(visit, true),
  ),
  stop(
    'ring',
    async (visit) => {
      await withRingAndUpdate(visit);
      await press(visit, 'dictation.ring.ui.name');
    },
    pressEscape,
  ),
  stop('meeting', async (visit) => {
    await withRingAndUpdate(visit);
    await meetingsAreOn(visit.window);
    await press(visit, 'sessions.start-meeting');
    await sidebarOf(visit.window).getByText(visit.t('sessions.listening')).waitFor();
  }),
  stop('rail', async (visit) => {
    const { window, t } = visit;
    await asBusyMika(visit);
    const toIcons = window.getByRole('button', { name: t('app.show-icons') });
    if (await toIcons.isVisible()) await toIcons.click();
    await window.locator('[data-rail]').waitFor();
  }),
];
