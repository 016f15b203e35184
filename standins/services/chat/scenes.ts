/**
 * What the stand-in for the product AI can be asked. Nobody thinks here: the first scene whose words fit a message is
 * played, from the account's own records. Tests and people use the same ones; `example` is what to write.
 */
import { randomUUID } from 'node:crypto';
import { recordOf, type StoredRecord, textOf } from '../../../main/base/values/stored-values.ts';
import { mailToApprove, PLACES_FOR_LUNCH } from '../accounts/mika/reply-facts.ts';
import { PLAN_LIMITS } from '../back-end/account/plan-limits.ts';
import type { Asked } from '../back-end/call.ts';
import type { StoredChatTask } from '../back-end/chats/chat-queue.ts';
import { addTodo } from '../back-end/library/todos.ts';
import { askToConnect, askUser, resumeAfterCard } from './card-scenes.ts';
import { OFFERED } from './offered.ts';
import { handOff, jotDown, proposePlan, proposeSteps, proposeWork, writeFile } from './work-scenes.ts';

export interface Cue {
  asked: Asked;
  task: StoredChatTask;
  isCompanion: boolean;
}

/**
 * A scene gives it whole, and `perform` spreads it over the beats: the steps, then the reply, then
 * the facts with the stored reply. When it fails, the facts aren't stored.
 */
export interface Answer {
  steps?: Step[];
  reply: string;
  /** What the reply brings along: cards, places, files, receipts. */
  facts?: StoredRecord;
  /** It fails after its words. With a reason, the message counts as refused. */
  failure?: { code: string; reason?: StoredRecord };
}

interface Step {
  id?: string;
  /** Words that are said, and stored as a piece of their own, before it begins. */
  before?: string;
  tool: string;
  /** None for a call that an earlier reply made. */
  args?: StoredRecord;
  /** None for a call that a later reply settles. */
  result?: StoredRecord;
  /** How long it runs. */
  beats?: number;
}

/**
 * `when` is first tested and then executed again for its group, so it must not have the `g` flag,
 * which would make the second search begin where the first ended.
 */
interface Scene {
  example: string;
  when: RegExp;
  /** `words` is what the pattern's group has caught. */
  play: (cue: Cue, words: string) => Answer;
}

const OK = { status: 'ok' };
const DAY_MS = 86_400_000;
/** Never becomes a task. */
const REFUSED = { example: 'Refuse this', when: /^refuse\b/i };

/**
 * The order decides, since the first match wins. “Ask Claude to write a mail” goes to `handOff`,
 * which stands before the mail, and “Write a file about the report” reaches `writeFile` with its
 * own topic before the scene for reports. A broad pattern belongs below the narrow ones.
 */
