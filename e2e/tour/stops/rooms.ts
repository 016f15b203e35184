import type { Stop, Visit } from '../stop.ts';
import { FOLLOWER, FORWARD, ROOM, tellStory } from './rooms-story.ts';

async function openThread({ window, services }: Visit, title: string) {
  tellStory(services);
  await window.getByRole('navigation').getByText(title).first().click();
  return window.getByRole('main');
}

async function openRoom(visit: Visit) {
  const main = await openThread(visit, ROOM);
  await main.getByText(visit.t('agent.chain.paused-limit')).waitFor();
  return main;
}

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const ROOMS: Stop[] = [
  {
    name: 'rooms-between-threads',
    reach: async (visit) => (await openRoom(visit)).page(),
  },
  {
    name: 'rooms-receipt',
    async reach(visit) {
      const main = await openRoom(visit);
      await main
        .getByRole('button', { name: visit.t('room.read-by-count', { count: 2 }) })
        .first()
        .click();
      await main.getByText(visit.t('room.not-yet')).waitFor();
      return visit.window;
    },
    leave: pressEscape,
  },
  {
    name: 'rooms-recipients',
    async reach(visit) {
      const main = await openRoom(visit);
      await main.getByRole('button', { name: visit.t('room.threads', { count: 3 }) }).click();
      await main.getByText(visit.t('room.not-yet')).waitFor();
      return visit.window;
    },
    leave: pressEscape,
  },
  {
    name: 'rooms-forwarded',
    async reach(visit) {
      const main = await openThread(visit, FORWARD);
      await main.getByText(visit.t('room.edited')).waitFor();
      return visit.window;
    },
  },
  {
    name: 'rooms-what-went-wrong',
    async reach(visit) {
      const { window, t } = visit;
      const main = await openThread(visit, FORWARD);
      await main.getByText(t('room.edited')).waitFor();
      await main.getByRole('button', { name: t('chat.feedback.bad') }).click();
      await window.getByRole('button', { name: t('chat.feedback.missed-context') }).click();
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'rooms-events',
    async reach(visit) {
      const main = await openThread(visit, FOLLOWER);
      await main.getByRole('link', { name: '#412' }).first().waitFor();
      return visit.window;
    },
  },
  {
    name: 'rooms-review',
    async reach(visit) {
      const { window, t } = visit;
      const main = await openThread(visit, FOLLOWER);
      await main.getByRole('link', { name: '#412' }).first().waitFor();
      await main.getByTitle(t('agent.turn.show-changes')).click();
      await main.getByRole('button', { name: t('agent.review.ask', { agent: 'Codex' }) }).click();
      await main.getByText(t('agent.review.branch'), { exact: true }).click();
      await main.getByRole('radio', { name: 'release/2.4' }).waitFor();
      return window;
    },
    leave: pressEscape,
  },
];
