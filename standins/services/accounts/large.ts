/**
 * Mika after years of heavy use: the account for benchmarks, and for seeing how the screens bear very many rows. It
 * is made anew from its sizes, the same each time.
 */
import type { Account } from './account.ts';
import { addChat, type Exchange } from './chats.ts';
import { createDiary, isoTime } from './diary.ts';
import { addFile, createLibrary, type Library } from './library.ts';
import { addPeople } from './mika/people.ts';
import { addSettings } from './mika/settings.ts';
import { mikaHerself } from './mika.ts';
import { namedId } from './named-id.ts';
import { addRecording } from './recordings.ts';

export interface AccountSizes {
  /** Recordings and chats together. */
  sessions: number;
  /**
   * Taken out of the sessions, not added to them.
   */
  chats: number;
  todos: number;
  /** Each recording has two of them, its audio and its summary. */
  files: number;
}

/**
 * That makes 8,000 recordings, which bring 16,000 of the files; the other 4,000 are documents.
 */
export const LARGE: AccountSizes = { sessions: 10_000, chats: 2000, todos: 5000, files: 20_000 };

const HOUR = 3_600_000;
const HISTORY = 3 * 365 * 24 * HOUR;
/** Only the newest recordings have the transcript of a real meeting: all of them would fill the memory. */
const LONG_TRANSCRIPTS = 200;

const SPEAKERS = ['Mika', 'Jonas', 'Priya', 'Tomás'];
const TOPICS = ['roadmap', 'pricing page', 'onboarding', 'launch', 'budget', 'hiring plan', 'support queue'];
const OCCASIONS = ['Weekly sync', 'Customer call', 'Design review', 'Planning', 'Interview'];
/**
 * The % marks where remark puts the topic. It fills only the first one in a sentence.
 */
const REMARKS = [
  'I think the % needs a second look before the end of the week.',
  'We agreed that the % comes first, and the rest can wait a while.',
  'Could somebody write a short note about the % for the whole team?',
  'The numbers for the % are better than a month ago.',
  'Let us ask a few customers what they make of the %.',
  'There is a risk that the % takes longer than we planned.',
];

export function large(now: number, sizes: Partial<AccountSizes> = {}): Account {
  // A size that is not given keeps its value from LARGE.
  const { sessions, chats, todos, files } = { ...LARGE, ...sizes };
  // With more chats than sessions there are no recordings, rather than a negative number of them.
  const recordings = Math.max(0, sessions - chats);
  const library = createLibrary(mikaHerself(), createDiary(now));
  addSettings(library);
  addPeople(library);

  /** Oldest first, spread evenly, and the newest long enough ago to have ended. */
  function spread(count: number, add: (number: number, at: number) => void): void {
    // With a count of 4, number 3 falls two hours before now and number 0 three quarters of the
    // history before that. A count of zero or less adds nothing, so the division never meets a
    // zero.
    for (let number = 0; number < count; number += 1)
      add(number, now - 2 * HOUR - Math.round((HISTORY * (count - 1 - number)) / count));
  }

  // Numbers rise with time, so the newest are the highest: of 8,000 recordings those from 7,800 on
  // get 300 lines, the others 6. With 200 recordings or fewer all are long.
  spread(recordings, (number, at) =>
    addMeeting(library, number, at, number >= recordings - LONG_TRANSCRIPTS ? 300 : 6),
  );
  spread(chats, (number, at) => addTalk(library, number, at));
  // The number of recordings goes along so that a to-do can point to one that was made.
  spread(todos, (number, at) => addTodo(library, number, at, recordings));
  // What the recordings' own files leave over. If they already reach the number asked for, no
  // document is added.
  spread(files - 2 * recordings, (number, at) => addDocument(library, number, at));
  return { person: library.owner, records: library.records, contents: library.contents };
}

