/** Conversations with the agents on the user's computers, and with Tovra. */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type {
  AgentMessage,
  NewAgentConversation,
} from '../../../../main/account/back-end/agent-conversations.ts';
import type { ComputerRecord } from '../../../../main/account/back-end/computers.ts';
import type { ConversationTools } from '../../../../main/agents/messages/agent-tools.ts';
import { listOf, recordOf, type StoredRecord, textOf } from '../../../../main/base/values/stored-values.ts';
import { turnMetadata } from '../../../../main/conversation/events/session-event.ts';
import { daemonOf } from '../../daemons/daemon-links.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { changeTodo } from '../library/todos.ts';
import { madeOnce } from '../rows.ts';
import { withQuotedWords } from '../sessions/events.ts';
import { addSession, changeState, nameByWords, type StoredSession } from '../sessions/sessions.ts';
import { changedFiles, changeTurn, startTurn, steer, turnEvent } from './agent-turns.ts';
import { computerOf } from './computers.ts';

/**
 * Tells a steered message from a started turn in the result of madeOnce. startTurn returns a
 * random UUID as the task's id, so the two can't be confused.
 */
const STEERED = 'steered';

export const agentConversationsRoutes = {
  'POST /agents/desktop/conversations': (call) => {
    const { clientRequestId, providerThreadId } = call.body;
    // The client's own request id comes first, then the provider's thread. With neither, a random
    // key matches no earlier one, so every such request starts a conversation.
    const key = `conversation ${clientRequestId ?? providerThreadId ?? randomUUID()}`;
    return { sessionId: madeOnce(call, key, () => startConversation(call, call.body).id) };
  },
  'PATCH /agents/desktop/conversations/{sessionId}': (call) => {
    const { id, state } = conversationOf(call, call.path.sessionId);
    // The body's fields win over the stored ones, and whatever it leaves out, such as the provider
    // or the device, stays as it was.
    const agent = { ...recordOf(state.agent), ...call.body };
    changeState(call, id, { agent });
    return { model: textOf(agent.model) ?? null, effort: textOf(agent.effort) ?? null };
  },

  'POST /agents/desktop/conversations/{sessionId}/messages': (call) => {
    const { id, title, state } = conversationOf(call, call.path.sessionId);
    const { clientMessageId, text, interject, mode } = call.body;
    if (title === nameOf(textOf(recordOf(state.agent).provider) ?? '')) nameByWords(call, id, text);
    // One message may go to several conversations.
    const outcome = madeOnce(call, `message ${clientMessageId} to ${id}`, () =>
      interject && steer(call, id, text, clientMessageId)
        ? STEERED
        : startTurn(call, id, { text, clientMessageId, mode, carried: carriedBy(call, call.body) }),
    );
    return { steered: outcome === STEERED };
  },
  'POST /agents/desktop/conversations/{sessionId}/attachments': async (call) => {
    // Only the size of the body is kept, not its content. The row goes to the account rather than
    // to the conversation, and carriedBy later finds it there by id.
    const bytes = (await call.request.arrayBuffer()).byteLength;
    // Sixteen random bytes give 22 characters of base64url, so an id has 26 with its prefix.
    const id = `att_${randomBytes(16).toString('base64url')}`;
    const mime = call.request.headers.get('content-type') ?? '';
    call.account.attachments.push({ id, name: call.query.name, mime, bytes });
    return { id };
  },
  /** A conversation can't change its folder: it goes on in a new one. */
  'POST /agents/desktop/conversations/{sessionId}/move': (call) => {
    const { title, state } = conversationOf(call, call.path.sessionId);
    const { provider, deviceId } = recordOf(state.agent);
    const { workspaceId, clientMessageId, text } = call.body;
    // Creating the conversation and starting its first turn share one callback and one key, so the
    // returned sessionId stands for both. The provider, device and title come from the old
    // conversation, and only the folder is new.
    const sessionId = madeOnce(call, `message ${clientMessageId}`, () => {
      const start = {
        provider: textOf(provider) ?? '',
        deviceId: textOf(deviceId) ?? '',
        workspaceId,
        title,
      };
      const { id } = startConversation(call, start);
      startTurn(call, id, { text, clientMessageId });
      return id;
    });
    return { sessionId };
  },

  'POST /agents/desktop/conversations/{sessionId}/review': (call) => {
    const { id } = conversationOf(call, call.path.sessionId);
    const { clientMessageId, target } = call.body;
    // The copied target is an object even when it has no fields. That matters because startTurn
    // takes any review other than undefined as the sign to show the steps of a review.
    madeOnce(call, `message ${clientMessageId}`, () =>
      startTurn(call, id, { text: 'Review', clientMessageId, review: { ...target } }),
    );
    return {};
  },
  'GET /agents/desktop/conversations/{sessionId}/review/targets': (call) => {
    // Called for its refusals alone: 404 for an unknown conversation, 409 for a computer that is
    // offline. The answer itself is the same for every conversation.
    onlineComputerOf(call, call.path.sessionId);
    return {
      base: 'main',
      branches: ['export-csv', 'main', 'release/2.4'],
      commits: [
        { sha: '8c1d0e4', title: 'Quote fields that hold a comma' },
        { sha: '51f7ab2', title: 'Write the header row once' },
        { sha: 'e09c3d7', title: 'Add the export button' },
      ],
    };
  },
  'POST /agents/desktop/conversations/{sessionId}/background/stop': (call) => {
    const { id, state } = conversationOf(call, call.path.sessionId);
    const agent = recordOf(state.agent);
    const isStopped = (task: unknown) => call.body.taskIds.includes(textOf(recordOf(task).taskId) ?? '');
    const background = listOf(agent.background);
    const endedAt = call.stamp();
    daemonOf(call.account, id)?.tell({ type: 'stop-background', taskIds: call.body.taskIds });
    // Ended tasks move from background to backgroundEnds with a shared end time. With tasks a and
    // b running and a request for a and x, only a moves and stopping is [a]; x is passed over.
    const ended = background.filter(isStopped).map((task) => ({ ...recordOf(task), cause: 'user', endedAt }));
    // The agent is written back whole, so its other fields have to be spread in first or the
    // provider, device and folder would be lost.
    changeState(call, id, {
      agent: {
        ...agent,
        background: background.filter((task) => !isStopped(task)),
        backgroundEnds: [...listOf(agent.backgroundEnds), ...ended],
      },
    });
    return { stopping: ended.flatMap((task) => textOf(recordOf(task).taskId) ?? []) };
  },

  'POST /agents/desktop/conversations/{sessionId}/undo/preview': (call) => {
    onlineComputerOf(call, call.path.sessionId);
    return undoOf(call, call.body.taskId);
  },
  'POST /agents/desktop/conversations/{sessionId}/undo': async (call) => {
    onlineComputerOf(call, call.path.sessionId);
    const { taskId, scope } = call.body;
    // Any open turn blocks the undo, also one that is queued and has not begun.
    if (call.account.turns.some(({ sessionId }) => sessionId === call.path.sessionId)) {
      throw new Refusal(409, 'conversation_busy');
    }
    // Counts anew instead of relying on the preview. If the client sends the scope it was shown
    // and the items or the count have changed since, the next line refuses before any file is
    // touched.
    const undo = await undoOf(call, taskId);
    if (scope !== undefined && scope !== undo.scope) throw new Refusal(409, 'undo_scope_changed');
    // The flag restore makes the daemon put files back; undoOf asks without it, just to count.
    // This comes before the turn is marked, so a failure here leaves the turn open to another
    // undo.
    await daemonOf(call.account, call.path.sessionId)?.undo({ taskId, restore: true });
    // The undone mark is what makes undoOf refuse the same task from then on.
    changeTurn(call, taskId, { undone: { files: undo.tasks[0]?.restore, at: call.stamp() } });
    return {};
  },

  'GET /agents/desktop/conversations/{sessionId}/tools': (call) => {
    onlineComputerOf(call, call.path.sessionId);
    return { ...toolsOf(call, call.path.sessionId) };
  },
  'PUT /agents/desktop/conversations/{sessionId}/tools/{kind}/{name}': (call) => {
    const { sessionId, kind, name } = call.path;
    onlineComputerOf(call, sessionId);
    // Either the conversation's stored tools or a fresh copy of the defaults. A fresh copy belongs
    // to nobody yet, so the change below lasts only because the tools are assigned to the account
    // afterwards.
    const tools = toolsOf(call, sessionId);
    const tool = [...(kind === 'mcp' ? tools.mcp : tools.skills)].find((each) => each.name === name);
    if (!tool) throw new Refusal(404, 'tool_not_found');
    tool.enabled = call.body.enabled;
    call.account.tools[sessionId] = tools;
    return { ...tools };
  },

  'POST /agents/desktop/conversations/{sessionId}/history': (call) => {
    const { state } = conversationOf(call, call.path.sessionId);
    const { online } = computerOf(call, textOf(recordOf(state.agent).deviceId));
    return { status: online ? 'read' : 'offline' };
  },
  'POST /agents/desktop/conversations/{sessionId}/warm': (call) => {
    conversationOf(call, call.path.sessionId);
  },

  'POST /agents/tovra/conversations': (call) => {
    if (!call.account.tovra.isPaired) throw new Refusal(409, 'tovra_unavailable');
    const agent = { provider: 'tovra', todoId: call.body.todo?.id };
    const title = call.body.todo?.title ?? 'Tovra';
    return { sessionId: addSession(call, { title, sessionType: 'chat', state: { agent } }).id };
  },
} satisfies Partial<Routes>;

