/*
 * Offers to forget what came from sessions and reports how the last change went. Busy, draft,
 * notice and paused all come from the shared editing store; the one thing held here is whether the
 * confirmation is open. The row is disabled while a change runs or a draft is open, and an open
 * draft also hides the notice.
 */
import { useState } from 'react';
import { useStore } from '../../kit/data/store.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { InView } from '../rows/in-view.tsx';
import { ActionRow, RowButton } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import styles from './memory.module.css';
import type { MemoryEditing } from './memory-editing.ts';

/** What came of the last change, which an open editor says itself, and forgetting what came from sessions. */
export function ForgetSection({ editing }: { editing: MemoryEditing }) {
  const { draft, busy, notice, paused } = useStore(editing.state);
  const [asking, setAsking] = useState(false);

  // Serves both the confirmation and the button that continues a paused cleanup, which asks
  // nothing again. The sheet closes before the work starts, and its progress and outcome are read
  // from the store.
  function forget() {
    setAsking(false);
    void editing.forget();
  }

  return (
    <Section label={t('memory.clear-title')}>
      <div className={styles.notice} role="status">
        {notice && !draft && (
          <InView key={notice}>
            <Note>{notice}</Note>
          </InView>
        )}
        {paused && <RowButton onClick={forget}>{t('memory.cleanup-continue')}</RowButton>}
      </div>
      <Rows>
        <ActionRow
          danger
          title={t('memory.clear-title')}
          disabled={busy || draft !== undefined}
          onClick={() => setAsking(true)}
        />
      </Rows>
      <Note>{t('memory.clear-hint')}</Note>
      {asking && (
        <ConfirmSheet
          title={t('memory.clear-title')}
          body={t('memory.clear-description')}
          confirm={t('memory.forget')}
          onCancel={() => setAsking(false)}
          onConfirm={forget}
        />
      )}
    </Section>
  );
}
