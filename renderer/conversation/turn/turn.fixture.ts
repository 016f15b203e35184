import type { AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { ToolItem } from '../../../main/conversation/events/turn-item.ts';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';

export function aTurn(fields: Partial<AgentTurn> = {}): AgentTurn {
  return { taskId: 'task', provider: 'claude', status: 'completed', items: [], text: '', ...fields };
}

export function aTool(id: string, fields: Partial<ToolItem> = {}): ToolItem {
  return { id, type: 'tool', status: 'completed', tool: { toolKind: 'read', title: id }, ...fields };
}

/** Without a count it only names the file. */
export function anEdit(path: string, added?: number): ToolItem {
  const content = added === undefined ? [] : [{ diff: { path, diff: '', added, removed: 1 } }];
  return aTool(path, { tool: { toolKind: 'edit', title: `Edited ${path}`, locations: [path], content } });
}

export function anOutput(id: string, path: string, fields: Partial<AgentOutput> = {}) {
  const name = path.slice(path.lastIndexOf('/') + 1);
  const output: AgentOutput = {
    id,
    name,
    path,
    mime: '',
    bytes: 1536,
    source: 'claude',
    origin: 'created',
    sha256: '',
    ...fields,
  };
  return { id, type: 'output', status: 'completed', output } as const;
}

export function aRequest(fields: Partial<AgentRequest> = {}): AgentRequest {
  const options = (['allow_once', 'allow_conversation', 'allow_rule', 'deny', 'choice'] as const).map(
    (kind) => ({ id: kind, kind, label: `Label of ${kind}` }),
  );
  return {
    id: 'request',
    conversationId: 'thread',
    kind: 'permission',
    title: 'May I?',
    payload: 'npm test',
    payloadHash: 'hash',
    options,
    ...fields,
  };
}
