import type { ReactNode } from 'react';
import { IconButton } from '../controls/icon-button.tsx';
import { Icon } from '../icons/icon.tsx';
import { LiveRing } from '../marks/live-ring.tsx';
import { t } from '../translator.ts';
import styles from './thread-back.module.css';
import type { About, Back, Parent } from './way-back.ts';
import { aboutSaid, ITEM_ICON } from './way-back.ts';

interface ThreadBackProps {
  back: Back;
  title?: string;
  /** More about the place: a moment of a recording, for one. */
  where?: string;
  /** Where an agent works, in words or as a menu. */
  folder?: ReactNode;
  /** Goes on in the line, after a gap. */
  after?: ReactNode;
}

/** The head of a thread that was opened from elsewhere. */
export function ThreadBack({ back, title, where, folder, after }: ThreadBackProps) {
  return (
    <div className={styles.back}>
      <IconButton icon="chevronLeft" label={back.label} hint={back.hint} onClick={back.onBack} />
      <div className={styles.head}>
        {title && <h2 title={title}>{title}</h2>}
        <div className={styles.origin}>
          {/* The back button does the same for the keyboard and for assistive technology. */}
          <button type="button" tabIndex={-1} aria-hidden="true" onClick={back.onBack}>
            <span>
              {t('agent.from-place', { place: back.place })}
              {where && ` · ${where}`}
            </span>
            {back.live && <LiveRing />}
          </button>
          {folder && <span>· {folder}</span>}
          {after}
        </div>
      </div>
    </div>
  );
}

/** The head of a thread that belongs to another. `after` goes on in the parent's line. */
export function ParentLine({ parent, title, after }: { parent: Parent; title?: string; after?: ReactNode }) {
  return (
    <div className={styles.head}>
      {title && <h2 title={title}>{title}</h2>}
      <div className={styles.origin}>
        <button type="button" title={t('ask.show', { title: parent.label })} onClick={parent.onBack}>
          <Icon name="chat" />
          <span>{t('agent.from-place', { place: parent.label })}</span>
          <Icon name="chevronRight" />
        </button>
        {after}
      </div>
    </div>
  );
}

/** Names what a conversation is about, and opens it. */
export function AboutLine({ about }: { about: About }) {
  const { kind, title } = about.item;
  const leadsOn = kind === 'todo' || kind === 'automation';
  return (
    <button type="button" className={styles.line} title={t('ask.show', { title })} onClick={about.onShow}>
      <Icon name={ITEM_ICON[kind]} />
      <span>{aboutSaid(about)}</span>
      {leadsOn ? <Icon name="chevronRight" /> : about.live && <LiveRing />}
    </button>
  );
}
