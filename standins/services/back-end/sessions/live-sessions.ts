/** Meetings that reach the back end while they go on: their lines, their notes, and how they ended. */
import {
  isRecord,
  listOf,
  numberOf,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../../../main/base/values/stored-values.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { putRow } from '../rows.ts';
import { eventsOf, words } from './events.ts';
import { changeSession, changeState, linkAudio, type StoredSession, sessionOf } from './sessions.ts';
import { takeLiveTranscript } from './transcriptions.ts';

export const liveSessionsRoutes = {
  'PUT /sessions/{sessionId}/live': (call) => {
    const session = sessionOf(call, call.path.sessionId);
    const { live, lines, notes, audio } = recordOf(call.body);
    // Looks at the state before this request, so the one that brings the end can still bring the
    // last lines and notes.
    if (session.state.live?.endedAt) throw new Refusal(409, 'live_ended');
    // Comes before the lines and notes, as an unknown file refuses the request, which must not
    // have been half kept by then.
    if (isRecord(audio)) linkMeeting(call, session, audio);
    for (const line of listOf(lines).filter(isRecord)) hearLine(call, session, line);
    if (isRecord(notes)) keepTypedNotes(call, session, notes);

    // The device id is not stored with the status. That there is one only sets how lines come,
    // unless the status itself says otherwise.
    const { deviceId, ...status } = recordOf(live);
    const held = deviceId ? { lines: 'at_end' as const } : {};
    // Laid over what is held, so that a field the request leaves out keeps its value.
    const { state } = changeState(call, session.id, { live: { ...session.state.live, ...held, ...status } });
    // An end alone is not enough: the transcript is taken only when the request also says that
    // everything was delivered.
    const isDelivered = status.endedAt !== undefined && status.delivered === true;
    if (isDelivered) takeLiveTranscript(call, session.id);
    return { live: state.live };
  },
} satisfies Partial<Routes>;

function linkMeeting(
  call: Asked,
  { id }: StoredSession,
  { audioId, startTime, durationMillis }: StoredRecord,
): void {
  const file = call.account.files.find((each) => each.id === audioId);
  if (!file) throw new Refusal(404, 'AUDIO_NOT_LINKED');
  linkAudio(call, id, [
    { audioId: file.id, startTime: numberOf(startTime) ?? 0, durationMillis: numberOf(durationMillis) ?? 0 },
  ]);
}

/** A line that comes again is a correction. */
function hearLine(call: Asked, { id, createTime }: StoredSession, line: StoredRecord): void {
  // The offset counts from the session's creation: 90,000 in a session created at 08:00:00 gives a
  // line at 08:01:30.
  const startMs = numberOf(line.startMs) ?? 0;
  // The id is made of the session's and the line's, so a corrected line finds its earlier event
  // and replaces it.
  putRow(eventsOf(call, id), {
    id: `${id}:${textOf(line.id)}`,
    author: textOf(line.who) ?? '',
    timestamp: new Date(Date.parse(createTime) + startMs).toISOString(),
    invocationId: `live-${id}`,
    content: words(textOf(line.text) ?? ''),
    customMetadata: { type: 'audio_transcription', audioOffset: startMs },
    updateTime: call.stamp(),
  });
  // The line goes into the log without the help of addEvent, which would have set this mark.
  changeSession(call, id, { hasEvents: true });
}

/** The newest revision stays, whatever order they arrive in. */
function keepTypedNotes(call: Asked, { id, state }: StoredSession, notes: StoredRecord): void {
  // Notes without a revision count as 0. With 2 held, 1 is dropped, while 2 and 3 are kept.
  const held = numberOf(recordOf(state.userNotes).rev) ?? 0;
  if ((numberOf(notes.rev) ?? 0) < held) return;
  changeState(call, id, { userNotes: { ...notes, editedAt: call.stamp() } });
}
