/*
 * Lays an inspector out on a detail page, with the menu and the close button as its actions and
 * the heading above the content. Without onClose there is no close button.
 */
import type { ReactNode } from 'react';
import { DetailPage } from '../../../kit/columns/detail-page.tsx';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { t } from '../../../kit/translator.ts';
import styles from './inspector-frame.module.css';

interface InspectorFrameProps {
  /**
   * Names the page in plain text, which the heading can't do when it is a field.
   */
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
    <DetailPage
      label={label}
      actions={
        <>
          {menu}
          {onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
        </>
      }
      foot={foot}
    >
      <div className={styles.heading}>{heading}</div>
      {children}
    </DetailPage>
  );
}
