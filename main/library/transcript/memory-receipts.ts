/** What the product AI saved to its memory: the words stand in its call, the outcome in the answer to it. */
import { entryOf, filledText, recordOf, textOf } from '../../base/values/stored-values.ts';
import { partsOf, type SessionEvent } from '../../conversation/events/session-event.ts';
import type { MemoryReceipt } from './transcript-turn.ts';

const VIEWS = { profile: 'about', memory: 'recent' } as const;

/** Of one run. */
export function memoryReceipts(events: readonly SessionEvent[]): MemoryReceipt[] {
  const parts = events.flatMap(({ content }) => partsOf(content));
  const receipts = new Map<string, MemoryReceipt>();
  for (const { functionResponse } of parts) {
    const answer = recordOf(functionResponse);
    const id = filledText(answer.id);
    if (answer.name !== 'memory_save' || !id || receipts.has(id)) continue;
    const { status, target } = recordOf(answer.response);
    const view = entryOf(VIEWS, textOf(target) ?? '');
    const call = parts.map((part) => recordOf(part.functionCall)).find((each) => each.id === id);
    const text = textOf(recordOf(call?.args).content)
      ?.trim()
      .replace(/^[-*]\s+/, '');
    if (status === 'ok' && view && text) receipts.set(id, { id, text, view });
  }
  return [...receipts.values()];
}
