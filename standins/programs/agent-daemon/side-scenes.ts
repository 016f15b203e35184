/**
 * What the scripted agent does in place of its usual work, when a message has these words in it:
 *
 *   "run the tests"         asks to run a plain command       "ask me"           asks two questions
 *   "deploy it"             one with every warning            "log in"           asks for a secret
 *   "run the long script"   one that was cut short            "go wrong"         fails
 *   "take your time"        works until it is stopped         "hit the limit"    runs into its usage limit
 *   "step by step"          asks with a long plan, and then for two commands in a row
 *   "which model"           names its model and effort        "uninstall"        is missing until missing.json is deleted
 *   "sign yourself out"     is signed out until signed-out.json is deleted, for which a sign-in waits
 */
import type { ItemStatus, ToolKind } from '../../../main/conversation/events/turn-item.ts';
import type { Task } from '../../services/daemons/daemon-wire.ts';
import { type Asking, COMMANDS, HARBOUR_AND_FORMATS, planOf, WHAT_PASSWORD } from './askings.ts';
import type { Turn } from './scripted-agent.ts';
import { write } from './state.ts';

const LIMIT_MS = 3_600_000;
/** Once in a conversation, so that the message can go again after the sign-in. */
const signedOutIn = new Set<string>();

/** Answers its reply. */
type Scene = (turn: Turn, task: Task) => Promise<string>;

const SCENES: Record<string, Scene> = {
  ...Object.fromEntries(Object.entries(COMMANDS).map(([words, asking]) => [words, running(asking)])),
  async 'step by step'(turn) {
    const steps = Array.from({ length: 40 }, (_, place) => `Work out week ${place + 1} in \`src/tides.ts\``);
    const allowed = [];
    for (const asking of [planOf(steps.join('\n- ')), COMMANDS['run the tests'], COMMANDS['deploy it']])
      allowed.push(await turn.allows(asking));
    return `You allowed ${allowed.filter(Boolean).length} of ${allowed.length}.`;
  },
  async 'ask me'(turn) {
    const answer = await turn.ask(HARBOUR_AND_FORMATS);
    return 'answers' in answer
      ? `Noted: ${Object.values(answer.answers).flat().join(', ')}.`
      : 'I’ll decide myself.';
  },
  async 'log in'(turn) {
    const answer = await turn.ask(WHAT_PASSWORD);
    const [password = ''] = ('answers' in answer && answer.answers.password) || [];
    return `I logged in with a password of ${password.length} characters.`;
  },
  'which model': async (_, { model = 'my default model', effort = 'my default' }) =>
    `I work with ${model}, at ${effort} effort.`,
  async uninstall(_, { provider }) {
    write('missing.json', [provider]);
    return 'I’m gone from this computer.';
  },
  async 'sign yourself out'(turn, { provider, sessionId }) {
    if (signedOutIn.has(sessionId)) return 'I’m signed in again.';
    signedOutIn.add(sessionId);
    write('signed-out.json', [provider]);
    return turn.fail({ code: 'not_signed_in', message: 'Not signed in.', retryable: true });
  },
  async 'go wrong'(turn) {
    step(turn, 'execute', 'Ran npm run build', 'failed');
    return turn.fail({ code: 'agent_error', message: 'The agent ended with `exit 1`.', retryable: true });
  },
  async 'hit the limit'(turn) {
    const resetsAt = Date.now() + LIMIT_MS;
    const notice = { code: 'usage_limit', text: 'Usage limit reached', resetsAt } as const;
    turn.show({ id: 'limit', type: 'notice', status: 'failed', notice });
    turn.reachLimit(resetsAt);
    return turn.fail({ code: 'usage_limit', message: notice.text, retryable: true });
  },
  'take your time'(turn) {
    turn.say('I’ll first see how the tables are put together.');
    step(turn, 'read', 'Read data/harbours.csv');
    step(turn, 'search', 'Searched for “high water”');
    step(turn, 'other', 'Asked a helper to compare the harbours', 'completed');
    for (const harbour of ['Almvik', 'Nordhavn'])
      step(
        turn,
        'fetch',
        `Fetched tides.example/${harbour}`,
        'completed',
        'Asked a helper to compare the harbours',
      );
    turn.say('The times are kept without a date, so a week’s table has to be worked out day by day.');
    const entries = [
      { content: 'Read the tables', status: 'completed' },
      { content: 'Work out the week', status: 'in_progress' },
      { content: 'Write it down', status: 'pending' },
    ] as const;
    turn.show({ id: 'plan', type: 'plan', status: 'in_progress', plan: { entries: [...entries] } });
    step(turn, 'execute', 'Running ./tides --week', 'in_progress');
    return new Promise(() => {});
  },
};

export function sideScene(text: string): Scene | undefined {
  return Object.entries(SCENES).find(([words]) => new RegExp(`\\b${words}\\b`, 'i').test(text))?.[1];
}

/** Nothing is really run. */
function running(asking: Asking): Scene {
  return async (turn) => {
    if (!(await turn.allows(asking))) return 'I didn’t run it.';
    step(turn, 'execute', `Ran ${asking.payload}`);
    return 'It ran without a fault.';
  };
}

/** A step's title is its id too. */
function step(
  turn: Turn,
  toolKind: ToolKind,
  title: string,
  status: ItemStatus = 'completed',
  parentId?: string,
) {
  turn.show({ id: title, parentId, type: 'tool', status, tool: { toolKind, title, folder: '' } });
}
