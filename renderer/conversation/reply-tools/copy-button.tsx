/*
 * A copy button that moves through four phases: idle, copying, slow and copied. The click handler
 * starts and ends the copy, while an effect runs the timers that bring on the spinner and clear
 * the check mark.
 */
import { useEffect, useState } from 'react';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';

/**
 * A copy that is done within this time shows no spinner, which spares a flicker.
 */
const COPY_SPINNER_MS = 300;
const COPIED_GLYPH_MS = 2000;

interface CopyButtonProps {
  /** Called within the click, where the clipboard may be written. */
  copy: () => Promise<unknown>;
  label: string;
  onFail?: () => void;
  small?: boolean;
}

/** Copies, and says for a moment that it has. */
export function CopyButton({ copy, label, onFail, small = true }: CopyButtonProps) {
  const [phase, setPhase] = useState<'idle' | 'copying' | 'slow' | 'copied'>('idle');

  useEffect(() => {
    // 'slow' has no timer: it lasts until the copy settles.
    if (phase !== 'copying' && phase !== 'copied') return;
    const timer =
      phase === 'copying'
        ? setTimeout(() => setPhase('slow'), COPY_SPINNER_MS)
        : setTimeout(() => setPhase('idle'), COPIED_GLYPH_MS);
    return () => clearTimeout(timer);
  }, [phase]);

  async function start() {
    // A running copy ignores further clicks, but one during 'copied' starts anew, and the effect's
    // cleanup then clears the old timer.
    if (phase === 'copying' || phase === 'slow') return;
    setPhase('copying');
    try {
      await copy();
      setPhase('copied');
    } catch {
      setPhase('idle');
      onFail?.();
    }
  }

  const copied = phase === 'copied';
  return (
    <IconButton
      icon={copied ? 'check' : 'copy'}
      label={copied ? t('chat.copied') : label}
      busy={phase === 'slow'}
      small={small}
      onClick={start}
    />
  );
}
