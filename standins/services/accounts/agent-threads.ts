/*
 * Turns a told conversation with an agent into the records that the services would hold for it.
 * addAgentThread enters the session in the library, then writes two events for each turn, the
 * person's message and the agent's reply. A turn's task id ties these two together, and goes into
 * the ids of the files it made. The files' bytes go to the library's contents, while the reply
 * carries only their description.
 */
import { createHash } from 'node:crypto';
import { basename } from 'node:path';
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import type { OutputItem, ToolCall, TurnItem } from '../../../main/conversation/events/turn-item.ts';
import { changedFiles } from '../back-end/agents/agent-turns.ts';
import { words } from '../back-end/sessions/events.ts';
import { outputContent } from '../storage/contents.ts';
import { isoTime } from './diary.ts';
import { addSession, eventAt, type Library, type SessionStory } from './library.ts';
import { namedId } from './named-id.ts';

const MINUTE = 60 * 1000;

export interface AgentStory extends SessionStory {
  /** Who, on which computer, in which folder, and what else is known of it. */
  agent: StoredRecord & { provider: 'claude' | 'codex' | `acp:${string}` };
  /**
   * At least one is needed: the end of the session is worked out from the turns, and without them
   * there is no valid date to write.
   */
  turns: TurnStory[];
}

export interface TurnStory {
  /** Minutes after the conversation began. */
  after?: number;
  you: string;
  /**
   * How long the agent worked, counted from the moment the message was sent.
   */
  minutes: number;
  did: (ToolCall | TurnItem)[];
  /** The files that came of it. */
  made?: OutputStory[];
  reply: string;
  /** How it stands, when it did not simply end. */
  facts?: StoredRecord;
}

interface OutputStory {
  path: string;
  mime: string;
  content: string;
}

export function addAgentThread(library: Library, story: AgentStory): void {
  const { name, startedAt, agent, turns } = story;
  const endOf = ({ after = 0, minutes }: TurnStory) => startedAt + (after + minutes) * MINUTE;
  // The latest end of any turn, but never later than now. A story begun 10 minutes ago, whose turn
  // takes 20, ends now and not in 10 minutes.
  const endedAt = Math.min(library.diary.now, Math.max(...turns.map(endOf)));
  const { id } = addSession(library, story, endedAt, {
    sessionType: 'chat',
    replyAt: isoTime(endedAt),
    state: { agent },
  });
  library.records.events[id] = turns.flatMap((turn, place) => {
    // The reply's event comes one millisecond later, so that the two stay in order by time.
    const sentAt = startedAt + (turn.after ?? 0) * MINUTE;
    const taskId = namedId(`${name} turn ${place}`);
    // Claude and codex stand as they are; any provider that begins with "acp:" becomes plain acp.
    const source = agent.provider === 'claude' || agent.provider === 'codex' ? agent.provider : 'acp';
    const made = turn.made?.map((output) => addOutput(library, taskId, source, output)) ?? [];
    // The files follow the steps. toItem gets the place from map, so it numbers the steps alone.
    const items = [...turn.did.map(toItem), ...made];
    return [
      eventAt(`${name} message ${place}`, sentAt, {
        author: library.owner.id,
        content: words(turn.you),
        customMetadata: { agentTurn: { taskId, role: 'user', messageId: namedId(`${name} id ${place}`, 7) } },
      }),
      eventAt(`${name} reply ${place}`, sentAt + 1, {
        author: agent.provider,
        content: words(turn.reply, 'model'),
        customMetadata: {
          agentTurn: {
            taskId,
            role: 'agent',
            provider: agent.provider,
            version: 1,
            status: 'completed',
            startedAt: isoTime(sentAt + 1000),
            finishedAt: isoTime(endOf(turn)),
            items,
            checkpointed: changedFiles(items),
            ...turn.facts,
          },
        },
      }),
    ];
  });
}

/** A tool call as a step that is done, in its place. */
export function toItem(did: ToolCall | TurnItem, place: number): TurnItem {
  // A finished item has a type of its own and passes unchanged. A bare tool call gets its id from
  // its place, so the first one is item-1.
  return 'type' in did ? did : { id: `item-${place + 1}`, type: 'tool', status: 'completed', tool: did };
}

function addOutput(
  { owner, contents }: Library,
  taskId: string,
  source: OutputItem['output']['source'],
  { path, mime, content }: OutputStory,
): OutputItem {
  // Size and hash are taken from the bytes and not from the text, in which a letter such as "é" is
  // one character but two bytes.
  const bytes = Buffer.from(content);
  contents.set(outputContent(owner.id, path), bytes);
  // Made from task and path together: the same path made in two turns gives two outputs, and the
  // same story gives the same id again.
  const id = `out_${createHash('sha256').update(`${taskId} ${path}`).digest('base64url').slice(0, 22)}`;
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  const file = { name: basename(path), path, mime, bytes: bytes.length, sha256 };
  const output = { id, ...file, source, origin: 'created', state: 'stored' } as const;
  return { id: `item-${id}`, type: 'output', status: 'completed', output };
}
