/*
 * Runs one share from click to outcome: summary to content, content to PNG, then the bytes, a file
 * name and a place on screen go to `shareRecap`. `busy` spans the whole run and blocks a second
 * one. An error at any step ends in the same message, and a copy is confirmed on the button for a
 * moment.
 */
import { type MouseEvent, useState } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { useExpiring } from '../../../kit/page/use-expiring.ts';
import { t } from '../../../kit/translator.ts';
import type { ActivitySummary } from '../statistics/summary.ts';
import { recapContent, recapFileName } from './recap-content.ts';
import { recapPng } from './recap-png.ts';
import styles from './share-button.module.css';

const COPIED_MS = 1500;

/** Makes a picture of the last thirty days and asks the system what to do with it. */
export function ShareButton({ summary, today }: { summary: ActivitySummary; today: number }) {
  const { activity } = useApi();
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  const [copied, setCopied] = useExpiring<true>(COPIED_MS);

  async function share({ currentTarget }: MouseEvent) {
    if (busy) return;
    // Measured before the first `await`, so the place is that of the button at the click. `below`
    // is 4 pixels under its left corner, in whole pixels from the window's corner.
    const { left, bottom } = currentTarget.getBoundingClientRect();
    const below = { x: Math.round(left), y: Math.round(bottom + 4) };
    setBusy(true);
    // Takes an earlier error away as soon as a new try begins.
    setFailed(false);
    try {
      const png = await recapPng(recapContent(summary, today));
      const outcome = await activity.shareRecap(png, recapFileName(today), below);
      // Other outcomes change nothing on the button.
      if (outcome === 'copied') setCopied(true);
    } catch {
      setFailed(true);
    }
    // Reached after a failure too, since the catch doesn't throw again; otherwise the button would
    // stay disabled.
    setBusy(false);
  }

  const label = copied ? t('activity.share.copied') : t('activity.share.button');
  return (
    <div className={styles.share}>
      <Button
        size="toolbar"
        aria-label={label}
        aria-haspopup="menu"
        aria-busy={busy || undefined}
        disabled={busy}
        onClick={share}
      >
        <Icon name="shareSheet" />
        <span role="status">{label}</span>
      </Button>
      {failed && <InlineError>{t('activity.share.failed')}</InlineError>}
    </div>
  );
}
