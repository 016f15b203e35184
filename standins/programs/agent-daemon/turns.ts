/** The turns that run on this computer: what they ask, what they were allowed for good, what they left running. */
import { randomUUID } from 'node:crypto';
import { type FSWatcher, watch } from 'node:fs';
import { join } from 'node:path';
import type { DaemonThread } from '../../../main/agents/daemon/daemon-protocol.ts';
import type { Grant } from '../../../main/agents/daemon/daemon-status.ts';
import {
  type AgentAnswer,
  type AgentRequest,
  answerFits,
  type RequestOutcome,
} from '../../../main/conversation/events/agent-request.ts';
import type { LocalTurn } from '../../../main/conversation/events/local-turns.ts';
import type { NoticeItem, TurnItem } from '../../../main/conversation/events/turn-item.ts';
import type { BackgroundTask } from '../../../main/conversation/threads/agent-info.ts';
import type { FromDaemon, Task, TurnReport } from '../../services/daemons/daemon-wire.ts';
import type { Asking } from './askings.ts';
import { PROJECT } from './example-project.ts';
import { setLimit } from './providers.ts';
import { type Turn, work } from './scripted-agent.ts';
import { sha256, workspaces } from './state.ts';
import { makeChange } from './threads.ts';

/**
 * Runs the back end's tasks as turns of the scripted agent and reports their progress, questions
 * and end. A listed task that is new gets a Running record, and the agent works through a Turn
 * object that updates this record and reports after each step. A question parks the turn on a
 * promise until a fitting answer resolves it. Grants and file watchers live outside the record, so
 * they outlast the turn that made them.
 */
const ELSEWHERE =
  'I’m a stand-in, and work only in my example project. Press “Share its project” in the Desktop window, and write to me in a new thread.';
const CUT_OFF = { code: 'outcome_unknown', message: 'The daemon ended during this turn.', retryable: true };

export interface TurnsDeps {
  report: (message: FromDaemon) => void;
  onChange: () => void;
  onTurnEnd: (thread: DaemonThread, turn: LocalTurn) => void;
  readMeeting: Turn['readMeeting'];
}

interface Running {
  items: TurnItem[];
  said: string;
  error?: TurnReport['error'];
  waiting?: { request: AgentRequest; resolve: (answer: AgentAnswer) => void };
}