export function startConversation(call: Asked, start: NewAgentConversation): StoredSession {
  const { provider, deviceId, workspaceId, todo, todoId = todo?.id, title = todo?.title } = start;
  const { providerThreadId, parentThreadId, parent, startedAt, id } = start;
  const { workspaces = [], ...computer } = computerOf(call, deviceId);
  if (!computer.deviceId) throw new Refusal(404, 'no_device');
  // A named folder must exist, else 404. Without a name the default folder is taken, or the only
  // one there is. Two folders with no default among them lead to 409, as the user has to choose.
  const workspace = workspaceId
    ? workspaces.find((folder) => folder.id === workspaceId)
    : (workspaces.find((folder) => folder.default) ?? (workspaces.length === 1 ? workspaces[0] : undefined));
  if (!workspace)
    throw new Refusal(workspaceId ? 404 : 409, workspaceId ? 'workspace_not_found' : 'workspace_required');

  const parentId = textOf(parent);
  // Takes over the parent's root, or the parent itself when that has none. If A starts B and B
  // starts C, B has root A, and C finds it through B. A conversation without a parent has no root.
  const root = call.account.sessions.find((session) => session.id === parentId)?.state.root ?? parentId;
  const { id: folder, label } = workspace;
  const session = addSession(call, {
    ...(id && { id }),
    title: title ?? nameOf(provider),
    sessionType: 'chat',
    state: {
      agent: {
        provider,
        deviceId,
        workspace: { id: folder, label },
        todoId,
        providerThreadId,
        parentThreadId,
      },
      startedAt,
      parent: parentId,
      root,
    },
  });
  if (todoId && call.account.todos.some((each) => each.id === todoId))
    changeTodo(call, todoId, { executionSessionId: session.id });
  return session;
}

