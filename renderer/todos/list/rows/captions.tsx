import type { ReactNode, RefCallback } from 'react';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import styles from './captions.module.css';

interface CaptionProps {
  measure: RefCallback<HTMLElement>;
}

/** Names the rows below it. */
export function BlockCaption({ measure, label }: CaptionProps & { label: string }) {
  return (
    <Caption measure={measure}>
      <span className={styles.caption}>{label}</span>
    </Caption>
  );
}

interface DoneCapProps extends CaptionProps {
  count: number;
  isOpen: boolean;
  onToggle: () => void;
}

export function DoneCap({ measure, count, isOpen, onToggle }: DoneCapProps) {
  return (
    <Caption measure={measure}>
      <button
        type="button"
        className={styles.done}
        aria-label={isOpen ? t('ui.hide-done') : t('ui.show-done', { count })}
        aria-expanded={isOpen}
        onClick={onToggle}
      >
        {t('ui.done')}
        <small>{count}</small>
        <Icon name="chevronRight" />
      </button>
    </Caption>
  );
}

/** Among the rows of a grid also a caption is one. */
function Caption({ measure, children }: CaptionProps & { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
    // biome-ignore lint/a11y/useFocusableInteractive: there is nothing to do with it
    <div ref={measure} role="row" className={styles.row}>
      {/* biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout */}
      {/* biome-ignore lint/a11y/useFocusableInteractive: there is nothing to do with it */}
      <div role="gridcell">{children}</div>
    </div>
  );
}
