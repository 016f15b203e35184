/*
 * Feeds stored rows, many of them damaged or incomplete, through the mappers and checks the
 * records that pages receive. Most cases are tables that pair a piece of a row with the fields it
 * should add, while the test body supplies the rest of the row and the fields common to all cases.
 * Strict equality is used where a field must be absent and not merely undefined. The remaining
 * tests cover text previews, which files are visible, and the replacement of the user's section in
 * a notes file.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../../base/values/stored-values.ts';
import { norivaTurnOf } from '../noriva-turn.ts';
import { mapChat } from './map-chat.ts';
import { isNoteFile, mapFile, visibleFiles } from './map-file.ts';
import { mapSession, processingOf } from './map-session.ts';
import { mapTodo } from './map-todo.ts';
import { preview } from './preview.ts';
import { withYourNotes, YOUR_NOTES_END, YOUR_NOTES_START } from './your-notes.ts';

/**
 * One hour apart, so that swapping them turns an edit after the notes into one before them.
 */
const [EARLY, LATE] = ['2026-03-01T10:00:00.000Z', '2026-03-01T11:00:00.000Z'];

describe('sessions', () => {
  const recording = (state: StoredRecord) => ({ id: 's', sessionType: 'recording', state });
  // Keys follow the argument order (`audio-0`, `audio-1`), so the first argument is the audio that
  // decides the stage.
  const audio = (...profiles: StoredRecord[]) => ({
    audioProfiles: Object.fromEntries(profiles.map((profile, place) => [`audio-${place}`, profile])),
  });
  const pending = audio({ status: 'pending' });
  // Meets every condition of a live preview; cases override single properties to leave that state.
  const live = { transcript: 'live', endedAt: EARLY, delivered: false };
  // Measured silence needs a detected speech duration of 0, not a missing one.
  const silent = { status: 'success', durationMillis: 30_000, detectedSpeechDurationMillis: 0 };

  // Several rows meet more than one condition, to fix which wins. A failed audio loses to a
  // running meeting but beats pending notes, and a failed second audio changes nothing. Setting
  // `superseded` ends the live preview, so the same pending notes no longer hide the
  // transcription.
  test.each([
    [{ ...audio({ status: 'failed' }), live: {} }, { stage: 'live' }],
    [audio({ status: 'submitted' }, { status: 'failed' }), { stage: 'transcribing' }],
    [
      audio({ status: 'limit_exceeded', failureReason: 'artifact_too_large' }),
      { stage: 'failed', reason: 'too_large' },
    ],
    [audio({ status: 'limit_exceeded' }), { stage: 'failed', reason: 'limit' }],
    [
      { ...audio({ status: 'failed' }), live, summaryPending: true },
      { stage: 'failed', reason: 'generic' },
    ],
    [pending, { stage: 'waiting' }],
    [
      { ...pending, live },
      { stage: 'transcribing', waiting: true },
    ],
    [{ ...pending, live, summaryPending: true }, { stage: 'writing_notes' }],
    [
      { ...pending, live: { ...live, superseded: true }, summaryPending: true },
      { stage: 'transcribing', waiting: true },
    ],
    [{ ...pending, live, summaryArtifact: {} }, undefined],
    [audio(silent), undefined],
  ])('the stage of %j', (state, stage) => {
    expect(processingOf(recording(state))).toEqual(stage);
    // The same state in a chat has no stage, whatever its audio says.
    expect(processingOf({ id: 'c', sessionType: 'chat', state })).toBeUndefined();
  });

  const ended = { live: { endedAt: EARLY } };
  const editable = { liveEndedAt: EARLY, yourNotesEditable: true };

  // The first case puts a wrong type in almost every field and expects nothing but the id and
  // title. In the silence cases, one audio still pending is enough to withhold `noSpeech`, and its
  // -5 ms is not subtracted from the 30000. The last three compare edit and notes times: a missing
  // `generatedAt` reports a change, an unreadable one does not.
  test.each([
    [{ audioProfiles: 'damaged', live: 0, sessionSummary: ' ', share: null, status: 4 }, {}],
    [audio(silent, { ...silent, durationMillis: 500 }), { durationMillis: 30_500, noSpeech: true }],
    [audio(silent, { status: 'pending', durationMillis: -5 }), { durationMillis: 30_000 }],
    [
      { sessionSummary: ' Gist', share: {} },
      { summary: ' Gist', notesReady: true, shared: true },
    ],
    [{ sessionType: 'scheduled_task', scheduledTaskId: 'a' }, { automationId: 'a' }],
    [
      { ...pending, live, summaryArtifact: { fileId: 'f' } },
      { ...editable, notesReady: true, transcriptPreview: { transcribing: true } },
    ],
    [
      { ...ended, userNotes: { editedAt: LATE }, summaryArtifact: { generatedAt: EARLY } },
      { ...editable, yourNotesChanged: true },
    ],
    [
      { ...ended, userNotes: { editedAt: EARLY }, summaryArtifact: {} },
      { ...editable, yourNotesChanged: true },
    ],
    [{ ...ended, userNotes: { editedAt: EARLY }, summaryArtifact: { generatedAt: LATE } }, editable],
    [{ ...ended, userNotes: { editedAt: LATE }, summaryArtifact: { generatedAt: 'soon' } }, editable],
  ])('the record of %j', (state, fields) => {
    // Strict equality also fails on a key that is present with the value undefined, which toEqual
    // would let pass.
    expect(mapSession(recording(state))).toStrictEqual({ id: 's', title: 'Untitled', ...fields });
  });
});