/**
 * Makes the default title: "acp:helper" becomes "Helper". The messages route compares titles with
 * this result, so a change here also decides which conversations are still renamed.
 */
function nameOf(provider: string): string {
  const name = provider.replace(/^acp:/, '');
  return name.charAt(0).toUpperCase() + name.slice(1);
}

/**
 * A session without agent state counts as not found, so ordinary sessions can't be reached through
 * these routes.
 */
function conversationOf(asked: Asked, sessionId: string): StoredSession {
  const session = asked.account.sessions.find(({ id }) => id === sessionId);
  if (!session?.state.agent) throw new Refusal(404, 'conversation_not_found');
  return session;
}

/**
 * Adds to conversationOf the demand that the computer is online, for routes that would need the
 * computer itself.
 */
function onlineComputerOf(asked: Asked, sessionId: string): ComputerRecord {
  const { deviceId } = recordOf(conversationOf(asked, sessionId).state.agent);
  const computer = computerOf(asked, textOf(deviceId));
  if (!computer.online) throw new Refusal(409, 'device_offline');
  return computer;
}

/** What a message brings along, in the form of the log. */
function carriedBy(asked: Asked, message: AgentMessage): StoredRecord {
  const { account } = asked;
  const { attachmentIds = [], brief, replyTo, sources, composition, sourceSessionId } = message;
  // Only the context parts of a composition name attachments; other parts add nothing.
  const composedIds = composition?.parts.flatMap((part) => (part.kind === 'context' ? part.id : [])) ?? [];
  // Filtering the account's list drops unknown ids, lists an attachment once even if it is named
  // twice, and keeps the account's order instead of the message's.
  const attachments = account.attachments.filter(({ id }) => [...attachmentIds, ...composedIds].includes(id));
  const title = account.todos.find(({ id }) => id === message.todo?.id)?.title;
  // The stored title is only a fallback, since the message's own fields are spread over it.
  const todo = message.todo && { title, ...message.todo };
  const envelope = sourceSessionId && { authorKind: 'user', source: sourceSessionId };
  return {
    attachments,
    brief,
    replyTo,
    todo,
    sources,
    composition: withQuotedWords(asked, composition),
    ...Object(envelope),
  };
}

