/** The meeting that is under way: its words as they are spoken, the person's notes, and questions about it. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { network } from '../../base/network.ts';
import { elapsed, schedule } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { LiveMeetingDeps } from '../../bridge/handlers/live-meeting.ts';
import { leavingOutSameLines } from '../../bridge/live-meeting-crossing.ts';
import type { Library } from '../../library/library.ts';
import { createLiveAsk, type LiveAsk } from '../../live/ask/live-ask.ts';
import { answerRead, type MeetingReadAnswer } from '../../live/kept/meeting-read.ts';
import { createLanguageGate, type LanguageGate } from '../../live/language-gate.ts';
import type { LiveMeeting } from '../../live/live-meeting.ts';
import { LIVE_MEETING_ID, showsLiveMeeting } from '../../live/live-page.ts';
import { createLiveMeetings, type LiveMeetings } from '../../live/meeting/live-meetings.ts';
import { createPanelSeen } from '../../live/meeting/panel-seen.ts';
import { createMeetingNotes } from '../../live/notes/notes-files.ts';
import type { LiveSession } from '../../live/session/live-session.ts';
import { createSessionNotes, type SessionNotes } from '../../live/session/session-notes.ts';
import { createTranscribingChoice } from '../../live/transcribing-choice.ts';
import type { MeetingHostDeps } from '../../meetings/host/meeting-host.ts';
import { createLiveLog } from '../../meetings/meeting-logs.ts';
import type { WiredChat } from '../account/wire-chat.ts';
import type { WiredFiles } from '../files/wire-files.ts';
import type { MainWindows } from '../shell/wire-windows.ts';
import { type LiveSessionSurroundings, wireLiveSession } from './wire-live-session.ts';
import type { WiredMeetings } from './wire-meetings.ts';

export interface LiveSurroundings extends LiveSessionSurroundings {
  apiFor: (owner: string) => QuarroApi;
  /** Takes the name of a problem. */
  report: (event: string) => void;
  pushFeatures: () => void;
  meetings: Pick<WiredMeetings, 'meetingHost' | 'meetingCapture' | 'meetingPreferences' | 'meetingOwners'>;
  windows: Pick<MainWindows, 'manager' | 'send' | 'navigate' | 'showWindows'>;
  library: Library;
  chat: () => Pick<WiredChat, 'chat' | 'libraryChanged'>;
  filing: () => Pick<WiredFiles, 'files'>;
}

export interface WiredLive extends LanguageGate {
  liveMeetings: LiveMeetings;
  liveSession: LiveSession;
  sessionNotes: SessionNotes;
  liveAsk: LiveAsk;
  /** What the meeting host hands on of the helper's audio and of its panel. */
  hostCallbacks: ReturnType<MeetingHostDeps['live']>;
  syncLive: () => void;
  syncPageInFront: () => void;
  /** The Windows panel says whether the person reads its newest lines. */
  readingNewest: (reading: boolean) => void;
  /** The agent daemon's read of a meeting. */
  answer: (request: { sessionId: string; maxLines: number }) => Promise<MeetingReadAnswer>;
  pages: LiveMeetingDeps;
}

const run = withoutWaiting('[live] the panel’s request failed:');

