/** Scenes that leave something behind: work for an agent, a plan or a proposal to decide on, a file. */
import { randomUUID } from 'node:crypto';
import { recordOf } from '../../../main/base/values/stored-values.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { handOffToClaude } from '../accounts/mika/reply-facts.ts';
import { startConversation } from '../back-end/agents/agent-conversations.ts';
import { startTurn } from '../back-end/agents/agent-turns.ts';
import type { Asked } from '../back-end/call.ts';
import { putRow } from '../back-end/rows.ts';
import { changeState } from '../back-end/sessions/sessions.ts';
import { isPaired, linksOf } from '../daemons/daemon-links.ts';
import type { Answer, Cue } from './scenes.ts';

const OK = { status: 'ok' };
/**
 * An ordinary reply and not a failure, so the task is completed.
 */
const NO_COMPUTER = {
  reply: 'None of your computers is online with a shared folder, so no agent can do that now.',
};

/**
 * The place is looked up first, so without a computer no conversation is begun. Otherwise a real
 * one starts, with this chat as its parent, and the reply carries a receipt that points to it.
 */
export function handOff({ asked, task }: Cue, goal: string): Answer {
  const place = placeToWork(asked);
  if (!place) return NO_COMPUTER;
  const { deviceId, workspaceId, mac, folder } = place;
  const { id, state } = startConversation(asked, {
    provider: 'claude',
    deviceId,
    workspaceId,
    title: goal,
    parent: task.sessionId,
  });
  // Links the agent's conversation back to this chat. The fields that `startConversation` has set
  // are spread in, so that they are kept.
  changeState(asked, id, { agent: { ...recordOf(state.agent), chatSessionId: task.sessionId } });
  startTurn(asked, id, { text: goal, clientMessageId: randomUUID() });
  // These and the brief come after the spread of `handOffToClaude`, so they win over fields of the
  // same name there.
  const slots = {
    target: { kind: 'text', text: `Claude on ${mac}` },
    description: { kind: 'text', text: goal },
  };
  return {
    steps: [{ tool: 'delegate_to_agent', args: { agent: 'Claude', task: goal }, result: OK }],
    reply: `Claude is on it, in the folder **${folder}**.`,
    facts: { actionReceipts: [{ ...handOffToClaude(id), slots, handoffBrief: briefFor(goal) }] },
  };
}

/**
 * For “the export” the steps are “Work out the export”, “Build the export” and “Review the
 * export”.
 */
export function proposePlan(cue: Cue, topic: string): Answer {
  return planOf(cue, `Plan for ${topic}`, [`Work out ${topic}`, `Build ${topic}`, `Review ${topic}`]);
}

/** The user's own steps, in whose words the scripted agent finds its cues. */
export function proposeSteps(cue: Cue, steps: string): Answer {
  // “run the tests, then deploy it” gives “Run the tests” and “Deploy it”. Without a “then” there
  // is one step, which `planOf` turns into a question.
  const titles = steps.split(/,? then /i).map((title) => title.charAt(0).toUpperCase() + title.slice(1));
  return planOf(cue, titles.join(', '), titles);
}

/** Claude and Codex take turns. A single step is asked about. */
function planOf({ asked, task }: Cue, title: string, titles: string[]): Answer {
  const place = placeToWork(asked);
  if (!place) return NO_COMPUTER;
  const { deviceId, workspaceId, mac, folder } = place;
  const isAsk = titles.length === 1;
  // Each step waits for the one before. Of three, s1 goes to Claude, s2 to Codex after s1, and s3
  // to Claude after s2.
  const steps = titles.map((title, index) => ({
    id: `s${index + 1}`,
    provider: index % 2 === 0 ? 'claude' : 'codex',
    title,
    deviceId,
    after: index > 0 ? `s${index}` : undefined,
  }));
  // The plan is stored as proposed with all its steps pending, and nothing is started here.
  // `limits` is keyed by the step ids, so they must be the same ids as in `steps`.
  const { id: planId } = putRow(asked.account.plans, {
    id: randomUUID(),
    sessionId: task.sessionId,
    status: 'proposed',
    title,
    createdAt: asked.stamp(),
    workspaceId,
    agentChange: true,
    ask: isAsk ? { goal: title, folder } : undefined,
    steps: steps.map((step) => ({ ...step, status: 'pending' })),
    limits: Object.fromEntries(steps.map(({ id, title }) => [id, briefFor(title).limits])),
  });
  // The same steps as the card shows them: the title is called `text` here, and the agent's name,
  // the computer, the folder and the brief are added. `planId` leads from the card to the stored
  // plan.
  const shown = steps.map(({ title, ...step }) => ({
    ...step,
    agent: providerName(step.provider),
    basis: 'recommendation',
    mac,
    folder,
    text: title,
    brief: briefFor(title),
  }));
  return {
    steps: [{ tool: 'plan_agent_tasks', args: {}, result: OK }],
    reply: `${isAsk ? 'Claude could do that' : 'Each step follows the one before'}. Nothing starts until you say so.`,
    facts: { agentPlan: [{ version: 1, planId, ask: isAsk, steps: shown }] },
  };
}

