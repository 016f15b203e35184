/*
 * Gives releases and announcements the same look in the bell: a captioned group, and a button per
 * item with its title and day.
 */
import type { ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { type NewsItem, releaseDate } from './news-item.ts';
import styles from './news-rows.module.css';

export function NewsRows({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <section className={styles.rows} aria-label={caption}>
      <h3>{caption}</h3>
      {children}
    </section>
  );
}

/**
 * Works for both kinds, as title and date are common to them. An unreadable date leaves its place
 * empty.
 */
export function NewsRow({ item, onOpen }: { item: NewsItem; onOpen: () => void }) {
  return (
    <button type="button" className={styles.row} onClick={onOpen}>
      <Icon name="sparkles" />
      <strong>{item.title}</strong>
      <small>{releaseDate(item)}</small>
    </button>
  );
}
