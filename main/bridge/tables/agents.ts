/*
 * Declares what a page can ask about agents, their conversations, plans, folders and computers. A
 * page takes its first picture from `getStatus` and the conversation lists, and the
 * `agents.onStatusChange` event later carries the same `AgentsView`. `createConversation`,
 * `startThread` and `startInFolder` are the ways to begin, and the session id then addresses the
 * conversation in most later calls. Work inside a conversation is addressed by session id and task
 * id together, while plans go by plan id and step id. Most folder changes answer with the whole
 * new list, so the page can redraw from the answer.
 */
import type { AcpAgent, AcpChange } from '../../agents/acp/acp-agent.ts';
import type { AgentsView } from '../../agents/computer/agents-status.ts';
import type { ComputerSession, OpenedSession } from '../../agents/computer/computer-session.ts';
import type { FolderOffer, ListedFolder } from '../../agents/folders/shared-folder.ts';
import type {
  AgentSendOptions,
  AgentSendOutcome,
  AnswerOutcome,
  StopOptions,
  StopOutcome,
} from '../../agents/messages/agent-send.ts';
import type { ConversationTools, ToolSwitch } from '../../agents/messages/agent-tools.ts';
import type {
  ChangeUndoResult,
  ReviewTargets,
  UndoOutcome,
  UndoPreview,
} from '../../agents/messages/change-undo.ts';
import type {
  ActiveChains,
  AgentOptions,
  PlanAgents,
  PlanApproved,
  PlanExclusions,
  PlanOptions,
} from '../../agents/messages/plan-record.ts';
import type { AgentConversation } from '../../agents/threads/agent-conversation.ts';
import type { ConversationNews } from '../../agents/threads/conversation-news.ts';
import type {
  CarriedTodo,
  ConversationStarted,
  HandOff,
  ThreadOptions,
  ThreadRequest,
} from '../../agents/threads/conversation-start.ts';
import type { AgentAnswer } from '../../conversation/events/agent-request.ts';
import type { ReviewTarget } from '../../conversation/events/review-target.ts';
import type { ChangeAction, OutputAction } from '../../conversation/files/agent-output.ts';
import type { ConversationAgent, ConversationProvider } from '../../conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { TovraConversation } from '../../conversation/threads/tovra.ts';
import type { FileCheck } from '../../files/file-check.ts';
import type { OutputInfos, OutputPlace, PreparedOutput } from '../../files/output-info.ts';
import type { ReadState } from '../../library/records/library-session.ts';
import type { Anchor } from '../../shell/windows/window-records.ts';
import type { PackedChanges } from '../rows-crossing.ts';
import { request } from './operation.ts';

/**
 * Arguments go by position, so a skipped optional one needs `undefined` in its place:
 * `openChange(sessionId, path, undefined, action)` gives an action without `'fail'`, and the count
 * stays 4. The two plan approvals are not interchangeable: `approvePlan` has `remember` third,
 * options fourth and agents fifth, whereas `approvePlanWithAgents` requires the agents third and
 * has options fourth. `keepFollowing` takes a session id, but `keepFollowingThread` takes a whole
 * `ComputerSession`. `stop` is the one entry here that sets `mayEndEarly`. `conversationChanges`
 * compares editions of the list, while `getConversationNews` compares the revision held of a
 * single conversation.
 */
