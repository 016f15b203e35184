import type { KeyboardEventHandler, ReactNode, Ref } from 'react';
import type { AttachDrop } from '../../composer/attachments/use-attach-drop.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import styles from './inspector-frame.module.css';

interface InspectorFrameProps extends AttachDrop {
  ref?: Ref<HTMLElement>;
  label: string;
  onKeyDown?: KeyboardEventHandler;
  /** At the start of the toolbar. */
  back?: ReactNode;
  actions?: ReactNode;
  /** The circle beside the title. */
  check: ReactNode;
  title: ReactNode;
  /** Where a to-do came from, in a column of its own. */
  source?: ReactNode;
  /** What came of the last thing done. It floats over what scrolls. */
  notice?: ReactNode;
  /** Stays in sight under all that scrolls. */
  foot?: ReactNode;
  children: ReactNode;
}

/** A to-do in full, be it one that exists or one that is being written. */
export function InspectorFrame(props: InspectorFrameProps) {
  const {
    ref,
    label,
    onKeyDown,
    back,
    actions,
    check,
    title,
    source,
    notice,
    foot,
    handlers,
    overlay,
    children,
  } = props;
  return (
    <section ref={ref} {...handlers} className={styles.inspector} aria-label={label} onKeyDown={onKeyDown}>
      <Toolbar actions={actions}>{back}</Toolbar>
      <div className={styles.columns}>
        <div className={styles.scroller}>
          <div className={styles.body}>
            <div className={styles.head}>
              {check}
              <div className={styles.title}>{title}</div>
            </div>
            {children}
          </div>
        </div>
        {source && <div className={styles.source}>{source}</div>}
      </div>
      <div className={styles.notice}>{notice}</div>
      {foot}
      {overlay}
    </section>
  );
}
