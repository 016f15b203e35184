/** What Mika has to do: written down by her, found in her recordings, or handed to somebody. */
import type { StoredRecord } from '../../../../main/base/values/stored-values.ts';
import type { StoredTodo } from '../../back-end/library/todos.ts';
import { isoTime } from '../diary.ts';
import { type Library, personNamed } from '../library.ts';
import { namedId } from '../named-id.ts';
import { lineHolding } from '../recordings.ts';

interface TodoStory {
  /**
   * Hashed into the id of the to-do, so it must be unique in the list. Other entries refer to it
   * in stepOf, and proposeWork looks for "release notes", so a new name has to be changed there
   * too.
   */
  name: string;
  title: string;
  /** Working days ago. */
  back: number;
  /**
   * Stored as it stands; an entry without one gets an empty object.
   */
  payload?: StoredRecord;
  state?: StoredTodo['state'];
  /** The recording in which it came up, and words of the line that it comes from. */
  heard?: [recording: string, words: string];
  /** Who does it, when it isn't Mika. */
  by?: string;
  /** The to-do of which it is a step. */
  stepOf?: string;
  metadata?: StoredRecord;
}

export function addTodos(library: Library): void {
  const { day } = library.diary;
  const stories: TodoStory[] = [
    {
      name: 'queue decision',
      title: 'Decide whether people see their place in the queue',
      back: 0,
      payload: { due: day(0), due_time: '15:00', priority: 'high' },
      heard: ['stand-up', 'You will have it by three'],
    },
    {
      name: 'release notes',
      title: 'Write the release notes for 2.4',
      back: 1,
      payload: {
        due: day(1),
        tags: ['Release 2.4'],
        note: 'Begin with the colours in the sun. No technical words.',
      },
      heard: ['weekly planning', 'I make the text out of it'],
    },
    {
      name: 'winter proposal',
      title: 'Write the winter proposal for Fjordhamn',
      back: 1,
      payload: { due: day(3), priority: 'high', tags: ['Customer'] },
      heard: ['winter prices', 'I write the proposal for Ingrid'],
    },
    {
      name: 'what 2.4 contains',
      title: 'Write down what release 2.4 contains',
      back: 1,
      by: 'Tomás',
      state: 'done',
      heard: ['weekly planning', 'You will have it this afternoon'],
    },
    {
      name: 'on call',
      title: 'Show Priya the payment alerts',
      back: 1,
      by: 'Tomás',
      heard: ['weekly planning', 'I will do that on Friday'],
    },
    {
      name: 'may trial',
      title: 'Invite Marguerite to the trial in May',
      back: 2,
      heard: ['marguerite', 'try it before everybody else'],
    },
    {
      name: 'manual',
      title: '船長のために紙の説明書を作る',
      back: 3,
      payload: { due: day(9), tags: ['Setouchi'] },
      heard: ['setouchi', '紙の説明書も一枚'],
    },
    { name: 'manual pictures', title: 'Take pictures of the tablet in the sun', back: 3, stepOf: 'manual' },
    { name: 'manual print', title: 'Ask the copy shop for waterproof paper', back: 3, stepOf: 'manual' },
    {
      name: 'empty table',
      title: 'Ask Elin about reading berths from a photo of the map',
      back: 8,
      heard: ['idea on the ferry', 'Ask Elin what she thinks'],
    },
    {
      name: 'dentist',
      title: 'Dentist',
      back: 5,
      payload: { due: day(12), due_time: '08:30', tags: ['Private'] },
    },
    {
      name: 'exercises',
      title: 'Shoulder exercises',
      back: 11,
      payload: { priority: 'low', tags: ['Private'] },
      heard: ['physio', 'Every second day'],
    },
    {
      name: 'gift',
      title: 'Something for Jun’s new flat',
      back: 7,
      payload: { due: day(20), tags: ['Private'] },
    },
    { name: 'review thursday', title: 'Move the design review away from Thursday', back: 4, state: 'done' },
    {
      name: 'eleven people',
      title: 'Write to the eleven people with double bookings',
      back: 9,
      state: 'done',
    },
    { name: 'watch app', title: 'Sketch the app for the watch', back: 24, state: 'dismissed' },
  ];
  // Replaces whatever to-dos the library had. The place in the list becomes the sort order, so
  // moving an entry moves the to-do.
  library.records.todos = stories.map((story, place) => todoOf(library, story, place));
  // Comes after the assignment because it searches the stored to-dos, not the stories.
  proposeWork(library);
}

