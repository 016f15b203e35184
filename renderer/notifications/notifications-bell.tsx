/*
 * Draws the bell, its dot and the popover from a list of sections, each of which says whether it
 * has news. The moment of the last opening is stored and handed down to the sections, which
 * compare their own times with it. Opening the bell therefore quiets what is judged by time, while
 * sections that go by another sign keep the dot.
 */
import { isFiniteNumber } from '../../main/base/values/stored-values.ts';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { Dot } from '../kit/feedback/dot.tsx';
import { Popover } from '../kit/layers/popover.tsx';
import { usePersisted } from '../kit/page/use-persisted.ts';
import { useExperiments } from '../kit/status/experiments.ts';
import { t } from '../kit/translator.ts';
import type { BellSection } from './bell-section.ts';
import styles from './notifications-bell.module.css';
import { useContactsSections } from './use-contacts-sections.tsx';
import { type OpenSpeaker, useNamingSection } from './use-naming-section.tsx';
import { useWhatsNewSection } from './whats-new/use-whats-new-section.tsx';

interface NotificationsBellProps {
  /** A session whose speakers need names, and the speaker to begin with. */
  onOpen: OpenSpeaker;
}

/** What asks the user for an answer and belongs to no screen. */
export function NotificationsBell({ onOpen }: NotificationsBellProps) {
  // Starts at 0, before any real time, so that everything with a known time is news until the bell
  // is first opened.
  const [openedAt, setOpenedAt] = usePersisted('notifications:opened', 0, isFiniteNumber);
  const sections = useNotificationSections(onOpen, openedAt);
  const hasNews = sections.some(({ news }) => news);
  const title = t('notices.title');

  // Layers are drawn beside the popover rather than in it, so that what a row opens can stay after
  // the popover has closed.
  return (
    <>
      <Popover
        label={title}
        className={styles.popover}
        trigger={({ open, toggle }) => (
          <span className={styles.bell}>
            <IconButton
              icon="bell"
              label={hasNews ? t('notices.new') : title}
              hint={title}
              opens="dialog"
              expanded={open}
              onClick={() => {
                // Here open is still the state before the click, so the time is stored on opening
                // and not on closing.
                if (!open) setOpenedAt(Date.now());
                toggle();
              }}
            />
            {hasNews && <Dot tone="accent" />}
          </span>
        )}
      >
        {(close) => (
          <div className={styles.sections}>
            <h3>{title}</h3>
            {sections.map(({ id, content }) => (
              <section key={id}>{content(close)}</section>
            ))}
          </div>
        )}
      </Popover>
      {sections.map(({ id, layer }) => layer && <div key={id}>{layer}</div>)}
    </>
  );
}

function useNotificationSections(onOpen: OpenSpeaker, openedAt: number): BellSection[] {
  const naming = useNamingSection(onOpen, openedAt);
  const fromContacts = useContactsSections(openedAt);
  const whatsNew = useWhatsNewSection(useExperiments().announcements);
  // This is the order on screen. The ids serve as React keys and have to differ between sections.
  return [...(naming ? [naming] : []), ...fromContacts, whatsNew];
}
