/*
 * Shows an item whose properties are edited in place. Inspected holds every value in its own
 * state, and each field reports a change through its callback, which sets that state and brings
 * the new value back as a prop.
 */
import { useState } from 'react';
import { Button } from '../kit/controls/button.tsx';
import { Toggle } from '../kit/controls/toggle.tsx';
import { EditableText } from '../kit/properties/editable-text.tsx';
import { Properties, Property, PropertyRow } from '../kit/properties/property.tsx';
import { t } from '../kit/translator.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

function Inspected() {
  const [title, setTitle] = useState(words.longTitle);
  // Undefined at first, so the property has no value to show. Once a day is set, nothing here
  // takes it back.
  const [due, setDue] = useState<string>();
  const [active, setActive] = useState(true);
  // Empty at first, which leaves room for the placeholder. The field is told that it may be empty;
  // the title's field isn't.
  const [note, setNote] = useState('');
  return (
    <div style={{ display: 'grid', gap: 12, width: '100%', maxWidth: 400 }}>
      <EditableText label={t('automations.title-label')} value={title} onCommit={setTitle} />
      <Properties>
        <Property name={t('todos.due')} value={due} unset={t('todos.none')}>
          {(close) => (
            <Button
              onClick={() => {
                close();
                // Storing the day also enables the reminder property, whose disabled flag is the
                // absence of a due value.
                setDue(t('todos.today'));
              }}
            >
              {t('todos.today')}
            </Button>
          )}
        </Property>
        <Property name={t('todos.remind')} unset={t('todos.none')} disabled={!due}>
          {() => words.sentence}
        </Property>
        <PropertyRow name={t('todos.owner-name')}>{words.person}</PropertyRow>
        <PropertyRow name={t('automations.field.active')}>
          <Toggle label={t('automations.field.active')} checked={active} onChange={setActive} />
        </PropertyRow>
        <PropertyRow name={t('todos.note')} stacked>
          <EditableText
            label={t('todos.note')}
            placeholder={t('todos.add-note')}
            multiline
            mayBeEmpty
            value={note}
            onCommit={setNote}
          />
        </PropertyRow>
      </Properties>
    </div>
  );
}

export const specimens: Specimens = { 'An item that is changed where it stands': Inspected };
