/*
 * Shows the states of the floating meeting panel, on Windows alone. Each stop pairs a way, which
 * brings the panel to a known shape, with an optional step that changes it further and an optional
 * step that undoes this on leaving. Real actions lead to some states, and others are told to the
 * page as messages. The order matters: the cards come first, the stops from the pill on share one
 * running meeting, and the last stop discards it.
 */
import type { PanelState } from '../../../main/live/panel/panel-messages.ts';
import { pastePicture, tooltipOf } from '../../meetings/floating-panel.ts';
import type { Stop, Visit } from '../stop.ts';
import {
  asking,
  atPanel,
  CONVERSATION,
  closeCard,
  dragBy,
  meetingState,
  opened,
  type PanelVisit,
  prompted,
  refusedStart,
  resting,
  settled,
  tellLive,
} from './meeting-panel-ways.ts';

type Step = (there: PanelVisit) => Promise<unknown>;

/**
 * `way` gives the starting point, `step` goes on from there, and `leave` cleans up what the next
 * way would not put right by itself.
 */
function stop(name: string, way: (visit: Visit) => Promise<PanelVisit>, step?: Step, leave?: Step): Stop {
  return {
    name: `meeting-${name}`,
    only: 'win32',
    async reach(visit) {
      const there = await way(visit);
      await step?.(there);
      // Comes last because the step may have changed the size, and the window catches up later
      // than its page.
      return settled(there);
    },
    // The panel is looked up again instead of being kept from `reach`. Without a `leave` the call
    // is cut short before its argument is worked out, so nothing is looked up at all.
    leave: async (visit) => leave?.(await atPanel(visit)),
  };
}

/** In the place of the problem's card, whose window takes any size. */
function card(name: string, stateOf: (visit: Visit) => PanelState | Promise<PanelState>): Stop {
  async function show(there: PanelVisit): Promise<void> {
    // `stateOf` is called at this point and not when the list is built, so a countdown's end lies
    // five seconds after the card is shown. In these stops the third field is `false` for cards
    // and the pill, and `true` where the open panel or the ended meeting is shown.
    await there.tell('state', await stateOf(there), false, 'right');
    // A told card is 44 pixels high. Waiting for that keeps the earlier card's size out of the
    // stop.
    await there.page.waitForFunction(() => innerHeight === 44);
  }
  return stop(`card-${name}`, refusedStart, show, closeCard);
}

const OTHER_CALL = { otherCall: { app: 'Slack', included: false } };
/**
 * `as const` keeps the words as literals; widened to plain strings they would not fit the state's
 * type. Both objects are made to be spread into one `meetingState`.
 */
const NO_MICROPHONE = { note: { kind: 'sourceUnavailable', source: 'mic' } } as const;
const closeAnswer: Step = ({ press }) => press('meeting-helper.ask-close');

const CARDS = [
  stop('card-problem', refusedStart, undefined, closeCard),
  stop(
    'card-failed',
    refusedStart,
    async ({ tell, sees }) => {
      // Told over the refused start, whose card already has a window, so this failure need not
      // really happen.
      await tell('state', { kind: 'problem', problem: 'unforeseen' }, false, 'right');
      await sees('meeting-panel.problem-unforeseen');
    },
    closeCard,
  ),
  card('countdown', () => ({
    kind: 'prompt',
    app: 'Microsoft Teams',
    mode: 'countdown',
    until: Date.now() + 5_000,
    continuesMeetingId: 'earlier',
  })),
  card('other-call', (visit) => meetingState(visit, OTHER_CALL)),
  card('mistake', () => ({ kind: 'mistake', meetingId: 'short' })),
  card('writing', () => ({ kind: 'ending', meetingId: 'ended', ready: false })),
  card('ready', () => ({ kind: 'ending', meetingId: 'ended', ready: true })),
  stop('card-prompt', prompted),
  stop('card-choices', prompted, async ({ press, page }) => {
    await press('meeting-helper.more-choices');
    // The card grows beyond its 44 pixels once the choices are in it.
    await page.waitForFunction(() => innerHeight > 44);
  }),
];

/**
 * Returns the tooltip's own page, not the panel's, so it does without `settled`. It waits for the
 * text, which shows that the tooltip is filled.
 */
