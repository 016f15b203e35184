/**
 * Writes a PDF by hand: the lines become text commands, these become the stream of one of five
 * objects, and a table of offsets follows the objects. Lengths and offsets are counted in
 * characters, which equals bytes only because the buffer is written as latin1.
 */
const LINE_HEIGHT = 18;
const TOP = 780;

/** A PDF of one page: the first line is its title. It takes the letters of western languages only. */
export function pdf(lines: readonly string[]): Buffer {
  const text = lines.map((line, place) => {
    const size = place === 0 ? 20 : 12;
    // Unescaped parentheses or backslashes would break the PDF string, so "f(x)" becomes "f\(x\)".
    return `BT /F1 ${size} Tf 56 ${TOP - place * LINE_HEIGHT} Td (${line.replace(/[\\()]/g, '\\$&')}) Tj ET`;
  });
  const page = text.join('\n');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${page.length} >>\nstream\n${page}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];

  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    // Read before the object is appended, as the table needs its start: 9 for the first, right
    // after the header.
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return String(place).padStart(10, '0');
  });
  // The space before the line break brings each entry to the 20 bytes that the format demands.
  const table = places.map((place) => `${place} 00000 n \n`).join('');
  const count = objects.length + 1;
  const end = `trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.from(`${file}xref\n0 ${count}\n0000000000 65535 f \n${table}${end}`, 'latin1');
}
