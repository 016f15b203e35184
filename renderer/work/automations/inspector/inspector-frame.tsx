import type { ReactNode } from 'react';
import { Toolbar } from '../../../kit/columns/toolbar.tsx';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { t } from '../../../kit/translator.ts';
import styles from './inspector-frame.module.css';

interface InspectorFrameProps {
  label: string;
  /** The title, as text or as a field. */
  heading: ReactNode;
  menu?: ReactNode;
  onClose?: () => void;
  /** Stays in sight under all that scrolls. */
  foot?: ReactNode;
  children: ReactNode;
}

export function InspectorFrame({ label, heading, menu, onClose, foot, children }: InspectorFrameProps) {
  return (
    <section className={styles.inspector} aria-label={label}>
      <Toolbar
        actions={
          <>
            {menu}
            {onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
          </>
        }
      >
        {null}
      </Toolbar>
      <div className={styles.scroller}>
        <div className={styles.body}>
          <div className={styles.heading}>{heading}</div>
          {children}
        </div>
      </div>
      {foot}
    </section>
  );
}