/** What an undo of a task would put back. The scope names exactly that, so that a later undo can't cover more. */
async function undoOf(call: Asked, taskId: string) {
  const { sessionId, event } = turnEvent(call, taskId);
  const turn = recordOf(turnMetadata(event));
  if (turn.undone) throw new Refusal(409, 'already_undone');
  // Without a daemon the count comes from the diffs in the turn's log, and nothing is skipped.
  const counted = await daemonOf(call.account, sessionId)?.undo({ taskId });
  const { restore, skip } = counted ?? { restore: changedFiles(turn.items), skip: 0 };
  // Files that would be skipped are enough to go on: restore 0 with skip 2 passes, and only 0 and
  // 0 is refused.
  if (restore + skip === 0) throw new Refusal(409, 'nothing_to_undo');
  // The same items and restore count give the same 16 hex digits, so preview and undo agree as
  // long as neither changes. The skip count is not part of it.
  const scope = createHash('sha256')
    .update(JSON.stringify([turn.items, restore]))
    .digest('hex')
    .slice(0, 16);
  return { scope, tasks: [{ taskId, restore, skip }] };
}

function toolsOf({ account }: Asked, sessionId: string): ConversationTools {
  // The copy keeps a switch made in one conversation from changing the defaults for all others.
  return account.tools[sessionId] ?? structuredClone(TOOLS);
}

const TOOLS: ConversationTools = {
  mcp: [
    { name: 'playwright', enabled: true, toggleable: true, status: 'connected', tools: 21 },
    { name: 'linear', enabled: true, toggleable: true, status: 'needs_auth' },
    {
      name: 'house-style',
      enabled: true,
      toggleable: false,
      scope: 'project',
      status: 'connected',
      tools: 2,
    },
  ],
  skills: [
    { name: 'release-notes', description: 'Writes release notes from merged pull requests', enabled: true },
    { name: 'csv-import', description: 'Reads exports of the old system', enabled: false },
  ],
  skillsToggleable: true,
  commands: [
    { name: 'compact', description: 'Shorten the conversation so far', hint: '[what to keep]' },
    { name: 'review', description: 'Look over the changes' },
  ],
  noriva: { available: true, tools: [{ name: 'noriva_search' }, { name: 'noriva_get' }] },
};
