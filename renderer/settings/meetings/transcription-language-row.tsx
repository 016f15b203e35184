/*
 * Lets the user pick the transcription language, which is stored with the account and not with the
 * computer. The cached read supplies the saved code, the optimistic layer puts a new choice over
 * it while the write is under way, and the value that the write returns settles it. The picker
 * appears once a code is known. Failures of both the read and the write end up in the same place
 * below.
 */
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { taken } from '../../kit/data/write-results.ts';
import { Popover } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import { ChoiceButton } from '../rows/choice-button.tsx';
import { Row } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import { SettingFailures } from '../rows/setting-failures.tsx';
import styles from './language-list.module.css';
import { LanguageList } from './language-list.tsx';
import { afterOnly, labelOf, nameOf } from './languages.ts';

/** The language that the account's meetings and sessions are written down in. */
export function TranscriptionLanguageRow() {
  const { transcriptionLanguage } = useApi().account;
  const read = useSettingRead(SETTING_READS.transcriptionLanguage);
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  const title = t('settings.meetings.language.title');

  function choose(code: string) {
    // Picking the language already shown only closes the list: nothing is written.
    if (code === shown) return;
    mutate({
      change: () => code,
      send: () => taken(transcriptionLanguage.set(code)),
      // The account's reply is kept, not the code that was clicked, so the row ends on what was
      // really saved if the two differ.
      settle: (_, saved) => saved,
      failed: t('settings.update-failed'),
    });
  }

  return (
    <Section label={title}>
      <Rows>
        <Row title={title} detail={t('settings.meetings.language.detail')}>
          {shown !== undefined && (
            <Popover
              label={title}
              className={styles.popover}
              trigger={({ open, toggle }) => (
                <ChoiceButton
                  label={title}
                  value={labelOf(shown)}
                  aria-haspopup="dialog"
                  aria-expanded={open}
                  onClick={toggle}
                />
              )}
            >
              {(close) => (
                <LanguageList
                  value={shown}
                  onChoose={(code) => {
                    // Closing comes first and doesn't wait for the write. A failure is therefore
                    // told in the section, where it can be seen after the list has gone.
                    close();
                    choose(code);
                  }}
                />
              )}
            </Popover>
          )}
        </Row>
      </Rows>
      <Note>
        {shown !== undefined && afterOnly(shown)
          ? t('settings.meetings.language.unavailable', { language: nameOf(shown) })
          : t('settings.meetings.language.note')}
      </Note>
      <SettingFailures problem={problem} read={read} />
    </Section>
  );
}