function addMeeting(library: Library, number: number, startedAt: number, lines: number): void {
  // Speakers take turns by the line, while the remarks begin at the recording's number, so that
  // neighbouring meetings open differently.
  const said = Array.from(
    { length: lines },
    (_, line) => `${among(SPEAKERS, line)}: ${remark(number + line)}`,
  );
  addRecording(library, {
    name: `recording ${number}`,
    title: `${among(OCCASIONS, number)} on the ${among(TOPICS, number)} (${number + 1})`,
    startedAt,
    minutes: 10 + (number % 50),
    tags: tagsOf(number),
    transcript: said.join('\n'),
    notes: `## Summary\n\n${remark(number)}\n\n## Next steps\n\n- [Jonas]: ${remark(number + 1)}\n`,
    gist: remark(number),
  });
}

function addTalk(library: Library, number: number, startedAt: number): void {
  // One to nine turns, two minutes apart. The ninth begins after 16 minutes, well inside the two
  // hours that spread leaves before now. Turns 0, 3 and 6 search the memory first, and find
  // nothing.
  const exchanges = Array.from({ length: 1 + (number % 9) }, (_, turn): Exchange => {
    const query = among(TOPICS, number + turn);
    return {
      after: turn * 2,
      you: `What did we decide about the ${query}?`,
      steps: turn % 3 === 0 ? [{ tool: 'memory_search', args: { query }, result: { results: [] } }] : [],
      reply: `${remark(number + turn)} ${remark(number + turn + 1)}`,
    };
  });
  const title = `About the ${among(TOPICS, number)} (${number + 1})`;
  addChat(library, { name: `chat ${number}`, title, startedAt, exchanges, tags: tagsOf(number) });
}

function addTodo({ records }: Library, number: number, at: number, recordings: number): void {
  // Every second to-do comes from a meeting. Without recordings none does, as the remainder
  // further down would be NaN and name a session that isn't there.
  const isFromMeeting = number % 2 === 0 && recordings > 0;
  // The source is found again by name: namedId must get the same words here as addMeeting gives
  // its recording. Numbers beyond the last recording wrap round, so with 300 recordings to-do 1000
  // points to number 100.
  records.todos.push({
    id: namedId(`to-do ${number}`, 7),
    type: 'todo',
    title: `Follow up on the ${among(TOPICS, number)} (${number + 1})`,
    state: number % 3 === 2 ? 'done' : 'open',
    payload: {
      note: remark(number),
      priority: among(['normal', 'high', 'normal', 'low'], number),
      ...(number % 4 === 0 && { due: isoTime(at + 7 * 24 * HOUR).slice(0, 10) }),
    },
    metadata: { extracted_by: isFromMeeting ? 'summary' : 'manual' },
    sortOrder: number,
    createdAt: isoTime(at),
    updatedAt: isoTime(at),
    ...(isFromMeeting && { sourceSessionId: namedId(`recording ${number % recordings}`) }),
  });
}

/**
 * The number in the name keeps documents on the same topic apart.
 */
function addDocument(library: Library, number: number, addedAt: number): void {
  const topic = among(TOPICS, number);
  addFile(library, {
    name: `Thoughts on the ${topic} ${number + 1}.md`,
    mimeType: 'text/markdown',
    content: `# The ${topic}\n\n${remark(number)}\n`,
    addedAt,
    tags: tagsOf(number),
  });
}

function remark(number: number): string {
  // Six remarks and seven topics turn at different lengths, so the same sentence comes back only
  // after 42 numbers.
  return among(REMARKS, number).replace('%', among(TOPICS, number));
}

function tagsOf(number: number): string[] {
  // One in ten is tagged: 0, 10, 20 and so on.
  return number % 10 === 0 ? [among(TOPICS, number)] : [];
}

function among(choices: readonly string[], number: number): string {
  // Wraps round at the end of the list: number 9 of seven topics is the one at index 2. The empty
  // text is reached only with an empty list.
  return choices[number % choices.length] ?? '';
}
