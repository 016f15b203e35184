import { isRecord, type StoredRecord } from './stored-values.ts';

type Tests<Row> = {
  readonly [Name in keyof Row as string extends Name ? never : Name]-?: (
    value: unknown,
  ) => value is NonNullable<Row[Name]>;
};

type RequiredFields<Row> = {
  [Name in keyof Row as string extends Name ? never : undefined extends Row[Name] ? never : Name]: Row[Name];
};

/**
 * A reader of rows that are kept whole, since later versions and other services read more of them. It makes
 * sure of the fields that the row's type names: one of another kind is left out, and a required one that is
 * missing gets its stand-in. A row that is right already is handed on as it is, without a copy.
 */
export function wholeRecord<Row extends StoredRecord>(
  tests: Tests<Row>,
  standIns: RequiredFields<Row>,
): (value: unknown) => Row | undefined;
export function wholeRecord(tests: { [field: string]: (value: unknown) => boolean }, standIns: StoredRecord) {
  return (value: unknown): StoredRecord | undefined => {
    if (!isRecord(value)) return undefined;
    const wrong: string[] = [];
    for (const name in tests) {
      const isMissing = value[name] === undefined;
      if (isMissing ? name in standIns : !tests[name]?.(value[name])) wrong.push(name);
    }
    return wrong.length > 0 ? mended(value, wrong, standIns) : value;
  };
}

function mended(row: StoredRecord, wrong: readonly string[], standIns: StoredRecord): StoredRecord {
  const fields = Object.entries(row).filter(([name]) => !wrong.includes(name));
  const missing = wrong.filter((name) => name in standIns).map((name) => [name, standIns[name]]);
  return Object.fromEntries([...fields, ...missing]);
}

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean';
