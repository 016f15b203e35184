/** The badge as it is drawn: white digits on a red disc, four bytes a pixel in the order of Windows. */

/** Three columns and five rows each. */
const GLYPHS: Partial<Record<string, string[]>> = {
  0: ['###', '#.#', '#.#', '#.#', '###'],
  1: ['.#.', '##.', '.#.', '.#.', '###'],
  2: ['###', '..#', '###', '#..', '###'],
  3: ['###', '..#', '.##', '..#', '###'],
  4: ['#.#', '#.#', '###', '..#', '..#'],
  5: ['###', '#..', '###', '..#', '###'],
  6: ['###', '#..', '###', '#.#', '###'],
  7: ['###', '..#', '.#.', '.#.', '.#.'],
  8: ['###', '#.#', '###', '#.#', '###'],
  9: ['###', '#.#', '###', '..#', '###'],
  '+': ['...', '.#.', '###', '.#.', '...'],
};
const GLYPH_COLUMNS = 3;
const GLYPH_ROWS = 5;

const DISC = { red: 196, green: 43, blue: 28 };

export function badgeBitmap(label: string, size: number): Buffer {
  const bitmap = Buffer.alloc(size * size * 4);
  drawDisc(bitmap, size);
  drawLabel(bitmap, size, label);
  return bitmap;
}

function drawDisc(bitmap: Buffer, size: number): void {
  const radius = size / 2;
  for (let y = 0; y < size; y += 1) {
    for (let x = 0; x < size; x += 1) {
      const coverage = Math.min(1, radius - Math.hypot(x + 0.5 - radius, y + 0.5 - radius));
      if (coverage <= 0) continue;
      bitmap.set([DISC.blue, DISC.green, DISC.red, Math.round(coverage * 255)], (y * size + x) * 4);
    }
  }
}

function drawLabel(bitmap: Buffer, size: number, label: string): void {
  const unit = Math.max(1, Math.floor(size / 8));
  const width = (GLYPH_COLUMNS * label.length + label.length - 1) * unit;
  const left = Math.floor((size - width) / 2);
  const top = Math.floor((size - GLYPH_ROWS * unit) / 2);

  for (const [place, character] of [...label].entries()) {
    for (const [row, cells] of (GLYPHS[character] ?? []).entries()) {
      for (const [column, cell] of [...cells].entries()) {
        if (cell !== '#') continue;
        const x = left + ((GLYPH_COLUMNS + 1) * place + column) * unit;
        fillSquare(bitmap, size, { x, y: top + row * unit, edge: unit });
      }
    }
  }
}

function fillSquare(
  bitmap: Buffer,
  size: number,
  { x, y, edge }: { x: number; y: number; edge: number },
): void {
  for (let row = y; row < y + edge; row += 1) {
    bitmap.fill(255, (row * size + x) * 4, (row * size + x + edge) * 4);
  }
}
