/**
 * What the stand-in's agent does about a message. It reads the project and, once allowed to, ticks the message off in
 * its list of things to do. Some words make it do more:
 *
 *   "which"        it asks a question first          "report"   it writes a file as an output
 *   "watch"        it leaves a background task       "meeting <session id>"   it reads that meeting from the core
 */
import { randomBytes } from 'node:crypto';
import type { CoreAnswer } from '../../../main/agents/daemon/daemon-protocol.ts';
import { normalizeLine } from '../../../main/base/values/text.ts';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { ToolCall, TurnItem } from '../../../main/conversation/events/turn-item.ts';
import { isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { Task } from '../../services/daemons/daemon-wire.ts';
import { type Change, diffOf, textOfFile, withLine } from './example-project.ts';
import { sha256 } from './state.ts';

export type Asking = Pick<AgentRequest, 'kind' | 'title' | 'payload' | 'options' | 'questions'>;

/** What an agent can do in its turn. */
export interface Turn {
  show: (item: TurnItem) => void;
  ask: (asking: Asking) => Promise<AgentAnswer>;
  /** The user allowed edits for the whole conversation. */
  mayEdit: () => boolean;
  change: (change: Change) => void;
  watch: (folder: string) => void;
  readMeeting: (sessionId: string) => Promise<CoreAnswer>;
}

const TODO = 'docs/TODO.md';
const REPORT = 'reports/work.md';

const PLAN_OPTIONS: Asking['options'] = [
  { id: 'allow', label: 'Start', kind: 'allow_once' },
  { id: 'deny', label: 'Not now', kind: 'deny' },
];
const EDIT_OPTIONS: Asking['options'] = [
  { id: 'allow', label: 'Allow once', kind: 'allow_once' },
  { id: 'always', label: 'Allow in this conversation', kind: 'allow_conversation' },
  { id: 'deny', label: 'Don’t allow', kind: 'deny' },
];
const WHICH_HARBOUR: Asking = {
  kind: 'question',
  title: 'Which harbour is this for?',
  options: [],
  questions: [
    {
      id: 'harbour',
      header: 'Harbour',
      question: 'Which harbour is this for?',
      multiSelect: false,
      options: [{ label: 'Almvik' }, { label: 'Nordhavn' }],
    },
  ],
};

/** Answers its reply. */
export async function work({ text, mode, provider }: Task, turn: Turn): Promise<string> {
  let steps = 0;
  const did = (tool: ToolCall) =>
    turn.show({ id: `step-${++steps}`, type: 'tool', status: 'completed', tool: { ...tool, folder: '' } });
  const allows = async (asking: Asking) => {
    const answer = await turn.ask(asking);
    return 'optionId' in answer && answer.optionId !== 'deny';
  };
  function edit(change: Change): void {
    turn.change(change);
    const { path } = change;
    did({
      toolKind: 'edit',
      title: `Edited ${path}`,
      locations: [path],
      content: [{ diff: diffOf(change) }],
    });
  }

  const meeting = /\bmeeting (\S+)/i.exec(text)?.[1];
  if (meeting && /\d/.test(meeting))
    return `The computer says: ${JSON.stringify(await turn.readMeeting(meeting))}`;

  let job = normalizeLine(text) || 'Look into it';
  did({
    toolKind: 'read',
    title: 'Read README.md',
    locations: ['README.md'],
    content: [{ text: textOfFile('README.md') }],
  });
  if (/\bwhich\b/i.test(text)) {
    const answer = await turn.ask(WHICH_HARBOUR);
    if ('answers' in answer) job += ` (${answer.answers.harbour})`;
  }

  const line = `- [x] ${job}`;
  const asking: Asking =
    mode === 'plan'
      ? {
          kind: 'plan',
          title: 'Work by this plan?',
          payload: `1. ${job}\n2. Tick it off`,
          options: PLAN_OPTIONS,
        }
      : { kind: 'permission', title: `Edit ${TODO}?`, payload: `+${line}`, options: EDIT_OPTIONS };
  if ((mode === 'plan' || !turn.mayEdit()) && !(await allows(asking))) return 'I left everything as it is.';
  edit(withLine(TODO, line));

  if (/\breport\b/i.test(text)) {
    const change = withLine(REPORT, `- ${job}`);
    const id = `out_${randomBytes(16).toString('base64url')}`;
    edit(change);
    const output = {
      id,
      name: 'work.md',
      mime: 'text/markdown',
      bytes: Buffer.byteLength(change.after),
      source: isAcpProvider(provider) ? 'acp' : provider,
      origin: change.before === undefined ? 'created' : 'changed',
      path: REPORT,
      sha256: sha256(change.after),
      state: 'local',
    } as const;
    turn.show({ id, type: 'output', status: 'completed', output });
  }
  if (/\bwatch\b/i.test(text)) turn.watch('data');
  return `Done. I ticked it off in \`${TODO}\`.`;
}
