import { useState } from 'react';
import { FilterChips } from '../../kit/controls/filter-chips.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { t } from '../../kit/translator.ts';
import { SheetGrid } from './grid/sheet-grid.tsx';
import type { Sheet } from './reading/sheet.ts';
import { rowsNote } from './rows-note.ts';
import styles from './workbook.module.css';

/** The sheets of a file, one at a time, with the others a click away. */
export function Workbook({ sheets }: { sheets: readonly [Sheet, ...Sheet[]] }) {
  const [place, setPlace] = useState('0');
  const sheet = sheets[Number(place)] ?? sheets[0];
  const isEmpty = sheet.rows.length === 0 && sheet.header.every((text) => text === '');
  const note = rowsNote(sheet);

  return (
    <div className={styles.workbook}>
      {isEmpty ? <Empty title={t('files.tab-empty')} /> : <SheetGrid key={place} sheet={sheet} />}
      {(note || sheets.length > 1) && (
        <footer className={styles.foot}>
          {sheets.length > 1 && (
            <div className={styles.sheets}>
              <FilterChips
                label={t('files.sheets')}
                options={sheets.map(({ name }, at) => ({ value: String(at), label: name }))}
                value={place}
                onChange={setPlace}
              />
            </div>
          )}
          {note && <p>{note}</p>}
        </footer>
      )}
    </div>
  );
}
