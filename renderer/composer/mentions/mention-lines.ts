/** The lines of the "@" list, and how its highlight moves. */
import { computerRowId } from '../../kit/threads/session-keys.ts';
import { t } from '../../kit/translator.ts';
import type {
  ComputerGroup,
  MentionChoice,
  MentionTarget,
  MentionThread,
} from '../recipients/mention-setup.ts';
import { newThreadKey, ongoingThreadKey } from '../recipients/recipient.ts';
import type { MentionTargets } from './mention-targets.ts';

/**
 * Its key is that of the recipient the target would become, so a list built anew gives the same
 * target the same key.
 */
export interface TargetLine {
  kind: 'target';
  key: string;
  target: MentionTarget;
}

export type MentionLine = TargetLine | { kind: 'head' | 'note'; key: string; text: string };

/**
 * The order here is also the order in which the arrow steps go: related threads, new agents, other
 * threads, then one group for each computer.
 */
export function mentionLines({ fresh, ongoing, computers }: MentionTargets): MentionLine[] {
  const threads = (wanted: boolean) => ongoing.filter(({ related }) => related === wanted).map(threadLine);
  return headed('in-chat', threads(true)).concat(
    headed('new', choiceLines(fresh)),
    headed('recent', threads(false)),
    ...computers.map(computerLines),
  );
}

/**
 * A group without lines gets no head either, so a query that matches nothing leaves an empty
 * array.
 */
function headed(key: 'in-chat' | 'new' | 'recent', lines: MentionLine[]): MentionLine[] {
  return lines.length > 0 ? [{ kind: 'head', key, text: t(`chat.mention-${key}`) }, ...lines] : lines;
}

/** Thousands of threads are listed again at every key: each keeps its line, whose row is then not drawn again. */
const threadLines = new WeakMap<MentionThread, TargetLine>();

/**
 * The cache goes by the thread object. A thread changed in place would keep its line, and its
 * memoized row would not be drawn again.
 */
function threadLine(thread: MentionThread): MentionLine {
  const known = threadLines.get(thread);
  if (known) return known;
  const line = targetLine({ kind: 'thread', thread });
  threadLines.set(thread, line);
  return line;
}

/**
 * An agent that is unavailable keeps its row; the reasons are gathered in one note below, such as
 * "Claude: Elsewhere".
 */
function choiceLines(choices: readonly MentionChoice[]): MentionLine[] {
  const lines = choices.map((choice) => targetLine({ kind: 'new', choice }));
  const text = choices
    .flatMap(({ name, unavailable }) => (unavailable ? `${name}: ${unavailable}` : []))
    .join(' · ');
  return text ? [...lines, { kind: 'note', key: 'unavailable', text }] : lines;
}

/**
 * Unlike the other groups, a computer has its head even without sessions. While it is offline a
 * note takes the place of its sessions.
 */
function computerLines({ deviceId, name: computer, online, sessions }: ComputerGroup): MentionLine[] {
  const head: MentionLine = {
    kind: 'head',
    key: `on:${deviceId}`,
    text: t('chat.mention-recent-on', { computer }),
  };
  if (online) return [head, ...sessions.map((session) => targetLine({ kind: 'computer', session }))];
  return [head, { kind: 'note', key: `offline:${deviceId}`, text: t('chat.mention-offline', { computer }) }];
}

function targetLine(target: MentionTarget): TargetLine {
  return { kind: 'target', key: targetKey(target), target };
}

/** The key of the recipient that it would become. */
export function targetKey(target: MentionTarget): string {
  if (target.kind === 'new') return newThreadKey(target.choice.provider);
  return target.kind === 'thread' ? ongoingThreadKey(target.thread.sessionId) : computerRowId(target.session);
}

/**
 * Only a new agent can be unavailable; threads and sessions on computers pass.
 */
export function isAvailable(target: MentionTarget): boolean {
  return target.kind !== 'new' || !target.choice.unavailable;
}

export function isPickable(line: MentionLine): line is TargetLine {
  return line.kind === 'target' && isAvailable(line.target);
}

/** The next line up or down that can be picked, around the ends. */
export function stepFrom(
  lines: readonly MentionLine[],
  from: TargetLine | undefined,
  step: 1 | -1,
): TargetLine | undefined {
  // Heads, notes and unavailable agents drop out before counting, so a step can't land on them.
  const pickable = lines.filter(isPickable);
  if (!from) return pickable.at(step > 0 ? 0 : -1);
  // With three pickable lines, up from index 0 gives -1, which `at` reads as the last, and down
  // from index 2 gives 3 % 3 = 0. `from` must be the very object in `lines`, as indexOf compares
  // by identity.
  return pickable.at((pickable.indexOf(from) + step) % pickable.length);
}
