import { useEffect, useRef } from 'react';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { giveFocusBack } from '../../kit/layers/focus.ts';
import { useEscape } from '../../kit/layers/use-escape.ts';
import { usePressOutside } from '../../kit/layers/use-press-outside.ts';
import { useNow } from '../../kit/page/use-now.ts';
import { t } from '../../kit/translator.ts';
import { useTrayRoom } from '../../work/tray/use-tray-room.ts';
import styles from './background.module.css';
import type { BackgroundRecord } from './background-record.ts';
import { EndedRow, RunningRow } from './background-rows.tsx';

interface BackgroundListProps {
  background: BackgroundRecord;
  onClose: () => void;
}

/** A conversation's background tasks. Its place is in the composer's area, before the composer. */
export function BackgroundList({ background, onClose }: BackgroundListProps) {
  const { tasks, ended, provider } = background;
  const panel = useRef<HTMLDivElement>(null);
  const cameFrom = useRef(document.activeElement);
  const room = useTrayRoom(panel, true);
  const now = useNow(tasks.length > 0);

  function close() {
    if (panel.current) giveFocusBack(panel.current, cameFrom.current);
    onClose();
  }
  useEffect(() => panel.current?.focus({ preventScroll: true }), []);
  useEscape(true, close);
  usePressOutside(true, panel, (pressed) => {
    // The line closes the list itself, and would open it again.
    if (!pressed.closest('[data-background-line]')) onClose();
  });

  const title = t('agent.background.title');
  return (
    <div ref={panel} className={styles.list} role="dialog" aria-label={title} tabIndex={-1} data-raised>
      <div className={styles.head}>
        <h3>{title}</h3>
        <IconButton small icon="close" label={t('common.close')} onClick={close} />
      </div>
      <div className={styles.rows} style={{ maxHeight: room?.open }} data-tray-rows>
        {tasks.length > 0 && (
          <>
            <h4>{t('agent.background.running-section', { count: tasks.length })}</h4>
            <ul>
              {tasks.map((task) => (
                <RunningRow key={task.taskId} task={task} background={background} now={now} />
              ))}
            </ul>
          </>
        )}
        {ended.length > 0 && (
          <>
            <h4>{t('agent.background.finished-section', { count: ended.length })}</h4>
            <ul>
              {ended.map((end) => (
                <EndedRow key={`${end.taskId} ${end.endedAt}`} end={end} provider={provider} />
              ))}
            </ul>
          </>
        )}
      </div>
    </div>
  );
}
