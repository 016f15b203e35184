/*
 * Shows a row for each of the application's shortcuts and saves what is recorded there. A row
 * passes its key to applyShortcut, which shows it at once through the page's mutate, sends it, and
 * hands back any problem for the row to put into words. The state itself stays with the page, so
 * these rows hold none of their own.
 */
import { canonicalAccelerator } from '../../../main/dictation/keys/key-spec.ts';
import type {
  GeneralState,
  ShortcutChanged,
  ShortcutId,
  ShortcutState,
} from '../../../main/shell/settings/general-state.ts';
import { defaultAccelerator } from '../../../main/shell/shortcuts/default-accelerator.ts';
import { useApi } from '../../kit/api.tsx';
import type { Optimistic } from '../../kit/data/use-optimistic.ts';
import { formatAccelerator } from '../../kit/formats/accelerator.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { Rows, Section } from '../rows/section.tsx';
import { createAcceleratorRecorder } from '../shortcuts/key-recorder.ts';
import { KeyRow, platform } from '../shortcuts/key-row.tsx';
import { problemText, SHORTCUT_TITLE } from '../shortcuts/problem-text.ts';
import styles from './shortcuts-group.module.css';

interface ShortcutsGroupProps {
  shortcuts: GeneralState['shortcuts'];
  /**
   * The page's own, so a failed change is reported in the same place as those of the other
   * settings.
   */
  mutate: Optimistic<GeneralState>['mutate'];
}

/** The application's own shortcuts, which work everywhere on this computer. */
export function ShortcutsGroup({ shortcuts, mutate }: ShortcutsGroupProps) {
  const { general } = useApi();

  // Reports in two ways. A key that was answered with a problem returns that problem to the row,
  // while a call that fails leaves the answer undefined and is covered by the failed text.
  async function applyShortcut(id: ShortcutId, accelerator: string | null) {
    let answer: ShortcutChanged | undefined;
    // Waited for, because the answer is filled in by send and read below. Both shortcuts share one
    // lane, so a change to either counts as the newest.
    await mutate({
      lane: 'shortcut',
      change: (state) => withKey(state, id, accelerator),
      async send() {
        answer = await general.setShortcut(id, accelerator);
        return answer;
      },
      // The answer wraps the state together with the problem, and only the state may replace the
      // guess.
      settle: (_, { state }) => state,
      failed: t('settings.shortcuts.change-failed'),
    });
    return answer?.problem;
  }

  // The shortcut for meetings may be missing from the state, and then has no row.
  return (
    <Section caption={t('settings.shortcuts.title')}>
      <Rows>
        <ShortcutRow id="open" shortcut={shortcuts.open} apply={applyShortcut} />
        {shortcuts.meeting && <ShortcutRow id="meeting" shortcut={shortcuts.meeting} apply={applyShortcut} />}
      </Rows>
    </Section>
  );
}

interface ShortcutRowProps {
  id: ShortcutId;
  shortcut: ShortcutState;
  apply: (id: ShortcutId, accelerator: string | null) => Promise<ShortcutChanged['problem']>;
}

function ShortcutRow({ id, shortcut: { accelerator, status }, apply }: ShortcutRowProps) {
  const { general } = useApi();
  const current = accelerator === null ? null : formatAccelerator(accelerator, platform);
  // Brought into canonical form because it is compared with the saved key as plain text. The same
  // keys written in another order would otherwise count as changed and offer a reset.
  const first = canonicalAccelerator(defaultAccelerator(id, platform), platform);
  return (
    <KeyRow
      title={SHORTCUT_TITLE[id]}
      detail={
        current !== null && status === 'unavailable' ? (
          <span className={styles.unavailable}>
            <Icon name="warning" />
            {t('settings.shortcuts.taken-saved', { key: current })}
          </span>
        ) : (
          t(`settings.shortcuts.${id}-detail`)
        )
      }
      hint={t('settings.shortcuts.recording-detail')}
      current={current}
      changed={accelerator !== first}
      createRecorder={createAcceleratorRecorder}
      pause={(paused) => general.pauseShortcuts(paused).catch(() => {})}
      onTake={async (value, label) => {
        // Undefined passes straight through when there was no problem; otherwise the text names
        // the key by the label it was recorded with.
        const problem = await apply(id, value);
        return problem && problemText(problem, label, platform);
      }}
      onReset={() => apply(id, first)}
    />
  );
}

/**
 * The guess shown until the answer comes: null turns the shortcut off, and any key is taken to
 * work. That a key is unavailable is known only from the answer. The other shortcut is carried
 * over as it was.
 */
function withKey(state: GeneralState, id: ShortcutId, accelerator: string | null): GeneralState {
  const { shortcuts } = state;
  const changed = { accelerator, status: accelerator === null ? 'off' : 'on' } as const;
  return { ...state, shortcuts: { ...shortcuts, [id]: changed } };
}