/**
 * Fields of the to-do itself that don't apply, such as sourceSessionId, are left out by the
 * conditional spreads. In the metadata their keys stay, with undefined as the value.
 */
function todoOf(library: Library, story: TodoStory, sortOrder: number): StoredTodo {
  const { name, title, back, payload = {}, state = 'open', heard, by, stepOf, metadata } = story;
  const { workday, minutesAgo } = library.diary;
  // Today's to-dos are 45 minutes old, as 18:00 may still lie ahead. Older ones start at 18:00 of
  // their day plus a second for each place in the list, which keeps their times apart: "manual" at
  // place 6 gets 18:00:06, its first step 18:00:07.
  const createdAt = isoTime(back === 0 ? minutesAgo(45) : workday(back, '18:00') + sortOrder * 1000);
  // If nobody has this name, ownerDoer is left out, but for a to-do that was heard the metadata
  // still carries the name as doer_name.
  const doer = by && personNamed(library, by);
  // The pair is spread into the recording's name and the words. The line found gives the event id
  // and the audio offset, so a to-do points to the moment at which it came up.
  const source = heard && lineHolding(library, ...heard);
  return {
    id: namedId(`todo ${name}`),
    type: 'todo',
    title,
    state,
    payload,
    sortOrder,
    createdAt,
    updatedAt: createdAt,
    ...(heard && { sourceSessionId: namedId(heard[0]) }),
    ...(doer && { ownerDoer: { personId: doer.id, displayName: doer.displayName, isSelf: false } }),
    metadata: {
      extracted_by: heard ? 'summary' : 'manual',
      parent: stepOf && namedId(`todo ${stepOf}`),
      source_event_id: source?.id,
      source_offset_ms: source?.customMetadata?.audioOffset,
      owner: heard && { basis: by ? 'speaker' : 'self', doer_name: by },
      lifecycle: state === 'done' ? [{ event: 'checked', at: createdAt }] : undefined,
      ...metadata,
    },
  };
}

/** After a meeting the product AI offers to do some of what came up. */
function proposeWork({ records, diary }: Library): void {
  const created_at = isoTime(diary.workday(1, '11:05'));
  const todo = records.todos.find(({ id }) => id === namedId('todo release notes'));
  // Without that to-do nothing is proposed and nothing fails.
  if (!todo) return;
  // The proposal and its run take ids of version 7, while the session id keeps the default
  // version, because it has to equal the id under which the recording is stored. The event id
  // comes from the to-do's metadata, so this to-do must have been heard somewhere.
  const proposal = {
    v: 1,
    id: namedId('proposal release notes', 7),
    run_id: namedId('proposal run', 7),
    source: { kind: 'todo', sessions: [{ session_id: namedId('weekly planning') }] },
    owner: { doer: 'you', clues: ['you_took_it'], why: 'You said that you make the text.' },
    by: 'noriva',
    mode: 'do',
    title: 'Write the release notes for 2.4',
    basis: 'recommendation',
    brief: {
      task: 'Write release notes for 2.4 that a harbour master understands.',
      facts: [
        {
          id: 'f1',
          text: 'The release has the CSV export and the new colours, not the new calendar.',
          event_id: String(todo.metadata.source_event_id),
          speaker: 'Tomás Rivera',
        },
      ],
      done_when: [
        { id: 'd1', text: 'A text of at most 120 words that begins with the colours.' },
        { id: 'd2', text: 'The same text in Japanese for Setouchi.' },
      ],
      needs_ok: [{ id: 'n1', text: 'Before it is sent to any harbour.' }],
      limits: [{ id: 'l1', text: 'Nothing about the waiting list.' }],
    },
    rev: 0,
    created_at,
  };
  // The comparison is by identity, which works because the to-do was taken from this same array.
  // Only that entry is copied, with its other metadata kept; order and the other entries stay as
  // they are.
  records.todos = records.todos.map((each) =>
    each === todo ? { ...todo, metadata: { ...todo.metadata, proposal } } : each,
  );
}