export function createTurns({ report, onChange, onTurnEnd, readMeeting }: TurnsDeps) {
  const running = new Map<string, Running>();
  /** The back end may list a turn once more before it has heard of its end. */
  const taken = new Set<string>();
  const watchers = new Map<string, FSWatcher>();
  let grants: Grant[] = [];

  async function begin(task: Task): Promise<void> {
    const { id, sessionId, provider, workspaceId, threadId } = task;
    const own: Running = { items: [], said: '' };
    // Sends the whole state of the turn each time, not a difference. The fields in told are spread
    // last, so the final report can replace the running status and the reply.
    const tell = (told: Partial<TurnReport>) => {
      const request = own.waiting?.request;
      report({
        type: 'turn',
        taskId: id,
        status: 'running',
        items: own.items,
        reply: own.said,
        request,
        ...told,
      });
      onChange();
    };
    // This runs before the first await, so a second list that arrives while the turn works does
    // not start it again.
    taken.add(id);
    // A task that began before this process took it cannot be resumed halfway. It fails at once,
    // without entering running, touching the project or reaching onTurnEnd.
    if (task.isBegun) return tell({ status: 'failed', error: CUT_OFF });

    running.set(id, own);
    // A new turn clears the limit that an earlier one may have set through reachLimit.
    setLimit(provider, undefined);
    tell({});
    const isInProject = workspaces().some((folder) => folder.id === workspaceId && folder.path === PROJECT);
    const reply = isInProject
      ? await work(
          task,
          turnOf(task, own, () => tell({})),
        )
      : ELSEWHERE;
    // The record goes before the last report, because tell also calls onChange, and whoever then
    // asks for the count should find this turn gone.
    running.delete(id);
    tell({ status: own.error ? 'failed' : 'completed', reply, error: own.error });
    const turn = { id, at: new Date().toISOString(), user: task.text, reply, items: own.items };
    onTurnEnd({ provider, conversationId: sessionId, workspaceId, threadId }, turn);
  }

  function turnOf(task: Task, own: Running, tell: () => void): Turn {
    const { id: taskId, sessionId: conversationId, workspaceId } = task;
    function show(item: TurnItem): void {
      // replyAt places the item within the reply. In the "take your time" scene, the first
      // paragraph has 47 characters, so the step after it gets replyAt 47. An item shown before
      // anything is said goes without one.
      own.items = [...own.items, own.said ? { ...item, replyAt: own.said.length } : item];
      tell();
    }

    /** A turn that is stopped is forgotten where it waits, and never goes on. */
    async function ask(asking: Asking): Promise<AgentAnswer> {
      const request = {
        ...asking,
        id: randomUUID(),
        conversationId,
        taskId,
        payloadHash: sha256(JSON.stringify(asking)),
      };
      const answer = await new Promise<AgentAnswer>((resolve) => {
        // waiting must be set before tell, which reads the request from it; the other way round,
        // the report would go out without the question.
        own.waiting = { request, resolve };
        tell();
      });
      // Cleared before the decision is shown, so that the next report no longer carries the
      // settled request.
      own.waiting = undefined;
      if ('optionId' in answer && answer.optionId === 'always') {
        // The grant is for the conversation, not the task, so mayEdit also answers true in later
        // turns until the grant is revoked.
        grants.push({
          id: randomUUID(),
          kind: 'conversation',
          workspaceId,
          conversationId,
          createdAt: Date.now(),
        });
      }
      show(decisionOf(request, answer));
      return answer;
    }

    return {
      show,
      say(words) {
        own.said += own.said ? `\n\n${words}` : words;
        tell();
      },
      ask,
      allows: async (asking) => {
        const answer = await ask(asking);
        // An answer that carries no option counts as a refusal.
        return 'optionId' in answer && answer.optionId !== 'deny';
      },
      fail(error) {
        // This just notes the error: the turn is reported as failed once work has returned.
        own.error = error;
        return '';
      },
      reachLimit: (resetsAt) => setLimit(task.provider, resetsAt),
      readMeeting,
      mayEdit: () => grants.some((grant) => grant.conversationId === conversationId),
      change: (change) => makeChange(taskId, change),
      watch: (folder) => watchUntilChanged(conversationId, folder),
    };
  }

  function watchUntilChanged(sessionId: string, folder: string): void {
    const label = `Wait for a change in ${folder}/`;
    const startedAt = new Date().toISOString();
    const task: BackgroundTask = {
      taskId: randomUUID(),
      kind: 'monitor',
      label,
      startedAt,
      state: 'running',
    };
    // One change is enough: the watcher closes itself and reports the same task again, now as
    // over.
    const watcher = watch(join(PROJECT, folder)).once('change', () => {
      watcher.close();
      report({ type: 'background', sessionId, task, isOver: true });
    });
    watchers.set(task.taskId, watcher);
    report({ type: 'background', sessionId, task });
  }

  return {
    count: () => running.size,
    requests: () =>
      [...running.values()].flatMap(({ waiting }) => (waiting ? { request: waiting.request } : [])),
    grants: () => grants,
    take(tasks: Task[]): void {
      // The list counts as the full set of live tasks. A turn missing from it loses its record, so
      // no answer can reach it any more. Deleting the current key while going through a Map is
      // allowed.
      for (const id of running.keys()) if (!tasks.some((task) => task.id === id)) running.delete(id);
      for (const task of tasks) if (!taken.has(task.id)) void begin(task);
      onChange();
    },
    /** An answer to another payload than the one that was shown allows nothing. */
    answer(requestId: string, answer: AgentAnswer): void {
      for (const { waiting } of running.values()) {
        if (waiting?.request.id === requestId && answerFits(waiting.request, answer)) waiting.resolve(answer);
      }
    },
    revoke(id: string): void {
      grants = grants.filter((grant) => grant.id !== id);
    },
    stopBackground(taskIds: string[]): void {
      for (const id of taskIds) watchers.get(id)?.close();
    },
  };
}

function decisionOf({ id, kind, title, options, questions }: AgentRequest, answer: AgentAnswer): NoticeItem {
  const option = options.find((each) => 'optionId' in answer && each.id === answer.optionId);
  const isRefused = option?.kind === 'deny';
  const [yes, no]: [RequestOutcome, RequestOutcome] =
    kind === 'plan' ? ['approved', 'sent_back'] : ['allowed', 'denied'];
  const isSecret = questions?.some(({ secret }) => secret);
  const settled =
    'answers' in answer
      ? ({ outcome: 'answered', answers: isSecret ? undefined : answer.answers } as const)
      : { outcome: isRefused ? no : yes };
  return {
    id: `decision-${id}`,
    type: 'notice',
    status: isRefused ? 'declined' : 'completed',
    notice: {
      code: 'decision',
      text: `${option?.label ?? 'Answered'}: ${title}`,
      decision: { requestId: id, kind, surface: 'mac', ...settled },
    },
  };
}
