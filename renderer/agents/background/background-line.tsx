import { WorkingDot } from '../../kit/feedback/dot.tsx';
import { NeedsYouCount } from '../../kit/feedback/needs-you-count.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { useRedrawAt } from '../../work/use-redraw-at.ts';
import styles from './background.module.css';
import { type BackgroundRecord, lineUntil } from './background-record.ts';

interface BackgroundLineProps {
  background: BackgroundRecord;
  /** Whether the list is open. */
  open: boolean;
  onToggle: () => void;
  /** It ends the line of a turn that runs, which shows that work goes on. */
  inline?: boolean;
}

export function BackgroundLine({ background, open, onToggle, inline = false }: BackgroundLineProps) {
  if (!useLineShown(background)) return null;
  const { tasks, ended } = background;
  const offline = tasks.length > 0 && background.offline !== undefined;
  const unconfirmed = tasks.filter(({ state }) => state === 'unconfirmed').length;

  function leadMark() {
    if (offline) return <Icon name="cloudOff" />;
    if (unconfirmed > 0) return <NeedsYouCount count={unconfirmed} failed place="row" />;
    return !inline && tasks.some(({ state }) => state === 'running') && <WorkingDot />;
  }

  const line = (
    <button
      type="button"
      className={styles.line}
      data-background-line={inline ? 'inline' : 'own'}
      aria-haspopup="dialog"
      aria-expanded={open}
      onClick={onToggle}
    >
      {leadMark()}
      <span className={styles.cut}>
        {tasks.length > 0
          ? t('agent.background.line', { count: tasks.length })
          : t('agent.background.line-finished-only', { count: ended.length })}
        {offline && ` · ${t('agent.background.line-offline')}`}
        {unconfirmed > 0 && (
          <span className={styles.danger}>
            {` · ${t('agent.background.line-unconfirmed', { count: unconfirmed })}`}
          </span>
        )}
        {tasks.length > 0 &&
          ended.length > 0 &&
          ` · ${t('agent.background.line-finished', { count: ended.length })}`}
      </span>
      <Icon name="chevronRight" className={styles.chevron} />
    </button>
  );
  if (!inline) return line;
  return (
    <span className={styles.inline}>
      <span aria-hidden="true">·</span>
      {line}
    </span>
  );
}

/** The caller is drawn again at the moment when that ends. */
export function useLineShown(background: BackgroundRecord): boolean {
  const until = lineUntil(background);
  useRedrawAt(Number.isFinite(until) ? until : undefined);
  return Date.now() < until;
}
