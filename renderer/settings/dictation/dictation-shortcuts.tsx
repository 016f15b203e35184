/*
 * Shows the dictation shortcuts and lets the person record new ones. Two rows record trigger keys,
 * one records an accelerator, and the cancel key is fixed. A row pauses the shortcuts through
 * usePause while it records, then hands the new value to change. What change answers is put into
 * words for that row, or is undefined if there is nothing to say.
 */
import type { DictationPrefs } from '../../../main/dictation/dictation-prefs.ts';
import type { PrefsProblem } from '../../../main/dictation/dictation-settings.ts';
import { DEFAULT_HOLD, dictationKeyDefaults, sameKey } from '../../../main/dictation/keys/dictation-keys.ts';
import { formatKeySpec } from '../../../main/dictation/keys/key-label.ts';
import { useApi } from '../../kit/api.tsx';
import { formatAccelerator } from '../../kit/formats/accelerator.ts';
import { t } from '../../kit/translator.ts';
import { Row } from '../rows/row.tsx';
import { Rows, Section } from '../rows/section.tsx';
import { createAcceleratorRecorder, createKeyRecorder } from '../shortcuts/key-recorder.ts';
import { FixedKey, KeyRow, platform } from '../shortcuts/key-row.tsx';
import { problemText } from '../shortcuts/problem-text.ts';
import type { ChangePrefs } from './dictation-page.tsx';

/**
 * Both names are also fields of the preferences, which lets one row component read and write
 * either.
 */
type TriggerField = 'toggle' | 'hold';

const TITLE: Readonly<Record<TriggerField, string>> = {
  toggle: t('dictation.settings.shortcuts.handsfree'),
  hold: t('dictation.settings.shortcuts.hold'),
};

const DETAIL: Readonly<Record<TriggerField, string>> = {
  toggle: t('dictation.settings.shortcuts.handsfree-detail'),
  hold: t('dictation.settings.shortcuts.hold-detail'),
};

/**
 * Resetting a row stores these, and the changed mark is a comparison with them, so the two can't
 * disagree.
 */
const DEFAULTS = dictationKeyDefaults(platform);

interface DictationShortcutsProps {
  prefs: DictationPrefs;
  change: ChangePrefs;
}

export function DictationShortcuts({ prefs, change }: DictationShortcutsProps) {
  return (
    <Section caption={t('dictation.settings.shortcuts.title')}>
      <Rows>
        <TriggerRow field="toggle" prefs={prefs} change={change} />
        <TriggerRow field="hold" prefs={prefs} change={change} />
        <PasteLastRow prefs={prefs} change={change} />
        <Row
          title={t('dictation.settings.shortcuts.cancel')}
          detail={t('dictation.settings.shortcuts.cancel-detail')}
        >
          <FixedKey label={t('dictation.settings.shortcuts.cancel-label')}>esc</FixedKey>
        </Row>
      </Rows>
    </Section>
  );
}

const hint = t('dictation.settings.shortcuts.recording-detail');

/** Pauses the shortcuts while a key is recorded, which does nothing else then. */
function usePause() {
  // The call isn't waited for and its failure is swallowed: a key can still be recorded when
  // pausing didn't work.
  const { dictation } = useApi();
  return (paused: boolean) => {
    dictation.pauseShortcuts(paused).catch(() => {});
  };
}

/**
 * Trigger keys are key specs and not plain strings, hence sameKey for the comparison and
 * formatKeySpec for the label. On macOS the row also offers DEFAULT_HOLD as a ready-made choice;
 * on other platforms there is no offer.
 */
function TriggerRow({ field, prefs, change }: DictationShortcutsProps & { field: TriggerField }) {
  const key = prefs[field];
  const first = DEFAULTS[field];
  return (
    <KeyRow
      title={TITLE[field]}
      detail={DETAIL[field]}
      hint={hint}
      current={key && formatKeySpec(key, platform)}
      changed={!sameKey(key, first)}
      createRecorder={createKeyRecorder}
      offer={
        platform === 'darwin'
          ? {
              name: t('dictation.settings.shortcuts.use-fn'),
              value: DEFAULT_HOLD,
              label: formatKeySpec(DEFAULT_HOLD),
            }
          : undefined
      }
      pause={usePause()}
      onTake={async (value, label) => {
        // The field name is computed: the hold row sends { hold: value } and leaves toggle alone.
        // An undefined answer means no refusal, but not that the write succeeded, since a failed
        // write is told by the page's own alert.
        const problem = await change({ [field]: value });
        return problem && refusal(problem, field, label);
      }}
      onReset={() => change({ [field]: first })}
    />
  );
}

/**
 * Unlike the triggers, this shortcut is an accelerator string. It therefore has its own recorder
 * and formatter, and a plain comparison with the default is enough.
 */
function PasteLastRow({ prefs: { pasteLast }, change }: DictationShortcutsProps) {
  return (
    <KeyRow
      title={t('dictation.settings.shortcuts.paste-last')}
      detail={t('dictation.settings.shortcuts.paste-last-detail')}
      hint={hint}
      current={pasteLast && formatAccelerator(pasteLast, platform)}
      changed={pasteLast !== DEFAULTS.pasteLast}
      createRecorder={createAcceleratorRecorder}
      pause={usePause()}
      onTake={async (value, label) => {
        const problem = await change({ pasteLast: value });
        return problem?.kind === 'shortcut' ? problemText(problem.problem, label, platform) : undefined;
      }}
      onReset={() => change({ pasteLast: DEFAULTS.pasteLast })}
    />
  );
}

/**
 * Turns a refusal into a sentence for the row that caused it. A shortcut problem is about the
 * recorded key and names its label. The other kinds are about the two triggers together, so they
 * name the opposite row: a same-key refusal on toggle mentions the title of hold.
 */
function refusal(problem: PrefsProblem, field: TriggerField, label: string): string {
  const other = TITLE[field === 'toggle' ? 'hold' : 'toggle'];
  if (problem.kind === 'shortcut') return problemText(problem.problem, label, platform);
  return problem.kind === 'same-key'
    ? t('dictation.settings.shortcuts.same-key', { other })
    : t('dictation.settings.shortcuts.needs-shortcut', { other });
}