export function wireLive(surroundings: LiveSurroundings): WiredLive {
  const { inUserData, apiFor, accountId, windows } = surroundings;
  const { meetingHost, meetingCapture, meetingPreferences, meetingOwners } = surroundings.meetings;
  const captureOn = () => meetingCapture.isOn();
  const liveLog = createLiveLog(inUserData('live-text.log'));
  const meetingNotes = createMeetingNotes(
    inUserData('meeting-notes.json'),
    inUserData('earlier-meeting-notes.json'),
    liveLog,
  );
  const panelSeen = createPanelSeen();
  const crossing = leavingOutSameLines();
  const gate = createLanguageGate({
    apiFor,
    accountId,
    captureOn,
    onChange: surroundings.pushFeatures,
    schedule,
  });
  let pageInFront = false;

  const sessionNotes = createSessionNotes({ notes: meetingNotes, api: apiFor, log: liveLog, schedule });
  const liveSession = wireLiveSession(surroundings, {
    notes: sessionNotes,
    created: (meetingId, sessionId) => liveMeetings.uploaded(meetingId, sessionId),
    log: liveLog,
  });
  const liveMeetings: LiveMeetings = createLiveMeetings({
    mint: (owner, request) => apiFor(owner).mintScribeSession(request),
    connect: (url) => network.connect(url),
    report: surroundings.report,
    account: accountId,
    ownerOf: meetingOwners.get,
    notes: meetingNotes,
    language: gate.readLanguage,
    emit(meeting) {
      panelSeen.update(meeting);
      tellPages(meeting);
      syncPageInFront();
    },
    panel: (update) => meetingHost?.setLiveText(update),
    notesChanged: (meetingId, rev, text) => meetingHost?.setNotes(meetingId, rev, text),
    session: liveSession,
    log: liveLog,
    random: Math.random,
    now: Date.now,
    elapsed,
    schedule,
  });
  const liveAsk = wireLiveAsk(surroundings, liveMeetings);
  const { syncLive, useAfterTheMeeting, useLiveText } = createTranscribingChoice({
    active: () => meetingHost?.status().active ?? null,
    captureOn,
    transcribe: meetingPreferences.transcribe,
    setTranscribe: meetingPreferences.setTranscribe,
    setLive: (streams) => meetingHost?.setLive(streams),
    liveMeetings,
  });

  function tellPages(meeting: LiveMeeting | null): void {
    windows.send('liveMeetingChanged', crossing(panelSeen.stamp(meeting)));
  }

  function syncPageInFront(): void {
    const isInFront = showsLiveMeeting(windows.manager.focusedRoute(), liveMeetings.current());
    if (isInFront === pageInFront) return;
    pageInFront = isInFront;
    meetingHost?.setPageInFront(isInFront);
  }

  return {
    ...gate,
    liveMeetings,
    liveSession,
    sessionNotes,
    liveAsk,
    hostCallbacks: {
      pcm: liveMeetings.pcm,
      discarded(meetingId) {
        run(() => liveMeetings.discarded(meetingId));
        liveSession.discard(meetingId);
      },
      addToNotes: (meetingId, lineId) => run(() => liveMeetings.addToNotes(meetingId, lineId)),
      editNotes: (meetingId, rev, text) => run(() => liveMeetings.editNotes(meetingId, rev, text, 'panel')),
      dismissLanguageHint: liveMeetings.dismissHint,
      useAfter: useAfterTheMeeting,
      useLive: useLiveText,
      ask: liveAsk.ask,
      askAddToNotes: (meetingId, requestId) => run(() => liveAsk.addToNotes(meetingId, requestId)),
      askOpen: (meetingId) => run(() => liveAsk.open(meetingId)),
    },
    syncLive,
    syncPageInFront,
    readingNewest(reading) {
      panelSeen.reading(reading, liveMeetings.current());
      tellPages(liveMeetings.current());
    },
    async answer({ sessionId, maxLines }) {
      const account = await accountId().catch(() => undefined);
      return answerRead(() => liveSession.read(sessionId, maxLines, account), liveLog);
    },
    pages: {
      liveMeeting: {
        current: () => panelSeen.stamp(liveMeetings.current()),
        end: (meetingId) => meetingHost?.end(meetingId),
        setPaused: (paused) => meetingHost?.setPaused(paused),
        takesNotes: liveMeetings.takesNotes,
        editNotes: liveMeetings.editNotes,
        addToNotes: liveMeetings.addToNotes,
        quoteToNotes: liveMeetings.quoteToNotes,
        notesForSession: liveMeetings.notesForSession,
      },
    },
  };
}

function wireLiveAsk(surroundings: LiveSurroundings, liveMeetings: LiveMeetings): LiveAsk {
  const { library, chat, windows, filing } = surroundings;
  const { meetingHost } = surroundings.meetings;
  return createLiveAsk({
    live: liveMeetings.current,
    chats: () => library.listSessions('chat'),
    send: (sessionId, message) => chat().chat.send(sessionId, message, { surface: 'live_meeting' }),
    attach: (given, sessionId) => filing().files.bridge.attach(given, sessionId),
    retry: (taskId) => chat().chat.retry(taskId),
    answer: (answer) => meetingHost?.askAnswer(answer),
    added: (meetingId, requestId, ok) => meetingHost?.askAdded(meetingId, requestId, ok),
    sent(sessionId) {
      chat().libraryChanged({ kind: 'events', sessionId });
      chat().libraryChanged({ kind: 'sessions' });
    },
    quoteToNotes: liveMeetings.quoteToNotes,
    async titleOf({ kind, id }) {
      if (kind === 'session') return (await library.getSession(id)).session.title;
      if (kind === 'todo') return (await library.getTodoItself(id)).item.title;
      return (await library.getFileInfo(id)).name;
    },
    open(companion) {
      const { manager, navigate, showWindows } = windows;
      if (manager.all().length > 0) navigate({ liveTopic: companion });
      else showWindows({ section: 'sessions', selectedId: LIVE_MEETING_ID, companion });
    },
    now: Date.now,
  });
}