describe('chats', () => {
  const info = { updated: EARLY, messages: true, first: 'About @[todo:t1]' };

  // A title with words in it beats the first message, yet references are still read from that
  // message. In the third case the known first message beats the held one for both, so the file
  // named in the held message is not listed. A held message alone makes `hasMessages` true, even
  // when the log is known to be empty.
  test.each([
    [
      'Noriva AI Chat',
      info,
      undefined,
      { title: 'Noriva', hasMessages: true, references: [{ kind: 'todo', id: 't1' }] },
    ],
    ['Noriva AI Chat 3 May', undefined, undefined, { title: 'Noriva AI Chat 3 May' }],
    [' ', { ...info, first: 'Hello' }, 'See @[file:f]', { title: 'Hello', hasMessages: true }],
    [
      '',
      { updated: EARLY, messages: false },
      'See\n@[file:f]',
      { title: 'See @[file:f]', hasMessages: true, references: [{ kind: 'file', id: 'f' }] },
    ],
    [' ', { updated: EARLY, messages: false }, undefined, { title: ' ', hasMessages: false }],
  ])('titled %j, known as %j, holding %j', (title, known, held, fields) => {
    expect(mapChat({ id: 'c', sessionType: 'chat', title }, known, held)).toStrictEqual({
      id: 'c',
      ...fields,
    });
  });

  test('a turn is the product AI’s only in a chat without an agent', () => {
    // `needsYou` is 1 and not true, so it is missing from the expected turn.
    const turn = {
      taskId: 't',
      status: 'failed',
      startedAt: EARLY,
      needsYou: 1,
      error: { retryable: false },
    };
    const turnOf = (state: StoredRecord) => norivaTurnOf({ id: 'c', sessionType: 'chat', state });
    expect(turnOf({ turn })).toStrictEqual({
      taskId: 't',
      status: 'failed',
      startedAt: EARLY,
      error: { retryable: false },
    });
    // Even a null agent rules the turn out, because the check is for undefined.
    expect(turnOf({ turn, agent: null })).toBeUndefined();
    expect(turnOf({ turn: { ...turn, status: 'queued' } })).toBeUndefined();
  });

  // The limit of 60 includes the ellipsis: 61 letters become 59 and `…`. In the emoji case the cut
  // after 59 units splits the pair, and the leftover half is removed, leaving 58 letters.
  test.each([
    ['x'.repeat(60), 'x'.repeat(60)],
    ['x'.repeat(61), `${'x'.repeat(59)}…`],
    [`${'x'.repeat(58)}😀 and more`, `${'x'.repeat(58)}…`],
    [' \n', undefined],
  ])('the preview of %j', (text, shown) => {
    expect(preview(text)).toBe(shown);
  });
});

const file = { id: 'f', name: 'a.txt', mime: 'text/plain', bytes: 3 };
const unverified = { execution: { last_outcome: 'unknown' } };