function tooltip(name: string, step: Step, shows: (visit: Visit) => string): Stop {
  return {
    name: `meeting-${name}`,
    only: 'win32',
    async reach(visit) {
      await step(await resting(visit));
      const page = await tooltipOf(visit.application);
      await page.getByText(shows(visit)).waitFor();
      return page;
    },
  };
}

const hover: Step = ({ page }) => page.getByRole('button').first().hover();
/**
 * `there` carries all of the visit, so `meetingState` can take it and find the real meeting's id.
 */
const warn: Step = async (there) =>
  there.tell('state', await meetingState(there, NO_MICROPHONE), false, 'right');

/** Words that came later would take the place of those that the next stops are told. */
const hearThanks: Step = async (there) => {
  // Opening the panel is part of the wait, since the transcript can be read there and not on the
  // pill.
  const { page } = await opened(there);
  await page.getByText('Thank you.').waitFor();
};

const PILL = [
  stop(
    'pill',
    resting,
    async (there) => {
      await hover(there);
      // Deliberately not awaited, so the stop is reached while the words are still being said.
      // `hearThanks` catches up with them on leaving.
      void there.application.control('say', 'Thank you.');
    },
    hearThanks,
  ),
  stop('pill-warning', resting, warn),
  tooltip('tooltip', hover, () => 'Zoom'),
  tooltip('tooltip-warning', warn, ({ t }) => t('meeting-panel.source-mic')),
];

const PANEL = [
  stop('panel', opened),
  stop('panel-conversation', opened, async (there) => {
    // A line still being heard: marked as partial, with no speaker yet. It goes after the seven
    // finished ones.
    const heard = { id: 'grey', speaker: '', text: 'and after that we could', partial: true } as const;
    await tellLive(there, { lines: [...CONVERSATION, heard] });
    await there.page.getByText('add the waiting list').hover();
  }),
  stop('panel-menu', opened, ({ press }) => press('meeting-panel.more')),
  stop('panel-devices', opened, async ({ press, choose }) => {
    // The menu has to be open before its item can be chosen. What this leaves open is closed by
    // the click on the heading in `opened`.
    await press('meeting-panel.more');
    await choose('menuitem', 'meeting-helper.microphone');
  }),
  stop('panel-discard', opened, async ({ press, choose }) => {
    // Goes as far as the question and does not confirm it, so the meeting lives on for the stops
    // that follow.
    await press('meeting-panel.more');
    await choose('menuitem', 'meeting-panel.discard');
  }),
  stop('panel-notes-empty', opened, ({ choose }) => choose('tab', 'live-meeting.notes')),
  stop('panel-notes', opened, async (there) => {
    // This tab stays in front afterwards; `opened` goes back to the transcript for the next stop.
    await there.choose('tab', 'live-meeting.notes');
    await there.page
      .getByRole('textbox')
      .fill('Launch stays on Friday\n- Jonas tells the customers\n- I send the release notes');
    await tellLive(there, {});
  }),
  stop('panel-other-call', opened, async (there) => {
    // Two notices at once: another call is going on, and the microphone gives nothing. The state
    // comes before the live text, and the wait is for the text told last.
    await there.tell('state', await meetingState(there, { ...OTHER_CALL, ...NO_MICROPHONE }), true, 'right');
    await tellLive(there, { liveText: 'reconnecting' });
    await there.sees('live-meeting.reconnecting');
  }),
  stop('panel-no-text', opened, async (there) => {
    const note = { kind: 'noSoundYet', fix: 'useAllSound' } as const;
    await there.tell('state', await meetingState(there, { note }), true, 'right');
    // An empty list overrides the two lines that `tellLive` would send, which leaves room for the
    // hint.
    await tellLive(there, { lines: [], hint: true });
    await there.sees('live-meeting.listening');
  }),
  stop('panel-switched', opened, async (there) => {
    await tellLive(there, { liveText: 'off', switched: 'meeting' });
    await there.sees('meeting-panel.back-live');
  }),
  stop(
    'panel-missed',
    resting,
    async (there) => {
      const { page } = there;
      await tellLive(there, { lines: CONVERSATION });
      // Three minutes go by.
      await page.evaluate(() => {
        // The old function is taken out first, because a replacement that called `Date.now` would
        // call itself without end. Adding 180,000 milliseconds moves the clock of this page alone,
        // and the reload on leaving brings the real one back.
        const { now } = Date;
        Date.now = () => now() + 180_000;
      });
      // Sent after the clock has moved, so the page works on this state with the later time.
      await there.tell('state', await meetingState(there, {}), true, 'right');
      // The way here ends with the pill, and a told state does not unfold its window, so the size
      // is set by hand.
      await there.application.control('resize', page.url(), { width: 308, height: 388 });
      await there.sees('meeting-helper.what-did-i-miss');
    },
    ({ page }) => page.reload(),
  ),
  stop(
    'panel-paused',
    opened,
    async ({ press, button }) => {
      // Leaving presses resume, as the later stops count on a meeting that is running.
      await press('meeting-panel.pause');
      await button('meeting-panel.resume').waitFor();
    },
    ({ press }) => press('meeting-panel.resume'),
  ),
];

