/*
 * Lays out the dictation preferences in sections, from shortcuts down to vocabulary. It holds no
 * state: values come from prefs, and most controls hand a patch with just their own field to
 * change. How long text is kept and the deletion of everything go through callbacks of their own,
 * because the page may have to ask the person first.
 */
import type { DictationPrefs } from '../../../main/dictation/dictation-prefs.ts';
import type { DictationSettings } from '../../../main/dictation/dictation-settings.ts';
import { t } from '../../kit/translator.ts';
import { ChoiceRow } from '../rows/choice-row.tsx';
import { PushRow, Row, RowButton, ToggleRow } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import { CleanupCards } from './cleanup-cards.tsx';
import type { ChangePrefs } from './dictation-page.tsx';
import { DictationShortcuts } from './dictation-shortcuts.tsx';
import { LanguagesRow } from './languages-row.tsx';

interface DictationGroupsProps extends Pick<DictationSettings, 'prefs' | 'inputs'> {
  /**
   * Takes only the fields that differ, so a control needn't know the other preferences.
   */
  change: ChangePrefs;
  /** For so many days; fewer than none are for ever. */
  onKeepText: (days: number) => void;
  onOpenVocabulary: () => void;
  /**
   * Only asks for the deletion. The page opens a sheet, and nothing is deleted before the person
   * confirms there.
   */
  onDeleteAll: () => void;
}

/**
 * The choice of days travels as text, since the options of the row have string values. It is
 * turned into text for the row and back into a number for onKeepText: a stored 30 selects "30",
 * and picking "-1" hands on -1.
 */
export function DictationGroups(props: DictationGroupsProps) {
  const { prefs, inputs, change, onKeepText, onOpenVocabulary, onDeleteAll } = props;
  return (
    <>
      <DictationShortcuts prefs={prefs} change={change} />
      <Section caption={t('dictation.settings.input.title')}>
        <Rows>
          <MicrophoneRow prefs={prefs} inputs={inputs} change={change} />
          <LanguagesRow value={prefs.languages} onChoose={(languages) => change({ languages })} />
        </Rows>
      </Section>
      <Section caption={t('dictation.settings.cleanup.title')}>
        <CleanupCards value={prefs.cleanup} onChoose={(cleanup) => change({ cleanup })} />
        <Note>{t('dictation.settings.cleanup.note')}</Note>
      </Section>
      <Section caption={t('dictation.settings.bar.title')}>
        <Rows>
          <ChoiceRow
            title={t('dictation.settings.bar.show')}
            detail={t('dictation.settings.bar.show-detail')}
            value={prefs.bar}
            options={[
              { value: 'always', label: t('dictation.settings.bar.always') },
              { value: 'whileDictating', label: t('dictation.settings.bar.while-dictating') },
            ]}
            onChoose={(bar) => change({ bar })}
          />
        </Rows>
      </Section>
      <Section caption={t('dictation.settings.history.title')}>
        <Rows>
          <ChoiceRow
            title={t('dictation.settings.history.keep-text')}
            detail={t('dictation.settings.history.keep-text-detail')}
            value={String(prefs.historyDays)}
            options={keptOptions(prefs.historyDays)}
            onChoose={(days) => onKeepText(Number(days))}
          />
          <ToggleRow
            title={t('dictation.settings.history.keep-audio')}
            detail={t('dictation.settings.history.keep-audio-detail')}
            checked={prefs.keepAudio}
            onChange={(keepAudio) => change({ keepAudio })}
          />
        </Rows>
        <Rows>
          <Row
            title={t('dictation.settings.history.delete-all')}
            detail={t('dictation.settings.history.delete-all-note')}
          >
            <RowButton danger onClick={onDeleteAll}>
              {t('dictation.settings.history.clear')}
            </RowButton>
          </Row>
        </Rows>
      </Section>
      <Section caption={t('dictation.settings.vocabulary.title')}>
        <Rows>
          <PushRow
            title={t('dictation.settings.vocabulary.row')}
            detail={t('dictation.settings.vocabulary.detail')}
            onOpen={onOpenVocabulary}
          />
        </Rows>
      </Section>
    </>
  );
}

/** Stands for the system's microphone: no device has an empty id. */
const AUTO = '';

/**
 * Offers the system's choice first and then every connected input by name.
 */
function MicrophoneRow({ prefs, inputs, change }: Pick<DictationGroupsProps, 'prefs' | 'inputs' | 'change'>) {
  // A stored microphone may be unplugged. It is then missing from inputs and the row shows the
  // automatic choice, so that the value always matches an option. Rendering doesn't write that
  // back: the preference stays, and the device is shown as chosen again once it is listed.
  const isConnected = inputs.some(({ uid }) => uid === prefs.microphone);
  return (
    <ChoiceRow
      title={t('dictation.settings.input.microphone')}
      detail={t('dictation.settings.input.microphone-detail')}
      value={(isConnected && prefs.microphone) || AUTO}
      options={[
        { value: AUTO, label: t('dictation.settings.input.auto') },
        ...inputs.map(({ uid, name }) => ({ value: uid, label: name })),
      ]}
      onChoose={(uid) => change({ microphone: uid || null })}
    />
  );
}

/**
 * Also used by the page for the title of the sheet that confirms deleting older dictations, so
 * that both name a period alike.
 */
export const daysLabel = (count: number) => t('dictation.settings.history.days', { count });

/** Another client may have stored another number of days: it is shown, and can be left. */
function keptOptions(days: DictationPrefs['historyDays']) {
  // The values must read back as the numbers that the page expects: -1 is below zero and keeps
  // text for ever, and 0 keeps none.
  const offered = [
    { value: '30', label: daysLabel(30) },
    { value: '-1', label: t('dictation.settings.history.forever') },
    { value: '0', label: t('dictation.settings.history.dont-keep') },
  ];
  // With 7 days stored, "7" is not among the offered values, so a "7 days" option goes in front of
  // the three. With 30 stored the list stays as it is. Without the extra option the row would have
  // no entry for its own value.
  const own = String(days);
  return offered.some(({ value }) => value === own)
    ? offered
    : [{ value: own, label: daysLabel(days) }, ...offered];
}
