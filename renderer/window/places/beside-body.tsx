import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { COMPANION_PANE_ID } from '../../kit/detail-head/ask-pane.ts';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import type { Threads } from '../../kit/threads/use-threads.ts';
import { t } from '../../kit/translator.ts';
import { type BesideTarget, isDetail } from '../navigation/beside-target.ts';
import type { ShellView } from '../navigation/shell-view.ts';
import styles from './beside-body.module.css';
import { BesideName } from './place-names.tsx';

interface BesideBodyProps {
  target: BesideTarget;
  view: ShellView;
  threads: Threads;
  /** Without one it stands in a tab, which has its own head. */
  onClose?: () => void;
}

/** What is open beside a page, before it shows more than its name. */
export function BesideBody({ target, view, threads, onClose }: BesideBodyProps) {
  return (
    <section id={isDetail(target) ? undefined : COMPANION_PANE_ID} className={styles.body}>
      {onClose && (
        <Toolbar actions={<IconButton icon="close" label={t('common.close')} small onClick={onClose} />}>
          <h2>
            <BesideName target={target} view={view} threads={threads} />
          </h2>
        </Toolbar>
      )}
      <SectionStart>{t('chat.empty-title')}</SectionStart>
    </section>
  );
}
