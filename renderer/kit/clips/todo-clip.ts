import { instantOf } from '../../../main/base/values/instants.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { LibraryTodo, TodoDetail } from '../../../main/library/todos/todo.ts';
import { dueText } from '../formats/due-day.ts';
import { formatDay } from '../formats/time.ts';
import { escapeHtml, tag } from '../markdown/markup.ts';
import { t } from '../translator.ts';
import type { Clip } from './clip.ts';
import { escapedLines } from './clip-text.ts';

/** Where a to-do came up, as far as others may know. */
interface SourceLine {
  title: string;
  day?: string;
  url?: string;
}

export function todoClip({ item, note, message }: TodoDetail, source?: SourceLine): Clip {
  const title = item.title.trim();
  if (item.type === 'share') {
    const words = message?.trim() || title;
    return { text: words, html: `<p>${escapedLines(words)}</p>` };
  }
  const facts = factsOf(item);
  const more = note?.trim();
  const head = [`<strong>${escapeHtml(title)}</strong>`, ...facts.map(escapeHtml)].join('<br>');
  return {
    text: [[title, ...facts].join('\n'), more, source && sourceText(source)].filter(Boolean).join('\n\n'),
    html: [`<p>${head}</p>`, more && `<p>${escapedLines(more)}</p>`, source && sourceHtml(source)]
      .filter(Boolean)
      .join('\n'),
  };
}

function factsOf({ due, dueTime, priority }: LibraryTodo): string[] {
  const isNotable = priority === 'high' || priority === 'low';
  return [
    ...(due ? [t('todos.clip.due', { when: dueText(due, dueTime) })] : []),
    ...(isNotable ? [t('todos.clip.priority', { level: t(`todos.priority.${priority}`) })] : []),
  ];
}

function sourceText({ title, url, day }: SourceLine): string {
  const source = [title, url && ` (${url})`, day && `, ${day}`].filter(Boolean).join('');
  return t('todos.clip.from', { source });
}

/**
 * A to-do's source as a link. Each language has its own words around the title: they are found around a sign that no
 * text holds.
 */
function sourceHtml({ title, url, day }: SourceLine): string {
  const place = '\u0001';
  const [before = '', after = ''] = t('todos.clip.from', { source: place }).split(place).map(escapeHtml);
  const name = url ? `${tag('a', { href: url })}${escapeHtml(title)}</a>` : escapeHtml(title);
  return `<p>${before}${name}${day ? escapeHtml(`, ${day}`) : ''}${after}</p>`;
}

/** Copying shares nothing: a session gives its link only when it has one already. */
export async function todoClipOf({ library }: BridgeObject, detail: TodoDetail): Promise<Clip> {
  const { item, source } = detail;
  const sessionId = source?.sessionId ?? item.sourceSessionId;
  if (!sessionId) return todoClip(detail);
  const session = (await library.getSession(sessionId).catch(() => undefined))?.session;
  const link = session?.shared && (await library.shareSession(sessionId, {}).catch(() => undefined));
  const created = instantOf(session?.createdAt);
  return todoClip(detail, {
    title: session?.title || source?.title || item.sourceTitle || t('sessions.session'),
    day: created === undefined ? undefined : formatDay(created),
    url: link ? link.url : undefined,
  });
}

export function todosClip(todos: readonly LibraryTodo[]): Clip {
  const rows = todos.map(({ title, due, dueTime }) => {
    const when = due ? ` (${t('todos.clip.due-in', { when: dueText(due, dueTime) })})` : '';
    return `${title.trim()}${when}`;
  });
  return {
    text: rows.map((row) => `- ${row}`).join('\n'),
    html: `<ul>${rows.map((row) => `<li>${escapeHtml(row)}</li>`).join('')}</ul>`,
  };
}
