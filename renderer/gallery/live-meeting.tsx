/** A meeting while it is noted, with somebody who speaks at the press of a button. */
import { useEffect, useState } from 'react';
import type { LiveLine, LiveMeeting } from '../../main/live/live-meeting.ts';
import { ApiProvider } from '../kit/api.tsx';
import { Button } from '../kit/controls/button.tsx';
import { trackLiveMeeting, useOfLiveMeeting } from '../kit/live/live-meeting.ts';
import { LiveMeetingView } from '../sessions/live/live-meeting-view.tsx';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './live-meeting.module.css';

const nothing = () => {};
/**
 * Lines follow each other without a gap, each six seconds long.
 */
const LINE_MS = 6000;

function lineOf(number: number): LiveLine {
  const startMs = number * LINE_MS;
  const who = number % 3 ? `Speaker ${number % 3}` : 'You';
  return {
    id: `line ${number}`,
    who,
    text: `${number}. ${words.sentence}`,
    startMs,
    endMs: startMs + LINE_MS,
  };
}

function linesTo(count: number): LiveLine[] {
  return Array.from({ length: count }, (_, number) => lineOf(number));
}

/** The core's side of one meeting. */
function createMeeting(first: Partial<LiveMeeting>) {
  // The one current record. It is replaced and never altered in place, so a listener can tell by
  // identity that something changed.
  let meeting: LiveMeeting = {
    meetingId: 'meeting',
    sessionId: 'session',
    appName: 'Zoom',
    startedAt: '2026-03-02T09:00:00.000Z',
    state: 'live',
    paused: false,
    pausedMs: 0,
    lines: [],
    partial: '',
    notes: '',
    notesRev: 0,
    liveText: true,
    ...first,
  };
  // Does nothing until a listener is set, so a change made before that is stored and can still be
  // read with `liveMeeting.get`.
  let tell: (meeting: LiveMeeting | null) => void = nothing;
  // Every change goes through here, whether from the view or from the buttons, so the stored
  // record and what the listener hears agree.
  function change(fields: Partial<LiveMeeting>) {
    meeting = { ...meeting, ...fields };
    tell(meeting);
  }
  // An edit raises `notesRev` by one. The id and revision sent along aren't compared with the
  // record.
  const api = bridgeWith({
    'cache.get': () => null,
    'presence.idle': () => false,
    'liveMeeting.get': () => meeting,
    'liveMeeting.editNotes': (_id, _rev, text) =>
      change({ notes: String(text), notesRev: meeting.notesRev + 1 }),
    'liveMeeting.addToNotes': (_id, line) =>
      change({ notes: `${meeting.notes}\n> ${line}`, notesRev: meeting.notesRev + 1 }),
    'liveMeeting.setPaused': (paused) => change({ paused: paused === true }),
    'liveMeeting.end': () => change({ state: 'ended', endedAt: new Date().toISOString() }),
    'library.sessionAttachments': () => ({ files: [], deleting: 0 }),
  });
  return {
    api: {
      ...api,
      liveMeeting: {
        ...api.liveMeeting,
        // Holds one listener; a later one takes its place.
        onChange(listener: typeof tell) {
          tell = listener;
          return nothing;
        },
      },
    },
    speak: (count: number) => change({ partial: '', lines: linesTo(meeting.lines.length + count) }),
    begin: () => change({ partial: words.sentence }),
  };
}

function Meeting({ first }: { first: Partial<LiveMeeting> }) {
  // Created once for each mounted specimen; a second meeting would lose the lines and notes so
  // far.
  const [{ api, speak, begin }] = useState(() => createMeeting(first));
  const [asked, setAsked] = useState('');
  // What `trackLiveMeeting` returns is handed to React as the effect's cleanup.
  useEffect(() => trackLiveMeeting(api), [api]);
  // The view is drawn only once there are facts.
  const facts = useOfLiveMeeting((live) => live.facts);
  return (
    <ApiProvider api={api}>
      <div className={styles.controls}>
        <Button onClick={begin}>Begin a line</Button>
        <Button onClick={() => speak(1)}>Speak</Button>
        <Button onClick={() => speak(30)}>Speak for minutes</Button>
        <output>{asked}</output>
      </div>
      <div className={styles.window}>
        {facts && (
          <LiveMeetingView
            key={facts.meetingId}
            meeting={facts}
            onAsk={nothing}
            onAskQuestion={(_, question) => setAsked(question)}
          />
        )}
      </div>
    </ApiProvider>
  );
}

/**
 * 2000 lines of six seconds make 12,000 seconds, or three hours and twenty minutes.
 */
export const specimens: Specimens = {
  'A meeting in its fourth hour': () => <Meeting first={{ lines: linesTo(2000) }} />,
};
