/*
 * Lists the settings pages as navigation, with a button below that leads back to where settings
 * were opened. The current page is marked with aria-current, which the effect also uses to find
 * the entry and bring it into view.
 */
import { Fragment, useLayoutEffect, useRef } from 'react';
import type { SettingsPage } from '../../kit/guide/settings-links.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { GROUP_CAPTION, type PageRow } from '../pages/settings-pages.ts';
import { IconDisc } from '../rows/row.tsx';
import styles from './page-list.module.css';

interface PageListProps {
  pages: readonly PageRow[];
  current: SettingsPage;
  onChoose: (page: SettingsPage) => void;
  /** The place that the settings were opened from. */
  backTo: string;
  onClose: () => void;
}

export function PageList({ pages, current, onChoose, backTo, onClose }: PageListProps) {
  // The button shows only the place, so the full phrase serves as its accessible name and tooltip.
  const name = t('settings.back-to', { place: backTo });
  const nav = useRef<HTMLElement>(null);

  // A link may lead to a page whose entry is out of sight.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the current entry is another
  useLayoutEffect(() => {
    // "nearest" scrolls no further than needed and leaves a visible entry where it is.
    nav.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
  }, [current]);

  // A caption appears where a page's group differs from that of the page before it. Groups a, a, b
  // put captions above the first and third entries, so pages of one group must stand together or
  // their caption repeats. A page without a group gets none.
  return (
    <div className={styles.column}>
      <nav ref={nav} aria-label={t('settings.pages')}>
        {pages.map(({ id, label, icon, group }, place) => (
          <Fragment key={id}>
            {group && group !== pages[place - 1]?.group && <h3>{GROUP_CAPTION[group]}</h3>}
            <button
              type="button"
              aria-current={id === current ? 'page' : undefined}
              onClick={() => onChoose(id)}
            >
              <Icon name={icon} />
              <span>{label}</span>
            </button>
          </Fragment>
        ))}
      </nav>
      <button type="button" className={styles.back} aria-label={name} title={name} onClick={onClose}>
        <IconDisc name="chevronLeft" />
        <b>{backTo}</b>
      </button>
    </div>
  );
}
