import { useState } from 'react';
import { uuidv7 } from '../../../main/base/identifiers.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { Dots } from '../messages/dots.tsx';
import { NotDelivered } from '../messages/threads/not-delivered.tsx';
import styles from './chain-line.module.css';
import { type ChainState, chainText } from './chain-words.ts';

interface ChainLineProps {
  chain: ChainState;
  /** The room. */
  sessionId: string;
  /** Told what went wrong, or nothing when that is past. */
  onError: (text: string | undefined) => void;
  /** It stands under a message that the chain holds. */
  undelivered?: boolean;
  onAction?: () => void;
  /** Tells it from the room's other chains. */
  label?: string;
}

/** Where a chain of automatic turns stands, with the ways to let it go on and to end it. */
export function ChainLine({
  chain,
  sessionId,
  onError,
  undelivered = false,
  onAction,
  label,
}: ChainLineProps) {
  const { agents } = useApi();
  const [busy, setBusy] = useState(false);
  const [stoppedHere, setStoppedHere] = useState<string>();
  const { cause, state } = chain;
  // A poll tells of these, and only later that they are over.
  const isPolled = state === 'active' || (state === 'paused' && chain.limit !== undefined);
  if (isPolled && stoppedHere === cause) return null;

  async function act(action: () => Promise<void>) {
    onError(undefined);
    setBusy(true);
    try {
      await action();
      onAction?.();
    } catch (failure) {
      onError(failureText(failure, t('agent.went-wrong')));
    }
    setBusy(false);
  }

  const goOn = () => act(() => agents.continueChain(cause, uuidv7(), sessionId));
  const stop = () => act(() => agents.stopChain(cause).then(() => setStoppedHere(cause)));

  const isHeld = undelivered && !isPolled;
  const look = isHeld ? ({ kind: 'link' } as const) : ({ size: 'small' } as const);
  const buttons = state !== 'stopped' && (
    <>
      {state === 'paused' && (
        <Button {...look} disabled={busy} onClick={goOn}>
          {t('agent.chain.continue')}
        </Button>
      )}
      <Button {...look} disabled={busy} onClick={stop}>
        {t('agent.chain.stop')}
      </Button>
    </>
  );

  const text = chainText(chain, undelivered);
  if (isHeld) return <NotDelivered why={text}>{buttons}</NotDelivered>;
  return (
    <div className={styles.line}>
      <span className={styles.mark}>
        {state === 'active' ? <Dots /> : <Icon name={state === 'paused' ? 'pause' : 'stopSolid'} />}
      </span>
      <span className={styles.words} role="status">
        {isPolled && label && <b>{label} · </b>}
        {text}
      </span>
      {buttons}
    </div>
  );
}
