/** Sheets of Excel, LibreOffice and the like, as the texts that their cells show. */
import { type CellObject, read, utils, type WorkSheet } from '@e965/xlsx';
import { isZip, TooLarge, unpackedFiles, unpackedText } from '../../archive/unpacked-files.ts';
import { hiddenSheets, repeatedCells } from './open-document.ts';
import { MAX_COLUMNS, roomForRows } from './room.ts';
import { ROWS_READ, type Sheet, toSheet } from './sheet.ts';

const MAX_UNPACKED = 256 * 1024 * 1024;
const MAX_REPEATED = 2_000_000;
/** The reader would unpack them too, and nobody has looked how much they are. */
const PACKED_AGAIN = /\.iwa$|index\.zip$/i;

export async function workbookSheets(bytes: Uint8Array<ArrayBuffer>): Promise<Sheet[]> {
  const content = isZip(bytes) ? await openDocumentIn(bytes) : undefined;
  if (content && repeatedCells(content) > MAX_REPEATED) throw new TooLarge();
  const hidden = content ? hiddenSheets(content) : [];
  const { SheetNames, Sheets, Workbook } = read(bytes, {
    type: 'array',
    dense: true,
    sheetRows: ROWS_READ,
    cellFormula: false,
    cellHTML: false,
  });
  const visible = SheetNames.filter((_, place) => !Workbook?.Sheets?.[place]?.Hidden && !hidden[place]);
  const takeRoom = roomForRows();
  return visible.map((name) => toSheet(name, rowsOf(Sheets[name], takeRoom)));
}

async function openDocumentIn(bytes: Uint8Array<ArrayBuffer>): Promise<string | undefined> {
  const files = await unpackedFiles(bytes, MAX_UNPACKED);
  if (files.some(({ name }) => PACKED_AGAIN.test(name))) throw new Error('No sheet holds such a file.');
  const isOpenDocument = files.some(({ name }) => name === 'content.xml');
  return isOpenDocument ? unpackedText(bytes, 'content.xml') : undefined;
}

/**
 * Without the empty rows at the end and the empty cells at the end of each, of which there may be a million. Not every
 * format lets the reader stop in time, and a single cell may claim to lie a billion rows down.
 */
function rowsOf(sheet: WorkSheet | undefined, takeRoom: (row: string[]) => void): string[][] {
  const cells: (CellObject[] | undefined)[] = sheet?.['!data'] ?? [];
  const { s: start } = utils.decode_range(sheet?.['!ref'] ?? 'A1');
  const rows = Array.from(cells.slice(start.r, start.r + ROWS_READ), (row) => {
    const held = row?.slice(start.c, start.c + MAX_COLUMNS) ?? [];
    const texts = Array.from(held, (cell) => (cell ? utils.format_cell(cell) : ''));
    const shown = texts.slice(0, texts.findLastIndex((text) => text !== '') + 1);
    takeRoom(shown);
    return shown;
  });
  return rows.slice(0, rows.findLastIndex((row) => row.length > 0) + 1);
}
