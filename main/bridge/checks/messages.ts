/** What messages to the product AI and to agents carry beside their words. */
import type { CarriedSource, CarriedTodo, HandOff } from '../../agents/threads/conversation-start.ts';
import { isRecord, recordOf } from '../../base/values/stored-values.ts';
import { MessageCompositionSchema } from '../../conversation/contract/composition-schema.ts';
import { COMPOSITION_LIMITS } from '../../conversation/contract/limits.ts';
import type { MessageComposition } from '../../conversation/message/composition.ts';
import { MAX_CARRIED_SOURCES, MAX_TITLE } from '../limits.ts';
import { boundedString, fail, list, oneOf, trimmed, uuid } from './values.ts';

/**
 * Trimming comes first, so a title of spaces is measured as empty and refused.
 */
export function handedTodo(value: unknown): CarriedTodo {
  const { id, title } = recordOf(value);
  return { id: uuid(id), title: boundedString(trimmed(title), MAX_TITLE, 'to-do') };
}

export function handedTodos(value: unknown): CarriedTodo[] {
  return eachOnce(list(value, { most: COMPOSITION_LIMITS.todos }, 'to-dos', handedTodo), 'to-dos');
}

const SOURCE_KINDS = ['session', 'file'] as const;

export function carriedSources(value: unknown): CarriedSource[] {
  const sources = list(value, { most: MAX_CARRIED_SOURCES }, 'sources', (entry) => {
    const { kind, id } = recordOf(entry);
    return { kind: oneOf(kind, SOURCE_KINDS, 'source'), id: uuid(id) };
  });
  return eachOnce(sources, 'sources');
}

/**
 * A set keeps one of each id, so a, b, a shrinks from 3 to 2 and the whole list is refused. `kind`
 * isn't compared: a session and a file with the same id count as a repeat.
 */
function eachOnce<Item extends { id: string }>(items: Item[], name: string): Item[] {
  return new Set(items.map(({ id }) => id)).size === items.length ? items : fail(name);
}

export function handOffOf(value: unknown): HandOff | undefined {
  if (!isRecord(value)) return undefined;
  return value.todoId === undefined ? {} : { todoId: uuid(value.todoId) };
}

export function replyMessageId(value: unknown): string {
  return uuid(recordOf(value).messageId);
}

/** Stands for files that go along but have no ids yet, so that a message of nothing but files says something. */
const ATTACHMENT_STAND_IN = 'att_draftdraftdraftdraftdr';

export function compositionOf(value: unknown, withFiles: boolean): MessageComposition {
  const composition = MessageCompositionSchema.safeParse(value).data;
  if (composition) return composition;
  const { parts } = recordOf(value);
  if (!withFiles || !Array.isArray(parts)) return fail('message');
  const standIn = { kind: 'context', type: 'attachment', id: ATTACHMENT_STAND_IN };
  // `parts` comes after the spread so that the longer list replaces the page's own.
  const checked = MessageCompositionSchema.safeParse({ ...recordOf(value), parts: [...parts, standIn] }).data;
  if (!checked) return fail('message');
  const isOwn = (part: MessageComposition['parts'][number]) =>
    part.kind !== 'context' || part.id !== ATTACHMENT_STAND_IN;
  return { ...checked, parts: checked.parts.filter(isOwn) };
}
