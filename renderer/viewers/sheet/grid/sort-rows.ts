export interface Sort {
  column: number;
  direction: 'asc' | 'desc';
}

type Row = readonly string[];

/** The sorting after a click on a column: up, down, and back to the order of the file. */
export function nextSort(sort: Sort | undefined, column: number): Sort | undefined {
  if (sort?.column !== column) return { column, direction: 'asc' };
  return sort.direction === 'asc' ? { column, direction: 'desc' } : undefined;
}

const texts = new Intl.Collator(undefined, { numeric: true, sensitivity: 'accent' });

/** Numbers stand before texts, and what is empty after everything, whichever way the rest goes. */
export function sortRows(rows: readonly Row[], { column, direction }: Sort): readonly Row[] {
  const sign = direction === 'asc' ? 1 : -1;
  return rows
    .map((row) => {
      const text = (row[column] ?? '').trim();
      return { row, text, number: toNumber(text) };
    })
    .sort((one, other) => {
      if (one.text === '' || other.text === '') return Number(one.text === '') - Number(other.text === '');
      if (one.number !== undefined && other.number !== undefined) return sign * (one.number - other.number);
      if (one.number !== undefined || other.number !== undefined)
        return one.number === undefined ? sign : -sign;
      return sign * texts.compare(one.text, other.text);
    })
    .map(({ row }) => row);
}

const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** Many languages write 1.234,5 for 1,234.5. A single comma groups digits only where three follow it. */
const DECIMAL_COMMA = /^[^,]*(?:(?<!\d)0,|,(?!\d{3}(?!\d)))[^,]*$/;

/** An amount as people write it, as a number. */
export function toNumber(text: string): number | undefined {
  const written = text.replace(/[$€£¥%]/g, '');
  const bare = DECIMAL_COMMA.test(written)
    ? written.replaceAll('.', '').replace(',', '.')
    : written.replaceAll(',', '');
  return NUMBER.test(bare) ? Number(bare) : undefined;
}