export const agents = {
  getStatus: request<() => AgentsView>(0),
  refresh: request<() => AgentsView>(0),
  refreshUsage: request<() => void>(0),

  listConversations: request<() => AgentConversationRow[]>(0),
  /** The same, as far as it differs from the edition that the page has. */
  conversationChanges: request<(edition?: number) => PackedChanges<AgentConversationRow>>(1),
  getConversation:
    request<(sessionId: string) => AgentConversation | (TovraConversation & ReadState) | null>(1),
  getConversationNews: request<(sessionId: string, heldRevision: number) => ConversationNews>(2),
  setOptions: request<(sessionId: string, change: AgentOptions) => void>(2),
  moveToFolder: request<(sessionId: string, folderId: string) => string>(2),
  openInApp: request<(sessionId: string) => void>(1),
  warm: request<(sessionId: string) => void>(1),

  listComputerSessions: request<(deviceId: string) => ComputerSession[]>(1),
  openComputerSession: request<(session: OpenedSession) => { sessionId: string }>(1),
  readComputerThread: request<(session: ComputerSession) => AgentConversation>(1),
  refreshHistory: request<(sessionId: string) => string>(1),
  keepFollowing: request<(sessionId: string) => void>(1),
  keepFollowingThread: request<(session: ComputerSession) => void>(1),

  send: request<(sessionId: string, text: string, options?: AgentSendOptions) => AgentSendOutcome>(3),
  retry: request<(sessionId: string, taskId: string) => void>(2),
  stop: request<(sessionId: string, taskId: string, options?: StopOptions) => StopOutcome>(3, {
    mayEndEarly: true,
  }),
  remind: request<(sessionId: string, taskId: string) => void>(2),
  tryNow: request<(sessionId: string, taskId: string) => void>(2),
  stopBackground: request<(sessionId: string, taskId: string) => boolean>(2),
  redeliver: request<(sessionId: string, taskId: string) => void>(2),
  revokeGrant: request<(grantId: string) => boolean>(1),
  /** None where the computer can't tell beforehand. */
  previewUndo: request<(sessionId: string, taskId: string) => UndoPreview | null>(2),
  undo: request<(sessionId: string, taskId: string, scope?: string) => UndoOutcome>(3),
  undoChange: request<(sessionId: string, deviceId: string, checkpointId: string) => ChangeUndoResult>(3),
  openChange: request<(sessionId: string, path: string, missing?: 'fail', action?: ChangeAction) => void>(4),
  review: request<(sessionId: string, target: ReviewTarget) => void>(2),
  reviewTargets: request<(sessionId: string) => ReviewTargets>(1),
  listTools: request<(sessionId: string) => ConversationTools>(1),
  setTool:
    request<(sessionId: string, kind: ToolSwitch, name: string, enabled: boolean) => ConversationTools>(4),
  /** `own`: the request is the product AI's, not an agent's. */
  answer:
    request<(sessionId: string, requestId: string, answer: AgentAnswer, own?: boolean) => AnswerOutcome>(4),

  attachments: {
    pick: request<(destination?: 'noriva') => FileCheck[]>(1),
    check: request<(paths: string[], destination?: 'noriva') => FileCheck[]>(2),
    thumbnail: request<(sessionId: string, attachmentId: string) => string | null>(2),
    preview: request<(sessionId: string, attachmentId: string) => void>(2),
  },
  outputs: {
    info: request<(sessionId: string, outputIds: string[]) => OutputInfos>(2),
    prepare: request<(sessionId: string, outputId: string) => PreparedOutput>(2),
    thumbnail: request<(sessionId: string, outputId: string) => string | null>(2),
    stepThumbnail: request<(sessionId: string, path: string) => string | null>(2),
    act: request<(sessionId: string, outputId: string, action: OutputAction, at?: Anchor) => void>(4),
    opened: request<(sessionId: string, outputId: string, place: OutputPlace) => void>(3),
    revealOutside: request<(taskId: string) => void>(1),
  },

  approvePlan:
    request<
      (
        planId: string,
        exclusions: PlanExclusions,
        remember?: boolean,
        options?: PlanOptions,
        agents?: PlanAgents<ConversationAgent>,
      ) => PlanApproved
    >(5),
  approvePlanWithAgents:
    request<
      (
        planId: string,
        exclusions: PlanExclusions,
        agents: PlanAgents<ConversationAgent>,
        options?: PlanOptions,
      ) => PlanApproved
    >(4),
  runPlanStep: request<(planId: string, stepId: string, agent?: ConversationAgent) => void>(3),
  stopPlan: request<(planId: string) => void>(1),
  continueChain: request<(cause: string, messageId: string, sourceSessionId: string) => void>(3),
  activeChains: request<(sessionId: string) => ActiveChains>(1),
  stopChain: request<(cause: string) => void>(1),

  createConversation:
    request<
      (
        provider: ConversationProvider,
        handOff?: HandOff,
        todo?: CarriedTodo,
        deviceId?: string,
        thread?: ThreadOptions,
      ) => ConversationStarted
    >(5),
  startThread: request<(thread: ThreadRequest) => ConversationStarted>(1),
  /** Without a folder the user is asked for one, and may choose none. */
  startInFolder:
    request<(provider: ConversationAgent, folder: string | null) => ConversationStarted | null>(2),

  connectThisMac: request<() => void>(0),
  removeThisMac: request<() => void>(0),
  removeMac: request<(deviceId: string) => void>(1),
  renameMac: request<(deviceId: string, name: string) => void>(2),
  listFolders: request<() => ListedFolder[]>(0),
  /** None when the user chose no folder. */
  addFolder: request<() => ListedFolder[] | null>(0),
  usualFolders: request<() => FolderOffer[]>(0),
  useUsualFolder: request<(path: string) => ListedFolder[]>(1),
  removeFolder: request<(path: string) => ListedFolder[]>(1),
  setDefaultFolder: request<(path: string) => ListedFolder[]>(1),
  renameFolder: request<(path: string, label: string) => ListedFolder[]>(2),
  setPaused: request<(provider: ConversationProvider, paused: boolean) => void>(2),
  listAcp: request<() => AcpAgent[]>(0),
  addAcp: request<(agent: AcpAgent) => AcpChange>(1),
  removeAcp: request<(name: string) => AcpChange>(1),
  /** False when the user gave up. */
  signIn: request<(provider: ConversationAgent) => boolean>(1),
  cancelSignIn: request<() => void>(0),
  lookAgain: request<(provider: ConversationAgent) => void>(1),
};