/**
 * Each question goes through `asking`, which opens the panel anew. The answered and the failed one
 * wait for their outcome, while `ask-thinking` sends and waits for nothing, so that it is reached
 * before an answer is there.
 */
const ASK = [
  stop('ask', (visit) => asking(visit, '')),
  stop(
    'ask-files',
    (visit) => asking(visit, 'What does this chart say?'),
    async ({ page }) => {
      await pastePicture(page);
      // The pasted picture takes a moment to appear beside the question.
      await page.getByRole('img').waitFor();
    },
    ({ press }) => press('meeting-panel.close'),
  ),
  stop(
    'ask-answer',
    (visit) => asking(visit, 'What was my last meeting about?'),
    async ({ press, button }) => {
      await press('meeting-helper.ask-send');
      // A trial goes through Playwright's checks without clicking. It waits until the last such
      // button could be pressed, yet adds nothing to the notes.
      await button('meeting-helper.add-to-notes').last().click({ trial: true });
    },
    closeAnswer,
  ),
  stop(
    'ask-failed',
    (visit) => asking(visit, 'Use up my allowance'),
    async ({ press, sees }) => {
      await press('meeting-helper.ask-send');
      // The offer to try again is the sign that the question has failed.
      await sees('meeting-helper.try-again');
    },
    closeAnswer,
  ),
  stop(
    'ask-thinking',
    (visit) => asking(visit, 'Take your time'),
    ({ press }) => press('meeting-helper.ask-send'),
    closeAnswer,
  ),
];

const toTheBottom: Step = async (there) => {
  // Far to the left and down. The window being wider than high then shows that the panel has taken
  // its shape for the bottom, since at the side it is taller than wide.
  await dragBy(there, -600, 2_000);
  await there.page.waitForFunction(() => innerWidth > innerHeight);
  await hover(there);
};

/** One as short as the tour's would be taken for a mistake. */
const showEnded: Step = async (there) => {
  // Borrows three values from a told meeting: the real id, and an app and a length of 3909 seconds
  // that do not come from the call.
  const { meetingId, app, seconds } = await meetingState(there, {});
  await there.tell(
    'state',
    { kind: 'ending', meetingId, ready: false, meeting: { app, seconds } },
    true,
    'right',
  );
  await tellLive(there, { lines: CONVERSATION });
  await there.sees('live-meeting.writing-notes');
};

async function discard(visit: Visit): Promise<void> {
  // `opened` folds the panel first, which puts the real meeting back in place of the ending that
  // was told.
  const { page, press, choose, application } = await opened(visit);
  await press('meeting-panel.more');
  await choose('menuitem', 'meeting-panel.discard');
  // The item and the button that confirms share one text. `choose` looks for a menu item and
  // `press` for a button, so the two are not mixed up.
  await press('meeting-panel.discard');
  await page.locator('main').waitFor({ state: 'hidden' });
  // Discarding the notes does not hang up, so the call is ended on its own, after the panel has
  // gone.
  await application.control('endCall');
}

const END = [
  stop('bottom-pill', resting, toTheBottom),
  stop('bottom-panel', opened, toTheBottom),
  stop('ended', opened, showEnded, discard),
];

/**
 * Moved ahead, `END` would leave the panel at the bottom and without its meeting for the groups
 * after it.
 */
export const MEETING_PANEL: Stop[] = [...CARDS, ...PILL, ...PANEL, ...ASK, ...END];