export const SCENES: readonly Scene[] = [
  { example: 'Say hello', when: /^say (.+)/is, play: (_, words) => ({ reply: words }) },
  {
    example: 'Count to 200',
    when: /^count to (\d{1,4})\b/i,
    // At most 9999. “Count to 12345” doesn't match at all, because no word ends after the fourth
    // digit.
    play: (_, last) => ({ reply: countTo(Number(last)) }),
  },
  { example: 'Plan to run the tests, then deploy it', when: /^plan to (.+)/i, play: proposeSteps },
  {
    example: 'Ask Claude to look at the tests',
    when: /\b(?:ask|have) claude (?:on (?:this|my) computer )?(?:to )?(.+)/i,
    play: handOff,
  },
  { example: 'Think aloud', when: /^think aloud\b/i, play: thinkAloud },
  { example: 'Take your time', when: /take your time/i, play: takeTime },
  { example: 'Remind me to call Ingrid', when: /remind me to (.+)/i, play: remind },
  { example: 'Remember that I like tea', when: /remember that (.+)/i, play: remember },
  { example: 'Write a mail to Ingrid', when: /\be?mails?\b/i, play: askToSendMail },
  { example: 'Book a table', when: /\bbook a\b/i, play: () => askUser('For how many people?') },
  {
    example: 'Post it in Slack',
    when: /\bslack\b/i,
    play: ({ asked }) => askToConnect(asked, 'slack', 'Slack'),
  },
  { example: 'Where can we have lunch?', when: /\b(?:lunch|restaurants?|nearby)\b/i, play: findPlaces },
  { example: 'Make a plan for the export', when: /\bplan for (.+)/i, play: proposePlan },
  { example: 'What do you propose?', when: /\bpropos(?:e|als)\b/i, play: proposeWork },
  {
    example: 'Put it in my calendar',
    when: /\bcalendar\b/i,
    // The account isn't changed. The empty `args` still make a call, as only missing ones leave it
    // out.
    play: () => ({
      steps: [{ tool: 'GOOGLECALENDAR_CREATE_EVENT', args: {}, result: OK }],
      reply: 'It’s in your calendar, tomorrow at nine.',
    }),
  },
  { example: 'Write a file about the release', when: /\bfile about (.+)/i, play: writeFile },
  { example: 'Jot down buy rope', when: /^jot down (.+)/i, play: jotDown },
  {
    example: 'Make slides',
    when: /\b(?:slides|report|doc)\b/i,
    // This pattern has no group, so the topic is fixed and the file is called “About your last
    // meetings.md”.
    play: (cue) => writeFile(cue, 'your last meetings'),
  },
  {
    example: 'Turn this into to-dos',
    when: /^(?:turn this into to-dos|これを To Do にまとめて|把這些整理成待辦事項)$/i,
    // The pattern must fit the whole message, in one of three languages. It adds the to-do “Go
    // through what we said”.
    play: (cue) => remind(cue, 'go through what we said'),
  },
  {
    example: 'What are my to-dos?',
    when: /\bto-?dos?\b|\b(?:promise|commit|asked of me\b)/i,
    play: listTodos,
  },
  {
    example: 'What was my last meeting about?',
    when: /\b(?:meeting|recording|recap\b|summar)/i,
    play: sumUp,
  },
  {
    example: 'Help us get unstuck',
    when: /\bunstuck\b/i,
    play: () => ({ reply: 'Ask what would have to be true for it to be done by Friday, and begin there.' }),
  },
  {
    example: 'Fail',
    when: /^fail\b/i,
    // Four words go out in two chunks, and then it fails. No reason is given, so it counts as a
    // failure that can be retried.
    play: () => ({ reply: 'Let me look at', failure: { code: 'model_error' } }),
  },
  { example: 'Use up my allowance', when: /\ballowance\b/i, play: usedUp },
];

/** Stands before the words of a question that is asked beside a meeting or another item. */
const WHAT_IT_IS_ABOUT = /^(?:@\[\w+:[^\]]+\] )+/;

/**
 * The checks come before the scenes because a scene may change the account: an unpaired companion
 * or a spent allowance must leave nothing behind.
 */
export function answerTo(cue: Cue): Answer {
  const { asked, task, isCompanion } = cue;
  const { plan, tovra } = asked.account;
  // “@[session:42] What was decided?” becomes “What was decided?”. Without this, the patterns that
  // begin with `^` would miss, and so would the lookup of offered texts, which needs the whole
  // text.
  const words = (textOf(task.payload.message) ?? '').replace(WHAT_IT_IS_ABOUT, '');
  const message = OFFERED.get(words.trim()) ?? words;
  if (isCompanion && !tovra.isPaired) return { reply: '', failure: { code: 'tovra_unavailable' } };
  const chats = PLAN_LIMITS[plan.id].aiChats;
  // A negative number of chats means no limit, and then only the weekly percentage counts. With a
  // limit of 0 the allowance is used up from the start.
  if (plan.aiWeekPercent >= 100 || (chats >= 0 && plan.aiChats >= chats)) return usedUp(cue);
  // An answer to a card goes on from that card, whatever its message says. It comes after the
  // allowance, which holds for cards too.
  if (task.payload.control) return resumeAfterCard(cue, recordOf(task.payload.control));

  const scene = SCENES.find(({ when }) => when.test(message));
  // A pattern without a group gives an empty string, and a message that fits no scene gets the
  // list of examples. A companion's scene is played as well, so its changes to the account remain
  // although its steps and facts are dropped.
  const answer = scene?.play(cue, scene.when.exec(message)?.[1] ?? '') ?? introduction(cue);
  // The companion only talks.
  return isCompanion
    ? { reply: answer.reply, failure: answer.failure && { code: 'tovra_link_lost' } }
    : answer;
}

/**
 * `takeMessage` asks this before there is a task, with the message as it was sent. “Refuse this”
 * is refused, “Refused” isn't.
 */
export function isRefused(message: string): boolean {
  return REFUSED.when.test(message);
}

/**
 * The refused example is added by hand, as it isn't among the scenes.
 */
