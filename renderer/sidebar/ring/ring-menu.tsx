/** What opens above the ring's row: how it stands, what to do about that, and what its gestures mean. */
import type { ReactNode } from 'react';
import type { RingAction, RingSettings } from '../../../main/dictation/ring-settings.ts';
import { Dot } from '../../kit/feedback/dot.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { RingThumb } from '../../kit/ring/ring-thumb.tsx';
import { t } from '../../kit/translator.ts';
import { RingBattery } from './ring-glyph.tsx';
import styles from './ring-menu.module.css';
import type { RingStanding } from './ring-standing.ts';

export interface RingWays {
  onSetUp: () => void;
  onSettings: () => void;
  /** Where the user can choose who runs the main chat, which a held ring talks to. */
  mainChat?: { label: string; onOpen: () => void };
}

interface RingMenuProps {
  ring: RingSettings;
  standing: RingStanding;
  /** Only of a ring that is connected. */
  charge?: number;
  ways: RingWays;
  pending: boolean;
  send: (which: RingAction) => void;
  close: () => void;
}

export function RingMenu({ ring, standing, charge, ways, pending, send, close }: RingMenuProps) {
  const { next } = standing;
  const { firmware } = ring;
  const leaveFor = (open: () => void) => () => {
    close();
    open();
  };
  return (
    <>
      <div className={styles.card}>
        {ring.battery !== undefined && <RingThumb size={40} />}
        <div>
          <p className={styles.name}>
            {t('dictation.ring.ui.name')}
            {charge !== undefined && <RingBattery level={charge} />}
          </p>
          <StatusLine standing={standing} />
        </div>
      </div>
      {next?.action === 'set-up' && <p className={styles.detail}>{t('dictation.ring.ui.connect-detail')}</p>}
      {next && (
        <button
          type="button"
          role="menuitem"
          className={styles.next}
          ref={focus}
          disabled={pending}
          onClick={() => (next.action === 'set-up' ? leaveFor(ways.onSetUp)() : send(next.action))}
        >
          {next.label}
        </button>
      )}
      <button
        type="button"
        role="menuitem"
        ref={next ? undefined : focus}
        onClick={leaveFor(ways.onSettings)}
      >
        <span className={styles.grows}>{t('dictation.ring.ui.device-settings')}</span>
        {firmware && <small title={t('dictation.ring.ui.firmware', { version: firmware })}>{firmware}</small>}
        <Icon name="chevronRight" className={styles.onward} />
      </button>
      <hr />
      <Gestures mainChat={ways.mainChat && { ...ways.mainChat, onOpen: leaveFor(ways.mainChat.onOpen) }} />
      {ring.enabled && (
        <>
          <hr />
          <button type="button" role="menuitem" disabled={pending} onClick={() => send('disconnect')}>
            {t('dictation.ring.ui.disconnect')}
          </button>
        </>
      )}
    </>
  );
}

export function StatusLine({
  standing: { text, tone, breathing },
  role,
}: {
  standing: RingStanding;
  role?: 'status';
}) {
  return (
    <span className={styles.status} role={role} title={text} data-breathing={breathing || undefined}>
      <Dot tone={tone} />
      <span>{text}</span>
    </span>
  );
}

function Gestures({ mainChat }: Pick<RingWays, 'mainChat'>) {
  return (
    <>
      <p className={styles.where}>{t('dictation.ring.ui.on-computer')}</p>
      <Gesture kind="tap">{t('dictation.ring.ui.tap')}</Gesture>
      <p className={styles.where}>{t('dictation.ring.ui.on-phone')}</p>
      <Gesture kind="double">{t('dictation.ring.ui.double')}</Gesture>
      {mainChat ? (
        <button type="button" role="menuitem" onClick={mainChat.onOpen}>
          <GestureIcon kind="hold" />
          <span className={styles.grows}>
            {t('main-chat.hold-talk')}
            <small>{mainChat.label}</small>
          </span>
          <Icon name="chevronRight" className={styles.onward} />
        </button>
      ) : (
        <Gesture kind="hold">{t('dictation.ring.ui.hold')}</Gesture>
      )}
    </>
  );
}

const GESTURE_ICONS = { tap: 'gestureTap', double: 'gestureDouble', hold: 'gestureHold' } as const;
type Kind = { kind: keyof typeof GESTURE_ICONS };

function Gesture({ kind, children }: Kind & { children: ReactNode }) {
  return (
    <p className={styles.gesture}>
      <GestureIcon kind={kind} />
      {children}
    </p>
  );
}

function GestureIcon({ kind }: Kind) {
  const name = t(`dictation.ring.ui.gesture-${kind}`);
  return (
    <span className={styles.sign} title={name}>
      <Icon name={GESTURE_ICONS[kind]} />
      <span>{name}</span>
    </span>
  );
}

/** The menu opens on what there is to do. */
function focus(choice: HTMLElement | null) {
  choice?.focus({ preventScroll: true });
}