// In the preview case the line break becomes a space, making 161 characters; the cut keeps 159 of
// them, `a`, the space and 157 `b`, and adds the ellipsis. Completion times come out in UTC with
// milliseconds, so 19:00 at +09:00 equals EARLY, while `updatedAt` stays as stored. Lifecycle
// entries without a time, or for another event, do not set the completion. An owner's fields are
// judged singly: the speaker number 1.5 is dropped and the trimmed name stays.
test.each([
  [{ title: 7, payload: [], metadata: 'damaged', chatAgent: 'acp:Bad', executionQueued: 'yes' }, {}],
  [
    { payload: { note: ' ', message: `a\n${'b'.repeat(159)}`, recipient_hint: 'Ken' } },
    { preview: `a ${'b'.repeat(157)}…` },
  ],
  [
    { type: 'share', payload: { recipient_hint: 'Ken', tags: ['a', 1] } },
    { type: 'share', shareWith: 'Ken', tags: ['a'] },
  ],
  [{ payload: { attachments: [{ ...file, bytes: '3' }, file] } }, { attachments: [file] }],
  [{ metadata: { execution: { waiting_on: 'someone', handed_to: 'tovra' } } }, { waitReason: 'someone' }],
  [{ metadata: { execution: { waiting_on: 'quota' } } }, { waitReason: 'quota', runWaitingOn: 'quota' }],
  [{ metadata: unverified }, { lastOutcome: 'unknown' }],
  [{ metadata: { ...unverified, unverified_seen: null } }, { lastOutcome: 'unknown', unverifiedSeen: true }],
  [
    { metadata: { ...unverified, unverified_seen: '1', dispatch_generation: '2' } },
    { lastOutcome: 'unknown' },
  ],
  [{ ask: { status: 'pending', ask: { prompt: 'Which?' } } }, { waitingOn: 'Which?' }],
  [{ ask: { status: 'answered', ask: { prompt: 'Which?' } } }, {}],
  [{ state: 'done' }, { state: 'done' }],
  [
    { state: 'done', updatedAt: '2026-03-01T19:00:00+09:00' },
    { state: 'done', updatedAt: '2026-03-01T19:00:00+09:00', completedAt: EARLY },
  ],
  [
    {
      state: 'done',
      metadata: {
        lifecycle: [
          { event: 'checked', at: LATE },
          { event: 'checked', at: '2026-03-01T10:00:00.000999Z' },
          { event: 'checked' },
          { event: 'moved', at: LATE },
        ],
      },
    },
    { state: 'done', completedAt: EARLY },
  ],
  [
    {
      metadata: { owner: { basis: 'named', doer_name: ' Ken ', doer_speaker_no: 1.5 } },
      ownerGuess: { displayName: 'Ken', source: 'luck' },
    },
    { ownerInfo: { evidence: { basis: 'named', doerName: 'Ken' } } },
  ],
])('the to-do %j', (row, fields) => {
  // The row is spread last, so a case can replace the default `updatedAt`.
  expect(mapTodo({ id: 't', updatedAt: '', ...row })).toStrictEqual({
    id: 't',
    title: 'Untitled',
    executionQueued: false,
    ...fields,
  });
});

test('files show under their alias, and only those that a person would look for', () => {
  const note = { id: 'note', name: '1.md', mimeType: 'text/markdown', metadata: { fileAliasName: 'Plan' } };
  const attached = { id: 'attached', mimeType: 'text/plain', metadata: { source: 'attachment', r2ETag: '' } };
  // Each row breaks a different condition for visibility; the last is an attachment without an
  // `r2ETag`, so its bytes have not arrived.
  const hidden = [
    { id: 'folder', mimeType: 'inode/directory' },
    { id: 'own', metadata: { appOnly: true } },
    { id: 'uploading', metadata: { source: 'attachment' } },
  ];
  expect(mapFile(note)).toStrictEqual({
    id: 'note',
    name: 'Plan',
    storedName: '1.md',
    mimeType: 'text/markdown',
  });
  expect(visibleFiles([note, ...hidden, attached])).toEqual([note, attached]);
  // An attachment that has arrived is visible, but is not a note although it is text.
  expect([note, attached].filter(isNoteFile)).toEqual([note]);
});

// The whole section after its first heading is replaced, `## Old` included. `$&` must come out
// literally, which a string replacement pattern would not do. The other notes are refused: one has
// its end marker before the start, and the other has its heading outside the section.
test.each([
  [
    `A\n${YOUR_NOTES_START}\n## Mine\nold\n## Old\n${YOUR_NOTES_END}\nB`,
    `A\n${YOUR_NOTES_START}\n## Mine\n\n$& new\n\n${YOUR_NOTES_END}\nB`,
  ],
  [`${YOUR_NOTES_END}${YOUR_NOTES_START}\n## Mine\n`, undefined],
  [`${YOUR_NOTES_START}\nold\n${YOUR_NOTES_END}\n## Later`, undefined],
])('the user’s notes in %j', (note, patched) => {
  expect(withYourNotes(note, '$& new')).toBe(patched);
});
