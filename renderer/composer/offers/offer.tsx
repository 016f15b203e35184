/** The pieces of a list that opens over the composer and offers to complete what is being typed. */
import type { ComponentProps, ReactNode } from 'react';
import styles from './offer.module.css';

interface OfferListProps extends ComponentProps<'div'> {
  label: string;
  /** Under the rows, and always in sight. */
  hint?: string;
}

export function OfferList({ label, hint, ...list }: OfferListProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus in the field
    <div className={styles.layer} data-raised onMouseDown={(event) => event.preventDefault()}>
      <div {...list} className={styles.list} role="listbox" aria-label={label} tabIndex={-1} />
      {hint && <p className={styles.hint}>{hint}</p>}
    </div>
  );
}

interface OfferProps extends ComponentProps<'button'> {
  selected: boolean;
  mark?: ReactNode;
  name: string;
  /** Right behind the name. */
  about?: string;
  /** At the row's end. */
  state?: string;
  needsUser?: boolean;
}

export function Offer({ selected, mark, name, about, state, needsUser, ...button }: OfferProps) {
  return (
    <button
      {...button}
      type="button"
      className={styles.offer}
      role="option"
      aria-selected={selected}
      tabIndex={-1}
    >
      {mark}
      <b className={styles.name}>{name}</b> {about && <span className={styles.about}>{about}</span>}{' '}
      {state && (
        <span className={styles.state} data-needs={needsUser || undefined}>
          {state}
        </span>
      )}
    </button>
  );
}

export function OfferText({ kind, ...text }: ComponentProps<'div'> & { kind: 'head' | 'note' }) {
  return <div {...text} className={styles[kind]} role="presentation" />;
}