function introduction({ isCompanion }: Cue): Answer {
  const examples = [...SCENES, REFUSED].map(({ example }) => `- ${example}`).join('\n');
  const name = isCompanion ? 'Tovra' : 'Noriva AI';
  return {
    reply: `I’m a stand-in for ${name}, and know only a few things to say. Try one of these:\n\n${examples}`,
  };
}

/**
 * 3 gives “1 2 3”, and 0 gives an empty text. Counting to 200 takes 67 chunks of up to three
 * numbers.
 */
export function countTo(last: number): string {
  return Array.from({ length: last }, (_, at) => at + 1).join(' ');
}

/** Slow enough to write something into it, or to stop it. */
function takeTime(): Answer {
  // Each step takes 60 beats and one more after its result, 183 in all. After each of the three,
  // waiting messages are taken in.
  const steps = ['berths', 'winter prices', 'waiting list'].map((query) => ({
    tool: 'memory_search',
    args: { query },
    result: OK,
    beats: 60,
  }));
  return { steps, reply: 'I have looked through everything, and nothing needs you today.' };
}

function thinkAloud(): Answer {
  const search = { tool: 'memory_search', args: { query: 'berths' }, result: OK };
  return {
    steps: [{ ...search, before: 'Let me look at the berths first.' }],
    reply: 'Two are free from Monday, both on the north pier.',
  };
}

function remind({ asked }: Cue, what: string): Answer {
  // “call Ingrid” is stored as “Call Ingrid”. The step and the link in the reply use what was
  // stored.
  const { id, title } = addTodo(asked, { title: what.charAt(0).toUpperCase() + what.slice(1) });
  return {
    steps: [{ tool: 'todos', args: { action: 'capture', title }, result: OK }],
    reply: `It’s on your list: @[todo:${id}]`,
  };
}

function remember({ asked: { account } }: Cue, fact: string): Answer {
  const content = `- ${fact}`;
  // Puts a new list in place of the old one, with the fact at its end. The same fact said twice is
  // there twice.
  account.memory = { ...account.memory, about: [...account.memory.about, { content, source: null }] };
  const save = {
    tool: 'memory_save',
    args: { target: 'profile', content },
    result: { ...OK, target: 'profile' },
  };
  return { steps: [save], reply: 'I’ll remember it.' };
}

function askToSendMail(): Answer {
  // Each request gets a new call id, so two mails in one chat stay apart.
  // `requestedAuthorizations` also makes `perform` end the turn with `needsYou`.
  const request = { ...mailToApprove(), functionCallId: randomUUID() };
  return { reply: 'Here is a short one. Shall I send it?', facts: { requestedAuthorizations: [request] } };
}

function findPlaces(): Answer {
  return {
    steps: [{ tool: 'search_places', args: { query: 'lunch nearby' }, result: { ...OK, count: 3 } }],
    reply: 'Three that are open now. **Trattoria Mole** is the nearest, four minutes on foot.',
    facts: { places: [PLACES_FOR_LUNCH] },
  };
}

function listTodos({ asked }: Cue): Answer {
  // All open ones are counted, but at most five are named, in the account's order: with eight
  // open, the reply says 8 and lists five.
  const open = asked.account.todos.filter(({ state }) => state === 'open');
  const first = open.slice(0, 5).map(({ title }) => `- ${title}`);
  return {
    steps: [{ tool: 'todos', args: { action: 'list' }, result: OK }],
    reply:
      open.length > 0
        ? `You have ${open.length} open. These come first:\n\n${first.join('\n')}`
        : 'Nothing is open.',
  };
}

function sumUp({ asked }: Cue): Answer {
  // The newest session that has a summary. `filter` gives a new array, so the sorting leaves the
  // account's own order alone.
  const [last] = asked.account.sessions
    .filter(({ state }) => state.sessionSummary)
    .sort((one, other) => Date.parse(other.createTime) - Date.parse(one.createTime));
  if (!last) return { reply: 'You have no meeting with notes yet.' };
  return {
    steps: [
      { tool: 'memory_read', args: { id: `session:${last.id}` }, result: { ...OK, title: last.title } },
    ],
    reply: `${last.state.sessionSummary} @[session:${last.id}]`,
    facts: { replyBasis: 'notes' },
  };
}

function usedUp({ asked }: Cue): Answer {
  // Two days after the time of this request. As a reason is given, `perform` tells the sender that
  // the message was refused, and no words are streamed.
  const resetsAt = new Date(asked.now + 2 * DAY_MS).toISOString();
  return { reply: '', failure: { code: 'limit_exceeded', reason: { metric: 'ai_usage', resetsAt } } };
}
