/*
 * Shows the rows from which the settings pages are built, in their usual, long, disabled, loading
 * and failed forms. The three components keep their few values in React state, so toggles, choices
 * and editors respond, while rows that are there for their looks get a handler that does nothing.
 */
import { useState } from 'react';
import { Toggle } from '../kit/controls/toggle.tsx';
import { Avatar } from '../kit/marks/avatar.tsx';
import { t } from '../kit/translator.ts';
import { ChoiceRow } from '../settings/rows/choice-row.tsx';
import {
  ActionRow,
  PushRow,
  RadioRow,
  RetryRow,
  Row,
  RowButton,
  SkeletonRow,
  ToggleRow,
  WideRow,
} from '../settings/rows/row.tsx';
import { RowMenu } from '../settings/rows/row-menu.tsx';
import { Alert, Note, RadioRows, Rows, Section } from '../settings/rows/section.tsx';
import { SettingsColumn } from '../settings/rows/settings-column.tsx';
import { TextEditor } from '../settings/rows/text-editor.tsx';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

/**
 * For callbacks whose effect isn't shown here; pressing such a row changes nothing.
 */
const nothing = () => {};

function Settings() {
  // Drives two rows, the second inverted on the way in and on the way out, so switching one on
  // switches the other off.
  const [on, setOn] = useState(true);
  // Has to be one of the option values below, or the row would have no label for its current
  // choice.
  const [kept, keep] = useState('30d');
  // The const assertion keeps the three values as literal types, so the template gives t exact
  // keys such as storage.retention.30d instead of any string.
  const options = (['forever', '1y', '30d'] as const).map((value) => ({
    value,
    label: t(`storage.retention.${value}`),
  }));
  // The three sections show rows that respond, rows that lead somewhere or act, and rows that are
  // waiting, failed or disabled. The choice with a single option has nothing to change to, so its
  // handler does nothing.
  return (
    <SettingsColumn>
      <Section caption={words.title}>
        <Rows>
          <ToggleRow title={words.title} detail={words.sentence} checked={on} onChange={setOn} />
          <ToggleRow icon="mic" title={words.longTitle} checked={!on} onChange={(next) => setOn(!next)} />
          <ChoiceRow title={words.title} value={kept} options={options} onChoose={keep} />
          <ChoiceRow
            icon={<Avatar name={words.person} />}
            title={words.person}
            detail={words.sentence}
            value={words.longTitle}
            options={[{ value: words.longTitle, label: words.longTitle }]}
            onChoose={nothing}
          />
        </Rows>
        <Note>{words.sentence}</Note>
        <Alert onRetry={nothing}>{t('settings.load-failed')}</Alert>
      </Section>
      <Section caption={words.title} action={<RowButton>{t('common.edit')}</RowButton>}>
        <Rows>
          <PushRow icon="people" title={words.title} detail={words.sentence} onOpen={nothing} />
          <PushRow title={words.person} trailing={<small>12</small>} onOpen={nothing} />
          <Row title={words.person}>
            <RowMenu label={words.person} onEdit={nothing} onRemove={nothing} />
          </Row>
          <Row title={words.title} detail={words.sentence}>
            <RowButton danger>{t('common.delete')}</RowButton>
          </Row>
          <ActionRow icon="plus" title={t('vocabulary.add')} onClick={nothing} />
        </Rows>
      </Section>
      <Section label={words.title}>
        <Rows>
          <SkeletonRow />
          <RetryRow text={t('settings.load-failed')} onRetry={nothing} />
          <Row title={words.title}>
            <Toggle label={words.title} checked={false} disabled onChange={nothing} />
          </Row>
        </Rows>
      </Section>
    </SettingsColumn>
  );
}

/**
 * The title serves as value, key and label at once, so the three words must differ or two rows
 * would be checked together. One row alone has a detail, which sets rows of different height side
 * by side.
 */
function Choice() {
  const [chosen, choose] = useState(words.title);
  return (
    <SettingsColumn>
      <Section caption={words.title}>
        <RadioRows label={words.title}>
          {[words.title, words.person, words.longTitle].map((value) => (
            <RadioRow
              key={value}
              name="choice"
              title={value}
              detail={value === words.person ? words.sentence : undefined}
              checked={value === chosen}
              onChoose={() => choose(value)}
            />
          ))}
        </RadioRows>
      </Section>
    </SettingsColumn>
  );
}

/** A short text on one line, a long one on several, and one that couldn't be saved. */
function Editors() {
  // Also the key of the first editor: a changed value mounts that editor anew, with the saved text
  // as its initial one. Saving the same text again changes no state and mounts nothing.
  const [saved, save] = useState(words.person);
  // Both editors share these, so either one writes to the same value. Cancelling empties it, which
  // makes a cancel visible in the output. The second editor sets its limit of 2000 after the
  // spread; placed before it, the 40 would win.
  const texts = { maxLength: 40, onSave: save, onCancel: () => save('') };
  return (
    <SettingsColumn>
      <Section caption={words.title}>
        <Rows>
          <WideRow>
            <TextEditor key={saved} {...texts} label={t('vocabulary.edit-word')} initial={saved} />
          </WideRow>
          <WideRow title={words.title}>
            <TextEditor
              {...texts}
              multiline
              allowEmptySave
              maxLength={2000}
              label={words.title}
              initial={words.sentence}
              error={t('vocabulary.errors.save-unavailable')}
            />
          </WideRow>
        </Rows>
        <Note>
          <output>{saved}</output>
        </Note>
      </Section>
    </SettingsColumn>
  );
}

/**
 * The first entry is called Rows but shows Settings, since Rows is already the name of an imported
 * component.
 */
export const specimens: Specimens = { Rows: Settings, 'One of a few': Choice, 'Text editors': Editors };
