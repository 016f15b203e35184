/*
 * Runs the import from pasting to the final report, showing one step at a time. The steps share a
 * single store, and its step value alone decides which is drawn. Sorting has no screen of its own:
 * it falls through to the paste step, which stays mounted with the answer in it.
 */
import { useState } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { useStore } from '../../../kit/data/store.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { InView } from '../../rows/in-view.tsx';
import styles from './import.module.css';
import { createImporting } from './importing.ts';
import { PasteStep } from './paste-step.tsx';
import { DoneStep, ReviewStep } from './review-step.tsx';

/** Stands in place of the memory until it is left. What was added by then stays. */
export function ImportFlow({ onDone }: { onDone: () => void }) {
  const api = useApi();
  // The initializer form creates the importing once per mount. Creating it on each render would
  // lose the answer, the ticks and the record of what has landed.
  const [importing] = useState(() => createImporting(api));
  const { step } = useStore(importing.state);
  return (
    <>
      {/* Every step begins at its top. */}
      <InView key={step}>
        <div className={styles.back}>
          <Button kind="quiet" size="toolbar" onClick={onDone}>
            <Icon name="chevronLeft" />
            {t('common.back')}
          </Button>
        </div>
      </InView>
      {step === 'done' ? (
        <DoneStep importing={importing} onDone={onDone} />
      ) : step === 'review' ? (
        <ReviewStep importing={importing} />
      ) : (
        <PasteStep importing={importing} />
      )}
    </>
  );
}
