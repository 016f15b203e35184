/** The ways to the floating panel's states. A real meeting leads to most; the rare ones are told to its page. */
import type { Page } from 'playwright-core';
import type { TextKey } from '../../../catalogs/translator.ts';
import type { LivePanelLine, LivePanelUpdate } from '../../../main/live/live-meeting.ts';
import { channelToPage, type PanelBridge, type ToPage } from '../../../main/live/panel/panel-bridge.ts';
import type { PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { once } from '../../agents/example-project.ts';
import { beginAskedCall, meetingsAreOn, panelOf, windowOf } from '../../meetings/floating-panel.ts';
import type { Visit } from '../stop.ts';

/**
 * Exists in the panel's page and not in the test's process, so it may be used just inside
 * functions handed to `evaluate` and the like.
 */
declare const panel: PanelBridge;

export type PanelVisit = Awaited<ReturnType<typeof atPanel>>;

/**
 * Adds the panel's page and shorthands for it to a visit. `window` remains the main window and
 * `page` is the panel. The shorthands do not use `this`, so steps can take them apart freely, and
 * the result can be passed on wherever a `Visit` is wanted.
 */
export async function atPanel(visit: Visit) {
  const { application, t } = visit;
  const page = await panelOf(application);
  const button = (key: TextKey) => page.getByRole('button', { name: t(key), exact: true });
  return {
    ...visit,
    page,
    button,
    press: (key: TextKey) => button(key).click(),
    choose: (role: 'menuitem' | 'tab', key: TextKey) => page.getByRole(role, { name: t(key) }).click(),
    sees: (key: TextKey) => page.getByText(t(key)).first().waitFor(),
    // The message's name decides through `ToPage` which fields must follow, so a wrong field fails
    // the type check. The page's address tells the application which page to send to.
    tell: <Name extends keyof ToPage>(name: Name, ...fields: ToPage[Name]) =>
      application.control('tellPage', page.url(), channelToPage(name), ...fields),
  };
}

/** The window follows its page a moment later. */
export async function settled({ application, page }: PanelVisit): Promise<Page> {
  // Ready when the left and top edges of `main` lie at least 0 and less than 5 pixels inside the
  // window: 4 passes, while 5 or -1 waits on. Without a `main` the result is undefined, which also
  // means waiting.
  await page.waitForFunction(() => {
    const box = document.querySelector('main')?.getBoundingClientRect();
    return box && [box.left, box.top].every((margin) => margin >= 0 && margin < 5);
  });
  // Asked for anew each time: it may still be about to change.
  await once(async () => {
    // Without a window the width is undefined, which equals no `innerWidth`, so the attempt counts
    // as not there yet.
    const width = (await windowOf(application, page))?.bounds.width;
    return page.evaluate((wanted) => innerWidth === wanted, width);
  });
  return page;
}

export async function refusedStart(visit: Visit): Promise<PanelVisit> {
  await meetingsAreOn(visit.window);
  // Denied just long enough for the start to fail. It is granted again after the card has shown
  // the problem, since the meetings of later stops need the microphone.
  await visit.application.control('change', { microphone: 'denied' });
  await visit.window.evaluate(() => window.noriva.core.startMeetingNotes());
  const there = await atPanel(visit);
  await there.sees('meeting-panel.problem-mic-denied');
  await visit.application.control('change', { microphone: 'granted' });
  return there;
}

export async function closeCard(visit: Visit): Promise<void> {
  const page = await panelOf(visit.application);
  // Goes through the bridge and not through a button, so it does not matter which card the page
  // was last told to show.
  await page.evaluate(() => panel.act('close'));
  await page.locator('main').waitFor({ state: 'hidden' });
}

export async function prompted(visit: Visit): Promise<PanelVisit> {
  await beginAskedCall(visit.application, visit.window);
  const there = await atPanel(visit);
  await there.page.getByText('Zoom').first().hover();
  return there;
}

/**
 * Undefined while no meeting is active. `resting` begins one in that case, and `meetingState`
 * makes do with an invented id.
 */
const meetingIdOf = ({ window: main }: Visit) =>
  main.evaluate(async () => (await window.noriva.core.getStatus()).meeting.active?.meetingId);

/** Folded, and as the core has it: whatever the page was told before is over. */
export async function resting(visit: Visit): Promise<PanelVisit> {
  // The first stop that needs a meeting starts it here, and the following ones find it running and
  // skip this part. After the meeting is discarded, the next call would begin another.
  if (!(await meetingIdOf(visit))) {
    const { press, page } = await prompted(visit);
    await press('meeting-panel.start');
    await page
      .getByRole('button', { name: visit.t('meeting-panel.taking-notes-app', { app: 'Zoom' }) })
      .hover();
    await visit.application.control('sayInCall', 'Good morning, Mika. Can we still launch on Friday?');
    // `opened` waits for words of this sentence, so the two have to be changed together.
    await visit.application.control('say', 'Yes, the last test passed yesterday.');
  }
  const there = await atPanel(visit);
  // Works from whatever shape the last stop left. The wait below accepts 22 pixels either way,
  // because the pill stands upright at the side and lies flat at the bottom.
  await there.page.evaluate(() => panel.act('fold'));
  // The page hears of it by another way than its window.
  await there.page.waitForFunction(
    () =>
      (innerWidth === 22 || innerHeight === 22) &&
      document.querySelector('main')?.dataset.appearance === 'pill',
  );
  return there;
}

export async function opened(visit: Visit): Promise<PanelVisit> {
  const there = await resting(visit);
  await there.page.getByRole('button').first().click();
  // The pill is at most a few dozen pixels high when flat, so the height alone could mislead at
  // smaller limits; above 200 the panel is open.
  await there.page.waitForFunction(() => innerHeight > 200);
  // A click beside a menu closes it.
  await there.page.getByRole('heading').first().click();
  // An earlier stop may have left the notes in front, so the tab is chosen anew.
  await there.choose('tab', 'live-meeting.transcript');
  await there.page.getByText('passed yesterday').first().waitFor();
  return there;
}

export async function asking(visit: Visit, question: string): Promise<PanelVisit> {
  const there = await opened(visit);
  await there.press('meeting-helper.ask-noriva');
  // Replaces what the field held. An empty question leaves the field open with nothing in it.
  await there.page.locator('input').fill(question);
  return there;
}

export async function dragBy({ page }: PanelVisit, dx: number, dy: number): Promise<void> {
  // `evaluate` hands over a single argument, so both distances travel as one pair.
  await page.evaluate(([right, down]) => panel.drag(right, down, true), [dx, dy] as const);
}

export async function meetingState(visit: Visit, fields: Partial<PanelMeeting>): Promise<PanelMeeting> {
  const devices: PanelMeeting['devices'] = {
    inputs: [],
    microphone: null,
    meetingAudio: 'all',
    appAudio: true,
  };
  // The cards are shown without a meeting behind them and still need an id. During a real meeting
  // its own id is used.
  const meetingId = (await meetingIdOf(visit)) ?? 'told';
  // `fields` comes last and so wins over any of these. The 3909 seconds make 1 hour, 5 minutes and
  // 9 seconds.
  return {
    kind: 'meeting',
    meetingId,
    app: 'Microsoft Teams',
    seconds: 3909,
    at: Date.now(),
    paused: false,
    devices,
    ...fields,
  };
}

export async function tellLive(there: PanelVisit, fields: Partial<LivePanelUpdate>): Promise<void> {
  const meetingId = (await meetingIdOf(there)) ?? '';
  // Unless `fields` says otherwise, the page gets the first two lines of the conversation with
  // live text on. `CONVERSATION` stands further down, which is fine because it is read when this
  // is called, not when the module loads.
  await there.tell('live', { meetingId, lines: CONVERSATION.slice(0, 2), liveText: 'on', ...fields });
}

const SAID: [speaker: string, text: string][] = [
  ['Speaker 1', 'The harbour office wants the winter prices by the end of the month.'],
  ['You', 'I have them ready, except for the guest berths.'],
  ['Ingrid Solberg', 'Last year we raised those by four per cent, and nobody complained.'],
  ['Ingrid Solberg', 'I would do the same again.'],
  ['Speaker 1', 'Then let us settle on that. Mika, can you send the list on Thursday?'],
  ['You', 'Yes. I will add the waiting list as well.'],
  ['Speaker 2', '来週の月曜日に、もう一度全員で確認しましょう。'],
];

export const CONVERSATION: LivePanelLine[] = SAID.map(([speaker, text], place) => {
  // One line a minute, each five seconds long: place 2 starts at 09:14:00 and ends at 09:14:05, as
  // `said-2`.
  const startAt = Date.parse('2026-10-05T09:12:00Z') + place * 60_000;
  return { id: `said-${place}`, speaker, text, startAt, endAt: startAt + 5_000 };
});
