import { expect, test } from 'vitest';
import type { CallEntry } from './call-activity.ts';
import { appOf, settingOf } from './call-apps.ts';
import { type CallDetector, createDetector } from './call-detector.ts';

function using(exe: string, input = true, output = true): CallEntry {
  return {
    app: appOf({ id: `C:\\Apps\\${exe}.exe` }, {}, new Map()),
    input,
    output,
    inputEndpoints: ['headset'],
  };
}

const [zoom, slack, discord] = [using('Zoom'), using('Slack'), using('Discord')];

interface Computer {
  detector: CallDetector;
  /** Scans once a second, up to and including this second. */
  until: (second: number, entries?: CallEntry[], microphones?: string[]) => void;
  forbid: () => void;
}

/** What the detector does in a story, each effect behind the second in which it came. */
function effectsOf(story: (computer: Computer) => void): string[] {
  const effects: string[] = [];
  let second = 0;
  let mayOffer = true;
  const note = (...words: unknown[]) => effects.push([second, ...words.filter(Boolean)].join(' '));
  const detector = createDetector({
    setting: (id) => settingOf({}, id),
    canOffer: () => mayOffer,
    effects: {
      prompt: (prompt) =>
        prompt ? note(prompt.mode, prompt.app.name, prompt.continuesMeetingId) : note('hidden'),
      start: (app, continues) => note('start', app.name, continues),
      end: () => note('end'),
      otherCall: (app) => note('other', app?.name ?? 'gone'),
    },
  });
  story({
    detector,
    until(last, entries = [], microphones = ['headset']) {
      while (second < last) detector.tick(++second * 1_000, entries, microphones);
    },
    forbid() {
      mayOffer = false;
    },
  });
  return effects;
}

type Story = [name: string, story: (computer: Computer) => void, effects: string[]];

test.each<Story>([
  [
    'what is no call is never offered',
    ({ until }) =>
      until(30, [
        using('chrome', false),
        using('Zoom', false),
        using('Discord', true, false),
        using('SuperWhisper'),
      ]),
    [],
  ],
  [
    'a known application needs only its microphone, and its notes start by themselves',
    ({ until }) => until(9, [using('Zoom', true, false)]),
    ['1 countdown Zoom', '6 hidden', '6 start Zoom'],
  ],
  [
    'two processes of one program make a call together, and a question that nobody answers is a no',
    ({ until }) => until(60, [using('Discord', true, false), using('Discord', false, true)]),
    ['1 ask discord', '16 hidden'],
  ],
  [
    'a question gives way to a call that is always noted',
    ({ until }) => {
      until(2, [discord]);
      until(3, [discord, zoom]);
    },
    ['1 ask discord', '3 hidden', '3 countdown Zoom'],
  ],
  [
    'a question waits under the pointer, and leaves five seconds after it',
    ({ until, detector }) => {
      until(14, [discord]);
      detector.holdPrompt(true, 14_000);
      until(40, [discord]);
      detector.holdPrompt(false, 40_000);
      until(50, [discord]);
    },
    ['1 ask discord', '40 ask discord', '45 hidden'],
  ],
  [
    'a countdown waits until its card is seen, and then has its whole time',
    ({ until, detector }) => {
      until(1, [zoom]);
      detector.holdPrompt(true, 1_000);
      until(9, [zoom]);
      detector.holdPrompt(false, 9_000);
      until(20, [zoom]);
    },
    ['1 countdown Zoom', '9 countdown Zoom', '14 hidden', '14 start Zoom'],
  ],
  [
    'a countdown whose card never comes runs on after 15 s',
    ({ until, detector }) => {
      until(1, [zoom]);
      detector.holdPrompt(true, 1_000);
      until(40, [zoom]);
    },
    ['1 countdown Zoom', '21 hidden', '21 start Zoom'],
  ],
  [
    'nor does a card that is tried again and again put the notes off',
    ({ until, detector }) => {
      until(1, [zoom]);
      for (let second = 1; second < 40; second += 4) {
        detector.holdPrompt(true, second * 1_000);
        until(second + 3, [zoom]);
        detector.holdPrompt(false, (second + 3) * 1_000);
        until(second + 4, [zoom]);
      }
    },
    ['1', '4', '8', '12', '16', '20']
      .map((at) => `${at} countdown Zoom`)
      .concat('21 hidden', '21 start Zoom'),
  ],
  ...(
    [
      [5, []],
      [8, ['10 confirm Zoom']],
      [302, ['304 countdown Zoom']],
    ] satisfies [number, string[]][]
  ).map(
    ([gap, offered]): Story => [
      `a declined call that returns after ${gap} s`,
      ({ until, detector }) => {
        until(1, [zoom]);
        detector.decline();
        until(1 + gap);
        until(3 + gap, [zoom]);
      },
      ['1 countdown Zoom', '1 hidden', ...offered],
    ],
  ),
  [
    'a confirmation that nobody gave is asked for no more once its call is long over',
    ({ until, detector }) => {
      until(1, [zoom]);
      detector.decline();
      until(9);
      until(12, [zoom]);
      until(320);
      until(321, [zoom]);
    },
    ['1 countdown Zoom', '1 hidden', '10 confirm Zoom', '13 hidden', '321 countdown Zoom'],
  ],
  [
    'a declined call that goes on after sleep is not noted without a yes, however long it lasts',
    ({ until, detector }) => {
      until(1, [zoom]);
      detector.decline();
      detector.slept();
      until(3, [zoom]);
      detector.woke(3_000);
      detector.startedManually(slack.app);
      until(310, [zoom, slack]);
      until(316, [zoom]);
    },
    ['1 countdown Zoom', '1 hidden', '316 end', '316 confirm Zoom'],
  ],
])('%s', (_name, story, effects) => {
  expect(effectsOf(story)).toEqual(effects);
});

