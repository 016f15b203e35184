/** The frame of a piece of work that left the chat. Its head opens the work's own thread beside the chat. */
import type { ReactNode } from 'react';
import { Card } from '../../../kit/cards/card.tsx';
import { COMPANION_PANE_ID } from '../../../kit/detail-head/ask-pane.ts';
import { Dot, WorkingDot } from '../../../kit/feedback/dot.tsx';
import { Spinner } from '../../../kit/feedback/spinner.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { Collapse } from '../../../kit/markdown/collapse.tsx';
import { AgentMark, type MarkedProvider } from '../../../kit/marks/agent-mark.tsx';
import { t } from '../../../kit/translator.ts';
import styles from './work-card.module.css';
import type { WorkLine } from './work-lines.ts';

/** What the page that places a card adds to it. */
export interface ShellInputs {
  /** The element's id, by which the chat scrolls to it. */
  anchor?: string;
  /** Its thread is the one open beside the chat. */
  linked?: boolean;
  onOpen?: () => void;
  /** Closes what is open beside, where the page can. */
  onClose?: () => void;
  /** Small buttons. */
  actions?: ReactNode;
  note?: ReactNode;
  below?: ReactNode;
}

interface CardShellProps extends ShellInputs {
  provider: MarkedProvider;
  /** Who does the work, and where. */
  source: string;
  title: string;
  line?: WorkLine;
  unread?: boolean;
  open?: boolean;
  onToggle?: () => void;
  /** It exists only while the card is open. */
  body?: ReactNode;
}

export function CardShell(props: CardShellProps) {
  const { anchor, linked = false, title, open = false, onToggle, body, note, actions, below } = props;
  const hasBody = body !== undefined;
  const toggleLabel = t(open ? 'work.collapse' : 'work.expand');
  return (
    <Card id={anchor} role="group" aria-label={title} tabIndex={-1} data-linked={linked || undefined}>
      <div className={styles.top}>
        <Head {...props} />
        {(!linked || props.onClose) && (
          <span className={styles.hint} aria-hidden="true">
            {t(linked ? 'work.hint.close' : 'work.hint.open-right')}
          </span>
        )}
        {hasBody && (
          <button
            type="button"
            className={styles.toggle}
            aria-label={toggleLabel}
            title={toggleLabel}
            aria-expanded={open}
            onClick={onToggle}
          >
            <Icon name="chevronDown" />
          </button>
        )}
      </div>
      {note && <div className={styles.note}>{note}</div>}
      {actions && <div className={styles.actions}>{actions}</div>}
      {below}
      {hasBody && (
        <Collapse open={open}>
          <div className={styles.body}>{body}</div>
        </Collapse>
      )}
    </Card>
  );
}

function Head({
  provider,
  source,
  title,
  line,
  unread,
  open,
  linked = false,
  onOpen,
  onClose,
}: CardShellProps) {
  const press = linked && onClose ? onClose : onOpen;
  return (
    <button
      type="button"
      className={styles.head}
      aria-expanded={linked}
      aria-controls={linked ? COMPANION_PANE_ID : undefined}
      onClick={() => press?.()}
    >
      <span className={styles.source}>
        <AgentMark provider={provider} size="xs" />
        <span>{source}</span>
      </span>
      <span className={styles.title}>
        <span title={title}>{title}</span>
        {unread && !open && (
          <span className={styles.unread} role="img" aria-label={t('work.new-reply')}>
            <Dot tone="accent" />
          </span>
        )}
      </span>
      {line && (
        <span className={styles.line} data-sign={line.icon}>
          <span className={styles.sign}>
            <Sign icon={line.icon} />
          </span>
          <span title={line.text}>{line.text}</span>
        </span>
      )}
    </button>
  );
}

function Sign({ icon }: Pick<WorkLine, 'icon'>) {
  if (icon === 'working') return <WorkingDot />;
  return icon === 'spinner' ? <Spinner /> : <Icon name={icon} />;
}
