/*
 * Leads through connecting the computer in four phases: asking, working, done and failed. The
 * phase decides the text, the label of the closing button and whether there is a button to connect
 * or try again. Success closes the sheet after a short wait, while a failure keeps it open with
 * its message.
 */
import { useEffect, useEffectEvent, useId, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { Sheet, SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';

/**
 * How long the success text stays before the sheet closes by itself.
 */
const DONE_MS = 1200;

const CLOSING = {
  ask: 'common.cancel',
  working: 'agent.close',
  done: 'agent.setup.done-button',
  failed: 'agent.close',
} as const;

/**
 * Only a failure carries a message, so the phase has to be checked before it is read.
 */
type Standing = { phase: 'ask' | 'working' | 'done' } | { phase: 'failed'; message: string };

/** Connects this computer to the account. Closing it doesn't stop that. */
export function AgentSetupSheet({ onClose }: { onClose: () => void }) {
  const { agents } = useApi();
  const [standing, setStanding] = useState<Standing>({ phase: 'ask' });
  const { phase } = standing;
  const id = useId();
  // Lets the timer call the latest onClose without making it a dependency; a parent that passes a
  // new function on each render would otherwise restart the wait.
  const close = useEffectEvent(onClose);

  useEffect(() => {
    if (phase !== 'done') return;
    const timer = setTimeout(() => close(), DONE_MS);
    // Closing by hand unmounts the sheet and clears the timer, so onClose isn't called a second
    // time.
    return () => clearTimeout(timer);
  }, [phase]);

  function connect() {
    // Set before the call, which takes the connect button away and prevents a second start.
    setStanding({ phase: 'working' });
    agents.connectThisMac().then(
      () => setStanding({ phase: 'done' }),
      (error) =>
        setStanding({ phase: 'failed', message: failureText(error, onThis(t('agent.setup.failed'))) }),
    );
  }

  return (
    <Sheet role="dialog" aria-labelledby={`${id}-title`} aria-describedby={`${id}-body`} close={onClose}>
      <header>
        <h2 id={`${id}-title`}>{onThis(t('agent.setup.title'))}</h2>
        <p key={phase} id={`${id}-body`} role={phase === 'failed' ? 'alert' : undefined}>
          {standing.phase === 'failed' ? standing.message : onThis(t(`agent.setup.${standing.phase}`))}
        </p>
      </header>
      <SheetButtons>
        <Button onClick={onClose}>{t(CLOSING[phase])}</Button>
        {(phase === 'ask' || phase === 'failed') && (
          <Button kind="primary" autoFocus onClick={connect}>
            {t(phase === 'ask' ? 'agent.setup.connect' : 'common.try-again')}
          </Button>
        )}
      </SheetButtons>
    </Sheet>
  );
}
