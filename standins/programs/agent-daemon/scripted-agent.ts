/**
 * What the stand-in's agent does about a message. It reads the project and, once allowed to, ticks the message off in
 * its list of things to do. Some words make it do more:
 *
 *   "which"        it asks a question first          "report"   it writes a file as an output
 *   "watch"        it leaves a background task       "meeting <session id>"   it reads that meeting from the core
 *   "plan first"   it asks with a plan, as in plan mode      "unknown harbour"   it mends the code too
 *
 * Other words make it do something else: see side-scenes.ts.
 */
import { randomBytes } from 'node:crypto';
import type { CoreAnswer } from '../../../main/agents/daemon/daemon-protocol.ts';
import { normalizeLine } from '../../../main/base/values/text.ts';
import type { AgentAnswer } from '../../../main/conversation/events/agent-request.ts';
import type { TurnError } from '../../../main/conversation/events/agent-turn.ts';
import type { ToolCall, TurnItem } from '../../../main/conversation/events/turn-item.ts';
import { isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { Task } from '../../services/daemons/daemon-wire.ts';
import { type Asking, leaveToEdit, planOf, WHICH_HARBOUR } from './askings.ts';
import { type Change, diffOf, textOfFile, withLine, withReplaced } from './example-project.ts';
import { sideScene } from './side-scenes.ts';
import { sha256 } from './state.ts';

/** What an agent can do in its turn. */
export interface Turn {
  show: (item: TurnItem) => void;
  /** Adds a paragraph to its reply. */
  say: (words: string) => void;
  ask: (asking: Asking) => Promise<AgentAnswer>;
  allows: (asking: Asking) => Promise<boolean>;
  /** The turn ends so. Answers its reply, which is none. */
  fail: (error: TurnError) => string;
  reachLimit: (resetsAt: number) => void;
  /** The user allowed edits for the whole conversation. */
  mayEdit: () => boolean;
  change: (change: Change) => void;
  watch: (folder: string) => void;
  readMeeting: (sessionId: string) => Promise<CoreAnswer>;
}

const TODO = 'docs/TODO.md';
const REPORT = 'reports/work.md';

/** Answers its reply. */
export async function work(task: Task, turn: Turn): Promise<string> {
  const { text, mode, provider } = task;
  let steps = 0;
  const did = (tool: ToolCall) =>
    turn.show({ id: `step-${++steps}`, type: 'tool', status: 'completed', tool: { ...tool, folder: '' } });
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

  const scene = sideScene(text);
  if (scene) return scene(turn, task);

  let job = normalizeLine(text.replace(/\n\nLimits: .*$/, '')) || 'Look into it';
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
  const plans = mode === 'plan' || /\bplan first\b/i.test(text);
  const asking = plans ? planOf(job) : leaveToEdit(TODO, line);
  if ((plans || !turn.mayEdit()) && !(await turn.allows(asking))) return 'I left everything as it is.';
  edit(withLine(TODO, line));

  if (/\bunknown harbour/i.test(text)) {
    const check = '  if (!harbour) throw new UnknownHarbour(name);\n  let { high } = harbour;';
    edit(withReplaced('src/tides.ts', '  let high = harbour.high;', check));
  }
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
