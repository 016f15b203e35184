/*
 * Shows one switch that is on while the stored choice is to keep nothing. Turning it on and
 * turning it off take different ways through useAudioStorage.
 */
import { AUDIO_DONT_KEEP } from '../../../main/account/feature-flags.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { ToggleRow } from '../rows/row.tsx';
import { Alert, Rows, Section } from '../rows/section.tsx';
import { useAudioStorage } from './use-audio-storage.tsx';

/** Keeps no new audio. An account that has the mode can always leave it, also where it can't be entered again. */
export function PrivacyMode() {
  // With true, the sheet's confirmation calls setPrivacyMode(true) instead of saving keepOn as
  // 'none'.
  const { stored, problem, confirmation, chooseKeepOn, setPrivacyMode } = useAudioStorage(true);
  const mayEnter = useExperiments().flags[AUDIO_DONT_KEEP] === true;
  if (stored.status === 'loading') return <SettingsSkeleton rows={1} />;
  if (stored.status === 'error')
    return <ErrorNotice message={t('storage.privacy.load-failed')} onRetry={stored.reload} />;

  const { data } = stored;
  const isOn = data.keepOn === 'none';
  const title = t('storage.privacy.title');
  // Turning it on only opens the confirmation sheet, and isOn changes when the stored state does.
  // Turning it off is written at once. The switch is disabled only while it is off and the flag is
  // missing.
  return (
    <Section label={title}>
      <Rows>
        <ToggleRow
          title={title}
          detail={t('storage.privacy.detail')}
          checked={isOn}
          disabled={!isOn && !mayEnter}
          onChange={(on) => (on ? chooseKeepOn(data, 'none') : setPrivacyMode(false))}
        />
      </Rows>
      {problem && <Alert>{problem}</Alert>}
      {confirmation}
    </Section>
  );
}
