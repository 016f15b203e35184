/*
 * Follows recordings and live meetings through the client's calls, from the first request to the
 * notes, the deletion or the naming of speakers. Each test starts from a new setting and mostly
 * acts as one user, while the last one acts as another whose account already holds an interview
 * with a speaker to name. Time stands still unless a test moves the clock, so each stage can be
 * looked at in turn. Some checks read the account's records directly instead of asking the client.
 */
import { beforeEach, expect, it } from 'vitest';
import type { QuarroApi } from '../../../../main/account/back-end/back-end-client.ts';
import { recordOf } from '../../../../main/base/values/stored-values.ts';
import { eventText } from '../../../../main/conversation/events/session-event.ts';
import { namedId } from '../../accounts/named-id.ts';
import { JONAS, MIKA, type Setting, startSetting } from '../client.fixture.ts';
import { STAGE_MS } from './transcriptions.ts';

let setting: Setting;
let jonas: QuarroApi;

beforeEach(async () => {
  setting = await startSetting();
  jonas = setting.clientOf(JONAS);
});

/**
 * The tests share this key without meeting each other, as each has its own setting. Within one
 * test, the same key leads back to the same session.
 */
const meeting = { title: 'Meeting', description: '', idempotencyKey: 'desktop:m1' };

it('takes a recording from its sound to its notes', async () => {
  const audio = { audioId: 'audio', startTime: Date.parse('2026-10-05T08:00:00Z'), durationMillis: 60_000 };
  const { id } = await jonas.createRecordingSession({ ...meeting, ...audio });
  await jonas.requestTranscription(id, 'audio', 'auto', true);

  const stages: unknown[] = [];
  // Looks first and moves the clock afterwards, so the first look finds the state at the request
  // itself. The fifth shows that nothing follows the notes.
  for (let looks = 0; looks < 5; looks++) {
    const { state = {} } = await jonas.getSession(id);
    const { status } = recordOf(recordOf(state.audioProfiles).audio);
    // The order of the questions matters: pending notes hide the finished ones, and the status of
    // the sound counts only when there is neither.
    stages.push(state.summaryPending ? 'writing notes' : state.summaryArtifact ? 'notes' : status);
    setting.clock.pass(STAGE_MS);
  }
  expect(stages).toEqual(['submitted', 'transcribing', 'writing notes', 'notes', 'notes']);
  // Asking again after the end must not start the stages anew.
  expect(await jonas.requestTranscription(id, 'audio', 'auto', true)).toEqual({ alreadyTranscribed: true });

  await jonas.putYourNotes(id, 'Bring cake');
  const { fileId } = recordOf((await jonas.getSession(id)).state?.summaryArtifact);
  expect((await jonas.getDocumentContent(String(fileId))).content).toContain('## Your notes\n\nBring cake\n');
});

it('lets a recording go with its session', async () => {
  await jonas.createRootDirectory();
  await jonas.createDirectory('/recordings');
  const file = { fileName: 'm1.mp4', mimeType: 'audio/mp4', directoryPath: '/recordings', size: 1 };
  // The file is made before there is a session; creating the recording ties the two together.
  const { id: audioId } = await jonas.createFile({ ...file, metadata: {} });
  const { id } = await jonas.createRecordingSession({ ...meeting, audioId, startTime: 0, durationMillis: 1 });
  // Fetched once and looked at again after the deletion, so it has to be the live record.
  const account = setting.services.accountOf(JONAS);
  expect(account.files.map(({ sessionId }) => sessionId)).toEqual([id]);
  await jonas.deleteSessions([id]);
  expect(account.files).toEqual([]);
});

it('follows a meeting while it goes on, and takes nothing more after its end', async () => {
  const { id } = await jonas.createLiveSession(meeting);
  const line = { id: 'l1', who: 'You', startMs: 0, endMs: 900 };
  const live = { meetingId: 'm1', transcript: 'live' };
  await jonas.writeLiveSession(id, { live, lines: [{ ...line, text: 'Good mourning' }] });
  // The same line id with other words is a correction, so one event is left and not two.
  await jonas.writeLiveSession(id, {
    live,
    lines: [{ ...line, text: 'Good morning' }],
    notes: { rev: 1, text: 'Hi' },
  });
  expect((await jonas.listEvents(id)).events.map(({ content }) => eventText(content))).toEqual([
    'Good morning',
  ]);

  // This refusal concerns only the sound: the meeting is not over, and the next write is still
  // taken.
  const unlinked = jonas.writeLiveSession(id, { live, audio: { audioId: 'unknown' } });
  await expect(unlinked).rejects.toThrow('404 AUDIO_NOT_LINKED');
  const end = { ...live, endedAt: '2026-10-05T09:10:00.000Z', delivered: true };
  await jonas.writeLiveSession(id, { live: end });
  // The very same end is refused the second time, because the first one is already held.
  await expect(jonas.writeLiveSession(id, { live: end })).rejects.toThrow('409');
  expect((await jonas.getSession(id)).state).toMatchObject({ sessionSummary: 'Good morning' });
  // The key of a meeting that is over still gives that meeting, not a new one.
  expect((await jonas.createLiveSession(meeting)).id).toBe(id);
});

it('names speakers, takes a name back, and moves single lines', async () => {
  const mika = setting.clientOf(MIKA);
  const interview = namedId('support lead');
  expect((await mika.listSpeakerNaming()).map(({ sessionId }) => sessionId)).toEqual([interview]);
  const [guess] = await mika.listSpeakerSuggestions(interview);
  const { labelId } = await mika.labelSpeaker(interview, {
    speakerNo: guess?.speakerNo ?? 0,
    personId: guess?.personId ?? '',
  });
  expect(await mika.listSpeakerNaming()).toEqual([]);
  // Taking the label back makes the session wait for a name again, as before.
  await mika.undoSpeakerLabel(interview, labelId);
  expect(await mika.listSpeakerNaming()).toHaveLength(1);

  const [line] = (await mika.listEvents(interview)).events;
  const personId = namedId('person Jun Aoyama');
  // Moves a single line to a person. The correction is kept in the line's metadata under the id of
  // the user who made it.
  const moved = await mika.setLineSpeakers(interview, { eventIds: [line?.id ?? ''], personId });
  expect(moved).toMatchObject({
    speakerNo: 1000,
    lines: [{ customMetadata: { speakerCorrections: { [MIKA]: 1000 } } }],
  });
  // One moved line is enough for the session to count among the person's.
  expect(await mika.listPersonSessions(personId)).toMatchObject({ total: 1, sessions: [{ id: interview }] });
});
