/** The meeting that is being noted just now, with what the user has missed of it. One for the whole window. */
import { useSyncExternalStore } from 'react';
import { puttingLinesBack } from '../../../main/bridge/live-meeting-crossing.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { LiveMeeting } from '../../../main/live/live-meeting.ts';
import { createStore, useStore } from '../data/store.ts';
import { withKnownParts } from '../data/unchanged-parts.ts';
import { attending } from '../page/presence.ts';
import { followState } from '../status/core-state.ts';
import { caughtUp, NOTHING_UNSEEN, type UnseenSpeech, unseenIn } from './unseen-speech.ts';

/** All but what is said and typed in it. */
export type MeetingFacts = Omit<LiveMeeting, 'lines' | 'partial' | 'notes' | 'notesRev' | 'panelSeenThrough'>;

export interface LiveMeetingStore {
  meeting: LiveMeeting | null;
  /** The same record for as long as none of them changes. */
  facts: MeetingFacts | null;
  unseen: UnseenSpeech;
  /** A line that another screen asks the live view to bring into sight. */
  showLine?: string;
}

const NO_MEETING: LiveMeetingStore = { meeting: null, facts: null, unseen: NOTHING_UNSEEN };
const store = createStore(NO_MEETING);

/** The live view shows the transcript and follows its newest line. */
let isTranscriptOnPage = false;

/** Follows the live meeting, once for each window. Answers how to stop, which leaves nothing for the next account. */
export function trackLiveMeeting({ liveMeeting }: Pick<BridgeObject, 'liveMeeting'>): () => void {
  const { get } = liveMeeting;
  const onChange = (listener: (meeting: LiveMeeting | null) => void) =>
    liveMeeting.onChange(puttingLinesBack(get, listener));
  const stop = followState({ get, onChange }, receive, { changesWin: true });
  return () => {
    stop();
    store.set(NO_MEETING);
  };
}

function receive(snapshot: LiveMeeting | null) {
  const last = store.get();
  // A line that is drawn already stays as it is, though it came anew with those that changed.
  const meeting = withKnownParts(last.meeting, snapshot);
  const before = meeting?.meetingId === last.meeting?.meetingId ? last.unseen : NOTHING_UNSEEN;
  const unseen = meeting ? unseenIn(meeting, before, isTranscriptOnPage && attending()) : NOTHING_UNSEEN;
  store.set({ ...last, meeting, facts: withKnownParts(last.facts, factsOf(meeting)), unseen });
}

function factsOf(meeting: LiveMeeting | null): MeetingFacts | null {
  if (!meeting) return null;
  const { lines, partial, notes, notesRev, panelSeenThrough, ...facts } = meeting;
  return facts;
}

export function useLiveMeeting(): LiveMeetingStore {
  return useStore(store);
}

/**
 * For a screen that shows a part of it: words come in several times a second, and only another value draws the
 * screen again. The answer must be the very same value while nothing in it changed.
 */
export function useOfLiveMeeting<Value>(part: (live: LiveMeetingStore) => Value): Value {
  return useSyncExternalStore(store.subscribe, () => part(store.get()));
}

/** The live meeting for what happens at a click, and needn't be drawn anew with every line. */
export function liveMeetingNow(): LiveMeeting | null {
  return store.get().meeting;
}

export function setTranscriptOnPage(isOn: boolean) {
  isTranscriptOnPage = isOn;
}

export function transcriptShown(): boolean {
  return isTranscriptOnPage;
}

/** Asked for with every scroll at the newest line: where nothing was missed, nothing is drawn again. */
export function markCaughtUp() {
  const last = store.get();
  if (last.unseen.fromId === undefined) return;
  store.set({ ...last, unseen: caughtUp(last.unseen) });
}

export function showLine(lineId: string) {
  store.set({ ...store.get(), showLine: lineId });
}

/** The line is in sight. */
export function shownLine() {
  store.set({ ...store.get(), showLine: undefined });
}
