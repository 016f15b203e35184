/** What a page can hold of a file's sheets. A few bytes may stand for more than the computer has. */
import { TooLarge } from '../../archive/unpacked-files.ts';

export const MAX_COLUMNS = 100_000;
/** Of all cells together: the same long text may stand in each of them. Each also costs something by itself. */
const MAX_CHARACTERS = 50_000_000;
const CELL_CHARACTERS = 8;

/** Is told of each row as it is read, and fails where there is no room for it. */
export function roomForRows(): (row: readonly string[]) => void {
  let left = MAX_CHARACTERS;
  return (row) => {
    for (const text of row) left -= text.length + CELL_CHARACTERS;
    if (left < 0 || row.length > MAX_COLUMNS) throw new TooLarge();
  };
}
