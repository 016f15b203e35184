/*
 * Loads the dictation settings and is the one place that writes them. The groups below call change
 * with a patch, which is shown at once, sent, and then replaced by the preferences that the back
 * end answers with. A refusal goes back to the control that asked, while a failed write appears as
 * an alert on top. Anything that may delete dictations first waits in deleting until the person
 * confirms.
 */
import { useState } from 'react';
import type { DictationPrefs } from '../../../main/dictation/dictation-prefs.ts';
import type { DictationSettings, PrefsProblem } from '../../../main/dictation/dictation-settings.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { DAY_MS } from '../../kit/formats/time.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { InView } from '../rows/in-view.tsx';
import { ToggleRow } from '../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import { DictationGroups, daysLabel } from './dictation-groups.tsx';

/** Changes one preference, and answers why it was refused. That a write failed is said on the page. */
export type ChangePrefs = (change: Partial<DictationPrefs>) => Promise<PrefsProblem | undefined>;

/** Waits for the person to agree that all dictations go, or those from before so many days. */
interface Deletion {
  /**
   * Picks the words of the sheet: above zero for what is older than that, 0 for everything.
   */
  days: number;
  goOn: () => void;
}

export function DictationPage({ onOpenVocabulary }: { onOpenVocabulary: () => void }) {
  const { dictation } = useApi();
  const read = useAsync(() => dictation.getSettings(), 'dictation-settings', ['settings']);
  const { shown, problem, mutate } = useOptimistic<DictationSettings>(read.data, read.set);
  const [deleting, setDeleting] = useState<Deletion>();
  const failed = t('dictation.settings.save-failed');

  if (!shown)
    return read.status === 'error' ? (
      <ErrorNotice message={failed} onRetry={read.reload} />
    ) : (
      <SettingsSkeleton rows={6} />
    );

  // Merges the patch into the preferences only; inputs and ring stay as they were read.
  const change: ChangePrefs = async (patch) => {
    // Set from inside send, because mutate only tells whether the write went through. A refusal is
    // a normal answer and not a failure: its preferences are still settled into the page.
    let refusal: PrefsProblem | undefined;
    const isWritten = await mutate({
      change: (settings) => ({ ...settings, prefs: { ...settings.prefs, ...patch } }),
      async send() {
        const answer = await dictation.setPrefs(patch);
        refusal = answer.problem;
        return answer.prefs;
      },
      settle: (settings, prefs) => ({ ...settings, prefs }),
      failed,
    });
    // After a failure it is unclear what is stored, so the settings are read again.
    if (!isWritten) read.reload();
    return refusal;
  };

  // The settings themselves don't change. It goes through mutate so that a failure shows in the
  // same alert as a failed write.
  const deleteAll = () =>
    mutate({ change: (settings) => settings, send: () => dictation.history.clear(), failed });

  /** What is older than they may be kept is deleted. */
  async function keepText(days: number) {
    // Put off in a function, since the new period must not be stored before the person has agreed.
    const goOn = () => change({ historyDays: days });
    // Keeping for ever deletes nothing, so nobody has to be asked.
    if (days < 0) return goOn();
    // One row is enough to know that something would go. For 30 days it looks for a dictation from
    // before now minus 30 times DAY_MS; for 0 days the limit is now, so any past dictation counts.
    const older = dictation.history.list({ limit: 1, before: Date.now() - days * DAY_MS });
    // Who can't be told whether there are any is asked.
    const { rows } = await older.catch(() => ({ rows: [undefined] }));
    // A failed look-up was turned into one undefined row above, so its length of 1 leads to the
    // question as well.
    if (rows.length > 0) setDeleting({ days, goOn });
    else goOn();
  }

  const { prefs, inputs, ring } = shown;
  return (
    <>
      {problem && (
        <InView key={problem}>
          <Alert>{problem}</Alert>
        </InView>
      )}
      {ring?.supported && (
        <>
          <Note>{t('dictation.settings.account-scope')}</Note>
          <Section caption={t('dictation.ring.ui.name')}>
            <Rows>
              <ToggleRow
                title={t('dictation.auto-send.label')}
                detail={t('dictation.auto-send.hint')}
                checked={prefs.ringAutoSend === true}
                onChange={(ringAutoSend) => change({ ringAutoSend })}
              />
            </Rows>
          </Section>
        </>
      )}
      <DictationGroups
        prefs={prefs}
        inputs={inputs}
        change={change}
        onKeepText={keepText}
        onOpenVocabulary={onOpenVocabulary}
        onDeleteAll={() => setDeleting({ days: 0, goOn: deleteAll })}
      />
      {deleting && (
        <ConfirmSheet
          {...deletionWords(deleting.days)}
          onConfirm={() => {
            // Closes the sheet first; the work then goes on without it, and a failure shows on the
            // page.
            setDeleting(undefined);
            deleting.goOn();
          }}
          onCancel={() => setDeleting(undefined)}
        />
      )}
    </>
  );
}

/**
 * Choosing to keep no text comes with 0 days too and gets the same words as deleting everything,
 * though its goOn stores the preference instead of clearing the history.
 */
function deletionWords(days: number) {
  if (days > 0) {
    return {
      title: t('dictation.delete-older.title', { period: daysLabel(days) }),
      body: t('dictation.delete-older.body'),
      confirm: t('common.delete'),
    };
  }
  return {
    title: t('dictation.settings.history.delete-all-title'),
    body: t('dictation.settings.history.delete-all-body'),
    confirm: t('dictation.settings.history.delete-all-confirm'),
  };
}
