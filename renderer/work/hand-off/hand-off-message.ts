/** A to-do written out in full, for an agent that can't read the library. */
import { dotted, shortened } from '../../../main/base/values/text.ts';
import { MAX_CHAT_MESSAGE } from '../../../main/bridge/limits.ts';
import type { LibraryTodo, TodoDetail, TodoSource } from '../../../main/library/todos/todo.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { dueValue } from '../../kit/formats/due-day.ts';
import { t } from '../../kit/translator.ts';

type Subtask = Pick<LibraryTodo, 'title' | 'due' | 'dueTime' | 'state'>;

const EXCERPT_LINES = 7;

export function handOffMessage(
  detail: TodoDetail,
  now = new Date(),
  subtasks: readonly Subtask[] = [],
): string {
  const note = detail.note?.trim() ?? '';
  const whole = written({ ...detail, note }, now, subtasks);
  const over = whole.length - MAX_CHAT_MESSAGE;
  if (over <= 0) return whole;
  // A note may be as long as a message. It makes room for all else that the agent has to know.
  const cut = shortened(note, Math.max(1, note.length - over));
  return shortened(written({ ...detail, note: cut }, now, subtasks), MAX_CHAT_MESSAGE);
}

function written({ item, note, source }: TodoDetail, now: Date, subtasks: readonly Subtask[]): string {
  const paragraphs = [
    t('hand-off.do-this', { title: item.title }),
    note,
    dueLine(item, now),
    subtasks.length > 0 &&
      [t('hand-off.subtasks'), ...subtasks.map((each) => subtaskLine(each, now))].join('\n'),
    source && [sourceLine(source), ...aroundSource(source.excerpt).map(quotedLine)].join('\n'),
  ];
  return paragraphs.filter(Boolean).join('\n\n');
}

function dueLine({ due, dueTime }: Subtask, now: Date): string | undefined {
  return due && t('hand-off.due', { date: dueValue(due, dueTime, now) });
}

function subtaskLine(subtask: Subtask, now: Date): string {
  const title = dotted(subtask.title, dueLine(subtask, now));
  return `- ${subtask.state === 'done' ? t('hand-off.subtask-done', { title }) : title}`;
}

function sourceLine({ title, moment }: TodoSource): string {
  const session = title ? `“${title}”` : t('hand-off.a-session');
  return t('hand-off.from', { source: moment ? `${session}, ${moment}` : session });
}

/** The line that it came from stands in the middle, unless the excerpt ends too near it. */
function aroundSource(excerpt: readonly TranscriptTurn[]): TranscriptTurn[] {
  const at = excerpt.findIndex(({ isSourceLine }) => isSourceLine);
  const start = Math.max(0, Math.min(at - Math.floor(EXCERPT_LINES / 2), excerpt.length - EXCERPT_LINES));
  return excerpt.slice(start, start + EXCERPT_LINES);
}

function quotedLine({ author, text }: TranscriptTurn): string {
  return `> ${author ? `${author}: ` : ''}${text.trim()}`;
}