export function proposeWork({ asked, task }: Cue): Answer {
  // Each to-do that qualifies makes a group of one row, so two from the same meeting give two
  // groups.
  const groups = asked.account.todos.flatMap(({ id, metadata, sourceSessionId }) => {
    const proposal = recordOf(metadata.proposal);
    const meeting = asked.account.sessions.find((session) => session.id === sourceSessionId);
    // Left out are to-dos without a proposal, those whose proposal was started or dismissed, and
    // those whose meeting isn't in the account.
    if (!proposal.id || proposal.started_at || proposal.dismissed_at || !meeting) return [];
    const rows = [{ proposal_id: proposal.id, item_id: id }];
    return { session_id: meeting.id, title: meeting.title, started_at: meeting.createTime, rows };
  });
  if (groups.length === 0) return { reply: 'I have nothing to propose at the moment.' };
  const card = { version: 1, kind: 'proposal', point: 'needs_you', title: 'Work from your meetings' };
  return {
    reply: 'This came up in your meetings, and I could take it over.',
    facts: {
      workCard: { ...card, runSessionId: task.sessionId, at: asked.stamp(), proposal: { v: 1, groups } },
    },
  };
}

export function writeFile({ asked }: Cue, topic: string): Answer {
  // Only letters, digits and spaces of the topic remain, cut to 60 characters: “the v2.1 release”
  // gives “About the v21 release.md”. The heading in the file keeps the topic as it was written.
  const filename = `About ${topic.replace(/[^\p{L}\p{N} ]/gu, '').slice(0, 60)}.md`;
  // Made before the row, because `size` counts bytes, and a letter outside ASCII takes more than
  // one.
  const bytes = Buffer.from(`# About ${topic}\n\nThe stand-in for Noriva AI wrote this file.\n`);
  const time = asked.stamp();
  const { id: fileId, mimeType } = putRow(asked.account.files, {
    id: randomUUID(),
    name: filename,
    mimeType: 'text/markdown',
    size: bytes.length,
    createTime: time,
    updateTime: time,
    ownerUserId: asked.person.id,
    directoryPath: '/',
    metadata: { versionId: randomUUID() },
  });
  // The row and the contents are kept apart and belong together by this id.
  asked.contents.write(fileId, bytes);
  return {
    steps: [{ tool: 'write_file', args: { filename }, result: OK }],
    reply: 'Here it is.',
    facts: { artifacts: [{ fileId, filename, mimeType, version: 1 }] },
  };
}

/** A change to a file on this computer that can be undone: a line in the list of the daemon's example project. */
export function jotDown({ asked: { account } }: Cue, words: string): Answer {
  // Takes the first linked daemon, whatever `placeToWork` would choose. The empty default lets an
  // account without links end in `NO_COMPUTER` instead of throwing.
  const [[deviceId, daemon] = []] = linksOf(account);
  if (!daemon) return NO_COMPUTER;
  const checkpoint = { id: randomUUID(), path: 'docs/TODO.md' };
  const { id, path } = checkpoint;
  // Recorded before the daemon is told, under the same id, which the result of the step carries
  // too.
  account.checkpoints = [...account.checkpoints, checkpoint];
  daemon.tell({ type: 'add-line', checkpointId: id, path, line: `- [ ] ${words}` });
  const result = { ...OK, path, folder: 'tide-tables', device_id: deviceId, checkpoint: id };
  return {
    steps: [{ tool: 'computer_files', args: { action: 'edit', path }, result }],
    reply: 'It’s in the list.',
  };
}

/** Best on a computer that is really there: the others of the example account are only played. */
function placeToWork({ account }: Asked) {
  // A computer without a shared folder doesn't count, even if it is online.
  const ready = account.computers.filter(({ online, workspaces }) => online && workspaces?.length);
  const computer = ready.find(isPaired) ?? ready[0];
  // Falls back to the computer's first folder if the example project isn't shared there.
  const workspace = computer?.workspaces?.find(isExample) ?? computer?.workspaces?.[0];
  // Callers must check for `undefined`. It also covers a computer that has no device id.
  if (!computer?.deviceId || !workspace) return undefined;
  return {
    deviceId: computer.deviceId,
    mac: computer.name,
    workspaceId: workspace.id,
    folder: workspace.label,
  };
}

/** The one folder in which the scripted agent does what it is asked. */
function isExample({ label }: { label?: string }): boolean {
  return label === 'tide-tables';
}

/**
 * Only the goal differs from one brief to the next. `planOf` stores just the limits with the plan
 * and shows the whole brief on the card.
 */
function briefFor(goal: string) {
  const limits = [{ id: 'l1', text: 'Delete nothing.' }];
  return { version: 1, goal, facts: [], limits, done: 'The tests pass.', shortened: false };
}