test.each<Story>([
  [
    'a short gap is the same call, a longer one its end',
    ({ until }) => {
      until(5);
      until(9, [zoom]);
      until(30);
    },
    ['15 end'],
  ],
  [
    'a call whose headset was pulled is waited for, and sound alone is not its return',
    ({ until }) => {
      until(10, [], ['built-in']);
      until(40, [using('Zoom', false)], ['built-in']);
    },
    ['32 end'],
  ],
  [
    'a call that finds another microphone goes on',
    ({ until }) => {
      until(25, [], ['built-in']);
      until(60, [zoom], ['built-in']);
    },
    [],
  ],
  [
    'while nothing may be offered, the meeting still ends with its call',
    ({ until, forbid }) => {
      forbid();
      until(20, [slack]);
    },
    ['7 end'],
  ],
  [
    'a second call is asked about once',
    ({ until, detector }) => {
      until(3, [zoom, slack]);
      detector.dismissOtherCall();
      until(5, [zoom]);
      until(20, [zoom, slack]);
    },
    ['2 other Slack', '3 other gone'],
  ],
  [
    'separate notes end with the second call, and the first is not offered again',
    ({ until, detector }) => {
      until(2, [zoom, slack]);
      expect(detector.takeOtherCall()?.name).toBe('Slack');
      until(30, [zoom]);
    },
    ['2 other Slack', '2 other gone', '8 end'],
  ],
  [
    'the call that sleep cut off may go on with its notes',
    ({ until, detector }) => {
      detector.slept();
      until(3, [zoom]);
      detector.woke(3_000);
      until(4, [zoom]);
      detector.continueEarlier();
    },
    ['4 countdown Zoom earlier', '4 hidden', '4 start Zoom earlier'],
  ],
  [
    'but only for five minutes',
    ({ until, detector }) => {
      detector.slept();
      detector.woke(1_000);
      until(300);
      until(304, [zoom]);
    },
    ['301 countdown Zoom earlier', '303 countdown Zoom'],
  ],
  [
    'notes by hand without a call never end by themselves, and leave the calls of that moment alone',
    ({ until, detector }) => {
      detector.startedManually();
      until(20);
      until(21, [slack]);
      detector.ended();
      until(40, [slack]);
    },
    ['21 other Slack', '21 other gone'],
  ],
])('in a meeting: %s', (_name, story, effects) => {
  const all = effectsOf((computer) => {
    computer.until(1, [zoom]);
    computer.detector.accept();
    computer.detector.captured('earlier');
    story(computer);
  });
  expect(all).toEqual(['1 countdown Zoom', '1 hidden', '1 start Zoom', ...effects]);
});
