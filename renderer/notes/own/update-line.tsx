import { useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import styles from './own-notes.module.css';

/** Offers to write the notes anew when the user's own words in them have changed. */
export function UpdateLine({ onUpdate }: { onUpdate: () => Promise<void> }) {
  const [state, setState] = useState<'asked' | 'failed'>();

  function update() {
    // A second press would have them written twice.
    if (state === 'asked') return;
    setState('asked');
    onUpdate().then(
      () => setState(undefined),
      () => setState('failed'),
    );
  }

  return (
    <div className={styles.update}>
      <span>{t('notes.from-earlier')}</span>
      <Button kind="link" size="small" onClick={update}>
        {t('notes.update')}
      </Button>
      {state === 'failed' && <InlineError>{t('notes.update-failed')}</InlineError>}
    </div>
  );
}
