/*
 * Puts two independent sections below each other: a switch whose value and setter come straight
 * from `useHideNoSpeech`, and the vocabulary, which does its own reading and writing. Nothing is
 * passed between them.
 */
import { useHideNoSpeech } from '../../kit/page/preferences.ts';
import { t } from '../../kit/translator.ts';
import { ToggleRow } from '../rows/row.tsx';
import { Rows, Section } from '../rows/section.tsx';
import { CustomVocabulary } from './custom-vocabulary.tsx';

export function SessionsPage() {
  const [hidden, hide] = useHideNoSpeech();
  const label = t('settings.sessions.hide-no-speech.toggle');
  return (
    <>
      <Section label={label}>
        <Rows>
          <ToggleRow
            title={t('settings.sessions.hide-no-speech.title')}
            detail={t('settings.sessions.hide-no-speech.detail')}
            label={label}
            checked={hidden}
            onChange={hide}
          />
        </Rows>
      </Section>
      <CustomVocabulary />
    </>
  );
}
