/*
 * Draws the panel in which a session's public link is set up, copied or ended, and the sheet that
 * confirms the ending. All state and actions come from the share controls, so nothing is kept
 * here. Switches and buttons call those controls, and the state they change decides whether the
 * panel or the sheet is shown.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { Toggle } from '../../kit/controls/toggle.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import type { SharedPart } from './share-link.ts';
import styles from './share-link-popover.module.css';
import type { ShareLinkControls } from './use-share-link.ts';

interface ShareLinkPopoverProps {
  share: ShareLinkControls;
  /** What the panel hangs from: the button that shares. */
  children: ReactNode;
}

/** What a session's public link shows, and the link itself to take along. */
export function ShareLinkPopover({ share, children }: ShareLinkPopoverProps) {
  // The sheet stands beside the popover, not in it, because asking to stop closes the panel and
  // sets `confirming` in one change. Cancelling turns both back.
  return (
    <>
      <Popover
        label={t('share.link.label')}
        className={styles.panel}
        trigger={() => children}
        openOn={share.open}
        onClose={share.close}
      >
        {(close) => <Panel share={share} close={close} />}
      </Popover>
      {share.confirming && (
        <ConfirmSheet
          title={t('share.link.stop-title')}
          body={t('share.link.stop-body')}
          confirm={t('share.link.stop-confirm')}
          onConfirm={share.stop}
          onCancel={share.cancelStop}
        />
      )}
    </>
  );
}

function Panel({ share, close }: { share: ShareLinkControls; close: () => void }) {
  const { open, busy, exists, audioOffered, problem, copy, askStop } = share;
  // Calls the latest `close` without making it a dependency, so a new function from the popover
  // doesn't run the effect again.
  const closeNow = useEffectEvent(close);
  // Carries a close that began in the state over to the popover, as when the link has been copied
  // or its end is asked for.
  useEffect(() => {
    if (!open) closeNow();
  }, [open]);

  // Notes get a check mark in place of a switch, since they aren't a part that can be chosen.
  // Copying waits while a request runs, but stopping stays available, because ending a link
  // doesn't wait for one.
  return (
    <>
      <header className={styles.head}>
        <h3>{t('share.link.label')}</h3>
        <p>{t('share.link.anyone')}</p>
      </header>
      <ul className={styles.parts}>
        <li>
          <Icon name="notes" />
          <span>{t('share.link.notes')}</span>
          <span className={styles.always} role="img" aria-label={t('share.link.always-shown')}>
            <Icon name="check" />
          </span>
        </li>
        <PartRow part="transcript" icon="chat" label={t('live-meeting.transcript')} share={share} />
        {audioOffered && (
          <PartRow part="audio" icon="audioLines" label={t('files.kind.audio')} share={share} />
        )}
      </ul>
      {problem && <InlineError>{problem}</InlineError>}
      <footer className={styles.foot}>
        {exists && (
          <Button kind="quiet" size="small" onClick={askStop}>
            {t('share.link.stop')}
          </Button>
        )}
        <Button kind="primary" size="small" disabled={busy} onClick={copy}>
          {t('share.link.copy')}
        </Button>
      </footer>
    </>
  );
}

interface PartRowProps {
  part: SharedPart;
  icon: PictureName;
  label: string;
  share: ShareLinkControls;
}

/**
 * The switch follows `choices`, which change at once and are put back if the request fails. It is
 * disabled while busy, so a second change can't start from here before the first is answered.
 */
function PartRow({ part, icon, label, share: { choices, busy, choose } }: PartRowProps) {
  return (
    <li>
      <Icon name={icon} />
      <span>{label}</span>
      <Toggle label={label} checked={choices[part]} disabled={busy} onChange={(on) => choose(part, on)} />
    </li>
  );
}
