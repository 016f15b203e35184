/** Scenes that leave something behind: work for an agent, a plan or a proposal to decide on, a file. */
import { randomUUID } from 'node:crypto';
import { recordOf } from '../../../main/base/values/stored-values.ts';
import { handOffToClaude } from '../accounts/mika/reply-facts.ts';
import { startConversation } from '../back-end/agents/agent-conversations.ts';
import { startTurn } from '../back-end/agents/agent-turns.ts';
import type { Asked } from '../back-end/call.ts';
import { putRow } from '../back-end/rows.ts';
import type { Answer, Cue } from './scenes.ts';

const OK = { status: 'ok' };
const NO_COMPUTER = {
  reply: 'None of your computers is online with a shared folder, so no agent can do that now.',
};

export function handOff({ asked, task }: Cue, goal: string): Answer {
  const place = placeToWork(asked);
  if (!place) return NO_COMPUTER;
  const { deviceId, workspaceId, mac, folder } = place;
  const { id } = startConversation(asked, {
    provider: 'claude',
    deviceId,
    workspaceId,
    title: goal,
    parent: task.sessionId,
  });
  startTurn(asked, id, { text: goal, clientMessageId: randomUUID() });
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

export function proposePlan({ asked, task }: Cue, topic: string): Answer {
  const place = placeToWork(asked);
  if (!place) return NO_COMPUTER;
  const { deviceId, mac, folder } = place;
  const steps = [
    { id: 's1', provider: 'claude', agent: 'Claude', title: `Work out ${topic}` },
    { id: 's2', provider: 'codex', agent: 'Codex', title: `Build ${topic}`, after: 's1' },
    { id: 's3', provider: 'claude', agent: 'Claude', title: `Review ${topic}`, after: 's2' },
  ];
  const { id: planId } = putRow(asked.account.plans, {
    id: randomUUID(),
    sessionId: task.sessionId,
    status: 'proposed',
    title: `Plan for ${topic}`,
    createdAt: asked.stamp(),
    agentChange: true,
    steps: steps.map(({ agent: _, ...step }) => ({ ...step, deviceId, status: 'proposed' })),
  });
  const shown = steps.map(({ title, ...step }) => ({
    ...step,
    deviceId,
    mac,
    folder,
    text: title,
    brief: briefFor(title),
  }));
  return {
    steps: [{ tool: 'plan_agent_tasks', args: {}, result: OK }],
    reply: 'Three steps, each after the one before. Nothing starts until you say so.',
    facts: { agentPlan: [{ version: 1, planId, steps: shown }] },
  };
}

export function proposeWork({ asked, task }: Cue): Answer {
  const groups = asked.account.todos.flatMap(({ id, metadata, sourceSessionId }) => {
    const proposal = recordOf(metadata.proposal);
    const meeting = asked.account.sessions.find((session) => session.id === sourceSessionId);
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
  const filename = `About ${topic.replace(/[^\p{L}\p{N} ]/gu, '').slice(0, 60)}.md`;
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
  asked.contents.write(fileId, bytes);
  return {
    steps: [{ tool: 'write_file', args: { filename }, result: OK }],
    reply: 'Here it is.',
    facts: { artifacts: [{ fileId, filename, mimeType, version: 1 }] },
  };
}

function placeToWork({ account }: Asked) {
  const computer = account.computers.find(({ online, workspaces }) => online && workspaces?.length);
  const [workspace] = computer?.workspaces ?? [];
  if (!computer?.deviceId || !workspace) return undefined;
  return {
    deviceId: computer.deviceId,
    mac: computer.name,
    workspaceId: workspace.id,
    folder: workspace.label,
  };
}

function briefFor(goal: string) {
  const limits = [{ id: 'l1', text: 'Delete nothing.' }];
  return { version: 1, goal, facts: [], limits, done: 'The tests pass.', shortened: false };
}
