import { useState } from 'react';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { dotted } from '../../../main/base/values/text.ts';
import type { LibraryTodo, TodoSource } from '../../../main/library/todos/todo.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { weekdayMonthDay } from '../../kit/formats/date-fields.ts';
import { formatDuration } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { type Elsewhere, openElsewhere } from '../../kit/platform.ts';
import { authorOf, type SessionNames } from '../../kit/sessions/session-names.ts';
import { useSessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { useSessionNames } from '../../kit/sessions/use-session-names.ts';
import { LISTED_STATES } from '../../kit/todos/use-shown-todos.ts';
import { t } from '../../kit/translator.ts';
import styles from './source-context.module.css';
import { FIRST_WINDOW, linesIn, more } from './source-window.ts';

interface SourceContextProps {
  todoId: string;
  source: TodoSource;
  onOpenSession: (sessionId: string, how?: Elsewhere) => void;
}

/** The moment of the session that a to-do came from. */
export function SourceContext({ todoId, source, onOpenSession }: SourceContextProps) {
  const { library } = useApi();
  const { sessionId } = source;
  const session = useAsync(() => library.getSession(sessionId), `session:${sessionId}`, ['sessions']).data;
  const read = () => library.listTodos(LISTED_STATES, sessionId);
  const todos = useAsync(read, `follow-ups:${sessionId}`, ['todos']).data ?? [];
  const others = todos.filter(({ id }) => id !== todoId);

  const { createdAt, durationMillis } = session?.session ?? {};
  const facts = [createdAt && weekdayMonthDay(new Date(createdAt)), formatDuration(durationMillis)];
  const title = source.title || t('ui.session');
  return (
    <aside className={styles.source} aria-label={t('ui.from-session')}>
      <h3>{t('ui.from-session')}</h3>
      <div className={styles.card}>
        <button
          type="button"
          className={styles.title}
          title={t('ui.open-session')}
          onClick={(event) => onOpenSession(sessionId, openElsewhere(event))}
        >
          {title}
        </button>
        <p className={styles.facts}>{dotted(...facts)}</p>
        <PlayMoment
          source={source}
          fileId={session && 'audioFileId' in session ? session.audioFileId : undefined}
          knownMs={durationMillis}
        />
        {source.excerpt.length > 0 && <Excerpt source={source} />}
      </div>
      {others.length > 0 && <OtherTodos todos={others} />}
    </aside>
  );
}

interface PlayMomentProps {
  source: TodoSource;
  fileId: string | undefined;
  knownMs: number | undefined;
}

function PlayMoment({ source: { sessionId, moment, offsetMs }, fileId, knownMs }: PlayMomentProps) {
  const audio = useSessionAudio(fileId, knownMs, sessionId);
  if (!audio || offsetMs === undefined) return null;
  return (
    <div>
      <Button size="small" onClick={audio.playing ? audio.toggle : () => audio.playFrom(offsetMs)}>
        <Icon name={audio.playing ? 'pause' : 'play'} />
        {audio.playing ? t('ui.pause') : t('ui.play-from', { moment })}
      </Button>
      {audio.failed && <InlineError>{t('ui.went-wrong')}</InlineError>}
    </div>
  );
}

function Excerpt({ source }: { source: TodoSource }) {
  const names = useSessionNames(source.sessionId);
  const [shown, setShown] = useState(FIRST_WINDOW);
  const { lines, hasEarlier, hasLater } = linesIn(source, shown);
  return (
    <div className={styles.excerpt}>
      {hasEarlier && (
        <Button kind="quiet" size="small" onClick={() => setShown(more(shown, 'before'))}>
          {t('todos.source.earlier')}
        </Button>
      )}
      {lines.map((line, place) => (
        <Line key={line.eventId ?? `${line.timestamp} ${place}`} line={line} names={names} />
      ))}
      {hasLater && (
        <Button kind="quiet" size="small" onClick={() => setShown(more(shown, 'after'))}>
          {t('todos.source.later')}
        </Button>
      )}
    </div>
  );
}

function Line({ line, names }: { line: TranscriptTurn; names: SessionNames }) {
  const { text, offsetMs, isSourceLine } = line;
  return (
    <div className={styles.line} data-source={isSourceLine || undefined}>
      <strong>{authorOf(names, line)}</strong>
      {offsetMs !== undefined && <time>{formatElapsed(offsetMs)}</time>}
      <p>{text}</p>
    </div>
  );
}

function OtherTodos({ todos }: { todos: readonly LibraryTodo[] }) {
  return (
    <section aria-label={t('ui.other-todos')}>
      <h3>{t('ui.other-todos')}</h3>
      <ul className={styles.others}>
        {todos.map(({ id, title, state }) => (
          <li key={id} data-done={state === 'done' || undefined} title={title}>
            <Icon name={state === 'done' ? 'circleDone' : 'circle'} />
            <span>{title}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}
