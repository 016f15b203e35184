import { type ReactNode, useEffect, useId, useRef } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { Sheet, SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { itemKey, type NewsItem, releaseDate } from './news-item.ts';
import { ReleasePages } from './release-pages.tsx';
import styles from './whats-new-panel.module.css';

interface WhatsNewPanelProps {
  item?: NewsItem;
  onClose: () => void;
  /** What stands there as long as there is no item. */
  children?: ReactNode;
}

export function WhatsNewPanel({ item, onClose, children }: WhatsNewPanelProps) {
  const heading = useId();
  return (
    <Sheet role="dialog" aria-labelledby={heading} className={styles.panel} close={onClose}>
      <header className={styles.head}>
        <h2 id={heading}>{t('ui.whats-new-in-noriva')}</h2>
        {item && <small>{releaseDate(item)}</small>}
      </header>
      {item ? <ReleasePages key={itemKey(item)} item={item} onClose={onClose} /> : children}
    </Sheet>
  );
}

/** The only way on from a panel that has nothing to page through. */
export function ClosePill({ onClose }: { onClose: () => void }) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => button.current?.focus({ preventScroll: true }), []);
  return (
    <SheetButtons>
      <Button ref={button} kind="primary" onClick={onClose}>
        {t('share.done')}
      </Button>
    </SheetButtons>
  );
}
