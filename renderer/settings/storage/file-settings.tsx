/*
 * Shows how much cloud storage is used, and lets the user choose where audio is kept and for how
 * long. The reading, the writing and the confirmation sheet come from useAudioStorage; the
 * component only lays them out and decides which choices are offered. Each choice is passed on
 * with the state it was made on, so that the hook can tell whether it changes anything.
 */
import { AUDIO_DONT_KEEP } from '../../../main/account/feature-flags.ts';
import { AUDIO_RETENTION, type AudioState } from '../../../main/library/records/meeting-audio.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { formatBytes } from '../../kit/formats/time.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { ChoiceRow } from '../rows/choice-row.tsx';
import { Row } from '../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import {
  choiceOf,
  KEEP_LABEL,
  type KeepChoice,
  RETENTION_LABEL,
  useAudioStorage,
} from './use-audio-storage.tsx';

const RETENTIONS = AUDIO_RETENTION.map((value) => ({ value, label: RETENTION_LABEL[value] }));

/** The account's cloud storage, and what becomes of the audio in it. */
export function FileSettings() {
  const { stored, problem, confirmation, chooseKeepOn, chooseRetention } = useAudioStorage();
  // Compared with true, so a flag that is absent counts as not allowed.
  const mayKeepNothing = useExperiments().flags[AUDIO_DONT_KEEP] === true;
  // The hooks stand above these early returns because React needs them called in the same order on
  // every render.
  if (stored.status === 'loading') return <SettingsSkeleton />;
  if (stored.status === 'error')
    return <ErrorNotice message={t('storage.load-failed')} onRetry={stored.reload} />;

  const { data } = stored;
  const keep = choiceOf(data);
  return (
    <>
      <Section caption={t('storage.storage')}>
        <Rows>
          <Row title={t('storage.cloud')} detail={usedWords(data)} />
        </Rows>
      </Section>
      <Section caption={t('storage.audio')}>
        <Rows>
          <ChoiceRow
            title={t('storage.keep.title')}
            value={keep}
            options={keepChoices(keep, mayKeepNothing).map((value) => ({ value, label: KEEP_LABEL[value] }))}
            onChoose={(choice) => chooseKeepOn(data, choice)}
          />
          <ChoiceRow
            title={t('storage.retention.title')}
            value={data.retention}
            options={RETENTIONS}
            onChoose={(period) => chooseRetention(data, period)}
          />
        </Rows>
        <Note>{t('storage.notes-stay')}</Note>
        {problem && <Alert>{problem}</Alert>}
      </Section>
      {confirmation}
    </>
  );
}

/** Where audio may be kept. "Only on the phone" is a choice that the phone offers: here it can be left, not made. */
function keepChoices(current: KeepChoice, mayKeepNothing: boolean): KeepChoice[] {
  // With 'device' stored the row offers 'device' and 'cloud'; once 'cloud' is stored, 'device' is
  // gone from the list.
  const choices: KeepChoice[] = current === 'device' ? ['device', 'cloud'] : ['cloud'];
  // A stored 'none' stays in the list even without the flag, so the row's current value is always
  // one of its options.
  return mayKeepNothing || current === 'none' ? [...choices, 'none'] : choices;
}

function usedWords({ breakdown }: AudioState): string {
  // Without a breakdown the text says that the usage is unavailable, rather than showing zero
  // bytes.
  if (!breakdown) return t('storage.usage-unavailable');
  const { audioBytes, otherBytes } = breakdown;
  // The total includes the audio: 300 bytes of audio and 200 of other files read as 500 used, 300
  // of them audio.
  return t('storage.used-with-audio', {
    used: formatBytes(audioBytes + otherBytes),
    audio: formatBytes(audioBytes),
  });
}
