/**
 * From a recording to its transcript and notes, in the stages that the application shows. Nobody listens here: what
 * was heard live is kept, and a recording without that says so itself.
 */
import { randomUUID } from 'node:crypto';
import { recordOf, textOf } from '../../../main/base/values/stored-values.ts';
import { eventText } from '../../../main/conversation/events/session-event.ts';
import type { Asked, Routes } from './call.ts';
import { addEvent, changeEvent, eventsOf, isTranscribed, words } from './events.ts';
import { noteWritten } from './files.ts';
import { putRow } from './rows.ts';
import { type AudioProfile, changeState, sessionOf } from './sessions.ts';

const STAGE_MS = 4_000;

/** A recording on its way. Its notes alone are written again when it names no audio. */
export interface Transcription {
  sessionId: string;
  audioId?: string;
  dueAt: number;
}

export const transcriptionsRoutes = {
  'POST /sessions/transcription': (call) => {
    const { sessionId, audioId, onlyIfNotTranscribed } = call.body;
    const status = sessionOf(call, sessionId).state.audioProfiles?.[audioId]?.status;
    if (onlyIfNotTranscribed && status === 'success') return { alreadyTranscribed: true };
    submit(call, sessionId, audioId);
    return {};
  },
  'POST /sessions/transcription/auto': (call) => submit(call, call.body.sessionId, call.body.audioId),

  'PUT /sessions/{sessionId}/your-notes': (call) => {
    const { id, state } = sessionOf(call, call.path.sessionId);
    const { text } = call.body;
    changeState(call, id, { userNotes: { text, editedAt: call.stamp() } });
    const fileId = state.summaryArtifact?.fileId;
    const notes = fileId && call.contents.read(fileId)?.toString();
    if (fileId && notes !== undefined) writeDocument(call, fileId, withOwnNotes(notes, text));
  },
  'POST /sessions/{sessionId}/your-notes/summary': (call) => {
    const { id } = changeState(call, call.path.sessionId, { summaryPending: true });
    call.account.transcriptions.push({ sessionId: id, dueAt: call.now + STAGE_MS });
  },
} satisfies Partial<Routes>;

function submit(call: Asked, sessionId: string, audioId: string): void {
  changeProfile(call, sessionId, audioId, { status: 'submitted', failureReason: undefined });
  call.account.transcriptions.push({ sessionId, audioId, dueAt: call.now + STAGE_MS });
}

/** Takes every recording on to the stage that its time has come for. */
export function transcribe(asked: Asked): void {
  const { account, now } = asked;
  for (const job of account.transcriptions.filter(({ dueAt }) => dueAt <= now)) {
    account.transcriptions = account.transcriptions.filter((other) => other !== job);
    const next = account.sessions.some(({ id }) => id === job.sessionId) && takeOn(asked, job);
    if (next) account.transcriptions.push({ ...next, dueAt: job.dueAt + STAGE_MS });
  }
}

function takeOn(asked: Asked, job: Transcription): Transcription | undefined {
  const { sessionId, audioId } = job;
  if (!audioId) {
    writeNotes(asked, sessionId);
    return undefined;
  }
  const profile = sessionOf(asked, sessionId).state.audioProfiles?.[audioId];
  if (profile?.status === 'submitted') {
    changeProfile(asked, sessionId, audioId, { status: 'transcribing' });
    return job;
  }
  hear(asked, sessionId, audioId);
  const duration = profile?.durationMillis ?? 0;
  changeProfile(asked, sessionId, audioId, { status: 'success', detectedSpeechDurationMillis: duration });
  changeState(asked, sessionId, { summaryPending: true });
  return { sessionId, dueAt: job.dueAt };
}

function changeProfile(
  asked: Asked,
  sessionId: string,
  audioId: string,
  changes: Partial<AudioProfile>,
): void {
  const { audioProfiles } = sessionOf(asked, sessionId).state;
  const known = audioProfiles?.[audioId] ?? { status: 'pending', startTime: asked.now, durationMillis: 0 };
  changeState(asked, sessionId, { audioProfiles: { ...audioProfiles, [audioId]: { ...known, ...changes } } });
}

const UNHEARD = [
  'This recording has arrived, but nobody here can listen to it.',
  'So every transcript says the same, and you can still read, search and share it.',
];

function hear(asked: Asked, sessionId: string, audioId: string): void {
  const resultVersion = randomUUID();
  const heard = eventsOf(asked, sessionId).filter(isTranscribed);
  for (const { id, customMetadata } of heard) {
    changeEvent(asked, sessionId, id, { customMetadata: { ...customMetadata, audioId, resultVersion } });
  }
  if (heard.length > 0) return;
  UNHEARD.forEach((text, place) => {
    addEvent(asked, sessionId, {
      author: 'Speaker 1',
      invocationId: resultVersion,
      content: words(text),
      customMetadata: { type: 'audio_transcription', audioId, audioOffset: place * 4_000, resultVersion },
    });
  });
}

/** Writes the summary of what was said, around the user's own notes. */
export function writeNotes(asked: Asked, sessionId: string): void {
  const { account, person } = asked;
  const { title, state } = sessionOf(asked, sessionId);
  const said = eventsOf(asked, sessionId).filter(isTranscribed);
  const [opening = ''] = said.map(({ content }) => eventText(content));
  const list = said.slice(0, 12).map(({ author, content }) => `- **[${author}]** ${eventText(content)}`);
  const summary = `# ${title}\n\n${opening}\n\n## What was said\n\n${list.join('\n')}\n`;
  const own = textOf(recordOf(state.userNotes).text);

  const time = asked.stamp();
  const fileId = state.summaryArtifact?.fileId ?? randomUUID();
  if (!state.summaryArtifact) {
    putRow(account.files, {
      id: fileId,
      name: 'summary.md',
      mimeType: 'text/markdown',
      size: 0,
      createTime: time,
      updateTime: time,
      ownerUserId: person.id,
      directoryPath: '/',
      sessionId,
      metadata: { fileAliasName: 'Summary.md' },
    });
  }
  writeDocument(asked, fileId, own ? withOwnNotes(summary, own) : summary);
  changeState(asked, sessionId, {
    summaryPending: false,
    sessionSummary: opening,
    summaryArtifact: { fileId, generatedAt: asked.stamp() },
  });
}

function writeDocument(asked: Asked, fileId: string, text: string): void {
  const bytes = Buffer.from(text);
  asked.contents.write(fileId, bytes);
  noteWritten(asked, fileId, bytes.length);
}

const OWN_NOTES = /<!-- noriva:your-notes -->[\s\S]*?<!-- \/noriva:your-notes -->/;

/** A summary holds the user's notes in a block of their own, which an edit replaces. */
export function withOwnNotes(summary: string, notes: string): string {
  const block = `<!-- noriva:your-notes -->\n## Your notes\n\n${notes}\n\n<!-- /noriva:your-notes -->`;
  return OWN_NOTES.test(summary) ? summary.replace(OWN_NOTES, () => block) : `${summary}\n${block}\n`;
}
