/** What the reader of sheets doesn't see in those of LibreOffice: their content is one text, "content.xml". */
import { ROWS_READ } from './sheet.ts';

const TAGS = /<(?:table:)?(table-row|table-cell|table)(?=[\s/>])([^>]*)>/g;

/**
 * How many cells there are when those are counted that stand for many. The reader writes every one of them down, so a
 * few words could fill the memory. Empty ones don't count, nor what begins below the rows that are read.
 */
export function repeatedCells(content: string): number {
  let [cells, row, rowRepeats] = [0, 0, 0];
  for (const [tag, name, attributes = ''] of content.matchAll(TAGS)) {
    if (name === 'table') [row, rowRepeats] = [0, 0];
    else if (name === 'table-row') {
      row += rowRepeats;
      rowRepeats = repeats('rows', attributes);
    } else if (!tag.endsWith('/>') && row < ROWS_READ) cells += rowRepeats * repeats('columns', attributes);
  }
  return cells;
}

function repeats(what: 'rows' | 'columns', attributes: string): number {
  return Number(attributeOf(attributes, `number-${what}-repeated`) ?? 1);
}

/** Of each sheet, in their order, whether it is hidden: its style says so. */
export function hiddenSheets(content: string): boolean[] {
  const styles = [...content.matchAll(/<style:style\b([^>]*)>\s*<style:table-properties\b([^>]*)>/g)]
    .filter(([, , properties = '']) => attributeOf(properties, 'display') === 'false')
    .map(([, style = '']) => attributeOf(style, 'name'));
  const sheets = content.matchAll(/<table:table(\s[^>]*)>/g);
  return Array.from(sheets, ([, sheet = '']) => styles.includes(attributeOf(sheet, 'style-name')));
}

function attributeOf(attributes: string, name: string): string | undefined {
  return new RegExp(`:${name}=(?:"([^"]*)"|'([^']*)')`)
    .exec(attributes)
    ?.slice(1)
    .find((value) => value !== undefined);
}
