/** The text of a message to an agent: the user's words, the paths they point at and the summaries of attached sessions. */
import { present, unlessEmpty } from '../../../main/base/values/stored-values.ts';
import { MAX_AGENT_MESSAGE } from '../../../main/bridge/limits.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { CarriedItem } from '../../composer/draft/carried-item.ts';
import { summaryText } from '../../kit/clips/session-export.ts';
import { mentionFor } from '../../kit/references/file-mentions.ts';
import { loadSessionNames } from '../../kit/sessions/use-session-names.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';

export interface Carried {
  todos?: { id: string; title: string }[];
  sources?: { kind: 'session'; id: string }[];
}

const SHORTEST_FENCE = 3;
const HALF_A_CHARACTER = /[\uD800-\uDBFF]$/;

/** With `carry` the sessions go along as references (`carriedOf`), and so stay out of the text. */
export async function agentMessage(
  api: BridgeObject,
  words: string,
  items: readonly CarriedItem[],
  layer: ContextLayer,
  carry = false,
): Promise<string> {
  const mentions = items.flatMap((item) => (item.kind === 'mention' ? mentionFor(item.path) : []));
  let text = [words.trim(), ...mentions].filter(Boolean).join(' ');
  if (carry) return text;
  for (const item of items) {
    if (item.kind !== 'session') continue;
    const [session, names] = await Promise.all([
      api.library.getSession(item.sessionId),
      loadSessionNames(api, item.sessionId, layer),
    ]);
    const summary = await summaryText(api, session, names);
    text = sessionMessage(text, item.name, summary || t('hand-off.no-summary'));
  }
  return text;
}

/** The summary gives way to the words; only when those leave no room at all does it fail. */
export function sessionMessage(words: string, title: string, summary: string): string {
  const fence = fenceAround(summary);
  const before = `${words.trim()}\n\n${t('hand-off.attached.session', { name: title })}\n\n${fence}\n`;
  const after = `\n${fence}`;
  const message = before + cutTo(summary, MAX_AGENT_MESSAGE - before.length - after.length) + after;
  if (message.length > MAX_AGENT_MESSAGE) throw new Error(t('hand-off.too-long'));
  return message;
}

/** Longer than any in the summary: what closed the block early would read as the user's own instructions. */
function fenceAround(summary: string): string {
  const runs = summary.match(/`+/g) ?? [];
  return '`'.repeat(runs.reduce((length, run) => Math.max(length, run.length + 1), SHORTEST_FENCE));
}

function cutTo(summary: string, room: number): string {
  if (summary.length <= room) return summary;
  const note = `\n${t('hand-off.cut.session')}`;
  return summary.slice(0, Math.max(0, room - note.length)).replace(HALF_A_CHARACTER, '') + note;
}

export function carriedOf(items: readonly CarriedItem[]): Carried {
  const todos = items.flatMap((item) => (item.kind === 'todo' ? { id: item.todoId, title: item.name } : []));
  const sessionIds = new Set(items.flatMap((item) => (item.kind === 'session' ? item.sessionId : [])));
  return present<Carried>({
    todos: unlessEmpty(todos),
    sources: unlessEmpty([...sessionIds].map((id) => ({ kind: 'session' as const, id }))),
  });
}
