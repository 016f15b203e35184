/*
 * Lists a to-do's parent, source session, awaited answer, share and drafted message, in that
 * order, leaving out what it doesn't have. Only the source row is made to open something here: it
 * passes the session's id up, along with how the click asked for it to be opened.
 */
import type { ReactNode } from 'react';
import { dotted } from '../../../main/base/values/text.ts';
import type { TodoDetail } from '../../../main/library/todos/todo.ts';
import { LinkRow } from '../../kit/lists/link-rows.tsx';
import { type Elsewhere, openElsewhere } from '../../kit/platform.ts';
import { useContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { SharedRow } from '../sharing/shared-row.tsx';
import styles from './provenance.module.css';

interface ProvenanceProps {
  detail: TodoDetail;
  /** The session has a column of its own beside. */
  withoutSource?: boolean;
  partOf?: ReactNode;
  onOpenSession: (sessionId: string, how?: Elsewhere) => void;
}

/** Where a to-do came from, and where it went. */
export function Provenance({ detail, withoutSource, partOf, onOpenSession }: ProvenanceProps) {
  const { source, waitingOn, share, message } = detail;
  // A share stays out of sight while `phase4` is off, even if the detail has one.
  const { phase4 } = useContextLayer();
  return (
    <div className={styles.rows}>
      {partOf}
      {source && !withoutSource && <SourceRow source={source} onOpen={onOpenSession} />}
      {waitingOn && (
        <LinkRow icon="clock" title={waitingOn}>
          {t('todos.waiting-answer')}
        </LinkRow>
      )}
      {share && phase4 && <SharedRow share={share} />}
      {message && (
        <LinkRow icon="share" title={t('todos.draft-message')}>
          {message}
        </LinkRow>
      )}
    </div>
  );
}

interface SourceRowProps {
  source: NonNullable<TodoDetail['source']>;
  onOpen: ProvenanceProps['onOpenSession'];
}

function SourceRow({ source: { sessionId, title, moment, excerpt }, onOpen }: SourceRowProps) {
  // The first excerpt line marked as the source is quoted after the moment. Without such a line
  // the moment stands alone, and if that leaves nothing, the general word for a session fills the
  // row.
  const line = excerpt.find(({ isSourceLine }) => isSourceLine)?.text;
  return (
    <LinkRow
      icon="mic"
      title={title || t('todos.session')}
      hint={t('todos.open-session')}
      onOpen={(event) => onOpen(sessionId, openElsewhere(event))}
    >
      {dotted(moment, line) || t('todos.session')}
    </LinkRow>
  );
}
